import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type FacetFilterItem from "./FacetFilterItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

export default Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager): void {
    output.addClass("vekMFFLI");
  },

  renderLIContent(output: RenderManager, item: FacetFilterItem): void {
    output.element("div", { class: "vekMFFLITitleWrap" }, item.getText());
  },
});
