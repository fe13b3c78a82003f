import type Context from "vek/ui/model/Context";
import type RowSource from "./RowSource";

/** More than anybody has in mind. */
const MOST = 200;

interface Found {
  context: Context;
  record: unknown;
}

/**
 * The rows as the user found them when he began to type in a field. Who types from paper goes by that order, whatever has
 * moved since.
 */
export default class FoundOrder {
  private readonly rows: (Found | undefined)[];
  /** He is in this one, or on his way to it. */
  private at: number;

  /** @param index The row of his field. */
  constructor(
    private readonly source: RowSource,
    index: number,
  ) {
    const { first, entries } = source.around(index, MOST);
    this.rows = entries;
    this.at = index - first;
  }

  /** Whether he is there. */
  isAt(index: number): boolean {
    const present = this.rowAt(index);
    // A row that was awaited has its record now.
    this.rows[this.at] ??= present;
    return present?.record === this.rows[this.at]?.record;
  }

  /** Where his record is now: -1 if it is gone, and nothing as long as that isn't known. */
  get index(): number | undefined {
    const { source } = this;
    const row = this.rows[this.at];
    const index = row && source.indexOf(row.context);
    return index === -1 && source.isRenewing && row?.context.getObject() ? undefined : index;
  }

  /**
   * To the next record.
   * @param from The row that has the focus.
   * @returns Where that record is, or is to be expected: -1 if it is gone. Nothing behind the last one.
   */
  go(direction: 1 | -1, from: number): number | undefined {
    const { rows, source } = this;
    const beside = from + direction;
    const [next, found] = [rows[this.at + direction], this.rowAt(beside)];
    if (next) {
      this.at += direction;
      return found?.record === next.record ? beside : (this.index ?? beside);
    }
    // Rows that have moved behind the last one were filled in before.
    const wasThere = found && rows.some((row) => row?.record === found.record);
    if (!this.isAt(from) || beside < 0 || beside >= source.length || wasThere) return undefined;
    if (direction > 0) this.at = rows.push(found) - 1;
    else rows.unshift(found);
    return beside;
  }

  private rowAt(index: number): Found | undefined {
    const context = this.source.contextAt(index);
    return context && { context, record: this.source.recordOf(context) };
  }
}
