import defineClass, { type Declared } from "vek/ui/base/defineClass";
import DateRange from "./DateRange";

interface DateTypeRange extends Declared<typeof DateTypeRange> {}

/** Dates that a calendar shows in the colour of a type. */
const DateTypeRange = defineClass("vek.ui.unified.DateTypeRange").extends(DateRange, {
  library: "vek.ui.unified",
  properties: { type: { type: "vek.ui.unified.CalendarDayType", group: "Appearance", defaultValue: "Type01" } },
});

declare global {
  interface VekTypes {
    "vek.ui.unified.DateTypeRange": DateTypeRange;
  }
}

export default DateTypeRange;
