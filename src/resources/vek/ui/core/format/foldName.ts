import usualWidth from "./usualWidth";

/** Accents, and the vowel signs that Hebrew and Arabic mostly leave out. In other scripts such signs are letters. */
const ACCENTS = /[\u0300-\u036f\u0591-\u05bd\u05bf-\u05c7\u064b-\u0655\u0670]/g;
/** What has no accent that could be taken off, and what keyboards write otherwise than books. */
const PLAIN: [sign: RegExp, plain: string][] = [
  [/ı/g, "i"],
  [/ł/g, "l"],
  [/ø/g, "o"],
  [/đ/g, "d"],
  [/[\u2018\u2019\u02bc\u00b4`]/g, "'"],
  [/[\u2010-\u2015\u2212]/g, "-"],
  [/\s/g, " "],
];

/** A name as people type it: without capitals, accents, the point of an abbreviation and signs that no keyboard has. */
export default function foldName(name: string): string {
  const folded = usualWidth(name)
    .toLowerCase()
    .normalize("NFD")
    .replace(ACCENTS, "")
    .normalize("NFC")
    .replace(/(?<=\p{L})\./gu, "");
  return PLAIN.reduce((text, [sign, plain]) => text.replace(sign, plain), folded);
}
