/*
 * Takes all its behaviour from the day type and changes only the kind of format, which also makes
 * yyyy-MM-dd'T'HH:mm:ss the pattern of a `source` that names neither pattern nor style.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { DateFormatKind } from "vek/ui/core/format/DateFormat";
import type { Values } from "../types";
import DateType from "./Date";

interface DateTime extends Declared<typeof DateTime> {}

/** A day with its time. */
const DateTime = defineClass("vek.ui.model.type.DateTime").extends(
  DateType,
  {},
  {
    constructor: function (this: DateTime, formatOptions?: Values | null, constraints?: Values | null) {
      DateType.call(this, formatOptions, constraints);
      // The inherited check puts this name into its error for unreadable values.
      this.sName = "DateTime";
    },

    _getKind(): DateFormatKind {
      return "dateTime";
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.type.DateTime": DateTime;
  }
}

export default DateTime;
