import getMText from "vek/m/helpers/getText";
import showing from "vek/ui/base/showing";
import printing from "vek/ui/core/printing";
import RenderLoop from "vek/ui/core/RenderLoop";
import setAttribute from "vek/ui/core/util/setAttribute";
import tellOfNoRows from "vek/ui/core/util/tellOfNoRows";
import dom from "vek.util.dom";
import type Table from "../Table";
import ColumnPlan from "./ColumnPlan";
import RowSlots from "./RowSlots";
import rowMarkup from "./rowMarkup";

/** Rows of unknown height can ask for other rows; that settles within a few passes. */
const MOST_PASSES = 5;
/** Some fifteen sheets. Drawing more would take the browser too long. */
const MOST_ON_PAPER = 300;
/** The page stands still while they are drawn. */
const MOST_COPIED = 2000;

/** Decides when the rows are brought up to date: with a drawing, a change of size or of the data, and on scrolling. */
export default class RowDisplay {
  private readonly slots: RowSlots;
  /** The markup is that of the present plan, and can be patched. */
  private isAttached = false;
  private isShowing = false;
  /** The data have changed since the rows were brought up to date. */
  isDue = false;
  private hasLostFocus = false;
  private first = 0;
  private screenPosition?: number;

  constructor(private readonly table: Table) {
    this.slots = new RowSlots(table);
  }

  get isDrawn(): boolean {
    return this.isAttached && !!this.table.getDomRef("body");
  }

  prepare(): void {
    const { table } = this;
    const plan = new ColumnPlan(table);
    const hadFocus = !!table._oFocus.getWork();
    this.isAttached = false;
    table.lifetime.renew("drawing");
    if (!plan.hasCellsOf(table._oPlan)) this.slots.clear();
    table._oPlan = plan;
    if (table.getVisible()) this.fill(null);
    this.hasLostFocus = hadFocus && !table._oFocus.getWork();
  }

  attach(): void {
    const { table } = this;
    const drawing = table.lifetime.renew("drawing");
    for (const part of [table._oViewport, table._oSideways, table._oFocus, table._oColumnDrag]) part.attach(drawing);
    for (const bar of ["vsb", "hsb"]) {
      // The focus stays where it is.
      drawing.listen(table.getDomRef(bar) as HTMLElement, "mousedown", (event) => event.preventDefault());
    }
    this.isAttached = true;
    this.slots.markAll();
    this.measure();
    this.show();
    if (this.hasLostFocus) {
      table._oFocus.comeBack();
      table._oKeyboard.path.lose();
    }

    const watched = ["frame", "head", "probe", "sheet"].flatMap((suffix) => table.getDomRef(suffix) ?? []);
    const sizes = () => [
      watched.map((node) => node.offsetWidth),
      watched.slice(0, -1).map((node) => node.offsetHeight),
    ];
    let known = String(sizes());
    const onResize = () => {
      if (known === String(sizes())) return;
      this.resize();
      known = String(sizes());
    };
    const observer = drawing.own(new ResizeObserver(() => drawing.frame("resize", onResize)));
    for (const node of watched) observer.observe(node);
    drawing.own(printing.join(() => this.fitPaper()));
  }

  /** Changes of the data are gathered until the next drawing pass. */
  schedule(): void {
    this.slots.markAll();
    if (this.isDue) return;
    this.isDue = true;
    RenderLoop.addPrerenderingTask(() => {
      this.isDue = false;
      if (this.table.bIsDestroyed) return;
      this.table._oSource.selection.settle();
      this.followWork();
      this.table._oFocus.followRecord();
      // A drawing that is due anyway shows the rows itself.
      if (this.table._sPending !== "whole") this.show();
    });
  }

  /** The view goes along with the row that the user types in, also where his own entry has sorted it away. */
  private followWork(): void {
    const { _oFocus: focus, _oSource: source, _oViewport: viewport } = this.table;
    const work = focus.getWork();
    const context = work?.isEditing ? work.row._oContent?.context : undefined;
    const index = context ? source.indexOf(context) : -1;
    if (!work || index < 0 || (index >= viewport.first && index < viewport.first + viewport.slotCount - 1)) return;
    viewport.position = Math.max(viewport.position + index - work.row.getIndex(), 0);
  }

  show(): void {
    const { table } = this;
    if (this.isShowing) this.schedule();
    if (this.isShowing || !this.isDrawn) return;
    this.isShowing = true;
    try {
      if (this.isForPaper) this.showOnPaper();
      for (let pass = 0, isSettled = this.isForPaper; pass < MOST_PASSES && !isSettled; pass++) {
        this.fill(table.getDomRef("body"));
        if (!this.isDrawn) return;
        table._updateTableContent();
        isSettled = table._oViewport.layOut();
      }
    } finally {
      this.isShowing = false;
    }
    table._oKeyboard.path.goOn();
    table.fireEvent("_rowsUpdated");
  }

