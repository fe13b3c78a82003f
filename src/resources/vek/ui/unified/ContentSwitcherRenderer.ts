/*
 * Draws all contents in slots of their own and hides those that are not active. The tabindex of -1
 * lets setActiveIndex move the focus to a slot.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type ContentSwitcher from "./ContentSwitcher";

const ContentSwitcherRenderer = {
  render(output: RenderManager, switcher: ContentSwitcher): void {
    output.open("div", { root: switcher, class: "vekUiUfdCSwitcher" });
    for (const [index, control] of switcher.getContent().entries()) {
      output.open("div", { class: "vekUiUfdCSwitcherSlot", tabindex: -1, hidden: index !== switcher.getActiveIndex() });
      output.renderControl(control).close("div");
    }
    output.close("div");
  },
};

export default ContentSwitcherRenderer;
