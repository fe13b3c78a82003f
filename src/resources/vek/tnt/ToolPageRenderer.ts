/*
 * Writes the page's frame: the header if there is one, then a wrapper with the aside and, if there
 * are any, the main contents. The aside is written even without side content.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type ToolPage from "./ToolPage";

export default {
  render(output: RenderManager, page: ToolPage): void {
    const id = page.getId();
    output.open("div", { root: page, class: "vekTntToolPage" });
    if (page.getHeader()) {
      output.open("div", { id: `${id}-header`, class: "vekTntToolPageHeader" });
      output.renderControl(page.getHeader()).close("div");
    }

    const sideClasses = Object.entries(page._getSideClasses()).map(([name, isSet]) => isSet && name);
    // ToolPage.setSideExpanded toggles these classes on the parent of the aside, so the aside must
    // stay a direct child of this wrapper.
    output.open("div", { class: ["vekTntToolPageContentWrapper", sideClasses] });
    // The navigation in it is the landmark.
    output.open("aside", { id: `${id}-aside`, class: "vekTntToolPageAside", aria: { role: "none" } });
    output.open("div", { class: "vekTntToolPageAsideContent" }).renderControl(page.getSideContent());
    output.close("div").close("aside");

    // Without contents the main area is left out altogether, not written as an empty box.
    if (page.getMainContents().length > 0) {
      output.open("div", { id: `${id}-main`, class: "vekTntToolPageMain" });
      output.open("div", { class: "vekTntToolPageMainContent" });
      output.open("div", { class: "vekTntToolPageMainContentWrapper" }).renderControls(page.getMainContents());
      output.close("div").close("div").close("div");
    }
    output.close("div").close("div");
  },
};
