import type ODataListBinding from "../ODataListBinding";

const HELD = [
  ...(["aKeys", "aAllKeys", "iLength", "bLengthFinal", "bLengthRequested"] as const),
  ...(["bDataAvailable", "bClientOperation", "bThresholdRejected"] as const),
  // What the service could not sort or filter by must not seem to hold for the rows that are there.
  ...(["aSorters", "aFilters", "aApplicationFilters", "sSortParams", "sFilterParams"] as const),
];

type Held = Pick<ODataListBinding, (typeof HELD)[number]>;

/** What a list binding held before it began to read everything anew. If that fails, it holds it again. */
export default class FormerRows {
  private held?: Held;
  private areBack = false;

  /** Whether the binding holds them again. Others may have changed the data since, so no page fits behind them. */
  get areShown(): boolean {
    return this.areBack;
  }

  /** Whether the binding is reading everything anew. */
  get areKept(): boolean {
    return !!this.held;
  }

  /** Until the answer is there, what was kept first counts. */
  keep(binding: ODataListBinding): void {
    this.areBack = false;
    if (!this.held && binding.aKeys.length) {
      this.held = Object.fromEntries(HELD.map((name) => [name, binding[name]])) as unknown as Held;
    }
  }

  /** @returns Whether there were any. */
  giveBack(binding: ODataListBinding): boolean {
    if (!this.held) return false;
    Object.assign(binding, this.held, { sChangeReason: undefined, bRefresh: false });
    this.held = undefined;
    this.areBack = true;
    return true;
  }

  forget(): void {
    this.held = undefined;
    this.areBack = false;
  }
}
