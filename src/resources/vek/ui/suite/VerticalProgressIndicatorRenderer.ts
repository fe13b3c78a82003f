import type RenderManager from "vek/ui/core/RenderManager";
import type VerticalProgressIndicator from "./VerticalProgressIndicator";

const VerticalProgressIndicatorRenderer = {
  render(output: RenderManager, indicator: VerticalProgressIndicator): void {
    const percentage = indicator._getShownPercentage();
    output
      .open("div", {
        root: indicator,
        tabindex: 0,
        title: indicator.getTooltip_AsString() || percentage,
        aria: { role: "progressbar", valuemin: 0, valuemax: 100, valuenow: percentage },
        class: ["vekUiVerticalProgressOuterContainer", !indicator.getEnabled() && "vekUiVerticalProgressDisabled"],
      })
      .element("div", {
        id: `${indicator.getId()}-bar`,
        class: "vekUiVerticalProgressInnerContainer",
        style: indicator._getBarStyle(),
      })
      .close("div");
  },
};

export default VerticalProgressIndicatorRenderer;
