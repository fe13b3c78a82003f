// Where things lie in an expression. The language is asked about a prefix and the text; places count in the text alone.
import type { Suggestion } from "../parser/businessLanguage/suggestions/SuggestionList";
import smallLetters from "../parser/infrastructure/util/smallLetters";

export interface Token {
  token: string;
  tokenType?: string;
  start: number;
  info?: { category?: string | null; key?: string | null } | null;
}

export interface Range {
  from: number;
  to: number;
}

const WORD = /^(?:'(?:\\.|[^'\\])*'?|[\p{L}\p{N}_.:]+|[<>=!]+|\S)/u;

const places = {
  /** The tokens that reach into the text, cut to it. */
  ofTokens(tokens: Token[], prefixLength: number): (Token & Range)[] {
    return tokens
      .map((each) => {
        const start = each.start - prefixLength;
        return { ...each, from: Math.max(start, 0), to: start + each.token.length };
      })
      .filter(({ from, to }) => to > from);
  },

  /** The token or word that an error is about. There is none for an error at the text's end or before its start. */
  ofError(text: string, position: number, tokens: (Token & Range)[]): Range | undefined {
    const skipped = position < 0 ? -1 : text.slice(position).search(/\S/);
    if (skipped < 0) return undefined;
    const at = position + skipped;
    const token = tokens.find(({ from, to }) => from <= at && at < to);
    if (token && token.tokenType !== "unknown") return { from: token.from, to: token.to };
    // The language knows nothing of the rest of such a text, and may have given up in mid-word.
    const from = token?.from ?? at;
    const to = from + (WORD.exec(text.slice(from))?.[0].length ?? 0);
    return { from, to: Math.min(Math.max(to, at + 1), text.trimEnd().length) };
  },

  /** How many characters at the end of a text are the beginning of a suggestion, whatever their case. */
  begunOf({ text, completion }: Suggestion, typed: string): number {
    const begun = text.endsWith(completion) ? text.slice(0, text.length - completion.length) : "";
    return smallLetters(typed).endsWith(smallLetters(begun)) ? begun.length : 0;
  },
};

export default places;
