import toMoment from "vek/ui/model/odata/toMoment";
import type { Value } from "vek/ui/model/types";
import type { Description } from "./describeProperty";

/** Values as texts in no language. Selection variants hold them, and the entries of value lists are known by them. */
const plainText = {
  /** The model's value for a text; nothing if that is none of the type. */
  read(text: string, { kind, edmType }: Pick<Description, "kind" | "edmType">): Value {
    if (edmType === "Edm.Guid") return /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(text) ? text : undefined;
    if (kind === "text") return text;
    if (kind === "boolean") return text === "true" || text === "false" ? text === "true" : undefined;
    if (kind === "number") {
      const isFloat = edmType === "Edm.Double" || edmType === "Edm.Single";
      const form = isFloat ? /^-?\d+(\.\d+)?(e[+-]?\d+)?$/i : edmType === "Edm.Decimal" ? /^-?\d+(\.\d+)?$/ : /^-?\d+$/;
      if (!form.test(text)) return undefined;
      return edmType === "Edm.Decimal" || edmType === "Edm.Int64" ? text : Number(text);
    }
    const stamp = kind === "time" ? `1970-01-01T${text}` : text;
    const date = toMoment(stamp);
    if (!/^\d{4}-/.test(stamp) || Number.isNaN(date.getTime())) return undefined;
    return kind === "time" ? { __edmType: "Edm.Time", ms: date.getTime() } : date;
  },

  /** Equal values have equal texts. */
  write(value: Value, { kind }: Pick<Description, "kind">): string {
    if (value === null || value === undefined) return "";
    if (kind === "time") return new Date(value.ms).toISOString().slice(11, 19);
    if (value instanceof Date) return value.toISOString();
    return kind === "number"
      ? String(value)
          .replace(/(\.\d*?)0+$/, "$1")
          .replace(/\.$/, "")
      : String(value);
  },
};

export default plainText;
