import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SvgDefs from "../SvgDefs";

interface CalendarDefs extends Declared<typeof CalendarDefs> {}

/** The calendars of a chart. */
const CalendarDefs = defineClass("vek.gantt.def.cal.CalendarDefs").extends(
  SvgDefs,
  {
    library: "vek.gantt",
  },
  {
    /** The fill that shows the calendar of this key. */
    getRefString(key: string): string {
      return `url(#${this.getParent()?.getId() ?? ""}_${key})`;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.cal.CalendarDefs": CalendarDefs;
  }
}

export default CalendarDefs;
