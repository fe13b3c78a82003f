/*
 * Draws the group as a `radiogroup` div around its buttons, with at least one column.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import type RadioButtonGroup from "./RadioButtonGroup";

const RadioButtonGroupRenderer = {
  render(output: RenderManager, group: RadioButtonGroup): void {
    const buttons = group.getButtons();
    const columns = Math.max(group.getColumns(), 1);
    // With three columns, two buttons get both the table class and the one-row class, while five
    // get only the former. One column gets neither.
    output.open("div", {
      root: group,
      class: ["vekMRbG", columns > 1 && "vekMRbGTab", columns > 1 && columns >= buttons.length && "vekMRbG1Row"],
      style: { width: group.getWidth(), "--vekMRbGColumns": columns },
      dir: dirOf(group),
      title: group.getTooltip_AsString() || null,
      aria: { role: "radiogroup", invalid: group.getValueState() === "Error" || undefined },
    });
    output.renderControls(buttons).close("div");
  },
};

export default RadioButtonGroupRenderer;
