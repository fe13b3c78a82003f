/*
 * Translates date-time values between the model and a Date, leaving the other steps to
 * DateTimeBase. Reading goes by the value's own type, whereas writing goes by the flag that setV4
 * sets.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Value } from "../../types";
import DateTimeBase from "./DateTimeBase";
import isoText from "./isoText";

interface DateTimeOffset extends Declared<typeof DateTimeOffset> {
  bV4?: boolean;
}

/** Edm.DateTimeOffset: a date in OData V2, a text in V4. Constraint: `precision`. */
const DateTimeOffset = defineClass("vek.ui.model.odata.type.DateTimeOffset").extends(
  DateTimeBase,
  {},
  {
    setV4<This extends DateTimeOffset>(this: This): This {
      this.bV4 = true;
      return this;
    },

    _fromModel(value: Value): Date | null {
      return typeof value === "string" ? isoText.read(value) : DateTimeBase.prototype._fromModel.call(this, value);
    },

    _toModel(date: Date): Value {
      // Without the flag the Date itself goes out. With it, precision 3 gives
      // "2024-05-01T13:05:00.000Z", and a missing precision leaves out the fraction.
      if (!this.bV4) return date;
      return `${isoText.writeDay(date)}T${isoText.writeTime(date, Number(this.oConstraints.precision))}Z`;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.DateTimeOffset": DateTimeOffset;
  }
}

export default DateTimeOffset;
