/*
 * Maps a time record to a Date on 1970-01-01 in UTC and back, while DateTimeBase does the rest for
 * the "time" kind.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { DateFormatKind } from "vek/ui/core/format/DateFormat";
import type { Value } from "../../types";
import DateTimeBase from "./DateTimeBase";

interface Time extends Declared<typeof Time> {}

/** Edm.Time of OData V2: a record with the milliseconds since midnight. */
const Time = defineClass("vek.ui.model.odata.type.Time").extends(
  DateTimeBase,
  {},
  {
    _getKind: (): DateFormatKind => "time",

    // 47100000 ms stands for 13:05. Other records, or a count that is not finite, give null.
    _fromModel: (value: Value) =>
      value.__edmType === "Edm.Time" && Number.isFinite(value.ms) ? new Date(value.ms) : null,

    _toModel: (date: Date): Value => ({ __edmType: "Edm.Time", ms: date.getTime() }),
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Time": Time;
  }
}

export default Time;
