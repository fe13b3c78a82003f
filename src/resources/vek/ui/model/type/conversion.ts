import DataType from "vek/ui/base/DataType";
import type NumberFormat from "vek/ui/core/format/NumberFormat";
import FormatException from "../FormatException";
import ParseException from "../ParseException";
import type Type from "../Type";
import type { Value, Values } from "../types";
import ValidateException from "../ValidateException";

/**
 * How a value is converted, by the primitive type of the property: "string", "int", "float", "boolean", "object", "any"; or
 * "plain" for a text that isn't there to be read by people, such as a key.
 */
type Ways = Record<string, () => Value>;

/** By name of a constraint: whether the value keeps it, and the key of the message that says so otherwise. */
type Rules = Record<string, [isKept: (limit: Value) => boolean, messageKey: string]>;

/** What the simple types and the OData types share. */
const conversion = {
  format(type: Type, internalType: string | undefined, ways: Ways): Value {
    const way = find(ways, internalType);
    if (!way) throw new FormatException(`Don't know how to format ${type.getName()} to ${internalType}`);
    return way();
  },

  parse(type: Type, internalType: string | undefined, ways: Ways): Value {
    const way = find(ways, internalType);
    if (!way) throw new ParseException(`Don't know how to parse ${type.getName()} from ${internalType}`);
    return way();
  },

  /** A message for the user, in the user's language. */
  text: (key: string, ...values: unknown[]): string =>
    vek.ui.getCore().getLibraryResourceBundle("vek.ui.core").getText(key, values),

  refuseText(key: string, ...values: unknown[]): never {
    throw new ParseException(conversion.text(key, ...values));
  },

  refuseValue(key: string, ...values: unknown[]): never {
    throw new ValidateException(conversion.text(key, ...values));
  },

  /** Shows how the format writes a number, since people may only have used other signs. */
  refuseNumber(format: NumberFormat, isWhole = false): never {
    if (isWhole) conversion.refuseText("TYPE_INTEGER_INVALID");
    return conversion.refuseText("TYPE_NUMBER_INVALID", format.format(12.5));
  },

  /** For a value that no record would take. */
  refuseForRecord(): never {
    throw new ValidateException(conversion.text("MODEL_NO_RECORD"), ["record"]);
  },

  /** Throws one exception that names every broken constraint; `show` writes a limit for its message. */
  validate(constraints: Values, rules: Rules, show: (limit: Value) => string = String): void {
    const broken = Object.keys(rules).filter((name) => constraints[name] != null && !rules[name][0](constraints[name]));
    const messages = broken.map((name) => conversion.text(rules[name][1], show(constraints[name])));
    if (broken.length) throw new ValidateException(messages.join(" "), broken);
  },

  numberRange: (value: Value): Rules => ({
    minimum: [(limit) => Number(value) >= limit, "TYPE_NUMBER_MINIMUM"],
    maximum: [(limit) => Number(value) <= limit, "TYPE_NUMBER_MAXIMUM"],
  }),
};

function find(ways: Ways, internalType = "any"): (() => Value) | undefined {
  if (Object.hasOwn(ways, internalType)) return ways[internalType];
  if (internalType === "plain") return ways.string;
  return ways[DataType.getType(internalType)?.getPrimitiveType().getName() ?? ""];
}

export default conversion;
