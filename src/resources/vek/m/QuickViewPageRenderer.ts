/*
 * Draws the page as one root div with the header and then the form that `_createPageContent`
 * supplies for each drawing.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type QuickViewPage from "./QuickViewPage";

export default {
  render(output: RenderManager, page: QuickViewPage): void {
    const { header, form } = page._createPageContent();
    output
      .open("div", { root: page, class: "vekMQuickViewPage" })
      .renderControl(header)
      .renderControl(form)
      .close("div");
  },
};
