import latinDigits from "./latinDigits";

const UNSEEN = /[\u00ad\u061c\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/g;
const FORMS: [RegExp, string][] = [
  [/[\u2010-\u2015\u2212\ufe63\uff0d]/g, "-"],
  // Japanese keyboards write the minus as the mark that lengthens a vowel.
  [/(?<!\p{L})[\u30fc\uff70]/gu, "-"],
  [/[‘’ʼ´`＇]/g, "'"],
  [/\uff0b/g, "+"],
  [/\uff0c/g, ","],
  [/\uff0e/g, "."],
  [/\uff05/g, "%"],
  // Tabs and line breaks part the cells of a table, not the digits of a number.
  [/[^\S\t\n\v\f\r\u2028\u2029]+/g, " "],
];
/** Writes digits, minus signs, apostrophes and blanks of all kinds in one way, and drops what can't be seen. */
export default function tidyNumber(text: string): string {
  return FORMS.reduce(
    (tidied, [form, sign]) => tidied.replace(form, sign),
    latinDigits(text).replace(UNSEEN, ""),
  ).trim();
}
