/*
 * Draws the toolbar as ToolbarRenderer does, with a class of its own on the root. The overflow
 * button follows the regular content, and only if the toolbar has found that it needs one.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import BarInPageEnabler from "./BarInPageEnabler";
import type OverflowToolbar from "./OverflowToolbar";
import ToolbarRenderer from "./ToolbarRenderer";

export default Renderer.extend(ToolbarRenderer, {
  decorateRootElement(output: RenderManager, toolbar: OverflowToolbar): void {
    ToolbarRenderer.decorateRootElement.call(this, output, toolbar);
    output.addClass("vekMOTB");
  },

  renderBarContent(output: RenderManager, toolbar: OverflowToolbar): void {
    ToolbarRenderer.renderBarContent.call(this, output, toolbar);
    if (toolbar._bOverflowButtonNeeded) this.renderOverflowButton(output, toolbar);
  },

  renderOverflowButton(output: RenderManager, toolbar: OverflowToolbar): void {
    const button = toolbar._getOverflowButton();
    // The class has to be there before the button is rendered, or the markup would lack it.
    BarInPageEnabler.addChildClassTo(button);
    output.renderControl(button);
  },
});
