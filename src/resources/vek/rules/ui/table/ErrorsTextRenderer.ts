/*
 * Writes the band as a div that is there even when empty, with the text and the retry link in it.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type ErrorsText from "./ErrorsText";

const ErrorsTextRenderer = {
  render(output: RenderManager, band: ErrorsText): void {
    const text = band.getText();
    output.open("div", { root: band, class: text && "vekRULDecisionTableErrors", role: "alert" });
    if (text) output.element("span", {}, text);
    // Without a text the link stays out too, even if a retry is offered.
    if (text && band.getOffersRetry()) output.renderControl(band.getAggregation("_link") as Control);
    output.close("div");
  },
};

export default ErrorsTextRenderer;
