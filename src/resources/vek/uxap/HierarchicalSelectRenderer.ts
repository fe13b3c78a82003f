/*
 * Draws what `SelectRenderer` draws and adds one CSS class to the output.
 */
import SelectRenderer from "vek/m/SelectRenderer";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";

export default Renderer.extend(SelectRenderer, {
  addClass(output: RenderManager): void {
    output.addClass("vekUxAPHierarchicalSelect");
  },
});
