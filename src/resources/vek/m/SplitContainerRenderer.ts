import type RenderManager from "vek/ui/core/RenderManager";
import appRoot from "./navigation/appRoot";
import type SplitContainer from "./SplitContainer";

const MODE_CLASSES = {
  ShowHideMode: "vekMSplitContainerShowHide",
  StretchCompressMode: "vekMSplitContainerStretchCompress",
  PopoverMode: "vekMSplitContainerPopover",
  HideMode: "vekMSplitContainerHideMode",
};

export default {
  ...appRoot.backgroundHooks("vekMSplitContainerBG"),

  render(output: RenderManager, container: SplitContainer): void {
    const isSplit = !container._isSingleArea();
    output.openStart("div", {
      root: container,
      class: [
        "vekMSplitContainer",
        isSplit && [MODE_CLASSES[container.getMode()], !container._bLandscape && "vekMSplitContainerPortrait"],
      ],
      title: container.getTooltip_AsString(),
    });
    this.renderAttributes(output, container);
    output.openEnd();
    this.renderBeforeContent(output, container);
    if (!container._isMasterInPopover()) output.renderControl(container._oMasterNav);
    if (isSplit) output.renderControl(container._oMasterButton?.handle).renderControl(container._oDetailNav);
    output.close("div");
  },
};
