/*
 * Removes a column from a rule and keeps what is needed to make it again. The details and cell
 * texts are read before the column goes; follow then renumbers the place and the rows when others
 * move, and apply creates the column and its cells from those numbers.
 */
import type Context from "vek/ui/model/Context";
import type { Values } from "vek/ui/model/types";
import getText from "../getText";
import cellOf from "./cellOf";
import newRecords from "./newRecords";
import type Reversal from "./Reversal";
import type RuleSession from "./RuleSession";
import type { Moves } from "./TableContent";

/** Puts a column back between its neighbours, with the cells of the rows that are still there. */
export default class DeletedColumn implements Reversal {
  readonly row = 1;

  private constructor(
    private place: number,
    /** Those of its condition or of its result. */
    private readonly details: Values,
    private readonly isResult: boolean,
    private cells: { row: number; text: string }[],
  ) {}

  /** Takes leave of a column, which is still there. */
  static remove(session: RuleSession, column: Context): DeletedColumn {
    const { Id } = column.getObject();
    // A column with a Result counts as a result column. Otherwise its Condition is read, and
    // without one the four details stay undefined.
    const result: Values | undefined = column.getProperty("Result");
    const { Expression, FixedOperator, ValueOnly, Description } = column.getProperty("Condition") ?? {};
    const details = result
      ? {
          name: result.DataObjectAttributeName,
          paramId: result.DataObjectAttributeId,
          businessDataType: result.BusinessDataType,
        }
      : { Expression, FixedOperator, ValueOnly, Description };
    const keys: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
    const cells = keys.flatMap((key) => {
      const cell = cellOf(session.model, key, Id);
      const { RowId: row, Content: text } = session.model.getProperty(`/${cell}`) ?? {};
      // A cell whose record or row number is missing is left out.
      return row ? { row, text } : [];
    });
    session.remove(column.getPath());
    return new DeletedColumn(Id, details, !!result, cells);
  }

  get text(): string {
    return getText(this.isResult ? "resultDeleted" : "conditionDeleted");
  }

  follow({ row, columnPlace }: Moves): boolean {
    this.place = columnPlace(this.place);
    // A text kept for row 3 belongs to row 4 once a row has been put in above it.
    this.cells = this.cells.map((cell) => ({ ...cell, row: row(cell.row) }));
    return true;
  }

  apply(session: RuleSession): undefined {
    // Turns the list into texts by row number: "a" in row 2 and "b" in row 5 become { 2: "a", 5:
    // "b" }.
    const contents = Object.fromEntries(this.cells.map(({ row, text }) => [row, text]));
    if (this.isResult) newRecords.createResult(session, this.place, this.details);
    else newRecords.createCondition(session, this.place, this.details);
    newRecords.createCellsOfColumn(session, this.place, contents);
  }
}
