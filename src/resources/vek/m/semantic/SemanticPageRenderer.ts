/*
 * Draws the root div and, inside it, the inner Page, which holds the content and footer.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type SemanticPage from "./SemanticPage";

const SemanticPageRenderer = {
  render(output: RenderManager, page: SemanticPage): void {
    output.open("div", { root: page, class: "vekMSemanticPage" }).renderControl(page._oPage).close("div");
  },
};

export default SemanticPageRenderer;
