import tidyNumber from "./tidyNumber";

/** What a text with a number consists of. The parts are tidied, and empty if there is no such thing. */
export interface NumberText {
  number: string;
  /** A unit or currency, say. */
  before: string;
  after: string;
}

/** A separator right after letters ends them ("kr.5"), and begins the number otherwise ("$.50"). */
const NUMBER = /^(?<before>\D*?)(?<number>(?:(?<!\p{L})[.,٫])?\d(?:.*\d)?[.,٫]?)(?<after>\D*)$/su;

/** As business systems write negative numbers, and accountants. "50,-" is a price. */
const NEGATIVE = /^(?:(\d(?:.*\d)?)-|\(([^()+-]*\d[^()+-]*)\))$/;

/**
 * Takes a text apart into its number and what stands around that. The sign may stand before a currency.
 * @param unit One that is expected there, and so is known even if it has digits, as "m2" does.
 */
export default function splitNumber(text: string, unit?: string | null): NumberText {
  const tidied = tidyNumber(text).replace(NEGATIVE, "-$1$2");
  const name = tidyNumber(unit ?? "");
  if (!name) return split(tidied);
  const [, sign, rest] = /^([+-]? ?)(.*)$/s.exec(tidied) as string[];
  // In "5 kg" there is no "g", and "5 Mio. EUR" are no 5.
  if (tidied.endsWith(name) && !/\p{L}$/u.test(tidied.slice(0, -name.length))) {
    const { after, ...others } = split(tidied.slice(0, -name.length));
    return { ...others, after: `${after} ${name}`.trim() };
  }
  if (rest.startsWith(name) && !/^\p{L}/u.test(rest.slice(name.length))) {
    const { before, ...others } = split(sign + rest.slice(name.length));
    return { ...others, before: `${name} ${before}`.trim() };
  }
  return split(tidied);
}

function split(text: string): NumberText {
  const { before = text, number = "", after = "" } = NUMBER.exec(text)?.groups ?? {};
  const [, outer, name, inner] = /^([+-]?)(.*?)([+-]?)$/s.exec(before.trim()) as string[];
  return { number: outer + inner + number, before: name.trim(), after: after.trim() };
}
