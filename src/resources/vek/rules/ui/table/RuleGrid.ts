import Text from "vek/m/Text";
import leftEntries from "vek/ui/base/leftEntries";
import type ListBinding from "vek/ui/model/ListBinding";
import type ODataListBinding from "vek/ui/model/odata/v2/ODataListBinding";
import Table from "vek/ui/table/Table";
import type DecisionTable from "../DecisionTable";
import type DecisionTableCell from "../DecisionTableCell";
import type { Selection } from "../editor/Field";
import getText from "../getText";
import cellEntry, { type UserCell } from "./cellEntry";
import columns from "./columns";
import type RuleSession from "./RuleSession";
import TypedAhead from "./TypedAhead";

/** The rule's rows and columns on the screen. They stay for as long as their numbers mean the same. */
export default class RuleGrid {
  readonly grid: Table;
  /** The one that the user was in when the rule began to be read. */
  userCell?: UserCell;
  private ticked: number[] = [];
  /** The one that was open last, and where in its text the user was. */
  leftCell?: { path: string; selection: Selection };
  /** On show when the rule began to be read. */
  private rowCount = 0;

  constructor(private readonly table: DecisionTable) {
    const grid = new Table({
      visibleRowCount: 10,
      visibleRowCountMode: "Fixed",
      enableColumnReordering: false,
      busyIndicatorDelay: 0,
      noData: new Text(),
      selectionMode: { path: "dtModel>/editable", formatter: (may: boolean) => (may ? "MultiToggle" : "None") },
      selectionBehavior: "RowSelector",
      ariaLabelledBy: [`${table.getId()}-title`],
      rowSelectionChange: () => table._rowSelectionChange(),
    });
    grid._bEvenColumns = true;
    grid._updateTableCell = (cell, row) => table._updateTableCell(cell as DecisionTableCell, row);
    // When the app refreshes the model, the cell that the user types in must stay.
    const refreshColumns = () => grid.refreshAggregation("columns");
    const updateColumns = () => {
      const contexts = grid.getBinding<ListBinding>("columns")?.getContexts() ?? [];
      const heads = contexts.map((column) => column.getObject());
      if (!columns.areShownBy(grid, heads)) grid.updateAggregation("columns");
    };
    this.grid = Object.assign(grid, { refreshColumns, updateColumns });
  }

  private get bindings(): ListBinding[] {
    return ["rows", "columns"].flatMap((name) => this.grid.getBinding<ListBinding>(name) ?? []);
  }

  clear(): void {
    this.grid.unbindAggregation("rows").unbindAggregation("columns");
    this.showNote(new Text());
  }

  /** In the place of rows. */
  showNote(note: Parameters<Table["setNoData"]>[0]): void {
    this.grid.destroyNoData().setNoData(note);
  }

  /** The lists would read by themselves in mid-change, and get rows without cells. */
  hold(): void {
    // After a read that failed it is still the one from before.
    if (this.table._internalModel.getProperty("/isRead")) {
      this.userCell = cellEntry.noteUser(this.table);
      this.ticked = this.grid.getSelectedIndices();
    }
    this.rowCount = this.grid._oSource.length;
    for (const binding of this.bindings) binding.suspend();
  }

  /** Whether nothing has come, gone or moved since `hold`. */
  isStillOf({ rows, columns: heads, seen: { moves } }: RuleSession): boolean {
    const isComplete =
      this.bindings.length > 0 && rows.length === this.rowCount && columns.areShownBy(this.grid, heads);
    return isComplete && (!moves || moves.areNone);
  }

  /** After `hold` or `clear`. */
  show(): void {
    const { bindings, table, userCell } = this;
    for (const binding of bindings) binding.resume();
    if (!bindings.length) {
      this.showNote(getText("noRows"));
      table._bindColumns();
      table._bindRows();
      this.bindings.forEach(leaveChangesAlone);
      this.followMoves();
    }
    this.userCell = undefined;
    if (userCell) cellEntry.bringBack(table, userCell);
  }

  /** What the user has ticked, and where he comes back to from a dialog. After a change of his own that starts anew. */
  private followMoves(): void {
    const { moves } = this.table._oSession?.seen ?? {};
    if (!moves) return;
    const indexOf = (former: number) => moves.row(former + 1) - 1;
    this.grid._oFocus.followRows(indexOf);
    for (const index of this.ticked.map(indexOf)) if (index >= 0) this.grid.addSelectionInterval(index, index);
  }

  /**
   * Leads the user to a row once a change is made. What he has typed by then stands there, too. Until then it is a pending
   * change of the model's: a save that is asked for meanwhile takes it along.
   */
  async goOnAfter(change: Promise<boolean>, rowIndex: () => number): Promise<void> {
    const { table } = this;
    const session = table._oSession;
    let isLost = false;
    const enter = (isMade: boolean) => {
      typed.end();
      if (isMade) {
        cellEntry.goOn(table, rowIndex(), typed);
        return;
      }
      const lost = typed.texts.filter(Boolean);
      isLost = lost.length > 0;
      session?.seen.lostTexts.push(...lost);
      if (!table.bIsDestroyed) table._oFindings.show();
    };
    const typed = new TypedAhead(table.lifetime, "cells", () => {
      session?.model._editLater(session.context.getPath(), change, enter);
      leftEntries.tellWithSave(this.bindings, () => isLost);
    });
    const isMade = await change;
    // Otherwise the model enters it, unless it was discarded.
    if (typed.end() && isMade && !typed.hasBegun) cellEntry.goOn(table, rowIndex(), typed);
  }

  /** Unless the user has gone elsewhere meanwhile. */
  focusCell(index: number, column = 1): boolean {
    vek.ui.getCore().applyChanges();
    const active = document.activeElement;
    const isOurs = active === document.body || this.table.getDomRef()?.contains(active);
    if (!isOurs || !this.grid.isActive()) return false;
    this.grid._oFocus.goTo(index, column);
    return true;
  }
}

/**
 * After each change the session reads the whole rule. A list that read its own part before that would show others' rows
 * under the numbers of those that the user writes in.
 */
function leaveChangesAlone(binding: ListBinding): void {
  const list = binding as ODataListBinding;
  const refresh = list._refresh;
  list._refresh = (force, changedKeys, createdTypes) => {
    if (force || !(changedKeys || createdTypes)) refresh.call(list, force);
  };
}
