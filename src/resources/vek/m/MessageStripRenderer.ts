import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type MessageStrip from "./MessageStrip";

export default {
  render(output: RenderManager, strip: MessageStrip): void {
    const type = strip.getType() === "None" ? "Information" : strip.getType();
    output.open("div", {
      root: strip,
      class: ["vekMMsgStrip", `vekMMsgStrip${type}`],
      aria: { role: type === "Error" || type === "Warning" ? "alert" : "status" },
      title: strip.getTooltip_AsString(),
    });
    if (strip.getShowIcon()) output.element("span", { class: "vekMMsgStripIcon", "aria-hidden": true });
    output.element("span", { class: "vekUiInvisibleText" }, getText(`MESSAGE_STRIP_${type.toUpperCase()}`));
    output.element("span", { id: `${strip.getId()}-text`, class: "vekMMsgStripMessage" }, strip.getText());
    if (strip.getShowCloseButton()) output.renderControl(strip.getAggregation("_closeButton"));
    output.close("div");
  },
};
