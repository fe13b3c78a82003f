/** A run of one pattern letter, such as "MMM", or a literal text. */
export type PatternPart = { letter: string; count: number } | { text: string };

/** Splits a date pattern. Letters between apostrophes, and those that are no field, are text. */
export default function datePattern(pattern: string, isField: (letter: string) => boolean): PatternPart[] {
  const parts: PatternPart[] = [];
  for (const [run, quoted, letter] of pattern.matchAll(/''|'((?:[^']|'')*)'?|([a-zA-Z])\2*|./gs)) {
    if (letter && isField(letter)) {
      parts.push({ letter, count: run.length });
      continue;
    }
    const text = (quoted ?? run).replaceAll("''", "'");
    const last = parts.at(-1);
    if (last && "text" in last) last.text += text;
    else parts.push({ text });
  }
  return parts;
}
