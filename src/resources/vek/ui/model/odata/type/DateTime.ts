/*
 * Translates the V2 constraints into those of DateTimeBase, which does the rest.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import log from "vek.util.log";
import type { Values } from "../../types";
import DateTimeBase from "./DateTimeBase";

interface DateTime extends Declared<typeof DateTime> {}

/** Edm.DateTime of OData V2. The constraint `displayFormat` "Date" makes it a day. */
const DateTime = defineClass("vek.ui.model.odata.type.DateTime").extends(
  DateTimeBase,
  {},
  {
    constructor: function (this: DateTime, formatOptions?: Values | null, constraints?: Values | null) {
      const adjusted: Values = {};
      if (constraints) {
        const { displayFormat, nullable } = constraints;
        // Only the exact text "Date" makes a day. Any other value is logged and the type stays an
        // instant; `displayFormat` itself isn't passed on.
        if (displayFormat === "Date") adjusted.isDateOnly = true;
        else if (displayFormat !== undefined)
          log.warning(`Illegal displayFormat: ${displayFormat}`, null, this.getName());
        // Stays undefined if the caller gave constraints without it.
        adjusted.nullable = nullable;
      }
      DateTimeBase.call(this, formatOptions, adjusted);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.DateTime": DateTime;
  }
}

export default DateTime;
