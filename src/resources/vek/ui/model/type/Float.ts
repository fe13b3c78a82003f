import defineClass, { type Declared } from "vek/ui/base/defineClass";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import Locale from "vek/ui/core/Locale";
import SimpleType from "../SimpleType";
import type { Value, Values } from "../types";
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
      this.oOutputFormat = new NumberFormat(kind, formatOptions);
      // What a model holds does not follow the user's locale, which may even have its own minus sign.
      this.oInputFormat = source
        ? new NumberFormat(kind, { groupingEnabled: false, ...source }, new Locale("en"))
        : null;
    },

    _handleLocalizationChange(): void {
      this.setFormatOptions(this.oFormatOptions);
    },

    formatValue(value: Value, internalType?: string): Value {
      if (value == null) return null;
      const number = this._fromModel(value);
      return conversion.format(this, internalType, {
        any: () => number,
        float: () => Number(number),
        int: () => Math.trunc(number),
        string: () => this.oOutputFormat.format(number),
      });
    },

    parseValue(value: Value, internalType?: string): Value {
      const number = conversion.parse(this, internalType, {
        any: () => value,
        int: () => value,
        float: () => (this._isWhole() ? Math.trunc(value) : value),
        string: () => this.oOutputFormat.parse(value),
      });
      if (Number.isNaN(number)) conversion.refuseText(this._isWhole() ? "TYPE_INTEGER_INVALID" : "TYPE_NUMBER_INVALID");
      return this.oInputFormat?.format(number) ?? number;
    },

    validateValue(value: Value): void {
      if (value == null) return;
      conversion.validate(this.oConstraints, conversion.numberRange(this._fromModel(value)), (limit) =>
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
