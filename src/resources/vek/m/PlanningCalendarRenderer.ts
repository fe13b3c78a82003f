import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type PlanningCalendar from "./PlanningCalendar";

export default {
  render(output: RenderManager, planning: PlanningCalendar): void {
    output.open("div", {
      root: planning,
      class: [
        "vekMPlanCal",
        !planning.getSingleSelection() && "vekMPlanCalMultiSel",
        !planning.getShowRowHeaders() && "vekMPlanCalNoHead",
      ],
      title: planning.getTooltip_AsString(),
      style: { width: planning.getWidth(), height: planning.getHeight() },
      aria: {},
    });
    output.renderControl(planning._getTable());
    for (const [suffix, key] of Object.entries({ Descr: "PLANNINGCALENDAR", SelDescr: "PLANNINGCALENDAR_VIEW" })) {
      output.element(
        "span",
        { id: `${planning.getId()}-${suffix}`, class: "vekUiInvisibleText", "aria-hidden": true },
        getText(key),
      );
    }
    output.close("div");
  },
};
