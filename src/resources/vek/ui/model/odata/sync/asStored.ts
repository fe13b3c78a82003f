import type { Value } from "../../types";

/** What a service may hold of a value. Many drop the blanks at a text's end, and a phone's keyboard writes one behind each word. */
export default function asStored(value: Value): Value[] {
  const stored = typeof value === "string" ? value.trimEnd() : value;
  return stored === value ? [value] : [value, stored];
}
