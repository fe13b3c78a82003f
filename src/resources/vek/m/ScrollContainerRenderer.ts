/*
 * Draws an outer element with the size and the direction classes, and in it the element that holds
 * the content.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type ScrollContainer from "./ScrollContainer";

export default {
  render(output: RenderManager, container: ScrollContainer): void {
    output.open("div", {
      root: container,
      class: [
        "vekMScrollCont",
        container.getHorizontal() && "vekMScrollContH",
        container.getVertical() && "vekMScrollContV",
      ],
      style: { width: container.getWidth(), height: container.getHeight() },
      title: container.getTooltip_AsString(),
      tabindex: container.getFocusable() && 0,
    });
    // The scroller was created with this id, so changing the suffix here means changing it there.
    output.open("div", { id: `${container.getId()}-scroll`, class: "vekMScrollContScroll" });
    output.renderControls(container.getContent()).close("div").close("div");
  },
};
