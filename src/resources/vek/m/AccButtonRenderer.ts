/*
 * Adds the button's `tabIndex` and `ariaHidden` to the inherited rendering; an empty text becomes
 * null, while `"0"` is kept.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type AccButton from "./AccButton";
import ButtonRenderer from "./ButtonRenderer";

export default Renderer.extend(ButtonRenderer, {
  renderAccessibilityAttributes(output: RenderManager, button: AccButton): void {
    output.attributes({ tabindex: button.getTabIndex() || null, "aria-hidden": button.getAriaHidden() || null });
  },
});
