/*
 * Converts between a model's boolean and what a control shows or returns. Formatting and parsing
 * each hand `conversion` one function per supported internal type, and only text needs real work.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SimpleType from "../SimpleType";
import type { Value, Values } from "../types";
import conversion from "./conversion";
import readBoolean from "./readBoolean";

interface BooleanType extends Declared<typeof BooleanType> {}

/** True or false. */
const BooleanType = defineClass("vek.ui.model.type.Boolean").extends(
  SimpleType,
  {},
  {
    constructor: function (this: BooleanType, formatOptions?: Values | null, constraints?: Values | null) {
      SimpleType.call(this, formatOptions, constraints);
      this.sName = "Boolean";
    },

    formatValue(value: Value, internalType?: string): Value {
      // Caught before the conversion, or a text field would show the word "null".
      if (value == null) return null;
      return conversion.format(this, internalType, {
        any: () => value,
        boolean: () => value,
        string: () => String(value),
      });
    },

    parseValue(value: Value, internalType?: string): Value {
      return conversion.parse(this, internalType, {
        any: () => value,
        boolean: () => value,
        // False is a valid reading, so only null or undefined from `readBoolean` leads to the
        // refusal.
        string: () => readBoolean(value) ?? conversion.refuseText("TYPE_BOOLEAN_INVALID"),
      });
    },

    // Any value passes, whatever constraints were given.
    validateValue(_value: Value): void {},
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.type.Boolean": BooleanType;
  }
}

export default BooleanType;
