/*
 * Draws the layout as one box with its rows inside, and turns the background property into a class
 * name.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type BlockLayout from "./BlockLayout";

export default {
  render(output: RenderManager, layout: BlockLayout): void {
    output.open("div", {
      root: layout,
      class: ["vekUiBlockLayout", `vekUiBlockLayoutBackground${layout.getBackground()}`],
    });
    output.renderControls(layout.getContent()).close("div");
  },
};
