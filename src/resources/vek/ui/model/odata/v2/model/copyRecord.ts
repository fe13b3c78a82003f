import script from "vek.util.script";

/** A copy at every depth, dates too: who gets one may set it to another day. */
export default function copyRecord<Value>(value: Value): Value {
  if (value instanceof Date) return new Date(value) as Value;
  if (Array.isArray(value)) return value.map(copyRecord) as Value;
  if (!script.isPlainObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, copyRecord(member)])) as Value;
}
