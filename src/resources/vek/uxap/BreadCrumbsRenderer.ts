/*
 * Writes both forms of the trail into one navigation element, the select first and hidden until
 * the control has measured the row. On phones the row is not written at all.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type BreadCrumbs from "./BreadCrumbs";

export default {
  render(output: RenderManager, trail: BreadCrumbs): void {
    const id = trail.getId();
    const label = trail._getAriaLabelledBy().getId();
    output.open("div", { root: trail, class: "vekUxAPBreadCrumbs", role: "navigation", "aria-labelledby": label });
    output.open("div", { id: `${id}-select`, class: "vekUiHidden" });
    output.element("span", { class: "vekUxAPBreadCrumbsDots" }, "...");
    output.renderControls([trail._getTubeIcon(), trail._getOverflowSelect()]).close("div");
    if (!trail._bOnPhone) {
      output.open("ul", { id: `${id}-breadcrumbs` });
      // A separator follows each link, the last one too, as the current location may come next.
      for (const link of trail.getLinks()) output.open("li").renderControls([link, trail._getTubeIcon()]).close("li");
      if (trail.getShowCurrentLocation()) output.open("li").renderControl(trail.getCurrentLocation()).close("li");
      output.close("ul");
    }
    output.close("div");
  },
};
