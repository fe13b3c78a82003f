/*
 * Passes text between model and control, and reads it as a number or boolean where the control's
 * property needs one. Formatting throws a `FormatException` for text that has no such reading,
 * while parsing turns numbers and booleans back into text. Validation is separate and looks at the
 * value as text.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import FormatException from "../FormatException";
import SimpleType from "../SimpleType";
import type { Value, Values } from "../types";
import conversion from "./conversion";
import readBoolean from "./readBoolean";
import writeBoolean from "./writeBoolean";

interface StringType extends Declared<typeof StringType> {}

/** A text. Constraints: `minLength`, `maxLength`, `startsWith`, `endsWith`, `contains`, `equals`, `search`. */
const StringType = defineClass("vek.ui.model.type.String").extends(
  SimpleType,
  {},
  {
    constructor: function (this: StringType, formatOptions?: Values | null, constraints?: Values | null) {
      SimpleType.call(this, formatOptions, constraints);
      this.sName = "String";
    },

    formatValue(value: Value, internalType?: string): Value {
      if (value == null) return null;
      const refuse = (key: string) => {
        throw new FormatException(conversion.text(key));
      };
      // Parsing takes a leading number and ignores the rest: "12 pieces" gives 12, whereas "abc"
      // gives NaN and is refused.
      const number = (read: number) => (Number.isNaN(read) ? refuse("TYPE_VALUE_INVALID") : read);
      return conversion.format(this, internalType, {
        any: () => value,
        string: () => value,
        int: () => number(Number.parseInt(value, 10)),
        float: () => number(Number.parseFloat(value)),
        // The fallback applies to null or undefined only, so a text read as false is not refused.
        boolean: () => readBoolean(value) ?? refuse("TYPE_BOOLEAN_INVALID"),
      });
    },

    parseValue(value: Value, internalType?: string, [current]: Value[] = []): Value {
      const text = () => String(value);
      return conversion.parse(this, internalType, {
        any: () => value,
        string: () => value,
        // The same boolean may be written in different ways, so the value held so far and the
        // length limit are handed on.
        boolean: () => writeBoolean(value, current, this.oConstraints.maxLength),
        int: text,
        float: text,
      });
    },

    validateValue(value: Value): void {
      // Null counts as an empty text and so fails a `minLength` of 1; the number 123 counts as
      // three characters.
      const text = String(value ?? "");
      // A minimum of one character just means that something must be entered, so the message says
      // that instead of naming a length. The limit may itself be given as the text "1".
      const isOneEnough = Number(this.oConstraints.minLength) === 1;
      conversion.validate(this.oConstraints, {
        minLength: [(length) => text.length >= length, isOneEnough ? "TYPE_VALUE_REQUIRED" : "TYPE_TEXT_MIN_LENGTH"],
        maxLength: [(length) => text.length <= length, "TYPE_TEXT_MAX_LENGTH"],
        startsWith: [(start) => text.startsWith(start), "TYPE_TEXT_STARTS_WITH"],
        endsWith: [(end) => text.endsWith(end), "TYPE_TEXT_ENDS_WITH"],
        contains: [(part) => text.includes(part), "TYPE_TEXT_CONTAINS"],
        equals: [(other) => text === other, "TYPE_TEXT_EQUALS"],
        search: [(expression) => text.search(expression) >= 0, "TYPE_VALUE_INVALID"],
      });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.type.String": StringType;
  }
}

export default StringType;
