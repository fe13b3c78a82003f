import type { MaybeContext, Values } from "vek/ui/model/types";

/** In this order. */
const NAMES = [/name$|title$/i, /(text|description)$/i, /(id|key|number|code)$/i];

/** What users know a record by: its name or title, or else its key. Empty where nothing tells. */
export default function nameOfRecord(context: MaybeContext): string {
  const record: unknown = context?.getObject();
  if (typeof record !== "object" || !record) return "";
  const members = Object.entries(record as Values).filter(([, value]) => ["string", "number"].includes(typeof value));
  const [member] = NAMES.flatMap(
    (pattern) => members.find(([name, value]) => pattern.test(name) && value !== "") ?? [],
  );
  return String(member?.[1] ?? "");
}
