import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type Band from "./Band";

const BandRenderer = {
  render(output: RenderManager, band: Band): void {
    const [text, isError] = [band.getText(), band.getIsError()];
    const look = isError ? "vekRULDecisionTableErrors" : "vekRULDecisionTableNotice";
    output.open("div", {
      root: band,
      class: text && `vekRULDecisionTableBand ${look}`,
      role: isError ? "alert" : "status",
    });
    if (text) output.element("span", {}, text);
    if (text && band.getAction()) output.renderControl(band.getAggregation("_link") as Control);
    output.close("div");
  },
};

export default BandRenderer;
