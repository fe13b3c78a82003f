import userWork from "vek/ui/base/userWork";
import type Control from "vek/ui/core/Control";
import RenderManager from "vek/ui/core/RenderManager";
import Row from "../Row";
import type Table from "../Table";
import type { RowContent } from "./RowSource";
import rowMarkup from "./rowMarkup";

/**
 * The row controls of a table. A record keeps its row for as long as it is in view; the rows that scroll out come back
 * at the other end. Only the row that the user works in is never reused: what it holds, or has opened, is meant for
 * its record.
 */
export default class RowSlots {
  private serial = 0;
  /** The rows whose cells have not heard of their record yet. */
  private readonly untold = new Set<Row>();
  /** Rows that have left the table, while what was opened from them may still ask them for their record. */
  private asking: Row[] = [];

  constructor(private readonly table: Table) {}

  /** @param body Where the rows are changed in place; none while the whole table is about to be drawn. */
  show(first: number, entries: (RowContent | undefined)[], body: HTMLElement | null): void {
    const { table } = this;
    this.endAnswered();
    const focused = table._oFocus.getWork();
    const kept = this.match(entries);
    const hasLeft = focused && !kept.includes(focused.row);
    const formerIndex = focused?.row.getIndex() ?? 0;
    const context = focused?.row._oContent?.context;
    if (hasLeft && focused.isEditing) this.retire(focused.row);
    if (table.bIsDestroyed) return;

    const free = table.getRows().filter((row) => !kept.includes(row));
    const added: Row[] = [];
    const modelName = table._oSource.getInfo()?.model;
    const rows = entries.map((entry, slot) => {
      const row = kept[slot] ?? free.shift() ?? this.create();
      if (row._oContent?.context !== entry?.context || row.getIndex() !== first + slot) this.untold.add(row);
      row._show(first + slot, entry, modelName);
      if (!row.getParent()) added.push(row);
      return row;
    });
    for (const row of free) row.destroy(true);
    for (const row of added) table.addAggregation("rows", row, true);
    table.mAggregations.rows = rows;

    if (!body) return;
    this.draw(added, body);
    arrange(rows, (!hasLeft && focused?.row) || kept.find(Boolean) || rows[0]);
    if (!hasLeft) return;
    const { place, isEditing } = focused;
    table._oFocus.comeAlong(formerIndex, { context, place, isEditing });
    table._oKeyboard.path.lose();
  }

  /** For other columns. */
  clear(): void {
    const focused = this.table._oFocus.getWork();
    if (focused?.isEditing) this.retire(focused.row);
    this.table.destroyAggregation("rows", true);
  }

  /** The next `refresh` reaches all cells. */
  markAll(): void {
    for (const row of this.table.getRows()) this.untold.add(row);
  }

  /** Brings the drawn rows in line with their records. */
  refresh(): void {
    const { table } = this;
    const untold = new Set(this.untold);
    this.untold.clear();
    for (const [slot, row] of table.getRows().entries()) {
      rowMarkup.patch(table, row, slot);
      const cells = untold.has(row) && (row.getDomRef() as HTMLTableRowElement | null)?.cells;
      if (!cells) continue;
      for (const [at, cell] of row._aCells.entries()) {
        const node = cells[at + table._oPlan.offset];
        if (cell) table._updateTableCell(cell, row._oContent?.context, node, row.getIndex());
      }
    }
  }

  /** By slot: the row that shows this record already. */
  private match(entries: (RowContent | undefined)[]): (Row | undefined)[] {
    const byRecord = new Map(this.table.getRows().map((row) => [row._oContent?.record, row]));
    return entries.map((entry) => {
      const row = entry && byRecord.get(entry.record);
      byRecord.delete(entry?.record);
      return row;
    });
  }

  /** What was typed goes to its record, unless the table has got another model. */
  private retire(row: Row): void {
    const { table } = this;
    const rows = table.getRows();
    table._oKeyboard.path.notice({ first: rows[0].getIndex(), entries: rows.map(({ _oContent }) => _oContent) });
    if (row._oContent?.context.getModel() === row.getModel(row._sModelName)) table._oFocus.leaveControl(row);
    if (!isAsking(row)) {
      row.destroy(true);
      return;
    }
    row.getDomRef()?.remove();
    // Nothing of it is to be drawn any more.
    row.iSuppressInvalidate++;
    table.mAggregations.rows = table.getRows().filter((other) => other !== row);
    this.asking.push(table.lifetime.own(row));
  }

  private endAnswered(): void {
    for (const row of this.asking) if (!isAsking(row)) row.destroy(true);
    this.asking = this.asking.filter((row) => !row.bIsDestroyed);
  }

  private create(): Row {
    const { table } = this;
    const suffix = `row${this.serial++}`;
    const row = new Row(`${table.getId()}-${suffix}`)._asOwnPart();
    row._aCells = table._oPlan.columns.map((column) => {
      const cell: Control | undefined = column.getTemplate()?.clone(suffix);
      if (!cell) return undefined;
      if (table.getColumnHeaderVisible() && cell.getMetadata().getAssociation("ariaLabelledBy")) {
        cell.addAssociation("ariaLabelledBy", column.getId());
      }
      row.addCell(cell);
      return cell;
    });
    return row;
  }

  private draw(rows: Row[], body: HTMLElement): void {
    if (!rows.length) return;
    const output = new RenderManager();
    for (const row of rows) rowMarkup.write(output, this.table, row);
    output.flush(body, true, true);
  }
}

const isAsking = (row: Row): boolean => userWork.in([row]).some(({ kind }) => kind === "popup");

/** Moves the other nodes around that of the pivot: a node that is moved loses the focus. */
function arrange(rows: Row[], pivot: Row): void {
  const nodes = rows.map((row) => row.getDomRef() as HTMLElement);
  const at = rows.indexOf(pivot);
  for (let slot = at - 1; slot >= 0; slot--) {
    if (nodes[slot].nextSibling !== nodes[slot + 1]) nodes[slot + 1].before(nodes[slot]);
  }
  for (let slot = at + 1; slot < nodes.length; slot++) {
    if (nodes[slot].previousSibling !== nodes[slot - 1]) nodes[slot - 1].after(nodes[slot]);
  }
}
