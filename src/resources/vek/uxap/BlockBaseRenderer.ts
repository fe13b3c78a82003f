/*
 * Draws the block's selected view in a root whose class ends in the mode; without a view, that
 * class also names the block's type.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type BlockBase from "./BlockBase";

export default {
  render(output: RenderManager, block: BlockBase): void {
    const view = block._getSelectedViewContent();
    const base = view ? "vekUxAPBlockBase" : "vekUxAPBlockBaseDefaultSize";
    const kind = view ? "" : block.getMetadata().getName().split(".").at(-1);
    output.open("div", { root: block, class: [base, base + kind + block.getMode()] });
    output.renderControl(view).close("div");
  },
};
