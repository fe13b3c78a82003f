/*
 * Reads a time text as a Date on 1970-01-01 in UTC, and writes back just the time of day.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { DateFormatKind } from "vek/ui/core/format/DateFormat";
import type { Value } from "../../types";
import DateTimeBase from "./DateTimeBase";
import isoText from "./isoText";

interface TimeOfDay extends Declared<typeof TimeOfDay> {}

/** Edm.TimeOfDay of OData V4: a text such as "13:05:00". Constraint: `precision`. */
const TimeOfDay = defineClass("vek.ui.model.odata.type.TimeOfDay").extends(
  DateTimeBase,
  {},
  {
    _getKind: (): DateFormatKind => "time",

    // "25:00:00" names no time and gives null.
    _fromModel: (value: Value) => isoText.read(`1970-01-01T${value}Z`),

    _toModel(date: Date): Value {
      // The fraction is cut, not rounded: 250 ms with precision 1 ends in ".2".
      return isoText.writeTime(date, Number(this.oConstraints.precision));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.TimeOfDay": TimeOfDay;
  }
}

export default TimeOfDay;
