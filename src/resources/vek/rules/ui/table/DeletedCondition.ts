/*
 * Takes a condition column out of a rule and can create it again. Its fields and cell texts must
 * be read before the removal, as they come from the records in the model. Until apply runs, follow
 * has to learn of the moves of rows and columns, or the texts would land in the wrong rows.
 */
import type Context from "vek/ui/model/Context";
import type { Values } from "vek/ui/model/types";
import getText from "../getText";
import cellOf from "./cellOf";
import newRecords from "./newRecords";
import type Reversal from "./Reversal";
import type RuleSession from "./RuleSession";
import type { Moves } from "./TableContent";

/** Puts a condition back between its neighbours, with the cells of the rows that are still there. */
export default class DeletedCondition implements Reversal {
  readonly text = getText("conditionDeleted");
  readonly row = 1;

  private constructor(
    private place: number,
    private readonly condition: Values,
    private cells: { row: number; text: string }[],
  ) {}

  /** Takes leave of a column, which is still there. */
  static remove(session: RuleSession, column: Context): DeletedCondition {
    const { Id } = column.getObject();
    const { Expression, FixedOperator, ValueOnly, Description } = column.getProperty("Condition") ?? {};
    const keys: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
    const cells = keys.flatMap((key) => {
      const cell = cellOf(session.model, key, Id);
      const { RowId: row, Content: text } = session.model.getProperty(`/${cell}`) ?? {};
      // flatMap drops the empty list, so a cell without a record or row number leaves no trace.
      return row ? { row, text } : [];
    });
    session.remove(column.getPath());
    return new DeletedCondition(Id, { Expression, FixedOperator, ValueOnly, Description }, cells);
  }

  follow({ row, columnPlace }: Moves): boolean {
    // The place starts as the column's Id at its removal and shifts with its neighbours.
    this.place = columnPlace(this.place);
    this.cells = this.cells.map((cell) => ({ ...cell, row: row(cell.row) }));
    // Holds even when no cell is left, as the condition itself can still be put back.
    return true;
  }

  apply(session: RuleSession): undefined {
    const contents = Object.fromEntries(this.cells.map(({ row, text }) => [row, text]));
    newRecords.createCondition(session, this.place, this.condition);
    newRecords.createCellsOfColumn(session, this.place, contents);
  }
}
