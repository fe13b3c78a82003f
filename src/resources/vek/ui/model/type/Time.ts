/*
 * Takes all its behaviour from the day type and changes only the kind of format, which also makes
 * HH:mm:ss the pattern of a `source` that names neither pattern nor style.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { DateFormatKind } from "vek/ui/core/format/DateFormat";
import type { Values } from "../types";
import DateType from "./Date";

interface Time extends Declared<typeof Time> {}

/** A time of day. */
const Time = defineClass("vek.ui.model.type.Time").extends(
  DateType,
  {},
  {
    constructor: function (this: Time, formatOptions?: Values | null, constraints?: Values | null) {
      DateType.call(this, formatOptions, constraints);
      // Appears in the inherited error for values that can't be read.
      this.sName = "Time";
    },

    _getKind(): DateFormatKind {
      return "time";
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.type.Time": Time;
  }
}

export default Time;
