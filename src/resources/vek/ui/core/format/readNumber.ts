import tidyNumber from "./tidyNumber";

/** How numbers are written. Blanks and apostrophes group digits everywhere: no one writes decimals with them. */
export interface NumberSigns {
  /** Each character parts groups of digits. */
  groups: string;
  /** Each character stands before the decimals. */
  decimals: string;
  /** Groups have two digits, except for the last: 12,34,567. */
  hasPairs?: boolean;
  /** Numbers are filled up with zeros, so that a group can begin with one. */
  hasLeadingZeros?: boolean;
}

const ARABIC_DECIMAL = "٫";
const ARABIC_GROUP = "٬";

/** As most of the world writes numbers, in one way or the other. */
const USUAL: NumberSigns[] = [
  { groups: ",", decimals: "." },
  { groups: ".", decimals: "," },
];

const readers = new Map<string, RegExp>();

/** The number as plain digits, such as "-1234.5", or nothing if the text is none. @param exponent Of ten, times which it is taken. */
export default function readNumber(text: string, signs: NumberSigns, exponent = 0): string | undefined {
  const tidied = tidyNumber(text);
  const match = readerFor(signs).exec(tidied) ?? readForeign(tidied);
  const { sign, whole = "", fraction = "", power = 0 } = match?.groups ?? {};
  if (!whole && !fraction) return undefined;
  const plain = shift(whole.replace(/\D/g, ""), fraction, exponent + Number(power));
  return sign === "-" && plain !== "0" ? `-${plain}` : plain;
}

/**
 * Copied texts have the signs of other countries. They are clear where both are there: alone, each may part thousands, and
 * one at the end may belong to a sentence.
 */
function readForeign(tidied: string): RegExpExecArray | undefined {
  if (!tidied.includes(",") || !tidied.includes(".")) return undefined;
  return USUAL.map((signs) => readerFor(signs).exec(tidied)).find((match) => match?.groups?.fraction) ?? undefined;
}

function readerFor({ groups, decimals, hasPairs, hasLeadingZeros }: NumberSigns): RegExp {
  const key = [groups, decimals, hasPairs, hasLeadingZeros].join();
  const known = readers.get(key);
  if (known) return known;
  const [group, decimal] = [`${groups} '${ARABIC_GROUP}`, `${decimals}${ARABIC_DECIMAL}`];
  // The point of a number pad stands for decimals too, unless it may part groups in the text's own language.
  const foreign = [".", ","].filter((sign) => !`${group}${decimal}`.includes(sign)).join("");
  const first = hasLeadingZeros ? "\\d" : "[1-9]";
  const grouped = (size: number) =>
    `${first}\\d{0,${size - 1}}(?=(?<sign${size}>${oneOf(group)}))(?:\\k<sign${size}>\\d{${size}})*\\k<sign${size}>\\d{3}`;
  const whole = ["\\d+", grouped(3), ...(hasPairs ? [grouped(2)] : [])].join("|");
  const isUnclear = foreign && `(?![+-]? ?[1-9]\\d{0,2}${oneOf(foreign)}\\d{3}$)`;
  const reader = new RegExp(
    `^${isUnclear}(?<sign>[+-]?) ?(?<whole>${whole})?(?:${oneOf(decimal + foreign)}(?<fraction>\\d*))?(?:e(?<power>[+-]?\\d{1,3}))?$`,
    "i",
  );
  readers.set(key, reader);
  return reader;
}

const oneOf = (signs: string) => `[${signs.replace(/[\\\]^-]/g, "\\$&")}]`;

/** Moves the decimal point in a text of digits, and drops the zeros that say nothing. */
function shift(whole: string, fraction: string, exponent: number): string {
  const point = whole.length + exponent;
  const digits = ("0".repeat(Math.max(0, -point)) + whole + fraction).padEnd(point, "0");
  const before = digits.slice(0, Math.max(0, point)).replace(/^0+/, "") || "0";
  const after = digits.slice(Math.max(0, point)).replace(/0+$/, "");
  return after ? `${before}.${after}` : before;
}
