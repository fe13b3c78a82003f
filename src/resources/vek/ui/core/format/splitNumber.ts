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

/**
 * Takes a text apart into its number and what stands around that. The sign may stand before a currency.
 * @param unit One that is expected there, and so is known even if it has digits, as "m2" does.
 */
export default function splitNumber(text: string, unit?: string | null): NumberText {
  const tidied = tidyNumber(text);
  const name = tidyNumber(unit ?? "");
  if (name && tidied.endsWith(name)) return { ...split(tidied.slice(0, -name.length)), after: name };
  const [, sign, rest] = /^([+-]? ?)(.*)$/s.exec(tidied) as string[];
  if (name && rest.startsWith(name)) return { ...split(sign + rest.slice(name.length)), before: name };
  return split(tidied);
}

function split(text: string): NumberText {
  const { before = text, number = "", after = "" } = NUMBER.exec(text)?.groups ?? {};
  const [, outer, name, inner] = /^([+-]?)(.*?)([+-]?)$/s.exec(before.trim()) as string[];
  return { number: outer + inner + number, before: name.trim(), after: after.trim() };
}
