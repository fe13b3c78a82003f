import type { MaybeContext, Values } from "vek/ui/model/types";

/** In this order. */
const NAMES = [/name$|title$/i, /^(id|key|number)$|(Id|ID|Key|Number|_id|_key)$/];

/** What users know a record by: its name or title, or else its key. Empty where nothing tells. */
export default function nameOfRecord(context: MaybeContext): string {
  const record: unknown = context?.getObject();
  if (typeof record !== "object" || !record) return "";
  const values = record as Values;
  const isTelling = (name: string) => ["string", "number"].includes(typeof values[name]) && values[name] !== "";
  const names = Object.keys(values).filter(isTelling);
  const [known] = NAMES.flatMap((pattern) => names.find((name) => pattern.test(name)) ?? []);
  return known === undefined ? "" : String(values[known]);
}
