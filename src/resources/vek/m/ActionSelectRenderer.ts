/*
 * Extends SelectRenderer with an addClass method that puts one more style class on the output it
 * is given.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import SelectRenderer from "./SelectRenderer";

const ActionSelectRenderer = Renderer.extend(SelectRenderer, {
  ACTION_SELECT_CSS_CLASS: "vekMActionSelect",

  addClass(output: RenderManager): void {
    output.addClass(this.ACTION_SELECT_CSS_CLASS);
  },
});

export default ActionSelectRenderer;
