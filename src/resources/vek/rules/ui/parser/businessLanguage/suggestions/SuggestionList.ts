import parserTokens from "../lib/parserTokens";
import type { Alternative, NavigationObject, ValueListAttribute } from "../vocabulary/types";

export interface Suggestion {
  /** What a list of suggestions shows. */
  text: string;
  /** What is inserted at the cursor. */
  completion: string;
  tokenType?: string;
  info?: { category?: string | null; type?: string | null; key?: string | null };
}

/** What the parse of an unfinished text has found at its end. */
export interface ParsingOutputInfo {
  text: string;
  /** The unfinished words that completions continue. */
  lastText: string;
  isPartialText: boolean;
  nextTokens: (number | string)[];
  /** The expected tokens that stand for something in the vocabulary, by their names in small letters. */
  allowedTypes: string[];
  navigationCompleteion: boolean;
  contextInfo: {
    valueListAttribute?: ValueListAttribute | null;
    /** Behind the keyword "all", and behind a term that says it. */
    isDeprecatedAllContext: boolean;
    isTermAllContext?: boolean;
    /** The data object whose items are being filtered, and the way to them. */
    contextDO?: string | null;
    contextNavigation?: NavigationObject;
  };
}

/** Writes suggestions as a JSON array. */
class SuggestionList {
  strSuggestions = "";
  parsingOutputInfo = emptyInfo("");

  /** Whatever was written before is dropped. */
  startSuggestionList(): void {
    this.strSuggestions = "[";
  }

  closeSuggestionList(): void {
    this.strSuggestions += "]";
  }

  initParsingOutputInfo(text: string): void {
    this.parsingOutputInfo = emptyInfo(text);
  }

  isPartialCompletion(): boolean {
    return this.parsingOutputInfo.isPartialText;
  }

  /** The entries for names that begin with what was typed, sorted. */
  insertOMAlternatives(
    alternatives: Alternative[],
    typed: string | null | undefined,
    prefix: string,
    separator: string,
  ) {
    alternatives.sort((a, b) => (a.name < b.name ? -1 : Number(a.name > b.name)));
    const entries = alternatives.map(({ name: text, tokenType, info }) =>
      JSON.stringify({ text, completion: prefix + text.slice(typed?.length ?? 0), tokenType, info: info ?? undefined }),
    );
    return entries.length ? separator + entries.join(",") : "";
  }

  /** A blank where the next word needs one. */
  protected spaceBeforeNextWord(): string {
    return this.isPartialCompletion() || /(^|[\s(])$/.test(this.parsingOutputInfo.text) ? "" : " ";
  }

  protected expects(tokenName: string, tokens: ParsingOutputInfo["nextTokens"]): boolean {
    return tokens.some((type) => Number(type) === parserTokens.lib[tokenName]);
  }
}

function emptyInfo(text: string): ParsingOutputInfo {
  return {
    text,
    lastText: "",
    isPartialText: false,
    nextTokens: [],
    allowedTypes: [],
    navigationCompleteion: false,
    contextInfo: { isDeprecatedAllContext: false },
  };
}

export default SuggestionList;
