import type DecisionTable from "../DecisionTable";
import getText from "../getText";
import Band from "./Band";

/** Tells of the last change of the rule, and offers to take it back. */
export default class UndoOffer {
  readonly band = new Band({ type: "Information", press: () => this.accept() });

  constructor(private readonly table: DecisionTable) {}

  show(): void {
    const { seen, hasSavedEdits, hasEdits } = this.table._oSession ?? {};
    // Beside new edits it would seem to be about them.
    const isSaved = hasSavedEdits && !hasEdits;
    this.band.setText([seen?.undo?.text, isSaved && getText("editsSavedToo")].filter(Boolean).join(" "));
    this.band.setAction(seen?.undo ? getText("undo") : "");
  }

  async accept(): Promise<void> {
    const { row = 1 } = this.table._oSession?.seen.undo ?? {};
    await this.table._oRuleGrid.goOnAfter(this.takeBack(), () => row - 1);
  }

  private async takeBack(): Promise<boolean> {
    const { _oSession: session, _oHistory: history } = this.table;
    const { isEdit } = session?.seen.undo ?? {};
    if (!(await session?.takeBack())) return false;
    if (isEdit) this.table.validate();
    else history.goBack(session?.seen.undo);
    return true;
  }
}
