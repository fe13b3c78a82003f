import type DecisionTable from "../DecisionTable";
import getText from "../getText";
import Band from "./Band";

/** Offers to take the last change of the rule back. */
export default class UndoOffer {
  readonly band = new Band({ type: "Information", action: getText("undo"), press: () => this.accept() });

  constructor(private readonly table: DecisionTable) {}

  show(): void {
    this.band.setText(this.table._oSession?.undo?.text ?? "");
  }

  async accept(): Promise<void> {
    const session = this.table._oSession;
    const row = session?.undo?.row ?? 1;
    if (await session?.takeBack()) this.table._oRuleGrid.focusCell(row - 1);
  }
}
