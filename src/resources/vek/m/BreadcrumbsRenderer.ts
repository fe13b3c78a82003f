/*
 * Draws the trail as an ordered list: the overflow button, the links, then the current location if
 * there is one. The ids ending in trail and overflow are what Breadcrumbs looks up to fold links.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type Breadcrumbs from "./Breadcrumbs";
import getText from "./helpers/getText";

export default {
  render(output: RenderManager, trail: Breadcrumbs): void {
    const id = trail.getId();
    const current = trail.getCurrentLocationText();
    output.open("nav", { root: trail, class: "vekMBreadcrumbs", aria: { label: getText("BREADCRUMB_LABEL") } });
    output.open("ol", { id: `${id}-trail`, class: "vekMBreadcrumbsTrail" });
    // Starts hidden; _fold uncovers it once a link is folded.
    output.open("li", { id: `${id}-overflow`, class: "vekMBreadcrumbsItem vekUiHidden" });
    output.renderControl(trail.getAggregation("_moreButton")).close("li");
    for (const link of trail.getLinks()) {
      // Each link has an item of its own, because _fold hides the link's parent element.
      output.open("li", { class: "vekMBreadcrumbsItem" }).renderControl(link).close("li");
    }
    if (current) {
      output.element("li", { class: "vekMBreadcrumbsItem vekMBreadcrumbsCurrent", "aria-current": "page" }, current);
    }
    output.close("ol").close("nav");
  },
};
