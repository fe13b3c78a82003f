// Where things lie in an expression. The language is asked about a prefix and the text; places count in the text alone.

import literals from "../parser/businessLanguage/services/literals";
import type { Suggestion } from "../parser/businessLanguage/suggestions/SuggestionList";
import smallLetters from "../parser/infrastructure/util/smallLetters";
import type { Selection } from "./Field";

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

const WORD = new RegExp(String.raw`^(?:'${literals.shownBody}'?|[\p{L}\p{N}_.:]+|[<>=!]+|\S)`, "u");

const places = {
  /** A place of the stored text in the one that is shown. */
  shown: (stored: string, place: number): number =>
    place < 0 ? place : literals.toShown(stored.slice(0, place)).length,

  /** The tokens that reach into the stored text, cut to it, as they are shown. */
  ofTokens(tokens: Token[], prefixLength: number, stored: string): (Token & Range)[] {
    return tokens
      .map((each) => {
        const [start, end] = [0, each.token.length].map((at) => places.shown(stored, each.start + at - prefixLength));
        return { ...each, token: literals.toShown(each.token), from: Math.max(start, 0), to: end };
      })
      .filter(({ from, to }) => to > from);
  },

  /** As if it had been made for the text that is shown. */
  shownSuggestion({ text, completion, ...rest }: Suggestion): Suggestion {
    const begun = places.shown(text, text.length - completion.length);
    const shown = literals.toShown(text);
    return { ...rest, text: shown, completion: shown === text ? completion : shown.slice(begun) };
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

  /** Wherever the word stands that the user is in, or has selected. */
  ofWord(text: string, { anchor, head }: Selection): Range[] {
    const words = [...text.matchAll(/\w+/g)].map(({ 0: word, index: from }) => ({
      word,
      from,
      to: from + word.length,
    }));
    const own = words.find(({ from, to }) => from <= Math.min(anchor, head) && Math.max(anchor, head) <= to);
    return words.filter(({ word }) => word === own?.word);
  },

  /** How many characters at the end of a text are the beginning of a suggestion, whatever their case. */
  begunOf({ text, completion }: Suggestion, typed: string): number {
    const begun = text.endsWith(completion) ? text.slice(0, text.length - completion.length) : "";
    return smallLetters(typed).endsWith(smallLetters(begun)) ? begun.length : 0;
  },
};

export default places;
