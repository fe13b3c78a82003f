import userWork from "vek/ui/base/userWork";
import type Context from "./Context";

/**
 * Keeps sorted entries where they are while the user fills in their rows: a value that he enters would take its row away
 * from under his hands. They are sorted again once he has left, and when other entries come among them.
 */
export default class SteadyOrder {
  /** @param sortAgain For when he has left. */
  constructor(
    readonly isAtWork: () => boolean,
    private readonly sortAgain: () => unknown,
  ) {}

  /** @returns The entries in their former order; nothing if there are new ones among them. */
  keep(former: readonly Context[], sorted: readonly Context[]): Context[] | undefined {
    const present = new Set(sorted);
    const kept = former.filter((context) => present.has(context));
    if (kept.length < present.size) return undefined;
    if (kept.some((context, index) => context !== sorted[index])) userWork.whenMoved(this.hasLeft);
    return kept;
  }

  private readonly hasLeft = (): boolean => {
    const isThere = this.isAtWork();
    if (!isThere) this.sortAgain();
    return !isThere;
  };
}
