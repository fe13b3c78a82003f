import type RenderManager from "vek/ui/core/RenderManager";
import type BarcodeScannerButton from "./BarcodeScannerButton";

const BarcodeScannerButtonRenderer = {
  render(output: RenderManager, scanButton: BarcodeScannerButton): void {
    output
      .open("span", { root: scanButton, style: { display: "inline-block", width: scanButton.getWidth() } })
      .renderControl(scanButton._getButton())
      .close("span");
  },
};

export default BarcodeScannerButtonRenderer;
