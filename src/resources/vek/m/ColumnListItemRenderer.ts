/*
 * Draws a table row as a `tr` of cells, and a second `tr` below it for the columns that have moved
 * into the popin. The base renderer leads the drawing of the first line and calls the methods here
 * for its parts; `renderPopin` follows once that line is done. Both lines walk the columns in
 * their shown order and fetch each cell by the column's place in the aggregation. Merging relies
 * on the last value kept in each column, so rows have to be drawn from the top down.
 */
import bindingFaults from "vek/ui/base/bindingFaults";
import Configuration from "vek/ui/core/Configuration";
import type Control from "vek/ui/core/Control";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import log from "vek.util.log";
import type Column from "./Column";
import type ColumnListItem from "./ColumnListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import type Table from "./Table";

/**
 * A header of one of these classes, or of a class derived from one, may serve as a label for
 * cells.
 */
const TEXTUAL_CLASSES = ["vek.m.Text", "vek.m.Label", "vek.m.Link", "vek.m.Title"];
/** The association, and the custom data that says which of its entries the table has added. */
const LABELS = "ariaLabelledBy";

const ColumnListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  // A row outside a table draws nothing. The popin comes after the base drawing because it is a
  // sibling of the row's `tr`, not a part of it.
  render(output: RenderManager, row: ColumnListItem): void {
    const table = row.getTable();
    if (!table) return;
    ListItemBaseRenderer.render.call(this, output, row);
    if (row.getVisible() && table.hasPopin()) this.renderPopin(output, row, table);
  },

  openItemTag(output: RenderManager): void {
    output.openStart("tr");
  },

  closeItemTag(output: RenderManager): void {
    output.close("tr");
  },

  renderLIAttributes(output: RenderManager, row: ColumnListItem): void {
    output.addClass("vekMListTblRow").addClass(row.getVAlign() !== "Inherit" && `vekMListTblRow${row.getVAlign()}`);
  },

  getAriaRole: (): string => "row",

  // With a popin, the label names both lines: a row "r1" gives "r1 r1-sub", where the second is
  // the id that `getPopin` assigns.
  getAriaLabelledBy(row: ColumnListItem): string | undefined {
    return row.getTable()?.hasPopin()
      ? `${row.getId()} ${row.getId()}-sub`
      : ListItemBaseRenderer.getAriaLabelledBy(row);
  },

  writeAriaSelected(output: RenderManager, row: ColumnListItem): void {
    if (row.isSelectable()) output.writeAttribute("aria-selected", row.getProperty("selected"));
  },

  // Leaves the `td` open: the caller writes the content and has to close it.
  openCell(output: RenderManager, row: ColumnListItem, attributes: object): void {
    this.writeAriaSelected(output.openStart("td", { role: "gridcell", ...attributes }), row);
    output.openEnd();
  },

  renderModeContent(output: RenderManager, row: ColumnListItem, control: Control): void {
    this.openCell(output, row, { class: "vekMListTblSelCol" });
    ListItemBaseRenderer.renderModeContent.call(this, output, row, control);
    output.close("td");
  },

  // Empty on purpose: content written straight into a `tr`, outside a cell, would be invalid.
  renderCounter(): void {},

  renderType(output: RenderManager, row: ColumnListItem): void {
    // The cell is written even if this row has nothing to show in it, so that the columns stay
    // aligned, and is then hidden from assistive technology.
    this.openCell(output, row, { class: "vekMListTblNavCol", "aria-hidden": row._needsTypeColumn() ? null : true });
    ListItemBaseRenderer.renderType(output, row);
    output.close("td");
  },

  renderLIContentWrapper(output: RenderManager, row: ColumnListItem): void {
    const table = row.getTable() as Table;
    const cells = row.getCells();
    if (cells.length > table.getColumns().length)
      bindingFaults.tellOfNames(row, `has ${cells.length} cells, and its table fewer columns`);
    // The copies from the last drawing have to go before `renderPopin` adds new ones to the list.
    row._destroyClonedHeaders();
    // `position` is the shown place and `getInitialOrder` the place of the cell. If the third
    // column is shown first, its position is 0, but its cell is `cells[2]`. Cells beyond the
    // number of columns are never reached.
    table.getColumns(true).forEach((column, position) => {
      const cell = cells[column.getInitialOrder()];
      // Columns in the popin are left to `renderPopin`. One that is merely hidden on a narrow
      // screen passes this test: its cell is drawn, with the class that hides it.
      if (!cell || !column.getVisible() || column.isPopin()) {
        column.setIndex(-1);
        return;
      }
      // The comparison stands last because it changes the column's last value and listens to the
      // cell; it must not run for columns that do not merge, or while the table has a popin.
      const isDuplicate = column.getMergeDuplicates() && !table.hasPopin() && repeatsCellAbove(table, column, cell);
      // A cell without custom classes can hold no mark from an earlier drawing, so it is touched
      // only if it is a duplicate now.
      if (isDuplicate || cell.aCustomStyleClasses.length > 0)
        cell.toggleStyleClass("vekMListTblCellDupCnt", isDuplicate);
      const vAlign = column.getVAlign();
      this.openCell(output, row, {
        id: `${row.getId()}_cell${position}`,
        class: ["vekMListTblCell", column.getStyleClass(true), isDuplicate && "vekMListTblCellDup"],
        style: { "vertical-align": vAlign !== "Inherit" && vAlign.toLowerCase(), "text-align": column.getCssAlign() },
        "aria-describedby": column.getHeader()?.getId(),
      });
      // The `td` of a duplicate is always written. Its content is left out unless accessibility is
      // on, when it is needed by those who have the table read out.
      if (!isDuplicate || Configuration.current.getAccessibility()) {
        this.applyAriaLabelledBy(column.getHeader(), cell);
        output.renderControl(column.applyAlignTo(cell));
      }
      output.close("td");
    });
  },

  // Climbs from the control's class through its parents until a listed name turns up, so a
  // subclass of `vek.m.Text` counts as well. Without a control the result is false.
  isTextualControl(control?: Control | null): boolean {
    let metadata: { getName(): string; getParent(): unknown } | undefined = control?.getMetadata();
    while (metadata && !TEXTUAL_CLASSES.includes(metadata.getName()))
      metadata = metadata.getParent() as typeof metadata;
    return Boolean(metadata);
  },

  // Custom data on the cell records which label was added here. That one alone is taken off before
  // a new one is set, so labels the application has given stay, and repeated drawings or a changed
  // header leave no old entries behind. A header that is already among the labels is neither added
  // nor recorded, and so will not be removed later.
  applyAriaLabelledBy(header: Control | null | undefined, cell: Control): void {
    if (!cell.getMetadata().getAssociation(LABELS)) return;
    const former = cell.data(LABELS);
    if (former) cell.data(LABELS, null).removeAssociation(LABELS, former, true);
    if (!header || !this.isTextualControl(header) || cell.getAssociation(LABELS)?.includes(header.getId())) return;
    cell.data(LABELS, header.getId()).addAssociation(LABELS, header, true);
  },

  renderPopin(output: RenderManager, row: ColumnListItem, table: Table): void {
    const related = { "data-vek-ui-related": row.getId() };
    output.openStart("tr", { root: row.getPopin(), class: "vekMListTblSubRow", role: "row", tabindex: -1, ...related });
    this.writeAriaSelected(output, row);
    output.openEnd();
    // A single cell spans the full width of the table, and all popin columns are stacked inside
    // it.
    this.openCell(output, row, { id: `${row.getId()}-subcell`, colspan: table.getColCount() });
    output.open("div", { class: "vekMListTblSubCnt" });

    for (const column of table.getColumns(true)) {
      const cell = row.getCells()[column.getInitialOrder()];
      const display = column.getPopinDisplay();
      let header = column.getHeader();
      // A column with a header but no cell still gets its line, and so does one with a cell but no
      // header.
      if (!column.getVisible() || !column.isPopin() || !(header || cell)) continue;
      output.open("div", { class: ["vekMListTblSubCntRow", column.getStyleClass()] });
      if (header && display !== "WithoutHeader") {
        // The header itself belongs in the table's head, and one control cannot stand in two
        // places, so each row draws a copy. The copy becomes a dependent of the column before it
        // is drawn, and the row notes it for destruction. From here on `header` is the copy, so
        // the cell below is labelled by the text beside it.
        header = header.clone()._asOwnPart();
        column.addDependent(header);
        row._addClonedHeader(header);
        output.open("div", { class: "vekMListTblSubCntHdr" }).renderControl(column.applyAlignTo(header, "Begin"));
        output.close("div").element("div", { class: "vekMListTblSubCntSpr" }, ":");
      }
      if (cell) {
        // Cells in the popin are not merged, so a mark left from an earlier drawing in the row has
        // to go.
        this.applyAriaLabelledBy(header, cell.removeStyleClass("vekMListTblCellDupCnt"));
        output.open("div", { class: `vekMListTblSubCntVal vekMListTblSubCntVal${display}` });
        output.renderControl(column.applyAlignTo(cell, "Begin")).close("div");
      }
      output.close("div");
    }
    output.close("div").close("td").close("tr");
  },
});

/**
 * Compares the cell with the last value kept in its column, and keeps the new value if they
 * differ. For "A", "A", "B" after `clearLastValue`, the first differs from NaN and is kept, the
 * second is a repeat, and the third differs and replaces "A". Detaching the listener before
 * attaching it leaves just one, however often the row is drawn.
 */
function repeatsCellAbove(table: Table, column: Column, cell: Control): boolean {
  // "getText" gives the name and no arguments; "data#key" gives the method `data` and the argument
  // "key". Arguments are always strings.
  const [name, ...args] = column.getMergeFunctionName().split("#");
  const read: unknown = Reflect.get(cell, name);
  if (typeof read !== "function") {
    log.warning(`mergeFunctionName property is defined on ${column} but this is not function of ${cell}`);
    return false;
  }
  // Many cells change their text in place, of which their row hears nothing.
  cell.detachEvent("_change", table._redrawAll, table).attachEvent("_change", table._redrawAll, table);
  const value = read.apply(cell, args);
  // Strict equality: two objects with the same content do not count as a repeat, and neither does
  // NaN after NaN.
  if (value === column.getLastValue()) return true;
  column.setLastValue(value);
  return false;
}

export default ColumnListItemRenderer;
