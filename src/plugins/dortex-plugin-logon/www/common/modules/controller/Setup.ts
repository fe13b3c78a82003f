import FlowRunnerQueue from "../flows/FlowRunnerQueue";
import type { LogonCore } from "../LogonCore";
import type { LogonView } from "../screens/types";

/** One life of the controller, from one initialisation to the next. Flows that wait in an earlier one never run. */
export default class Setup {
  static #current: Setup | undefined;

  readonly flowqueue = new FlowRunnerQueue();
  /** The presenter draws the classic forms, which know nothing of fingerprints. */
  readonly classicStyle: boolean;

  private constructor(
    readonly core: LogonCore,
    readonly view: LogonView,
    /** There is no server. */
    readonly isVaultOnly: boolean,
  ) {
    this.classicStyle = view.getStyle?.() === "classic";
  }

  /** Absent before the first initialisation. */
  static get current(): Setup | undefined {
    return Setup.#current;
  }

  static begin(core: LogonCore, view: LogonView, { isVaultOnly }: { isVaultOnly: boolean }): Setup {
    Setup.#current = new Setup(core, view, isVaultOnly);
    return Setup.#current;
  }
}
