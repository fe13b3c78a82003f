import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type Column from "./Column";
import getText from "./helpers/getText";
import ListBaseRenderer from "./ListBaseRenderer";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import type Table from "./Table";

const KINDS = {
  Head: { group: "thead", cell: "th", role: "columnheader", name: "Header" },
  Foot: { group: "tfoot", cell: "td", role: "gridcell", name: "Footer" },
};

const TableRenderer = Renderer.extend(ListBaseRenderer, {
  renderContainerAttributes(output: RenderManager): void {
    output.addClass("vekMListTblCnt");
  },

  renderListStartAttributes(output: RenderManager, table: Table): void {
    const label = { id: table.getId("labelledby"), class: "vekUiInvisibleText", "aria-hidden": true };
    output.element("div", label, getText("LIST_VIEW"));
    output.openStart("table", {
      class: ["vekMListTbl", table._iItemNeedsColumn && "vekMListTblHasNav"],
      style: { "table-layout": !table.getFixedLayout() && "auto" },
    });
  },

  getAriaRole: (): string => "grid",

  /** A screen reader would tell a title twice if the table's name had anything before it. */
  getAriaLabelledBy: (table: Table): string => ListBaseRenderer.getAriaLabelledBy(table) ?? table.getId("labelledby"),

  renderListHeadAttributes(output: RenderManager, table: Table): void {
    this.renderColumns(output, table, "Head");
    output.open("tbody", { id: table.addNavSection(table.getId("tblBody")) });
  },

  renderListEndAttributes(output: RenderManager, table: Table): void {
    output.close("tbody");
    if (table._hasFooter) this.renderColumns(output, table, "Foot");
    output.close("table");
  },

  /** The header also leaves on the table what the rows need to know about the columns. */
  renderColumns(output: RenderManager, table: Table, kind: keyof typeof KINDS): void {
    const { group, cell, role, name } = KINDS[kind];
    const isHead = kind === "Head";
    const modeOrder = this.ModeOrder[table.getMode()];
    const visible = table.getColumns(true).filter((column) => column.getVisible());
    const drawn = visible.filter((column) => !column.isPopin());
    const shown = drawn.filter((column) => !column.isHidden());
    const isHidden = isHead && !shown.some((column) => column.getHeader()?.getVisible());
    // A cell that is empty heads nothing.
    const emptyCell = (attributes: object) => output.element(cell, { role: "gridcell", ...attributes });

    output.open(group).open("tr", {
      id: table.addNavSection(table.getId(`tbl${name}`)),
      class: isHidden ? "vekMListTblHeaderNone" : `vekMListTblRow vekMLIBFocusable vekMListTbl${name}`,
      role: "row",
      tabindex: -1,
    });
    if (isHead && !isHidden && table.getMode() === "MultiSelect") {
      output.open("th", { class: "vekMListTblSelCol", role }).open("div", { class: "vekMLIBSelectM" });
      output.renderControl(table._getSelectAllCheckbox()).close("div").close("th");
    } else if (modeOrder === -1) {
      emptyCell({ class: "vekMListTblSelCol" });
    }

    table.getColumns().forEach((column, position) => {
      column.setIndex(-1);
      column.setInitialOrder(position);
    });
    drawn.forEach((column: Column, position) => {
      const index = position + (modeOrder === -1 ? 1 : 0);
      const content = isHead ? column.getHeader() : column.getFooter();
      output.open(cell, {
        id: table.getId(`tbl${kind}${index}`),
        class: [column.getStyleClass(true), `vekMListTblCell vekMListTbl${name}Cell`],
        style: { width: !(isHead && shown.length === 1) && column.getWidth(), "text-align": column.getCssAlign() },
        role: content ? role : "gridcell",
        "data-vek-width": column.getWidth(),
      });
      if (content) output.renderControl(column.applyAlignTo(content));
      output.close(cell);
      column.setIndex(index);
    });

    const navigation = { id: table.getId(`tbl${kind}Nav`), "aria-hidden": table._iItemNeedsColumn ? null : true };
    emptyCell({ class: "vekMListTblNavCol", ...navigation });
    if (modeOrder === 1) emptyCell({ class: "vekMListTblSelCol" });
    output.close("tr").close(group);

    if (!isHead) return;
    table._hasPopin = drawn.length < visible.length;
    table._hasFooter = drawn.some((column) => column.getFooter());
    table._headerHidden = isHidden;
    table._colCount = shown.length + 1 + Math.abs(modeOrder);
  },

  renderNoData(output: RenderManager, table: Table): void {
    const hasSeparator = !table._headerHidden || !(table.getHeaderText() || table.getHeaderToolbar());
    ListItemBaseRenderer.addFocusableClasses(output);
    output.open("tr", {
      id: table.getId("nodata"),
      class: ["vekMLIB vekMListTblRow vekMLIBTypeInactive", hasSeparator && "vekMLIBShowSeparator"],
      role: "row",
      tabindex: table._tabsThroughRows() ? 0 : -1,
    });
    const cell = { id: table.getId("nodata-text"), class: "vekMListTblCell vekMListTblCellNoData", role: "gridcell" };
    output.element("td", { ...cell, colspan: table.getColCount() }, table.getNoDataText(true)).close("tr");
  },
});

export default TableRenderer;
