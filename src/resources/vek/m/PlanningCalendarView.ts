/*
 * Describes one scale as plain data: the kind of interval, how many intervals fit at each of three
 * calendar widths, and whether sub-intervals show. It has no logic of its own. Both libraries are
 * imported only for their effect, since the interval type is named by a string.
 */
import "./library";
import "vek/ui/unified/library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

/**
 * The interface and the constant share one name, which therefore serves as type and as value.
 */
interface PlanningCalendarView extends Declared<typeof PlanningCalendarView> {}

/** One of the scales that a planning calendar offers. */
const PlanningCalendarView = defineClass("vek.m.PlanningCalendarView").extends(Element, {
  library: "vek.m",
  properties: {
    key: { type: "string", group: "Data", defaultValue: null },
    intervalType: { type: "vek.ui.unified.CalendarIntervalType", group: "Appearance", defaultValue: "Hour" },
    description: { type: "string", group: "Data" },
    /** How many intervals a small, a medium and a large calendar show. */
    intervalsS: { type: "int", group: "Appearance", defaultValue: 6 },
    intervalsM: { type: "int", group: "Appearance", defaultValue: 8 },
    intervalsL: { type: "int", group: "Appearance", defaultValue: 12 },
    showSubIntervals: { type: "boolean", group: "Appearance", defaultValue: false },
  },
});

declare global {
  interface VekTypes {
    "vek.m.PlanningCalendarView": PlanningCalendarView;
  }
}

export default PlanningCalendarView;
