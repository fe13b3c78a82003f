/*
 * Draws a `div` with a toolbar and, after it, the check box that selects all rows.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";

interface PlanningHeader extends Declared<typeof PlanningHeader> {}

/** The corner of a planning calendar, above the names of its rows. */
const PlanningHeader = defineClass("vek.m.planning.PlanningHeader").extends(
  Control,
  {
    library: "vek.m",
    aggregations: {
      toolbar: { type: "vek.m.Toolbar", multiple: false },
      allCheckBox: { type: "vek.m.CheckBox", multiple: false },
    },
  },
  {
    renderer: {
      render(output: RenderManager, header: Control): void {
        output.open("div", { root: header, class: "vekMPlanCalHead" });
        // The check box may be null: `planningSelection` puts it here only for multiple selection
        // on a desktop-size screen with row headers, and otherwise on a line of the info toolbar.
        output.renderControl(header.getAggregation("toolbar")).renderControl(header.getAggregation("allCheckBox"));
        output.close("div");
      },
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.planning.PlanningHeader": PlanningHeader;
  }
}

export default PlanningHeader;
