import ClientModel from "vek/ui/model/ClientModel";
import type Context from "vek/ui/model/Context";

/** More than anybody has in mind. */
const MOST = 200;

export interface FoundRow {
  /** Nothing for a row that an app has added by itself. */
  context?: Context;
  /** Two rows with the same one show the same record. */
  record: unknown;
}

export interface RowsAround {
  first: number;
  entries: (FoundRow | undefined)[];
}

/** A table's rows as they are now. */
export interface PresentRows {
  readonly length: number;
  /** Nothing for a row that is not read yet. */
  rowAt(index: number): FoundRow | undefined;
  /** Where the record is now: -1 if it is gone, and nothing as long as that isn't known. */
  indexOf(row: FoundRow): number | undefined;
  /** The rows at hand that follow each other around a place; the first ones if they are more than `most`. */
  around(place: number, most: number): RowsAround;
}

/**
 * The rows as the user found them when he began to type in a field. Who types from paper goes by that order, whatever has
 * moved since.
 */
export default class FoundOrder {
  private readonly rows: (FoundRow | undefined)[];
  /** He is in this one, or on his way to it. */
  private at: number;
  /** Whether no others followed in a direction. */
  private readonly ends: Record<1 | -1, boolean>;

  /**
   * @param index The row of his field.
   * @param found Where that row is gone already, the former ones.
   */
  constructor(
    private readonly present: PresentRows,
    index: number,
    { first, entries }: RowsAround = present.around(index, MOST),
  ) {
    this.rows = entries;
    this.at = index - first;
    this.ends = { 1: first + entries.length >= present.length, [-1]: first === 0 };
  }

  /** Whether he is there. */
  isAt(index: number): boolean {
    const present = this.present.rowAt(index);
    // A row that was awaited has its record now.
    this.rows[this.at] ??= present;
    return present?.record === this.record;
  }

  /** His own. */
  get record(): unknown {
    return this.rows[this.at]?.record;
  }

  /** Where that is now: -1 if it is gone, and nothing as long as that isn't known. */
  get index(): number | undefined {
    const row = this.rows[this.at];
    return row && this.present.indexOf(row);
  }

  /**
   * To the next record.
   * @param from The row that has the focus.
   * @returns Where that record is, or is to be expected: -1 if it is gone. Nothing behind the last one.
   */
  go(direction: 1 | -1, from: number): number | undefined {
    const { rows, present } = this;
    const beside = from + direction;
    const [next, found] = [rows[this.at + direction], present.rowAt(beside)];
    if (next) {
      this.at += direction;
      return found?.record === next.record ? beside : (this.index ?? beside);
    }
    // Rows that have moved behind the last one were filled in before.
    const wasThere = found && rows.some((row) => row?.record === found.record);
    // An application may add a row to its own data, for him to go on in.
    const isOfOthers = this.ends[direction] && found?.context && !(found.context.getModel() instanceof ClientModel);
    if (!this.isAt(from) || beside < 0 || beside >= present.length || wasThere || isOfOthers) return undefined;
    if (direction > 0) this.at = rows.push(found) - 1;
    else rows.unshift(found);
    return beside;
  }
}
