import type RowSelection from "./RowSelection";
import type RowSource from "./RowSource";

/** So many rows are read for a selection. Of more, it takes those at hand. */
const MOST_READ = 10_000;

/** The ends of a range, wherever its rows are by now. Nothing if the one that was pressed is gone. */
export type Reach = () => [from: number, to: number] | undefined;

/**
 * A range that the user selects over rows which have yet to be read. It is selected once they are there: apps get no records of
 * others, and would work with some of the rows that look selected.
 */
export default class AwaitedPick {
  private reach?: Reach;
  /** The row that was asked for last. */
  private asked?: number;
  /** Records that the user has taken out meanwhile. */
  private readonly leftOut = new Set<unknown>();
  /** What was selected once the last one was complete. */
  outcome?: ReadonlySet<number>;

  constructor(
    private readonly source: RowSource,
    private readonly selection: RowSelection,
  ) {}

  get isOpen(): boolean {
    return !!this.reach;
  }

  /** @param reach None for all rows. */
  begin(reach: Reach = () => [this.source.length - 1, 0]): void {
    this.reach = reach;
    this.asked = undefined;
    this.leftOut.clear();
    this.goOn();
  }

  leaveOut(from: number, to: number): void {
    const { source, leftOut } = this;
    if (!this.reach) return;
    for (let index = Math.max(Math.min(from, to), 0); index <= Math.max(from, to) && index < source.length; index++) {
      const context = source.contextAt(index);
      if (context) leftOut.add(source.recordOf(context));
    }
  }

  giveUp(): void {
    this.reach = undefined;
  }

  /** All rows are read anew, and those that have come with them. */
  askAgain(): void {
    this.asked = undefined;
  }

  /** When rows have come. */
  goOn(): void {
    const { source, selection, reach } = this;
    if (!reach || source.rows.next || (!source.length && source.isWaiting)) return;
    const ends = source.length ? reach() : undefined;
    if (!ends) {
      this.giveUp();
      return;
    }
    const [from, to] = ends;
    const [first, last] = [Math.min(from, to), Math.max(from, to)];
    const missing = last - first < MOST_READ ? source.firstMissing(first, last) : undefined;
    if (missing !== undefined && source.isLoading) return;
    // A service may have counted rows that it doesn't give.
    const canCome = missing !== undefined && missing !== this.asked;
    if (canCome && !(this.asked !== undefined && source.hasFailed)) {
      this.asked = missing;
      // Where the list ends may have yet to be found out.
      const isOpen = last >= source.length - 1 && !source.isCounted;
      source.fetch(missing, isOpen ? first + MOST_READ - 1 : last);
      return;
    }
    this.giveUp();
    // Of a failure the user has been told.
    if (missing !== undefined && source.hasFailed) return;
    selection.byUser(() => selection.addRead(from, to, this.leftOut));
    this.outcome = selection.indices;
  }
}
