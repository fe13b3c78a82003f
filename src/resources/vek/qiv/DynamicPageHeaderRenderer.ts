/*
 * Draws the header element with its content, followed by the pin button where one is wanted; an
 * empty header gets neither.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import type DynamicPageHeader from "./DynamicPageHeader";

export default {
  render(output: RenderManager, header: DynamicPageHeader): void {
    const content = header.getContent();
    // The element header may be a group, but not a region.
    output.open("header", { root: header, class: "vekContrastPlus vekFDynamicPageHeader", aria: { role: "group" } });
    if (content.length > 0) {
      output.open("div", { class: "vekFDynamicPageHeaderContent" }).renderControls(content).close("div");
      // On phones the button is left out of the markup, though the page may still set its state.
      if (header.getPinnable() && !Device.system.phone) {
        output.open("div", { class: "vekFDynamicPageHeaderPinButtonArea" });
        output.renderControl(header._getPinButton()).close("div");
      }
    }
    output.close("header");
  },
};
