import hiddenTexts from "../../hiddenTexts";
import type Model from "../../Model";
import type { Value } from "../../types";

/** An entry, for the user who has made it: 'Phone "12"', or "Password". */
export default function wordEntry(model: Model, name: string, label: string, value: Value): string {
  return typeof value === "object" || hiddenTexts.has(model, name) ? label : `${label} "${value}"`;
}
