import defineClass, { type Declared } from "vek/ui/base/defineClass";
import DateFormat, { type DateFormatKind } from "vek/ui/core/format/DateFormat";
import FormatException from "../FormatException";
import SimpleType from "../SimpleType";
import type { Value, Values } from "../types";
import conversion from "./conversion";
import shownPart from "./shownPart";

const SOURCE_PATTERNS = { date: "yyyy-MM-dd", time: "HH:mm:ss", dateTime: "yyyy-MM-dd'T'HH:mm:ss" };

interface DateType extends Declared<typeof DateType> {
  oOutputFormat: DateFormat;
  oInputFormat: DateFormat | null;
}

/** A day. The format options are those of `DateFormat`; with `source`, the model holds a text of these options, or
 * milliseconds for the pattern "timestamp". Constraints, in the model's form: `minimum`, `maximum`. */
const DateType = defineClass("vek.ui.model.type.Date").extends(
  SimpleType,
  {},
  {
    constructor: function (this: DateType, formatOptions?: Values | null, constraints?: Values | null) {
      SimpleType.call(this, formatOptions, constraints);
      this.sName = "Date";
    },

    setFormatOptions(formatOptions: Values): void {
      const { source } = formatOptions;
      const kind = this._getKind();
      this.oFormatOptions = formatOptions;
      this.oOutputFormat = new DateFormat(kind, { strictParsing: true, ...formatOptions });
      // What a model holds does not follow the user's calendar.
      const sourceOptions = {
        calendarType: "Gregorian",
        pattern: source?.style ? "" : SOURCE_PATTERNS[kind],
        ...source,
      };
      this.oInputFormat = source && !this._isTimestamp() ? new DateFormat(kind, sourceOptions) : null;
    },

    _handleLocalizationChange(): void {
      this.setFormatOptions(this.oFormatOptions);
    },

    getOutputPattern(): string {
      return this.oOutputFormat.oFormatOptions.pattern;
    },

    formatValue(value: Value, internalType?: string): Value {
      const date = this._requireDate(value);
      const text = () => (date ? this.oOutputFormat.format(date) : "");
      return conversion.format(this, internalType, { any: text, string: text, object: () => date });
    },

    parseValue(value: Value, internalType?: string, [current]: Value[] = []): Value {
      const read = () => {
        if (!value?.trim()) return null;
        const date = this.oOutputFormat.parse(value);
        if (!date) return conversion.refuseText("TYPE_DATE_INVALID", this.oOutputFormat.format(new Date()));
        return shownPart.replace(this._fromModel(current), date, this.oOutputFormat);
      };
      const date: Date | null = conversion.parse(this, internalType, { any: read, string: read, object: () => value });
      if (!date) return null;
      return this._isTimestamp() ? date.getTime() : (this.oInputFormat?.format(date) ?? date);
    },

    validateValue(value: Value): void {
      const date = this._requireDate(value);
      if (!date) return;
      const measure = (other: Date | null) => shownPart.measure(other, this.oOutputFormat);
      conversion.validate(
        this.oConstraints,
        {
          minimum: [(limit) => measure(date) >= measure(this._fromModel(limit)), "TYPE_DATE_MINIMUM"],
          maximum: [(limit) => measure(date) <= measure(this._fromModel(limit)), "TYPE_DATE_MAXIMUM"],
        },
        (limit) => this.formatValue(limit, "string"),
      );
    },

    _getKind(): DateFormatKind {
      return "date";
    },

    _isTimestamp(): boolean {
      return this.oFormatOptions.source?.pattern === "timestamp";
    },

    /** For a value that is to be shown or stored: it must be a date. */
    _requireDate(value: Value): Date | null {
      const date = this._fromModel(value);
      if (date || value == null || value === "") return date;
      throw new FormatException(`Cannot format '${value}': it is no ${this.sName}`);
    },

    /** Null where the model holds no date, or something that can't be read. */
    _fromModel(value: Value): Date | null {
      if (value == null || value === "") return null;
      const read = () => (this._isTimestamp() ? new Date(Number(value)) : this._readText(String(value)));
      const date: Date | null = typeof value === "object" ? value : read();
      return date && !Number.isNaN(date.getTime()) ? date : null;
    },

    /** Systems write "no date" as a day that doesn't exist, such as 0000-00-00. An hour that the clocks pass over is read. */
    _readText(text: string): Date | null {
      const exists = this.oInputFormat?.parse(text, true, true);
      return exists ? (this.oInputFormat?.parse(text) ?? null) : null;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.type.Date": DateType;
  }
}

export default DateType;
