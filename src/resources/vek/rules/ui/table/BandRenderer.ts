/*
 * Writes the band as a div that stays in place even without a text, and in it the text, followed
 * by those links that have a text of their own.
 */
import type Link from "vek/m/Link";
import type RenderManager from "vek/ui/core/RenderManager";
import type Band from "./Band";

const LOOKS: Record<string, string | undefined> = {
  Error: "vekRULDecisionTableErrors",
  Warning: "vekRULDecisionTableDoubts",
};

const BandRenderer = {
  render(output: RenderManager, band: Band): void {
    const [text, type] = [band.getText(), band.getType()];
    output.open("div", {
      root: band,
      class: text && `vekRULDecisionTableBand ${LOOKS[type] ?? "vekRULDecisionTableNotice"}`,
      role: type === "Error" ? "alert" : "status",
    });
    if (text) output.element("span", {}, text);
    for (const link of band.getAggregation("_links") as Link[]) if (text && link.getText()) output.renderControl(link);
    output.close("div");
  },
};

export default BandRenderer;
