import type PastedCells from "./PastedCells";
import type RuleSession from "./RuleSession";

/** What has been written and pasted since rows or columns last came or went, the latest last. */
export default class EntryHistory {
  private entries: PastedCells[] = [];
  private size = "";

  add(entry: PastedCells): void {
    this.entries.push(entry);
  }

  /** To be called when the rule has been read again. */
  follow({ rows, columns, moves }: RuleSession): void {
    const size = `${rows.length},${columns.length}`;
    // The numbers have changed by the user's own doing, and can be taken back as such.
    if (!moves && size !== this.size) this.entries = [];
    else if (moves) this.entries = this.entries.filter((entry) => entry.follow(moves));
    this.size = size;
  }

  /** Takes back the last entry that still stands. @returns That entry. */
  takeBack(session: RuleSession): PastedCells | undefined {
    for (let last = this.entries.pop(); last; last = this.entries.pop()) {
      if (!last.isThere(session)) continue;
      last.apply(session);
      return last;
    }
    return undefined;
  }
}
