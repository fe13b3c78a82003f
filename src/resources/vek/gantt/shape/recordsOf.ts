import type { Datum } from "../drawingRecords";

/** The entries of a list of the app's, without its holes; none for what is no list. */
export default function recordsOf(list: unknown): Datum[] {
  return Array.isArray(list) ? list.filter(Boolean) : [];
}
