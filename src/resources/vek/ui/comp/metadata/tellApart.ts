import type { Value, Values } from "vek/ui/model/types";
import type { Description } from "./describeProperty";
import type { ListedValue } from "./KnownEntries";

/** One that a service has given, with all that it has of it. */
type Read = [listed: ListedValue, row: Values];

/** Where several have one name, each says what sets it apart, such as "City: Lyon". */
export default function tellApart(all: Read[], columns: Description[]): void {
  const byName = new Map<string, Read[]>();
  for (const one of all) byName.set(one[0].text, [...(byName.get(one[0].text) ?? []), one]);
  for (const alike of byName.values()) {
    if (alike.length < 2) continue;
    const telling = columns.filter(
      (column) => new Set(alike.map(([, row]) => show(row[column.name], column))).size > 1,
    );
    for (const [listed, row] of alike) {
      const texts = telling.map((column) => [column.label, show(row[column.name], column)]);
      listed.details = texts.flatMap(([label, text]) => (text ? `${label}: ${text}` : [])).join(", ");
    }
  }
}

const show = (value: Value, { type }: Description): string =>
  value === null || value === undefined ? "" : String(type.formatValue(value, "string"));
