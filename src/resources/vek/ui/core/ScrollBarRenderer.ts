/*
 * Draws a scroll bar as an outer node, whose scrolling `ScrollBar` listens to, around an empty one
 * as high as the content.
 */
import type RenderManager from "./RenderManager";
import type ScrollBar from "./ScrollBar";

export default {
  render(output: RenderManager, bar: ScrollBar): void {
    // Keyboards and screen readers move the content itself.
    output.open("div", { root: bar, class: "vekUiScrollBar", tabindex: -1, "aria-hidden": true });
    // `setContentSize` looks this node up by the suffix `content` to change its height in place.
    output.element("div", { id: `${bar.getId()}-content`, style: { height: bar.getContentSize() } }).close("div");
  },
};
