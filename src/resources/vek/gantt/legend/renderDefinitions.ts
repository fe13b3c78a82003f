import type RenderManager from "vek/ui/core/RenderManager";
import type LegendBase from "./LegendBase";

/** Writes the patterns and filters that a legend's symbols refer to, where they take no space. */
export default function renderDefinitions(output: RenderManager, legend: LegendBase): void {
  const definitions = legend.getSvgDefs();
  if (!definitions) return;
  output.open("svg", {
    id: `${legend.getId()}-svg-psdef`,
    class: "vekGanttLLSvgDefs",
    "aria-hidden": true,
    tabindex: -1,
    focusable: "false",
  });
  output.write(definitions.getDefString()).close("svg");
}
