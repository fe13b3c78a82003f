import type { Token } from "./places";

const WORD = /^[\p{L}\p{M}\p{N}_]+/u;

/**
 * Where a text goes on behind a suggestion that is taken in it: behind the rest of the term or word that the suggestion
 * replaces, and behind words that it would say twice.
 * @param begun How many characters before the cursor are the suggestion's beginning.
 */
export default function endOfReplaced(
  text: string,
  cursor: number,
  { entry, begun }: { entry: string; begun: number },
  tokensOf: (text: string) => Token[],
): number {
  const whole = begun ? endOfTerm(tokensOf(text), cursor) : undefined;
  if (whole) return whole;
  let end = cursor;
  const rest = text.slice(cursor);
  const isInWord = begun > 0 && /[\p{L}\p{M}\p{N}_]$/u.test(text.slice(0, cursor));
  // Who types right before a term wants to keep that.
  if (isInWord && tokensOf(rest)[0]?.tokenType === "unknown") end += WORD.exec(rest)?.[0].length ?? 0;
  return end + lengthOfRepeated(entry.slice(begun), text.slice(end));
}

/** The end of the term, keyword or value that the cursor is in. The words of a term are tokens of their own. */
function endOfTerm(tokens: Token[], cursor: number): number | undefined {
  let [start, end, type] = [0, 0, ""];
  for (const { token, tokenType = "", start: from } of tokens) {
    if (tokenType === "whitespace" && type === "vocabulary") continue;
    if (tokenType !== type || type !== "vocabulary") {
      if (end >= cursor) break;
      start = from;
    }
    [end, type] = [from + token.length, tokenType];
  }
  return start < cursor && cursor < end && !["unknown", "whitespace"].includes(type) ? end : undefined;
}

/** Of the words that a text begins with, those that end another one. They may have another article. */
function lengthOfRepeated(added: string, text: string): number {
  const wordsOf = (part: string) =>
    part
      .toLowerCase()
      .replace(/\b(?:an?|the)\b/g, "the")
      .match(/\S+/g) ?? [];
  const [before, after] = [wordsOf(added), wordsOf(text)];
  const isRepeated = (count: number) => before.slice(-count).join(" ") === after.slice(0, count).join(" ");
  for (let count = Math.min(before.length, after.length); count > 0; count--) {
    if (isRepeated(count)) return new RegExp(`^(?:\\s*\\S+){${count}}`).exec(text)?.[0].length ?? 0;
  }
  return 0;
}
