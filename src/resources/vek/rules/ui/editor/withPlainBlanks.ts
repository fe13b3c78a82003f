import literals from "../parser/businessLanguage/services/literals";

const OTHER_BLANK = /[^\S \t\n]/;
const PARTS = new RegExp(`'${literals.shownBody}'?|${OTHER_BLANK.source}`, "gu");

/** Pasted texts and some keyboards bring blanks of other kinds, which the language refuses. In strings they stay. */
export default function withPlainBlanks(text: string): string {
  // As in the literals: preparing the search takes longer than a letter may.
  if (!OTHER_BLANK.test(text)) return text;
  return text.replace(PARTS, (found) => (found.startsWith("'") ? found : " "));
}
