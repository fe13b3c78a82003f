/*
 * Leaves the drawing of an element overlay to RenderingUtil and adds the class name that marks its
 * kind.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type ElementOverlay from "./ElementOverlay";
import RenderingUtil from "./RenderingUtil";

export default {
  render(output: RenderManager, overlay: ElementOverlay): void {
    RenderingUtil.renderOverlay(output, overlay, "vekUiDtElementOverlay");
  },
};
