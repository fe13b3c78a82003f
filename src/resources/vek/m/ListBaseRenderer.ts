/*
 * Draws the frame of a list: header, info toolbar, the list element with its rows or a "no data"
 * row, the growing part and the footer. `render` fixes the order and calls the other steps through
 * `this`, so a derived renderer can replace single steps. The start step opens the list element
 * and leaves its tag unfinished for more attributes, and the end step has to close that same
 * element. Tab stops depend on whether the list is passed as a whole or row by row.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import getText from "./helpers/getText";
import type ListBase from "./ListBase";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import listRoles from "./list/listRoles";
import modes from "./list/modes";

const ListBaseRenderer = {
  ModeOrder: modes.order,

  render(output: RenderManager, list: ListBase): void {
    // ListBase itself declares no `backgroundDesign`, so the metadata is asked before the property
    // is read.
    const background = list.getMetadata().hasProperty("backgroundDesign") && list.getProperty("backgroundDesign");
    output.openStart("div", {
      root: list,
      class: ["vekMList", list.getInset() && "vekMListInsetBG", background && `vekMListBG${background}`],
      style: { width: list.getWidth() },
      tabindex: -1,
      title: list.getTooltip_AsString(),
    });
    this.renderContainerAttributes(output, list);
    output.openEnd();
    renderHeader(output, list);

    const items = list.shouldRenderItems() ? list.getItems() : [];
    // The "no data" row counts as a row here. Without it and without items, both dummy areas are
    // left out.
    const hasRows = items.length > 0 || list.getShowNoData();
    // Where Tab goes through the rows, the list element must not be a stop of its own.
    const tabIndex = list._tabsThroughRows() ? -1 : 0;
    const growsUpwards = list.getGrowing() && list.getGrowingDirection() === "Upwards";
    if (growsUpwards) this.renderGrowing(output, list);
    if (hasRows) this.renderDummyArea(output, list, "before", -1);

    this.renderListStartAttributes(output, list);
    const isNamed = this.getAriaLabelledBy(list) || list.getAriaLabelledBy().length > 0;
    const label = isNamed ? null : list.getTooltip_AsString() || getText("LIST_VIEW");
    // The start step has only opened the tag, so attributes can be added until `openEnd`.
    output.writeAccessibilityState(list, { label, ...this.getAccessibilityState(list) });
    output.attributes({
      id: list.getId("listUl"),
      class: [
        "vekMListUl",
        `vekMListShowSeparators${list.getShowSeparators()}`,
        `vekMListMode${list.getMode()}`,
        list.getInset() && "vekMListInset",
      ],
      tabindex: hasRows && tabIndex,
      "aria-busy": list._oUpdates.showsWait ? "true" : null,
    });
    output.openEnd();
    this.renderListHeadAttributes(output, list);
    // A list that grows upwards is drawn from last to first: items 1, 2, 3 appear as 3, 2, 1.
    if (items.length > 0 && growsUpwards) output.renderControls(items.reverse());
    else if (items.length > 0) output.renderRows(list, "items");
    else if (hasRows) this.renderNoData(output, list);
    this.renderListEndAttributes(output, list);

    // Unlike the area before the rows, this one is a tab stop whenever the list is passed as a
    // whole.
    if (hasRows) this.renderDummyArea(output, list, "after", tabIndex);
    if (!growsUpwards) this.renderGrowing(output, list);
    if (list.getFooterText()) {
      output.element("footer", { id: list.getId("footer"), class: "vekMListFtr" }, list.getFooterText());
    }
    output.close("div");
  },

  renderContainerAttributes(_output: RenderManager, _list: ListBase): void {},

  renderListHeadAttributes(_output: RenderManager, _list: ListBase): void {},

  renderListStartAttributes(output: RenderManager, list: ListBase): void {
    output.openStart("ul");
    list.addNavSection(list.getId("listUl"));
  },

  getAriaRole: (list: ListBase): string => listRoles.ofList(list),

  // A toolbar wins over the header text even if it has no title, just as `renderHeader` draws only
  // the toolbar then. Pointing to the header id in that case would name an element that is not
  // drawn.
  getAriaLabelledBy(list: ListBase): string | undefined {
    const toolbar = list.getHeaderToolbar();
    if (toolbar) return toolbar.getTitleId() || undefined;
    return list.getHeaderText() ? list.getId("header") : undefined;
  },

  getAriaDescribedBy: (list: ListBase): string | undefined => (list.getFooterText() ? list.getId("footer") : undefined),

  getAccessibilityState(list: ListBase): AriaState {
    const role = this.getAriaRole(list);
    // `multiselectable` has three outcomes: true for MultiSelect, false for the other selecting
    // modes, and undefined where the mode does not select or the role is "list".
    return {
      role,
      multiselectable: role !== "list" && modes.selects(list.getMode()) ? list.getMode() === "MultiSelect" : undefined,
      labelledby: { value: this.getAriaLabelledBy(list), append: true },
      describedby: { value: this.getAriaDescribedBy(list), append: true },
    };
  },

  renderListEndAttributes(output: RenderManager, _list: ListBase): void {
    output.close("ul");
  },

  renderNoData(output: RenderManager, list: ListBase): void {
    ListItemBaseRenderer.addFocusableClasses(output);
    output.open("li", {
      id: list.getId("nodata"),
      class: "vekMLIB vekMListNoData vekMLIBTypeInactive",
      tabindex: list._tabsThroughRows() ? 0 : -1,
      aria: { role: this.getAriaRole(list) === "tree" ? "treeitem" : listRoles.ofRow(list) },
    });
    output.element("div", { id: list.getId("nodata-text"), class: "vekMListNoDataText" }, list.getNoDataText(true));
    output.close("li");
  },

  renderDummyArea(output: RenderManager, list: ListBase, suffix: string, tabindex: number): void {
    output.element("div", { id: list.getId(suffix), tabindex });
  },

  renderGrowing(output: RenderManager, list: ListBase): void {
    list._oGrowingDelegate?.render(output);
  },
};

function renderHeader(output: RenderManager, list: ListBase): void {
  const toolbar = list.getHeaderToolbar();
  if (toolbar) output.renderControl(toolbar.setDesign("Transparent", true).addStyleClass("vekMListHdrTBar"));
  else if (list.getHeaderText()) {
    output.element("header", { id: list.getId("header"), class: "vekMListHdr" }, list.getHeaderText());
  }
  output.renderControl(list.getInfoToolbar()?.setDesign("Info", true).addStyleClass("vekMListInfoTBar"));
}

export default ListBaseRenderer;
