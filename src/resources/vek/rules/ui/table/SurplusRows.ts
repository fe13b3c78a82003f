import type DecisionTable from "../DecisionTable";
import getText from "../getText";
import Band from "./Band";
import InsertedRows from "./InsertedRows";
import newRecords from "./newRecords";

/** The texts of a row, by the number of the column. */
export type RowTexts = Record<number, string>;

/** Offers to add the rows for which a table had no room when they were pasted. */
export default class SurplusRows {
  readonly band = new Band({ type: "Information", press: () => this.insert() });
  private rows: RowTexts[] = [];

  constructor(private readonly table: DecisionTable) {}

  offer(rows: RowTexts[]): void {
    this.rows = rows;
    const { length } = rows;
    this.band.setText(length ? getText("rowsWithoutRoom", [length]) : "");
    this.band.setAction(length > 1 ? getText("insertRows", [length]) : getText("insertRow"));
  }

  private async insert(): Promise<void> {
    const { rows, table } = this;
    const session = table._oSession;
    let first = 0;
    const isMade = await session?.add(() => {
      first = session.rows.length + 1;
      const columnIds = session.columns.map(({ Id }) => Id);
      for (const [at, texts] of rows.entries()) newRecords.createRow(session, first + at, columnIds, texts);
      return new InsertedRows(first, rows.length);
    });
    if (isMade) table._oRuleGrid.focusCell(first - 1);
    else if (session === table._oSession) this.offer(rows);
  }
}
