import literals from "../parser/businessLanguage/services/literals";

const PARTS = new RegExp(`'${literals.shownBody}'?|[^\\S \\t\\n]`, "gu");

/** Pasted texts and some keyboards bring blanks of other kinds, which the language refuses. In strings they stay. */
export default function withPlainBlanks(text: string): string {
  return text.replace(PARTS, (found) => (found.startsWith("'") ? found : " "));
}
