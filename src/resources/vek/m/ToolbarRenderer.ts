import type RenderManager from "vek/ui/core/RenderManager";
import BarInPageEnabler from "./BarInPageEnabler";
import Toolbar from "./Toolbar";

export default {
  render: BarInPageEnabler.prototype.render,

  shouldAddIBarContext: (): boolean => false,

  decorateRootElement(output: RenderManager, toolbar: Toolbar): void {
    const isActive = toolbar.getActive();
    const flexLevel = !Toolbar.hasFlexBoxSupport ? "No" : Toolbar.hasNewFlexBoxSupport ? "New" : "Old";
    if (isActive && toolbar.getContent().length === 0) output.writeAccessibilityState({ role: "button" });
    else toolbar._writeLandmarkInfo(output, toolbar);
    output.attributes({
      class: [
        `vekMTB vekMTB${flexLevel}Flex`,
        isActive ? "vekMTBActive" : "vekMTBInactive",
        `vekMTB-${toolbar.getActiveDesign()}-CTX`,
      ],
      style: { width: toolbar.getWidth(), height: toolbar.getHeight() },
      tabindex: isActive && 0,
    });
  },

  renderBarContent(output: RenderManager, toolbar: Toolbar): void {
    for (const child of toolbar._getVisibleContent()) {
      BarInPageEnabler.addChildClassTo(child);
      output.renderControl(child);
    }
  },
};
