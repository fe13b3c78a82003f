/*
 * Draws the header and below it the tab panel, which is labelled by the selected tab. The content
 * is written even while the bar is folded and is only marked as closed by a class, so setExpanded
 * can open it without drawing.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type IconTabBar from "./IconTabBar";

const IconTabBarRenderer = {
  render(output: RenderManager, bar: IconTabBar): void {
    const header = bar._getIconTabHeader();
    output.open("div", {
      root: bar,
      class: ["vekMITB", bar.getStretchContentHeight() && "vekMITBStretch"],
      title: bar.getTooltip_AsString(),
    });
    // The bar looks this element up by the suffix "content" when it folds or fills the area.
    output.renderControl(header).open("div", {
      id: `${bar.getId()}-content`,
      class: ["vekMITBContent", !bar.getExpanded() && "vekMITBContentClosed"],
      role: "tabpanel",
      "aria-labelledby": header.oSelectedItem?.getId(),
    });
    output.renderControls(bar._getContentOf(header.oSelectedItem)).close("div").close("div");
  },
};

export default IconTabBarRenderer;
