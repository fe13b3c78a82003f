/*
 * Writes the markup of a grid table: toolbar, extensions, a scrolling port with the grid in it,
 * the text for an empty table, and two scroll bars. `render` builds the frame and hands the inner
 * parts to the helper functions, which all write in document order to the same output. Columns,
 * widths and header levels come from the table's `_oPlan`, and the body rows from `getRows` by way
 * of `rowMarkup`. The ids made from the table's id give other code its way to the parts, as
 * `getFocusDomRef` does with `-port`, so they must stay in step.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./getText";
import type { HeaderCell } from "./grid/layOutHeader";
import rowMarkup from "./grid/rowMarkup";
import type Table from "./Table";

const TableRenderer = {
  render(output: RenderManager, table: Table): void {
    const id = table.getId();
    const isAuto = table.getVisibleRowCountMode() === "Auto";
    // With a `rowHeight` of 0 the value of `--row` is `false` instead of "0px", which leaves the
    // height to the density.
    output.open("div", {
      root: table,
      class: ["vekUiTable", isAuto && "vekUiTableAuto"],
      style: { width: table.getWidth(), "--row": table.getRowHeight() > 0 && `${table.getRowHeight()}px` },
      title: table.getTooltip_AsString(),
    });
    const toolbar = table.getToolbar();
    // A hidden toolbar gets no wrapper either, whereas an extension gets its wrapper without such
    // a check.
    if (toolbar?.getVisible()) output.open("div", { class: "vekUiTableTbr" }).renderControl(toolbar).close("div");
    for (const extension of table.getExtension()) {
      output.open("div", { class: "vekUiTableExt" }).renderControl(extension).close("div");
    }

    // In the mode `Auto` the table sets `visibleRowCount` itself, so the markup starts from the
    // least number. One row is the minimum: a count of 0 or -3 gives 1.
    const rowCount = Math.max(isAuto ? table.getMinAutoRowCount() : table.getVisibleRowCount(), 1);
    output.open("div", { id: `${id}-frame`, class: "vekUiTableCnt", style: { "--rows": rowCount } });
    output.open("div", { id: `${id}-port`, class: "vekUiTablePort", tabindex: 0 });
    // Both come from one call and belong together: `places` become the `col` elements, and `total`
    // keeps the sheet from getting narrower than the columns need.
    const { places, total } = table._oPlan.getWidths();
    output.open("div", { id: `${id}-sheet`, class: "vekUiTableSheet", style: { "min-inline-size": total } });
    output.open("div", { id: `${id}-view`, class: "vekUiTableView" });
    writeGrid(output, table, places);
    output.close("div").element("div", { id: `${id}-range`, class: "vekUiTableRange" });
    output.element("div", { id: `${id}-paperNote`, class: "vekUiTablePaperNote" });
    // Closes the sheet and the port. What follows stands in the frame beside the port, and the
    // horizontal bar further down stands outside the frame, directly in the root.
    output.close("div").close("div");
    output.element("div", { id: `${id}-after`, class: "vekUiTableGate", tabindex: 0 });

    output.open("div", { id: `${id}-area`, class: "vekUiTableCCnt vekUiTableCtrlCnt" });
    writeNoData(output, table);
    writeScrollBar(output, `${id}-vsb`, "vekUiTableVSb");
    output.element("div", { id: `${id}-probe`, class: "vekUiTableProbe" });
    output.close("div").close("div");
    writeScrollBar(output, `${id}-hsb`, "vekUiTableHSb");
    output.close("div");
  },
};

function writeGrid(output: RenderManager, table: Table, widths: string[]): void {
  const id = table.getId();
  const plan = table._oPlan;
  // The start tag stays open until `openEnd`, so that the accessibility state can still add its
  // attributes to it.
  output.openStart("table", { id: `${id}-grid`, class: "vekUiTableCtrl vekUiTableCtrlScroll" });
  output.writeAccessibilityState(table, {
    role: table.isTreeBinding("rows") ? "treegrid" : "grid",
    multiselectable: table._oPicking.isMultiple || undefined,
    colcount: plan.placeCount,
  });
  output.openEnd().open("colgroup", { id: `${id}-columns` });
  // One for each place in the grid's order, so the widths must match the cells that the header and
  // the rows write.
  for (const width of widths) output.element("col", { style: { "inline-size": width } });
  output.close("colgroup");

  // Without columns there is no `thead` at all, even if the header is to be visible.
  if (table.getColumnHeaderVisible() && plan.columns.length) {
    const height = table.getColumnHeaderHeight();
    output.open("thead", {
      id: `${id}-head`,
      class: "vekUiTableColHdrCnt",
      style: { "--header": height > 0 && `${height}px` },
    });
    for (const [level, cells] of plan.header.entries()) {
      const isLowest = level === plan.header.length - 1;
      output.open("tr", { class: isLowest && "vekUiTableColHdr", role: "row", "aria-rowindex": level + 1 });
      // Written in the first level only, as it spans the others. `offset` is 0 where no place
      // comes before the columns.
      if (level === 0 && plan.offset) writeSelectAll(output, table);
      for (const cell of cells) writeHeaderCell(output, table, cell);
      output.close("tr");
    }
    output.close("thead");
  }

  output.open("tbody", { id: `${id}-body`, class: "vekUiTableCtrlRowScroll" });
  for (const row of table.getRows()) rowMarkup.write(output, table, row);
  output.close("tbody").close("table");
}

function writeSelectAll(output: RenderManager, table: Table): void {
  const levels = table._oPlan.header.length;
  // With three levels the cell gets a `rowspan` of 3; with one it needs none. Its hidden text is
  // there even when no check box is offered, so the header cell has a name.
  output.open("th", {
    id: `${table.getId()}-selectAll`,
    class: "vekUiTableCol vekUiTableFixed vekUiTableRowHdr vekUiTableRowHdrScr",
    role: "columnheader",
    rowspan: levels > 1 && levels,
    tabindex: -1,
    "aria-colindex": 1,
  });
  output.open("div", { class: "vekUiTableColInner" });
  output.element("span", { class: "vekUiPseudoInvisibleText" }, getText("TABLE_SELECTION"));
  if (table._oPicking.offersAll) rowMarkup.writeCheckBox(output, getText("TABLE_SELECT_ALL"));
  output.close("div").close("th");
}

/**
 * A main cell is the column's own: it alone carries the column as its root, and shows sorting,
 * filter and resizing. The others are group headings above, which take just their label and class
 * from the column that the cell names.
 */
