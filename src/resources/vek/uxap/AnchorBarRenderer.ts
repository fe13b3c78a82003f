/*
 * Draws the anchor bar as a toolbar with content of its own: when there is a buttons bar, a strip
 * of buttons between two scroll arrows, then in either case the select. The root keeps what the
 * toolbar gives it and gains classes for icon mode and upper case. The bar's state is only read
 * here, while the content controls get style classes just before they are drawn.
 */
import BarInPageEnabler from "vek/m/BarInPageEnabler";
import ToolbarRenderer from "vek/m/ToolbarRenderer";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import AnchorBar from "./AnchorBar";
import getText from "./getText";

export default Renderer.extend(ToolbarRenderer, {
  decorateRootElement(output: RenderManager, bar: AnchorBar): void {
    const hasIcon = bar._sHierarchicalSelectMode === AnchorBar._hierarchicalSelectModes.Icon;
    ToolbarRenderer.decorateRootElement.call(this, output, bar);
    output.attributes({
      class: [
        "vekUxAPAnchorBar",
        hasIcon && "vekUxAPAnchorBarOverflow",
        bar.getUpperCase() && "vekUxAPAnchorBarUpperCase",
      ],
    });
  },

  renderBarContent(output: RenderManager, bar: AnchorBar): void {
    if (bar._bHasButtonsBar) {
      output.renderControl(bar._getScrollArrowLeft()).open("div", {
        id: `${bar.getId()}-scrollContainer`,
        class: "vekUxAPAnchorBarScrollContainer",
        role: "group",
        "aria-label": getText("ANCHOR_BAR_LABEL"),
      });
      output.open("div", { id: `${bar.getId()}-scroll`, class: "vekUxAPAnchorBarScroll" });
      this.renderBarItems(output, bar);
      output.close("div").close("div").renderControl(bar._getScrollArrowRight());
    }
    BarInPageEnabler.addChildClassTo(bar._oSelect);
    output.renderControl(bar._oSelect);
  },

  renderBarItems(output: RenderManager, bar: AnchorBar): void {
    for (const control of bar.getContent()) {
      BarInPageEnabler.addChildClassTo(control);
      control.addStyleClass("vekUxAPAnchorBarButton");
      // Both classes are toggled because the controls outlive a drawing: a button that is no
      // longer selected must lose its mark. Only the boolean true makes a second level; the string
      // "true" does not.
      control.toggleStyleClass("vekUxAPAnchorBarButtonSecondLevel", control.data("secondLevel") === true);
      control.toggleStyleClass("vekUxAPAnchorBarButtonSelected", control.getId() === bar.getSelectedButton());
      output.renderControl(control);
    }
  },
});
