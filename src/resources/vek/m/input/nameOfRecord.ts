import type { MaybeContext, Values } from "vek/ui/model/types";

const OWN_NAME = /^(name|title)$/i;
/** In this order. They may be those of another record that this one refers to. */
const NAMES = [/name$|title$/i, /^(id|key|number)$|(Id|ID|Key|Number|_id|_key)$/];

/** What users know a record by: its name or title, or else its key. Empty where nothing tells. */
export default function nameOfRecord(context: MaybeContext): string {
  const record: unknown = context?.getObject();
  if (typeof record !== "object" || !record) return "";
  const values = record as Values;
  const isTelling = (name: string) => ["string", "number"].includes(typeof values[name]) && values[name] !== "";
  const names = Object.keys(values).filter(isTelling);
  const textOf = (pattern: RegExp) => String(values[names.find((name) => pattern.test(name)) ?? ""] ?? "");
  return textOf(OWN_NAME) || context?.getModel()._nameByKey(context) || textOf(NAMES[0]) || textOf(NAMES[1]);
}
