/*
 * Lets values through for display and blocks the way back. The conversion helpers receive the
 * readers for formatting, but an empty table for parsing.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import conversion from "../../type/conversion";
import type { Value, Values } from "../../types";
import ODataType from "./ODataType";

interface Raw extends Declared<typeof Raw> {}

/** Stands for a type that is not supported: its values can be read and shown as they are, but not changed. */
const Raw = defineClass("vek.ui.model.odata.type.Raw").extends(
  ODataType,
  {},
  {
    constructor: function (this: Raw, formatOptions?: Values | null, constraints?: Values | null) {
      ODataType.call(this);
      this._configure(formatOptions, constraints);
    },

    formatValue(value: Value, internalType?: string): Value {
      return conversion.format(this, internalType, {
        any: () => value,
        // Since typeof null is "object", null gives null here just as records and undefined do,
        // rather than the text "null". A number such as 5 becomes "5".
        string: () => (typeof value === "object" || value === undefined ? null : String(value)),
      });
    },

    parseValue(_value: Value, internalType?: string): Value {
      return conversion.parse(this, internalType, {});
    },

    // Refuses every value, null included, without asking _hasValue as the other types do.
    validateValue(_value: Value): void {
      conversion.refuseValue("TYPE_VALUE_INVALID");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Raw": Raw;
  }
}

export default Raw;
