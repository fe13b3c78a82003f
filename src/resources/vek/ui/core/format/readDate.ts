/*
 * Walks a text along the parts of a date pattern, from left to right, and gathers what the fields
 * tell by slot. Each part takes its share from the start of what is left, so a reader returns its
 * value with the length it used up. The first part that doesn't fit ends the reading without a
 * result.
 */
import dateFields, { type DateField, type Setting } from "./dateFields";
import type { PatternPart } from "./datePattern";
import type { DateValues } from "./toDate";
import yearText from "./yearText";

type Read = [value: number, length: number] | undefined;

/** Blanks and marks of direction, which people neither see nor type reliably. */
const UNSEEN = /[\s\u200e\u200f\u061c]/g;
const LEADING_UNSEEN = /^[\s\u200e\u200f\u061c]+/;

/** What a text of the pattern tells; nothing if it is another text. */
export default function readDate(text: string, pattern: PatternPart[], setting: Setting): DateValues | undefined {
  const values: DateValues = {};
  let rest = text.toLowerCase();
  for (const [index, part] of pattern.entries()) {
    if ("text" in part) {
      // Blanks count on neither side, so a pattern's ". " also fits a bare ".".
      for (const character of part.text.replace(UNSEEN, "").toLowerCase()) {
        rest = rest.replace(LEADING_UNSEEN, "");
        if (!rest.startsWith(character)) return undefined;
        rest = rest.slice(character.length);
      }
      continue;
    }
    rest = rest.replace(LEADING_UNSEEN, "");
    const field = dateFields[part.letter];
    const read = readField(rest, field, part.count, isNumber(pattern[index + 1], setting), setting);
    if (!read) return undefined;
    // A field without a slot still has to fit and uses up its text, but its value is dropped.
    if (field.slot) values[field.slot] = read[0];
    rest = rest.slice(read[1]);
  }
  // Blanks may be left over; anything else means that the text has more than the pattern.
  return rest.replace(UNSEEN, "") ? undefined : values;
}

/**
 * Tells whether digits may follow directly: in "yyyyMMdd" the year must stop after four, or it
 * could swallow the month.
 */
function isNumber(part: PatternPart | undefined, setting: Setting): boolean {
  if (!part || "text" in part) return false;
  const field = dateFields[part.letter];
  return field.slot !== "offset" && !field.names?.(part.count, setting);
}

function readField(text: string, field: DateField, count: number, isBeforeNumber: boolean, setting: Setting): Read {
  if (field.slot === "offset") return readOffset(text);
  if (field.names?.(count, setting)) return readName(text, field, count, setting);
  // Where no sign ends the number, the pattern's length has to.
  const most = isBeforeNumber && count > 1 ? count : (field.digits ?? 2);
  const digits = text.slice(0, most).match(/^\d+/)?.[0];
  if (!digits) return undefined;
  // When strict, "9:5" is only half typed, while a single digit for the hour passes.
  if (setting.strict && count === 2 && digits.length === 1 && /minutes|seconds/.test(field.slot ?? ""))
    return undefined;
  const number = Number(digits);
  // Digits count from the left, as decimals do: "5" gives 500, and "1234" gives 123.
  if (field.slot === "fraction") return [Number(digits.padEnd(3, "0").slice(0, 3)), digits.length];
  if (field.slot === "year") {
    const year = yearText.read(digits, setting.calendarType);
    return year === undefined ? undefined : [year, digits.length];
  }
  return [number === field.zeroAs ? 0 : number - (field.base ?? 0), digits.length];
}

/** The longest name of the pattern's width, the abbreviated or the wide one. */
function readName(text: string, field: DateField, count: number, setting: Setting): Read {
  // With "march", "mar" fits first, but would leave "ch" to the next part.
  let best: Read;
  for (const names of [count, 3, 4].map((length) => field.names?.(length, setting) ?? [])) {
    for (const [value, name] of names.map((entry) => entry.toLowerCase()).entries()) {
      if (text.startsWith(name) && name.length > (best?.[1] ?? 0)) best = [value, name.length];
    }
  }
  return best;
}

function readOffset(text: string): Read {
  // Everything here is optional, so an empty match means no offset. "gmt+05:30" gives 330 minutes,
  // "-0330" gives -210, and "z" alone 0.
  const [whole, sign, hours = 0, minutes = 0] = text.match(/^(?:gmt|utc|z)?(?:([+-])(\d\d?)(?::?(\d\d))?)?/) ?? [];
  return whole ? [(sign === "-" ? -1 : 1) * (Number(hours) * 60 + Number(minutes)), whole.length] : undefined;
}