function writeHeaderCell(output: RenderManager, table: Table, cell: HeaderCell): void {
  const plan = table._oPlan;
  const { isMain, colspan, rowspan } = cell;
  const column = plan.all[cell.column];
  const label: Control | string | undefined = column._getLabels()[cell.label];
  // Places count from 0 and include those before the columns. With an `offset` of 1, a cell that
  // starts at 2 has place 3 and an `aria-colindex` of 4.
  const place = cell.start + plan.offset;
  const edges = plan.edgesOf(place, colspan);
  const isSorted = isMain && column.getSorted();
  // A cell that says nothing heads nothing.
  const isBlank = !label || (label as { getText?(): string }).getText?.() === "";
  // An empty string, a missing label and a control whose `getText` gives "" are blank. A control
  // without `getText` counts as having content. A blank cell also goes without `aria-sort`, even
  // if its column is sorted.
  const tag = isBlank ? "td" : "th";

  // The filter popover opens by the column and is labelled by its id, so the main cell has to be
  // the column's root element.
  output.open(tag, {
    root: isMain ? column : undefined,
    class: [
      "vekUiTableCol",
      column._sCellClass,
      edges.class,
      isMain ? rowMarkup.alignmentOf(column) : "vekUiTableColGroup",
      isMain && (column.getSortProperty() || column.getFilterProperty()) && "vekUiTableColActive",
      isSorted && ["vekUiTableColSorted", `vekUiTableCol${column.getSortOrder()}`],
      isMain && column.getFilterValue() && "vekUiTableColFiltered",
    ],
    style: edges.style,
    role: isBlank ? "gridcell" : "columnheader",
    colspan: colspan > 1 && colspan,
    rowspan: rowspan > 1 && rowspan,
    tabindex: isMain && -1,
    title: isMain && column.getTooltip_AsString(),
    "aria-colindex": place + 1,
    "aria-sort": isSorted && !isBlank ? column.getSortOrder().toLowerCase() : undefined,
    "aria-haspopup": isMain && column.getFilterProperty() ? "dialog" : undefined,
  });
  output.open("div", { class: "vekUiTableColInner" });
  if (typeof label === "string") output.element("span", { class: "vekUiTableColText" }, label);
  else output.renderControl(label);
  if (isMain && column.getFilterProperty()) {
    output.open("span", { class: "vekUiTableColFilter", title: getText("TABLE_FILTER"), "aria-hidden": true });
    output.writeIcon("vek-icon://filter", null, { title: null }).close("span");
    // The icon is hidden from screen readers, so a filter in force is also told in words.
    if (column.getFilterValue()) {
      output.element("span", { class: "vekUiPseudoInvisibleText" }, getText("TABLE_FILTERED"));
    }
  }
  output.close("div");
  if (isMain && column.getResizable()) output.element("span", { class: "vekUiTableColRsz" });
  output.close(tag);
}

function writeNoData(output: RenderManager, table: Table): void {
  const content: Control | string | null = table.getNoData();
  // Starts hidden, whether or not there are rows.
  output.open("div", { id: `${table.getId()}-noData`, class: "vekUiTableEmpty", hidden: "hidden" });
  // A control renders itself. For a string, or nothing, `emptyText` works out the words from the
  // table.
  if (content && typeof content !== "string") output.renderControl(content);
  else output.element("span", { class: "vekUiTableEmptyText" }, rowMarkup.emptyText(table));
  output.close("div");
}

/** For the pointer alone: keys and screen readers move through the cells. */
function writeScrollBar(output: RenderManager, id: string, name: string): void {
  // Starts idle and out of the tab order. The inner element, such as `-vsb-content`, has no size
  // here.
  output.open("div", { id, class: [name, "vekUiTableSbIdle"], tabindex: -1, "aria-hidden": true });
  output.element("div", { id: `${id}-content` }).close("div");
}

export default TableRenderer;
