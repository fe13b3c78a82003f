import conversion from "vek/ui/model/type/conversion";

/** Many languages part the thousands by blanks or apostrophes, and some write a longer minus, or a mark for the direction. */
const AMOUNT = /^[\u200e\u200f\u061c]*[-\u2212]?\d{1,3}([\u00a0\u202f'’]\d{3})*([.,]\d+)?$/;

const FIELDS = "input:not([type=checkbox], [type=radio]), textarea, [role=checkbox]";

/**
 * A cell as a spreadsheet takes it: what was entered, without the unit beside it, since "12.50 EUR" is no number there. Else what
 * is seen.
 */
export default function cellText(cell: Element): string {
  const fields = [...cell.querySelectorAll<HTMLInputElement>(FIELDS)].filter((field) => field.checkVisibility());
  // biome-ignore lint/performance/useDomNodeTextContent: only what is seen counts, with its lines apart.
  const text = fields.length ? fields.map(entryIn).join(" ") : (cell as HTMLElement).innerText;
  return amountIn(text.trim());
}

/** A spreadsheet would take such an amount for a text, and leave it out of its sums. */
const amountIn = (text: string) => (AMOUNT.test(text) ? text.replace("\u2212", "-").replace(/[^-\d.,]/g, "") : text);

function entryIn(field: HTMLInputElement): string {
  return field.role === "checkbox"
    ? conversion.text(field.ariaChecked === "true" ? "TYPE_YES" : "TYPE_NO")
    : field.value;
}
