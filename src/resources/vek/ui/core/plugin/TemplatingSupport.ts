import log from "vek.util.log";
import type { CorePlugin } from "../boot/plugins";
import Core from "../Core";
import "../tmpl/Template";

/** Loading this module has the page's HTML templates shown when the Core starts. */
export default class TemplatingSupport implements CorePlugin {
  oCore: typeof Core | null = null;

  startPlugin(core: typeof Core): void {
    log.info("Starting TemplatingSupport plugin.");
    this.oCore = core;
    vek.ui.template();
  }

  stopPlugin(): void {
    log.info("Stopping TemplatingSupport plugin.");
    this.oCore = null;
  }
}

Core.registerPlugin(new TemplatingSupport());
