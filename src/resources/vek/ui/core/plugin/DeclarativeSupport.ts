import log from "vek.util.log";
import type { CorePlugin } from "../boot/plugins";
import Core from "../Core";
import compiler from "../DeclarativeSupport";

/** Loading this module has the page's marked HTML turned into controls when the Core starts. */
export default class DeclarativeSupport implements CorePlugin {
  oCore: typeof Core | null = null;
  oWindow: Window | undefined;

  startPlugin(core: typeof Core): void {
    log.info("Starting DeclarativeSupport plugin.");
    this.oCore = core;
    this.oWindow = window;
    compiler.compile(document.body);
  }

  stopPlugin(): void {
    log.info("Stopping DeclarativeSupport plugin.");
    this.oCore = null;
  }
}

Core.registerPlugin(new DeclarativeSupport());
