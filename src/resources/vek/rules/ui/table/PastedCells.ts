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

/** Gives cells back the texts that others were pasted or written over. */
export default class PastedCells implements Reversal {
  readonly isEdit = true;

  /** @param onTakenBack Takes back what else has come with them. */
  constructor(
    private cells: Cell[],
    private readonly onTakenBack?: () => void,
  ) {}

  get text(): string {
    return getText("cellsPasted", [this.cells.length]);
  }

  get row(): number {
    return this.cells[0].row;
  }

  get column(): number {
    return this.cells[0].column;
  }

  /** Whether something of it still stands there. */
  isThere(session: RuleSession): boolean {
    return this.placesIn(session).some(({ path, entry }) => session.model.getProperty(path) === entry);
  }

  follow({ row, column }: Moves): boolean {
    const moved = this.cells.map((cell) => ({ ...cell, row: row(cell.row), column: column(cell.column) }));
    this.cells = moved.filter((cell) => cell.row && cell.column);
    return this.cells.length > 0;
  }

  /** What has been written there since stays. */
  apply(session: RuleSession): undefined {
    const { model } = session;
    for (const { path, former, entry } of this.placesIn(session)) {
      if (model.getProperty(path) === entry) model.setProperty(path, former);
    }
    this.onTakenBack?.();
  }

  private placesIn({ model, rowKeys }: RuleSession) {
    return this.cells.map((cell) => ({
      ...cell,
      path: `/${cellOf(model, rowKeys[cell.row - 1], cell.column)}/Content`,
    }));
  }
}
