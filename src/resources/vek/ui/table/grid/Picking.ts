import type { ControlEvent } from "vek.util.events";
import type Table from "../Table";
import type { Reach } from "./AwaitedPick";

const INTERACTIVE = "a[href], button, input, select, textarea, [contenteditable], [tabindex]";

/** What a press in the grid does, and how the user selects rows in each of the modes. */
export default class Picking {
  /** The range that Shift and the arrows have made so far, and what was selected before. */
  private stretch?: { start: number; at: number; before: ReadonlySet<number>; state: ReadonlySet<number> };

  constructor(private readonly table: Table) {}

  ontap(event: ControlEvent): void {
    const { table } = this;
    const { target } = event;
    const cell = table._oFocus.meantCellOf(target);
    if (!cell || event.isMarked() || target.closest(INTERACTIVE) !== cell.node) return;
    const { index, place } = cell;
    const isSelector = place < table._oPlan.offset;

    if (index < 0) {
      if (target.closest(".vekUiTableColRsz") || table._oColumnDrag.hasJustEnded) return;
      if (target.closest(".vekUiTableColFilter")) table._oArranging.openFilter(place);
      else table._pressHeader(place);
    } else if (target.matches(".vekUiTableTreeIcon") && table._turnNode(index)) {
      event.setMarked();
    } else if (isSelector || table.getSelectionBehavior() !== "RowSelector") {
      const isAlone = table.getSelectionMode() === "Multi" && !isSelector && !event.ctrlKey && !event.metaKey;
      if (event.shiftKey) this.pickRange(index);
      else if (isAlone) this.byUser(() => table.setSelectedIndex(index));
      else this.toggle(index);
    }
  }

  /** Shift and a click select rows, not the text between them. */
  onmousedown(event: ControlEvent): void {
    if (event.shiftKey && this.isMultiple && this.table._oFocus.cellOf(event.target)) {
      if (event.target.closest(INTERACTIVE)?.matches(".vekUiTableCell")) getSelection()?.removeAllRanges();
    }
  }

  onmouseover(event: ControlEvent): void {
    if (event.isMarked("delayedMouseEvent")) return;
    const row = event.target.closest(".vekUiTableTr");
    this.table._setHoveredRow(this.table.getRows().findIndex((each) => each.getId() === row?.id));
  }

  onmouseout(): void {
    this.table._setHoveredRow(-1);
  }

  toggle(index: number): void {
    const { table } = this;
    this.byUser(() => {
      if (table.isIndexSelected(index)) table.removeSelectionInterval(index, index);
      else table.addSelectionInterval(index, index);
    });
  }

  /** Adds the rows from the one selected last to this one. */
  pickRange(index: number): void {
    const { table } = this;
    const { _oSource: source } = table;
    const start = source.selection.rangeStart ?? index;
    const isRead = !this.isMultiple || source.areAtHand(start, index);
    // The row that was pressed is there in any case.
    this.byUser(() => table.addSelectionInterval(isRead ? start : index, index));
    if (!isRead) this.pickOnceRead(start, index);
  }

  private pickOnceRead(start: number, index: number): void {
    const { _oSource: source } = this.table;
    // Others may come before them until all are read.
    const [first, last] = [start, index].map((end) => source.contextAt(end));
    this.pickRead(() => {
      const from = first ? source.indexOf(first) : start;
      const to = last ? source.indexOf(last) : index;
      // The next one has taken the place of a row that is gone.
      return to < 0 ? undefined : [from < 0 ? start : from, to];
    });
  }

  /** One step of Shift and an arrow: onwards it selects, and back it deselects what it has selected. */
  extend(from: number, to: number): void {
    const { table } = this;
    const { _oSource: source } = table;
    const { selection } = source;
    if (to === from || to >= source.length) return;
    // After any other change of the selection, or of the rows, a new range begins.
    const goesOn =
      this.stretch?.at === from && [this.stretch.state, selection.awaited.outcome].includes(selection.indices);
    const { start, before } =
      goesOn && this.stretch ? this.stretch : { start: from, before: new Set(selection.indices) };
    const isBack = this.isMultiple && Math.abs(to - start) < Math.abs(from - start);
    this.byUser(() => {
      if (!isBack) table.addSelectionInterval(from, to);
      else if (!before.has(from)) table.removeSelectionInterval(from, from);
    });
    // A held key is quicker than a slow line.
    if (this.isMultiple && (selection.awaited.isOpen || !source.areAtHand(start, to))) this.pickOnceRead(start, to);
    this.stretch = { start, before, at: to, state: selection.indices };
  }

  /** @returns False where the user cannot select all. */
  toggleAll(): boolean {
    const { table } = this;
    if (!this.offersAll) return false;
    if (table._oSource.selection.isSeen) this.byUser(() => table.clearSelection());
    else this.pickRead();
    return true;
  }

  private pickRead(reach?: Reach): void {
    const { _oSource: source, _oDisplay: display } = this.table;
    if (source.isOutdated) return;
    this.stretch = undefined;
    source.selection.awaited.begin(reach);
    display.refresh();
  }

  get isMultiple(): boolean {
    return this.table.getSelectionMode().startsWith("Multi");
  }

  get offersAll(): boolean {
    return this.isMultiple && this.table.getEnableSelectAll();
  }

  /** Who has just asked for others doesn't mean the rows that are still there. */
  private byUser(change: () => void): void {
    const { selection, isOutdated } = this.table._oSource;
    if (!isOutdated) selection.byUser(change);
  }
}
