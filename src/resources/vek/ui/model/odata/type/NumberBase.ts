/*
 * Converts numbers between the model, the controls and typed text. Subclasses steer it through
 * _describe, which tells the kind of number, whether the model holds a text, and extra format
 * options. Both formatValue and parseValue use the one format that _getFormat keeps in oFormat.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import NumberFormat, { type NumberFormatOptions } from "vek/ui/core/format/NumberFormat";
import checkDigits from "../../type/checkDigits";
import conversion from "../../type/conversion";
import type { Value, Values } from "../../types";
import edmValues from "../client/edmValues";
import ODataType from "./ODataType";

export interface NumberForm {
  kind: "integer" | "float";
  /** The model holds the digits as a text, since a number would lose some. */
  isText?: boolean;
  options?: NumberFormatOptions;
}

interface NumberBase extends Declared<typeof NumberBase> {}

/** What the number types share. */
const NumberBase = defineClass("vek.ui.model.odata.type.NumberBase").extends(
  ODataType,
  { abstract: true },
  {
    constructor: function (this: NumberBase, formatOptions?: Values | null, constraints?: Values | null) {
      ODataType.call(this);
      this._configure(formatOptions, constraints);
    },

    formatValue(value: Value, internalType?: string): Value {
      if (value == null) return null;
      return conversion.format(this, internalType, {
        any: () => value,
        // Number can round a long digit text; the "string" and "plain" branches pass the original
        // value on instead.
        float: () => Number(value),
        int: () => Math.trunc(value),
        string: () => this._getFormat().format(value),
        plain: () => (typeof value === "number" ? edmValues.writeDigits(value) : value),
      });
    },

    parseValue(value: Value, internalType?: string): Value {
      // Blank input, spaces included, means no value, and must be caught here since Number("")
      // would be 0.
      if (value == null || String(value).trim() === "") return null;
      const { kind, isText } = this._describe();
      const fromNumber = () => {
        // An integer type drops the fraction of a number: 12.7 becomes 12.
        const number = kind === "integer" ? Math.trunc(value) : value;
        return isText ? edmValues.writeDigits(number) : number;
      };
      const parsed = conversion.parse(this, internalType, {
        string: () => this._getFormat().parse(value),
        plain: () => String(value),
        int: fromNumber,
        float: fromNumber,
      });
      // Stops here for unreadable input, so the digit check below deals with something numeric.
      if (Number.isNaN(Number(parsed))) conversion.refuseNumber(this._getFormat(), kind === "integer");
      if (typeof value !== "string") return parsed;
      // Text for "plain" did not go through the format, so there is no format reading to compare
      // with what was typed.
      if (internalType !== "plain") checkDigits({ typed: value, digits: parsed }, this._getFormat(), isText);
      return isText ? parsed : Number(parsed);
    },

    _getFormat(): NumberFormat {
      const { kind, options } = this._describe();
      // Later entries win: the user's options override those of the type, but parseAsString comes
      // last and cannot be overridden, as parseValue needs the digits before any rounding. The
      // format lasts until a language change clears oFormat.
      this.oFormat ??= new NumberFormat(kind, {
        groupingEnabled: true,
        ...options,
        ...this.oFormatOptions,
        parseAsString: true,
      });
      return this.oFormat as NumberFormat;
    },

    _describe(): NumberForm {
      return { kind: "float" };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.NumberBase": NumberBase;
  }
}

export default NumberBase;
