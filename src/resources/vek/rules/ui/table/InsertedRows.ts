/*
 * Remembers the numbers of newly inserted rows so that they can be removed again, and leaves the
 * removal itself to DeletedRows.
 */
import getText from "../getText";
import DeletedRows from "./DeletedRows";
import type Reversal from "./Reversal";
import type RuleSession from "./RuleSession";
import type { Moves } from "./TableContent";

/** Takes new rows away again. */
export default class InsertedRows implements Reversal {
  private rows: number[];

  constructor(first: number, count = 1) {
    // With first 4 and count 3 the rows are 4, 5 and 6.
    this.rows = Array.from({ length: count }, (_, at) => first + at);
  }

  get text(): string {
    return this.rows.length === 1 ? getText("rowInserted") : getText("rowsInserted", [this.rows.length]);
  }

  get row(): number {
    return this.rows[0];
  }

  follow({ row }: Moves): boolean {
    // A row that is gone gets 0 and drops out here; with none left there is nothing to take back.
    this.rows = this.rows.map(row).filter(Boolean);
    return this.rows.length > 0;
  }

  /** What has been written in them by now must not be lost. */
  apply(session: RuleSession): Reversal | undefined {
    const keys: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
    // Row numbers start at 1, but the keys at 0.
    const deleted = DeletedRows.remove(
      session,
      this.rows.map((row) => keys[row - 1]),
    );
    return deleted.isBlank ? undefined : deleted;
  }
}
