import type PastedCells from "./PastedCells";
import type Reversal from "./Reversal";
import type RuleSession from "./RuleSession";

/** What has been written and pasted in a rule, the latest last. */
export default class EntryHistory {
  private entries: PastedCells[] = [];
  /** Made before the user himself last added or removed rows or columns. They have been saved with that. */
  private older: PastedCells[] = [];
  /** Would only make again what was just taken back. */
  private repetition?: Reversal;

  add(entry: PastedCells): void {
    this.entries.push(entry);
  }

  /** To be called when the rule has been read again. */
  follow({ seen: { ownMoves, moves, undo } }: RuleSession): void {
    if (ownMoves) this.older.push(...this.entries.splice(0));
    for (const each of [ownMoves, moves]) {
      if (!each) continue;
      // What the session has on offer has followed the others with it.
      const isThere = (entry: PastedCells) => (each === moves && entry === undo) || entry.follow(each);
      [this.entries, this.older] = [this.entries.filter(isThere), this.older.filter(isThere)];
    }
  }

  /** The last change of rows or columns has been taken back. @param repetition What takes that back in turn. */
  goBack(repetition?: Reversal): void {
    this.repetition = repetition;
  }

  /** Whether the last change of rows or columns still stands, and isn't itself a step back. */
  hasChangeLast({ seen: { undo } }: RuleSession): boolean {
    return !!undo && !undo.isEdit && undo !== this.repetition;
  }

  /**
   * Takes back the last entry that still stands.
   * @returns That entry; nothing if there is none, or if a change of rows or columns comes first.
   */
  takeBack(session: RuleSession): PastedCells | undefined {
    return takeLast(this.entries, session) ?? (this.hasChangeLast(session) ? undefined : takeLast(this.older, session));
  }
}

function takeLast(entries: PastedCells[], session: RuleSession): PastedCells | undefined {
  for (let last = entries.pop(); last; last = entries.pop()) {
    if (!last.isThere(session)) continue;
    last.apply(session);
    return last;
  }
  return undefined;
}
