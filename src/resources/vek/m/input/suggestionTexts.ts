import comparable from "vek/ui/core/format/comparable";
import type Item from "vek/ui/core/Item";
import type ColumnListItem from "../ColumnListItem";

/** What an input makes of its suggestions' texts, unless the app has functions of its own. */
export default {
  fitsItem: (typed: string, item: Item): boolean => hasWordThatBegins(item.getText(), typed),
  fitsRow: (typed: string, row: ColumnListItem): boolean =>
    cellTexts(row).some((text) => hasWordThatBegins(text, typed)),
  ofRow: (row: ColumnListItem): string => cellTexts(row)[0] ?? "",
};

function cellTexts(row: ColumnListItem): string[] {
  return row.getCells().flatMap((cell) => (cell as { getText?(): string }).getText?.() ?? []);
}

function hasWordThatBegins(text: string, beginning: string): boolean {
  const words = (phrase: string) => ` ${comparable(phrase).replace(/\s+/g, " ")}`;
  return words(text).includes(words(beginning));
}
