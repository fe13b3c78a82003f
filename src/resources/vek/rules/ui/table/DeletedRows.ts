import type { Values } from "vek/ui/model/types";
import getText from "../getText";
import newRecords from "./newRecords";
import type Reversal from "./Reversal";
import type RuleSession from "./RuleSession";
import type { Moves } from "./TableContent";

interface Row {
  /** Its number, if none of those deleted with it were there. */
  place: number;
  cells: { column: number; text: string }[];
}

/** Puts rows back between their neighbours, each text into its column. */
export default class DeletedRows implements Reversal {
  private constructor(private rows: Row[]) {}

  /** Takes leave of rows, which are still there. */
  static remove(session: RuleSession, keys: string[]): DeletedRows {
    const read = (path: string) => session.model.getProperty(`/${path}`);
    const sorted = [...keys].sort((one, other) => read(one).Id - read(other).Id);
    const rows = sorted.map((key, at) => ({
      place: read(key).Id - at,
      cells: read(`${key}/Cells`)
        .map(read)
        .map(({ ColId, Content }: Values) => ({ column: ColId, text: Content })),
    }));
    for (const key of sorted) session.remove(`/${key}`);
    return new DeletedRows(rows);
  }

  get text(): string {
    return getText("rowsDeleted", [this.rows.length]);
  }

  get row(): number {
    return this.rows[0].place;
  }

  get isBlank(): boolean {
    return this.rows.every(({ cells }) => cells.every(({ text }) => !text));
  }

  follow({ column, rowPlace }: Moves): boolean {
    this.rows = this.rows.map(({ place, cells }) => ({
      place: rowPlace(place),
      cells: cells.map((cell) => ({ ...cell, column: column(cell.column) })).filter((cell) => cell.column),
    }));
    return true;
  }

  /** In their order, so that each finds those before it back in place. */
  apply(session: RuleSession): undefined {
    const columnIds = session.columns.map(({ Id }) => Id);
    for (const [at, { place, cells }] of this.rows.entries()) {
      const contents = Object.fromEntries(cells.map(({ column, text }) => [column, text]));
      newRecords.createRow(session, place + at, columnIds, contents);
    }
  }
}
