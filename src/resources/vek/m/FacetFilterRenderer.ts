import type RenderManager from "vek/ui/core/RenderManager";
import type FacetFilter from "./FacetFilter";
import getText from "./helpers/getText";

export default {
  render(output: RenderManager, filter: FacetFilter): void {
    output.open("div", {
      root: filter,
      class: "vekMFF",
      aria: { role: "group", label: getText("FACETFILTER_TITLE") },
      title: filter.getTooltip_AsString(),
    });
    if (filter.getType() !== "Light") this.renderBar(output, filter);
    if (filter._hasSummaryBar()) output.renderControl(filter._getSummaryBar());
    output.close("div");
  },

  renderBar(output: RenderManager, filter: FacetFilter): void {
    const isPersonal = filter.getShowPersonalization();
    output.open("div", { class: "vekMFFBar" }).open("div", { class: "vekMFFScroller" });
    output.open("div", { id: `${filter.getId()}-head`, class: "vekMFFHead", role: "toolbar" });
    for (const list of filter._getShownLists()) {
      output.renderControl(filter._buttons[list.getId()]);
      if (isPersonal && list.getShowRemoveFacetIcon()) output.renderControl(filter._removeFacetIcons[list.getId()]);
    }
    if (isPersonal) output.renderControl(filter._getAddFacetButton());
    output.close("div");
    for (const direction of ["Back", "Forward"]) {
      output.element("span", { class: `vekMFFArrowScroll vekMFFArrowScroll${direction}`, "aria-hidden": true });
    }
    output.close("div");
    if (filter.getShowReset() && !filter._hasSummaryBar()) {
      output.open("div", { class: "vekMFFResetDiv" }).renderControl(filter._oResetButton).close("div");
    }
    output.close("div");
  },
};