  /**
   * What a function makes of each row. Those out of view are there just as long as it takes. Nothing if they are too many, or
   * have yet to be read.
   */
  readRows<Found>(indices: number[], read: (row: Element) => Found): Found[] | undefined {
    if (!this.isDrawn || indices.length > MOST_COPIED) return undefined;
    const found: Found[] = [];
    const rest = new Set(indices);
    const take = () => {
      const rows = this.table.getRows().filter((row) => row._oContent && rest.delete(row.getIndex()));
      return rows.map((row) => found.push(read(row.getDomRef() as Element)));
    };
    const isInView = indices.every((index) => this.table.getRows().some((row) => row.getIndex() === index));
    if (isInView) take();
    else RenderLoop.renderPendingUIUpdates("before copying");
    for (const first of rest) {
      this.showPart(first);
      if (!take().length) break;
    }
    if (!isInView) {
      this.show();
      RenderLoop.renderPendingUIUpdates("copied");
    }
    return rest.size ? undefined : found;
  }

  /** In the rows that are there: the cells of new ones can get their first values later, as they do over OData V4. */
  private showPart(first: number): void {
    const { table } = this;
    const { length } = table.getRows();
    const known = table._oSource.around(first, 2 * length);
    const entries = Array.from({ length }, (_, slot) => known.entries[first - known.first + slot]);
    this.slots.show(first, entries, table.getDomRef("body"));
    table._updateTableContent();
    // Not every cell changes in place.
    RenderLoop.renderPendingUIUpdates("copying");
  }

  private fitPaper(): void {
    const { _oViewport: viewport, _bVariableRowHeightEnabled: isBesideDrawing } = this.table;
    if (!this.isDrawn) return;
    if (printing.isOnPaper) this.screenPosition ??= viewport.position;
    if (isBesideDrawing) this.measure();
    this.show();
    if (printing.isOnPaper || this.screenPosition === undefined) return;
    viewport.scrollTo(this.screenPosition);
    this.screenPosition = undefined;
  }

  /** Rows of other heights stand beside a drawing, which has to show the same. */
  private get isForPaper(): boolean {
    return printing.isOnPaper && !this.table._bVariableRowHeightEnabled && this.table._oSource.length > 0;
  }

  /** All that is at hand, or else a part that holds the view. Position and selection are left alone. */
  private showOnPaper(): void {
    const { table } = this;
    const { first, entries } = table._oSource.around(table._oViewport.first, MOST_ON_PAPER);
    this.slots.show(first, entries, table.getDomRef("body"));
    table._updateTableContent();
    const [note, { length, isCounted }] = [table.getDomRef("paperNote"), table._oSource];
    const total = isCounted ? length : "…";
    if (note) dom.setText(note, entries.length < length ? getMText("LIST_GROWING_COUNT", [entries.length, total]) : "");
  }

  /** Patches rows, cells and what the table says about them. */
  refresh(): void {
    const { table } = this;
    if (!this.isDrawn) return;
    const source = table._oSource;
    const { length } = source;
    this.slots.refresh();

    const grid = table.getDomRef("grid");
    const headerRows = table.getDomRef("head")?.childElementCount ?? 0;
    setAttribute(grid, "aria-rowcount", String(!length || source.isCounted ? headerRows + length : -1));
    setAttribute(grid, "aria-busy", source.isLoading && "true");
    const isAwaiting = source.isOutdated || source.selection.awaited.isOpen;
    table.getDomRef("body")?.classList.toggle("vekUiTableOutdated", isAwaiting);
    const isEmpty = table._oPlan.columns.length === 0 || (length === 0 && !source.isWaiting);
    const notice = table.getDomRef("noData");
    notice?.toggleAttribute("hidden", !isEmpty);
    const text = notice?.querySelector(":scope > .vekUiTableEmptyText");
    if (text) tellOfNoRows(text, rowMarkup.emptyText(table), source.hasFailed ? source.binding : undefined);
    const { selection } = source;
    rowMarkup.patchCheckBox(table.getDomRef("selectAll"), selection.indices.size > 0 && (selection.isWhole || "mixed"));
  }

  private fill(body: HTMLElement | null): void {
    const { table } = this;
    const [source, viewport] = [table._oSource, table._oViewport];
    viewport.limit(source.length);
    const { first, slotCount } = viewport;
    if (first !== this.first) source.retry();
    this.first = first;
    showing.run(table, () => table.setProperty("firstVisibleRow", first, true));
    this.slots.show(first, source.read(first, slotCount, table.getThreshold()), body);
  }

  private measure(): void {
    const { table } = this;
    table._oSideways.measure();
    table._oSideways.restore();
    table._oViewport.measure();
    if (table.getVisibleRowCountMode() === "Auto")
      showing.run(table, () => table.setProperty("visibleRowCount", table._oViewport.pageSize, true));
  }

  private resize(): void {
    const { table } = this;
    if (!this.isDrawn) return;
    const work = table._oFocus.getWork();
    this.measure();
    // An on-screen keyboard takes room just when the user starts to type.
    if (work?.isEditing) table._oViewport.reveal(work.row.getIndex());
    this.show();
  }
}
