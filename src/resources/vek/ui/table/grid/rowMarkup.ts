/*
 * Draws a table row in two passes. Writing lays down the cells and their controls from the table's
 * plan, with neither selection nor index. Patching then sets classes and ARIA attributes on the
 * finished node from the row's index, its content and the data source, so a row can move to
 * another record without being written again. Both passes read the same plan, whose offset decides
 * whether a check box comes first.
 */
import getMText from "vek/m/helpers/getText";
import type RenderManager from "vek/ui/core/RenderManager";
import setAttribute from "vek/ui/core/util/setAttribute";
import type Column from "../Column";
import getText from "../getText";
import type Row from "../Row";
import type Table from "../Table";

const ALIGNMENTS: Record<string, string | undefined> = {
  End: "vekUiTableEnd",
  Center: "vekUiTableCenter",
  Left: "vekUiTableLeft",
  Right: "vekUiTableRight",
};

/** The markup of a row: what is written once, and what is patched whenever it stands for another record. */
const rowMarkup = {
  /** What stands in place of the rows, unless the app has a control for that. */
  emptyText(table: Table): string {
    // A failed read outranks the app's own text. An empty text, or anything that is not a string,
    // falls through to the library's text.
    if (table._oSource.hasFailed) return getMText("LIST_READ_FAILED");
    const content: unknown = table.getNoData();
    return typeof content === "string" && content ? content : getText("TABLE_NO_DATA");
  },

  write(output: RenderManager, table: Table, row: Row): void {
    const plan = table._oPlan;
    output.open("tr", { root: row, class: "vekUiTableTr", role: "row" });
    for (let place = 0; place < plan.placeCount; place++) {
      const column = plan.columnAt(place);
      const edges = plan.edgesOf(place);
      output.open("td", {
        id: `${row.getId()}-col${place}`,
        class: [
          "vekUiTableCell",
          column?._sCellClass,
          edges.class,
          column ? rowMarkup.alignmentOf(column) : "vekUiTableRowHdr",
        ],
        style: edges.style,
        role: "gridcell",
        tabindex: -1,
        "aria-colindex": place + 1,
      });
      // The check box's place has no column, hence the optional calls here and above.
      output.open("div", { class: ["vekUiTableCellInner", column?.getSorted() && "vekUiTableCellSorted"] });
      if (!column) rowMarkup.writeCheckBox(output, getText("TABLE_SELECT_ROW"));
      if (place === plan.offset && table.isTreeBinding("rows") && column?.getTemplate()) {
        output.element("span", { class: "vekUiTableTreeIcon", "aria-hidden": true });
      }
      // Cells are counted without the check box: with an offset of 1, place 1 shows cell 0, and
      // place 0 looks up -1, which gives undefined.
      output
        .renderControl(row._aCells[place - plan.offset])
        .close("div")
        .close("td");
    }
    output.close("tr");
  },

  writeCheckBox(output: RenderManager, label: string): void {
    output.open("span", { class: "vekMCb", role: "checkbox", "aria-checked": false, "aria-label": label });
    output.element("span", { class: "vekMCbBg vekMCbHoverable" }).close("span");
  },

  alignmentOf: (column: Column): string | undefined => ALIGNMENTS[column.getHAlign()],

  // Does nothing until the row has a DOM node, so the row must have been written first.
  patch(table: Table, row: Row, slot: number): void {
    const node = row.getDomRef();
    if (!node) return;
    const source = table._oSource;
    const index = row.getIndex();
    const treeNode = row._oContent?.node;
    // A row past the end of the data stays in the page, but inert and hidden from assistive
    // technology.
    const exists = index < source.length;
    const isSelected = exists && source.selection.indices.has(index);
    const headerRows = table.getColumnHeaderVisible() ? table._oPlan.header.length : 0;

    node.classList.toggle("vekUiTableRowEmpty", !row._oContent);
    // While an empty source loads, every row without content counts as loading. Once the length is
    // 5, a row at index 7 no longer does.
    node.classList.toggle("vekUiTableRowLoading", !row._oContent && source.isLoading && (exists || !source.length));
    node.classList.toggle("vekUiTableRowSel", isSelected);
    node.toggleAttribute("inert", !exists);
    node.setAttribute("data-vek-ui-rowindex", String(slot));
    setAttribute(node, "aria-hidden", !exists && "true");
    // Counts from 1 and includes the header: below two header levels, the record at index 0 gets
    // 3.
    setAttribute(node, "aria-rowindex", exists && String(headerRows + index + 1));
    setAttribute(node, "aria-selected", exists && table.getSelectionMode() !== "None" && String(isSelected));
    setAttribute(node, "aria-level", treeNode && String(treeNode.level + 1));
    setAttribute(node, "aria-expanded", treeNode && !treeNode.isLeaf && String(treeNode.isExpanded));
    if (treeNode) node.style.setProperty("--level", String(treeNode.level));
    if (table._oPlan.offset) rowMarkup.patchCheckBox(node.firstElementChild, isSelected);
  },

  // "mixed" is truthy, so it gets the mark just as true does, and only aria-checked tells them
  // apart.
  patchCheckBox(cell: Element | null, state: boolean | "mixed"): void {
    const box = cell?.querySelector(".vekMCb");
    box?.setAttribute("aria-checked", String(state));
    box?.firstElementChild?.classList.toggle("vekMCbMarkChecked", !!state);
  },
};

export default rowMarkup;
