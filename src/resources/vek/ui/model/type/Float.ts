/*
 * Converts between a model's number, or number text if `source` is given, and a control's value.
 * Two formats share the work: `oOutputFormat` deals with what the user sees and types,
 * `oInputFormat` with the text in the model, and it is null when the model holds plain values.
 * Values from the model pass through `_fromModel` before they are shown or validated, and parsed
 * ones are written back by `oInputFormat`. The whole-number type changes the behaviour through
 * `_isWhole` alone.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import Locale from "vek/ui/core/Locale";
import SimpleType from "../SimpleType";
import type { Value, Values } from "../types";
import checkDigits from "./checkDigits";
import conversion from "./conversion";

interface Float extends Declared<typeof Float> {
  oOutputFormat: NumberFormat;
  oInputFormat: NumberFormat | null;
}

/** A number. The format options are those of `NumberFormat`; with `source`, the model holds a text of these options.
 * Constraints: `minimum`, `maximum`. */
const Float = defineClass("vek.ui.model.type.Float").extends(
  SimpleType,
  {},
  {
    constructor: function (this: Float, formatOptions?: Values | null, constraints?: Values | null) {
      SimpleType.call(this, formatOptions, constraints);
      this.sName = "Float";
    },

    setFormatOptions(formatOptions: Values): void {
      const { source } = formatOptions;
      const kind = this._isWhole() ? "integer" : "float";
      this.oFormatOptions = formatOptions;
      // Forced to give text, whatever the options say, so that `checkDigits` can examine the typed
      // digits before they become a number.
      this.oOutputFormat = new NumberFormat(kind, { emptyString: null, ...formatOptions, parseAsString: true });
      // What a model holds does not follow the user's locale, which may even have its own minus sign.
      this.oInputFormat = source
        ? new NumberFormat(
            kind,
            { groupingEnabled: false, emptyString: null, ...source, parseAsString: true },
            new Locale("en"),
          )
        : null;
    },

    _handleLocalizationChange(): void {
      this.setFormatOptions(this.oFormatOptions);
    },

    formatValue(value: Value, internalType?: string): Value {
      const number = this._fromModel(value);
      if (number == null) return null;
      return conversion.format(this, internalType, {
        // With a `source` the value was read as text, so it is made a number here; otherwise the
        // model's value goes out unchanged.
        any: () => (this.oInputFormat ? Number(number) : number),
        float: () => Number(number),
        int: () => Math.trunc(number),
        string: () => this.oOutputFormat.format(number),
      });
    },

    parseValue(value: Value, internalType?: string): Value {
      const number = conversion.parse(this, internalType, {
        any: () => value,
        int: () => value,
        // A whole-number field drops the fraction, so 12.7 becomes 12.
        float: () => (this._isWhole() ? Math.trunc(value) : value),
        string: () => this._parseText(value),
      });
      // Without a `source` there is no input format, and the parsed value itself is the result.
      return this.oInputFormat?.format(number) ?? number;
    },

    _parseText(text: string): number | string | null {
      const { parseAsString } = this.oFormatOptions;
      const digits = this.oOutputFormat.parse(text) as number | string | null;
      // Only a real NaN counts here; digits that were read arrive as text and pass.
      if (Number.isNaN(digits)) conversion.refuseNumber(this.oOutputFormat, this._isWhole());
      // What an empty text is read as need not be a number.
      if (!text.trim() || typeof digits !== "string") return digits;
      checkDigits({ typed: text, digits }, this.oOutputFormat, parseAsString || this.oInputFormat !== null);
      // Digits "0.50" become 0.5, but remain text if the options ask for it or `oInputFormat` is
      // to write them.
      return parseAsString || this.oInputFormat ? digits : Number(digits);
    },

    validateValue(value: Value): void {
      const number = this._fromModel(value);
      if (number == null) return;
      // The limit in a message is written in the user's format, not the model's.
      conversion.validate(this.oConstraints, conversion.numberRange(number), (limit) =>
        this.oOutputFormat.format(limit),
      );
    },

    _isWhole(): boolean {
      return false;
    },

    _fromModel(value: Value): Value {
      return this.oInputFormat && typeof value === "string" ? this.oInputFormat.parse(value) : value;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.type.Float": Float;
  }
}

export default Float;
