import conversion from "vek/ui/model/type/conversion";

const FIELDS = "input:not([type=checkbox], [type=radio]), textarea, [role=checkbox]";

/**
 * A cell as a spreadsheet takes it: what was entered, without the unit beside it, since "12.50 EUR" is no number there. Else what
 * is seen.
 */
export default function cellText(cell: Element): string {
  const fields = [...cell.querySelectorAll<HTMLInputElement>(FIELDS)].filter((field) => field.checkVisibility());
  // biome-ignore lint/performance/useDomNodeTextContent: only what is seen counts, with its lines apart.
  const text = fields.length ? fields.map(entryIn).join(" ") : (cell as HTMLElement).innerText;
  return text.trim();
}

function entryIn(field: HTMLInputElement): string {
  return field.role === "checkbox"
    ? conversion.text(field.ariaChecked === "true" ? "TYPE_YES" : "TYPE_NO")
    : field.value;
}
