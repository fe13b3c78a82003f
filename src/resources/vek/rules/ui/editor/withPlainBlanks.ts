/** Pasted texts and some keyboards bring blanks of other kinds, which the language refuses. In strings they stay. */
export default function withPlainBlanks(text: string): string {
  return text.replace(/'(?:\\.|[^'\\])*'?|[^\S \t\n]/gu, (found) => (found.startsWith("'") ? found : " "));
}
