import type Lifetime from "vek/ui/util/Lifetime";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type ColumnListItem from "../ColumnListItem";
import type Table from "../Table";
import FieldPath, { type FieldCell, type FieldTable } from "./FieldPath";
import type { FoundRow } from "./FoundOrder";
import keyName from "./keyName";

const ROW = ".vekMLIB, .vekMListTblSubRow";
const OWNER = "data-vek-ui-related";
/** So many below are read before the user gets there: only in a field can a word be composed, as in Japanese. */
const ROWS_AHEAD = 4;

/** The fields in a table's cells as those see them who fill them in: Enter leads from one to that below. */
export default class ColumnFields implements FieldTable {
  private readonly path = new FieldPath(this);

  constructor(private readonly table: Table) {}

  /** For the markup of one drawing. */
  attach(drawing: Lifetime): void {
    const root = this.table.getDomRef() as HTMLElement;
    const early = { capture: true };
    drawing.listen(root, "keydown", (event) => this.hearKey(event), early);
    drawing.listen(root, "pointerdown", () => this.path.end(), early);
    drawing.listen(root, "focusin", ({ relatedTarget }) => {
      if (relatedTarget && !dom.containsOrEquals(root, relatedTarget)) this.path.end();
    });
    // The drawing first gives the focus back to where it was.
    queueMicrotask(() => this.path.goOn());
  }

  /** Once the field has taken the entry. @returns Whether the key has led on. */
  takeEnter(event: ControlEvent): boolean {
    const cell = event.isDefaultPrevented() ? undefined : this.cellOf(event.target);
    if (!cell || event.target === cell.node || !this.path.take(event, keyName(event), cell)) return false;
    event.preventDefault();
    event.setMarked();
    return true;
  }

  /** To be called before rows go. */
  notice(): void {
    this.path.notice();
  }

  /** To be called when the row that had the focus has gone, and another one has it. */
  lose(): void {
    this.path.lose();
  }

  private hearKey(event: KeyboardEvent): void {
    const cell = this.cellOf(event.target as Element);
    if (!cell) return;
    if (event.target !== cell.node) this.path.keepOrder(cell, event.target as HTMLElement);
    else if (this.path.take(event, keyName(event), cell)) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  get length(): number {
    return this.rows().length + (this.hasMore ? 1 : 0);
  }

  rowAt(index: number): FoundRow | undefined {
    const row = this.rows()[index];
    return row?.getDomRef() ? this.find(row) : undefined;
  }

  indexOf({ context, record }: FoundRow): number {
    const rows = this.rows().map((row) => this.find(row));
    const index = context ? rows.findIndex((row) => row.context === context) : -1;
    return index < 0 ? rows.findIndex((row) => row.record === record) : index;
  }

  around(place: number, most: number): { first: number; entries: FoundRow[] } {
    const first = Math.max(place - most / 2, 0);
    const rows = this.rows().slice(first, first + most);
    return { first, entries: rows.map((row) => this.find(row)) };
  }

  /** A row that is there may have yet to be drawn. */
  isAwaited(index: number): boolean {
    return index < this.rows().length || this.table._oUpdates.isWaiting;
  }

  cellOf(node: Element | null): FieldCell | undefined {
    const line = node?.closest(ROW);
    const id = line?.getAttribute(OWNER) ?? line?.id;
    const rows = this.rows();
    const index = rows.findIndex((row) => row.getId() === id);
    const row = rows[index]?.getDomRef() as HTMLElement | undefined;
    const place = rows[index]?.getCells().findIndex((cell) => dom.containsOrEquals(cell.getDomRef(), node));
    return row && { node: row, index, place };
  }

  fieldsIn(row: Element | null, place?: number): HTMLElement[] {
    const item = this.rows().find((each) => each.getDomRef() === row);
    if (place === undefined) return item?.getTabbables().get() ?? [];
    return dom.tabbables(item?.getCells()[place]?.getDomRef());
  }

  reveal(index: number): HTMLElement | undefined {
    const rows = this.rows();
    const isAhead = rows[index] && (rows[index + ROWS_AHEAD] || this.table._oUpdates.hasFailed);
    // It may be there at once, and the rows in another order by then.
    if (!isAhead) this.table._oGrowingDelegate?.requestNewPage();
    const item = rows[index] ?? this.rows()[index];
    const row = item?.getDomRef() as HTMLElement | undefined;
    // The field may be in either line.
    for (const line of row ? [item._oPopin?.getDomRef(), row] : []) line?.scrollIntoView({ block: "nearest" });
    return row;
  }

  focusCell(index: number): void {
    const drawn = this.rows().filter((row) => row.getDomRef());
    drawn[Math.min(index, drawn.length - 1)]?.focus();
  }

  /** In the order in which they are seen. */
  private rows(): ColumnListItem[] {
    const rows = this.table.getVisibleItems().filter((item) => !item.isGroupHeader()) as ColumnListItem[];
    return this.growsUpwards ? rows.reverse() : rows;
  }

  private get growsUpwards(): boolean {
    return this.table.getGrowing() && this.table.getGrowingDirection() === "Upwards";
  }

  private get hasMore(): boolean {
    return this.table.getGrowing() && !this.growsUpwards && this.table._oUpdates.hasMore;
  }

  private find(row: ColumnListItem): FoundRow {
    const info = this.table.getBindingInfo("items");
    const context = (info && row.getBindingContext(info.model)) || undefined;
    return { context, record: context ? context.getModel().keyOf(context) : row };
  }
}
