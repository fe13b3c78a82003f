import getText from "../getText";
import cellOf from "./cellOf";
import type Reversal from "./Reversal";
import type RuleSession from "./RuleSession";
import type { Moves } from "./TableContent";

export interface Cell {
  row: number;
  column: number;
  former: string;
  entry: string;
}

/** Gives cells back the texts that others were pasted over. */
export default class PastedCells implements Reversal {
  readonly isEdit = true;

  constructor(private cells: Cell[]) {}

  get text(): string {
    return getText("cellsPasted", [this.cells.length]);
  }

  get row(): number {
    return this.cells[0].row;
  }

  follow({ row, column }: Moves): boolean {
    const moved = this.cells.map((cell) => ({ ...cell, row: row(cell.row), column: column(cell.column) }));
    this.cells = moved.filter((cell) => cell.row && cell.column);
    return this.cells.length > 0;
  }

  /** What has been written there since stays. */
  apply({ context, model }: RuleSession): undefined {
    const rows: string[] = context.getProperty("DecisionTable/DecisionTableRows") ?? [];
    for (const { row, column, former, entry } of this.cells) {
      const path = `/${cellOf(model, rows[row - 1], column)}/Content`;
      if (model.getProperty(path) === entry) model.setProperty(path, former);
    }
  }
}
