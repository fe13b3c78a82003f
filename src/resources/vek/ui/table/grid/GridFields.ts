/*
 * Lets a FieldPath walk the fields of a table without knowing the table itself. Questions about
 * rows go to the row source and those about cells to the focus object; nothing is cached, so each
 * answer reflects the present list. An index holds only until the list changes, whereas a FoundRow
 * carries the context by which its row can be found again.
 */
import type { FieldTable } from "vek/m/list/FieldPath";
import type { FoundRow } from "vek/m/list/FoundOrder";
import dom from "vek.util.dom";
import type Table from "../Table";
import type { Cell } from "./CellFocus";
import type { RowContent } from "./RowSource";

/** A grid as those see it who fill in its fields. */
export default class GridFields implements FieldTable {
  constructor(private readonly table: Table) {}

  get length(): number {
    return this.table._oSource.length;
  }

  rowAt(index: number): FoundRow | undefined {
    const { _oSource: source } = this.table;
    const context = source.contextAt(index);
    return context && { context, record: source.recordOf(context) };
  }

  indexOf({ context }: FoundRow): number | undefined {
    const { _oSource: source } = this.table;
    const index = context ? source.indexOf(context) : -1;
    // Undefined means "not known yet": the context still has its object and more rows can follow.
    // A -1 is final, and is also the answer for a FoundRow without a context.
    return index === -1 && source.rows.next && context?.getObject() ? undefined : index;
  }

  around(place: number, most: number): { first: number; entries: (RowContent | undefined)[] } {
    return this.table._oSource.around(place, most);
  }

  isAwaited(index: number): boolean {
    const { _oSource: source } = this.table;
    return index < source.length && !source.hasFailed;
  }

  cellOf(node: Element | null): Cell | undefined {
    return this.table._oFocus.cellOf(node);
  }

  fieldsIn(row: Element | null, place?: number): HTMLElement[] {
    return dom.tabbables(place === undefined ? row : row?.children[place]);
  }

  /**
   * Scrolls first, since only rows in view have elements. The row is looked up again at the end
   * because drawing may have given the index to another row control.
   */
  reveal(index: number): HTMLElement | undefined {
    const { _oSource: source, _oViewport: viewport } = this.table;
    viewport.reveal(index);
    const context = source.contextAt(index);
    const find = () => this.table.getRows().find((row) => row.getIndex() === index);
    // Rows may have moved without having been drawn yet.
    if (context && find()?._oContent?.context !== context) this.table._showRows();
    return context && (find()?.getDomRef() as HTMLElement | undefined);
  }

  focusCell(index: number, place: number): void {
    this.table._oFocus.goTo(index, place);
  }
}
