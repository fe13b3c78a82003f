/*
 * Writes the navigation landmark from top to bottom: upper arrow, scrolling list, lower arrow,
 * then the fixed list and the footer if they are set. Both arrows are drawn in either state, as
 * SideNavigation shows or hides them by class once the nodes exist.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type SideNavigation from "./SideNavigation";

export default {
  render(output: RenderManager, side: SideNavigation): void {
    const id = side.getId();
    output.open("div", {
      root: side,
      role: "navigation",
      class: [
        "vekTntSideNavigation vekContrast vekContrastPlus",
        !side.getExpanded() && "vekTntSideNavigationNotExpanded vekTntSideNavigationNotExpandedWidth",
      ],
      title: side.getTooltip_AsString(),
    });
    output.renderControl(side._getTopArrowControl());
    // SideNavigation looks these nodes up by id suffix: Flexible is listened to for scrolling and
    // measured for its height, Flexible-Content goes to the ScrollEnablement and is observed for
    // size changes. Renaming either would cut those ties.
    output.open("div", {
      id: `${id}-Flexible`,
      tabindex: -1,
      class: "vekTntSideNavigationFlexible vekTntSideNavigationVerticalScrolling",
    });
    output.open("div", { id: `${id}-Flexible-Content`, class: "vekTntSideNavigationFlexibleContent" });
    output.renderControl(side.getItem()).close("div").close("div");
    output.renderControl(side._getBottomArrowControl());

    if (side.getFixedItem()) {
      output.element("div", {
        class: "vekTntSideNavigationSeparator",
        role: "separator",
        "aria-orientation": "horizontal",
      });
      output.open("div", { class: "vekTntSideNavigationFixed" }).renderControl(side.getFixedItem()).close("div");
    }
    if (side.getFooter()) {
      output.open("footer", { class: "vekTntSideNavigationFooter" }).renderControl(side.getFooter()).close("footer");
    }
    output.close("div");
  },
};
