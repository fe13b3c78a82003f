/*
 * Converts between booleans and the words for yes and no, which come from the text lookup in
 * `conversion`. Formatting and parsing pass one function per target type to `conversion`; the
 * "plain" form is written as "true" or "false". Validation accepts only real booleans where there
 * is a value.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import conversion from "../../type/conversion";
import type { Value, Values } from "../../types";
import ODataType from "./ODataType";

interface BooleanType extends Declared<typeof BooleanType> {}

/** Edm.Boolean, written as yes or no. */
const BooleanType = defineClass("vek.ui.model.odata.type.Boolean").extends(
  ODataType,
  {},
  {
    constructor: function (this: BooleanType, formatOptions?: Values | null, constraints?: Values | null) {
      ODataType.call(this);
      this._configure(formatOptions, constraints);
    },

    formatValue(value: Value, internalType?: string): Value {
      if (value == null) return null;
      return conversion.format(this, internalType, {
        any: () => value,
        boolean: () => value,
        string: () => wordFor(value),
        plain: () => String(value),
      });
    },

    parseValue(value: Value, internalType?: string): Value {
      if (value == null || value === "") return null;
      // Compares the text with both written forms, ignoring case and outer spaces; undefined means
      // that neither fits.
      const read = (write: (flag: boolean) => string) =>
        [true, false].find((flag) => write(flag).toLowerCase() === value.trim().toLowerCase());
      const readWord = () =>
        read(wordFor) ?? conversion.refuseText("TYPE_CHOICE_INVALID", wordFor(true), wordFor(false));
      return conversion.parse(this, internalType, {
        boolean: () => value,
        string: readWord,
        // " TRUE " gives true here, and the words are tried next. `??` is needed because false is
        // a valid result, which `||` would pass over.
        plain: () => read(String) ?? readWord(),
      });
    },

    validateValue(value: Value): void {
      if (this._hasValue(value) && typeof value !== "boolean") conversion.refuseValue("TYPE_VALUE_INVALID");
    },
  },
);

const wordFor = (flag: boolean) => conversion.text(flag ? "TYPE_YES" : "TYPE_NO");

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Boolean": BooleanType;
  }
}

export default BooleanType;
