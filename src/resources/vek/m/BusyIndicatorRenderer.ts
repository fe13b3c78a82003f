/*
 * Draws three empty elements for the dots, sized through the font size of their wrapper, and the
 * text after them if there is one.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type BusyIndicator from "./BusyIndicator";
import dirOf from "./helpers/dirOf";
import getText from "./helpers/getText";

const BusyIndicatorRenderer = {
  render(output: RenderManager, indicator: BusyIndicator): void {
    // Serves as the accessible name, too; when empty, BUSY_LABEL takes its place there and no span
    // is drawn.
    const text = indicator.getText();
    output.open("div", {
      root: indicator,
      class: "vekMBusyIndicator",
      aria: { role: "progressbar", label: text || getText("BUSY_LABEL") },
      title: indicator.getTooltip_AsString(),
    });
    output.open("div", { class: "vekUiLocalBusyIndicatorAnimation", style: { "font-size": indicator.getSize() } });
    output.element("div").element("div").element("div").close("div");
    if (text) output.element("span", { class: "vekMBusyIndicatorText", dir: dirOf(indicator) }, text);
    output.close("div");
  },
};

export default BusyIndicatorRenderer;
