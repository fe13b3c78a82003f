/*
 * Draws the container as one plain div with its items directly inside it, in order, without
 * wrappers between.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type CardContentContainer from "./CardContentContainer";

export default {
  render(output: RenderManager, container: CardContentContainer): void {
    output.open("div", { root: container, class: "vekOvpCardContentContainer" });
    output.renderControls(container.getItems()).close("div");
  },
};
