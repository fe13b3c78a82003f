import ParseException from "vek/ui/model/ParseException";
import type { Value } from "vek/ui/model/types";
import ValidateException from "vek/ui/model/ValidateException";
import type { Description } from "./describeProperty";
import plainText from "./plainText";

/** Values as users type and see them. */
const typedValue = {
  /** Nothing for a text that is no value of the type. */
  read({ type }: Description, text: string): Value {
    try {
      const value = type.parseValue(text, "string");
      type.validateValue(value);
      return value;
    } catch (error) {
      if (error instanceof ParseException || error instanceof ValidateException) return undefined;
      throw error;
    }
  },

  /** @param plain The value as a text in no language. */
  show(plain: string, description: Description): string {
    const { kind, type } = description;
    return kind === "text" ? plain : (type.formatValue(plainText.read(plain, description), "string") ?? "");
  },
};

export default typedValue;
