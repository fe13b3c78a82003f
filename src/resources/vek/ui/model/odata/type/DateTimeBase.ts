/*
 * Converts between model values, Dates and texts for its subtypes. Each value passes through a
 * Date: _fromModel makes one or returns null, and _toModel turns it back, so a subtype with
 * another model form overrides this pair. _getKind decides between instant, day and time of day,
 * and with it the time zone and the handling of Date objects.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import wallClock from "vek/ui/core/date/wallClock";
import DateFormat, { type DateFormatKind } from "vek/ui/core/format/DateFormat";
import FormatException from "../../FormatException";
import conversion from "../../type/conversion";
import shownPart from "../../type/shownPart";
import type { Value, Values } from "../../types";
import ODataType from "./ODataType";

interface DateTimeBase extends Declared<typeof DateTimeBase> {}

/** The base of the date and time types. With the constraint `isDateOnly` the value is a day at midnight UTC. */
const DateTimeBase = defineClass("vek.ui.model.odata.type.DateTimeBase").extends(
  ODataType,
  { abstract: true },
  {
    constructor: function (this: DateTimeBase, formatOptions?: Values | null, constraints?: Values | null) {
      ODataType.call(this);
      this._configure(formatOptions, constraints);
    },

    formatValue(value: Value, internalType?: string): Value {
      if (value == null) return null;
      // Runs only for targets that need a Date, so "any" returns even an illegal value without an
      // exception.
      const read = () => {
        const date = this._fromModel(value);
        if (!date) throw new FormatException(`Illegal ${this.getName()} value: ${value}`);
        return date;
      };
      return conversion.format(this, internalType, {
        any: () => value,
        string: () => this._getFormat().format(read()),
        plain: () => (typeof value === "string" ? value : this._getFormat().format(read())),
        object: () => (this._getKind() === "dateTime" ? read() : wallClock.toLocal(read())),
      });
    },

    parseValue(value: Value, internalType?: string, [current]: Value[] = []): Value {
      if (!value) return null;
      // Plain text that already is a model value, such as "2026-01-31" for a day type, is returned
      // as it is and not parsed by the format.
      if (internalType === "plain" && this._fromModel(value)) return value;
      const format = this._getFormat();
      const read = () => {
        const date = format.parse(value) ?? conversion.refuseText("TYPE_DATE_INVALID", format.format(new Date()));
        return shownPart.replace(current ? this._fromModel(current) : null, date, format);
      };
      const date = conversion.parse(this, internalType, {
        string: read,
        object: () => this._fromLocal(value),
      });
      return this._toModel(date);
    },

    validateValue(value: Value): void {
      if (this._hasValue(value) && !this._fromModel(value))
        conversion.refuseValue("TYPE_DATE_INVALID", this._getFormat().format(new Date()));
    },

    /** Only an instant has a time zone: days and times of day are kept in UTC fields. */
    _getFormat(): DateFormat {
      const kind = this._getKind();
      // Created on first use and then kept, so later changes to the options have no effect. The
      // options come last and can override strict parsing and UTC.
      this.oFormat ??= new DateFormat(kind, { strictParsing: true, UTC: kind !== "dateTime", ...this.oFormatOptions });
      return this.oFormat as DateFormat;
    },

    _fromLocal(date: Date): Date {
      const kind = this._getKind();
      if (kind === "dateTime") return date;
      const shifted = wallClock.toUTC(date);
      // Clears the part that the kind doesn't have: 2026-01-31T15:20Z becomes 2026-01-31T00:00Z as
      // a day and 1970-01-01T15:20Z as a time.
      if (kind === "date") shifted.setUTCHours(0, 0, 0, 0);
      else shifted.setUTCFullYear(1970, 0, 1);
      return shifted;
    },

    _getKind(): DateFormatKind {
      return this.oConstraints.isDateOnly ? "date" : "dateTime";
    },

    /** Null for what is no value of this type. */
    _fromModel(value: Value): Date | null {
      // An invalid Date is still a Date object, so its time has to be checked for NaN too.
      return value instanceof Date && !Number.isNaN(value.getTime()) ? value : null;
    },

    _toModel(date: Date): Value {
      return date;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.DateTimeBase": DateTimeBase;
  }
}

export default DateTimeBase;
