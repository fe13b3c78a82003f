/*
 * Handles texts, with a special path for digit sequences: their leading zeros are hidden from
 * people and restored on parsing. The plain String type's methods are borrowed for the conversion
 * itself and run on this instance, although it is no ancestor.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import latinDigits from "vek/ui/core/format/latinDigits";
import conversion from "../../type/conversion";
import PlainString from "../../type/String";
import type { Value, Values } from "../../types";
import ODataType from "./ODataType";

interface StringType extends Declared<typeof StringType> {}

/** Edm.String. Constraints: `maxLength`, and `isDigitSequence` for numbers that are stored with leading zeros. */
const StringType = defineClass("vek.ui.model.odata.type.String").extends(
  ODataType,
  {},
  {
    constructor: function (this: StringType, formatOptions?: Values | null, constraints?: Values | null) {
      ODataType.call(this);
      this._configure(formatOptions, constraints);
    },

    formatValue(value: Value, internalType?: string): Value {
      const isPlain = internalType === "plain";
      if (value === null && (isPlain || internalType === "string")) return "";
      const isForPeople = !isPlain && internalType !== "any";
      // The lookahead keeps the last digit, so "0012" shows as "12" and "000" as "0". For "plain"
      // and "any" the zeros stay.
      const shown = isForPeople && this._isDigitSequence() ? value?.replace(/^0+(?=\d)/, "") : value;
      return PlainString.prototype.formatValue.call(this, shown, internalType);
    },

    parseValue(value: Value, internalType?: string, current?: Value[]): Value {
      if (value == null || value === "") return null;
      const text = PlainString.prototype.parseValue.call(this, value, internalType, current);
      const digits = this._isDigitSequence() ? latinDigits(text) : "";
      // With maxLength 5, "12" becomes "00012". Without a numeric maxLength padStart adds nothing,
      // and a longer text is not cut. Input with other characters is kept as typed for
      // validateValue to refuse.
      return /^\d+$/.test(digits) ? digits.padStart(Number(this.oConstraints.maxLength), "0") : text;
    },

    validateValue(value: Value): void {
      if (!this._hasValue(value)) return;
      if (typeof value !== "string") conversion.refuseValue("TYPE_VALUE_INVALID");
      if (this._isDigitSequence() && !/^\d+$/.test(value)) conversion.refuseValue("TYPE_DIGITS_INVALID");
      // Metadata may also say "max".
      conversion.validate(this.oConstraints, {
        maxLength: [(length) => !(value.length > length), "TYPE_TEXT_MAX_LENGTH"],
      });
    },

    // Metadata may give the flag as the text "true", so both forms count.
    _isDigitSequence(): boolean {
      return String(this.oConstraints.isDigitSequence) === "true";
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.String": StringType;
  }
}

export default StringType;
