// Tokens as users see them in messages and suggestions.

import bundles from "../../infrastructure/locale/lib/constants";
import resourceBundle from "../../infrastructure/locale/lib/resourceBundle";
import tokenTypes from "../engine/tokenTypes";
import places from "../lexer/places";
import type { Parser } from "../lib/UlqParser";
import utils from "../lib/utils";
import wordings from "./wordings";

const utilsLib = new utils.lib();
const MOST_KEYWORDS = 3;

/** The words that are not the token's name in small letters. Literals show as examples; null is never shown. */
const SPELLINGS: Record<string, string | null> = {
  ANY_OF: "any of the following conditions is true:",
  ALL_OF: "all of the following conditions are true:",
  IS_EQUAL: "is equal to",
  IS_NOT_EQUAL: "is not equal to",
  NOT_EQUAL: "not equals",
  DOES_NOT_EXISTS_IN: "does not exist in",
  START_WITH: "starts with",
  END_WITH: "ends with",
  DOES_NOT_START: "does not start with",
  DOES_NOT_END: "does not end with",
  WITH_FUZZY: "with a fuzzy score of",
  SECOND: "seconds",
  MINUTE: "minutes",
  HOUR: "hours",
  DAY: "days",
  WEEK: "weeks",
  MONTH: "months",
  YEAR: "years",

  LROUNDB: "(",
  RROUNDB: ")",
  LBRACK: "[",
  RBRACK: "]",
  COMMA: ",",
  DOT: ".",
  COLON: ":",
  END_STRUCT: ";",
  BULLET: "•",
  INVERTED_COMMAS: '"',
  PLUS: "+",
  MINUS: "-",
  MULT: "*",
  DIV: "/",
  NOT_SIGN: "!",
  EQ_SIGN: "=",
  NOT_EQUAL_SIGN: "!=",
  GREATER_SIGN: ">",
  GREATER_EQUAL_SIGN: ">=",
  LESS_SIGN: "<",
  LESS_EQUAL_SIGN: "<=",

  STRING: "''",
  DATESTRING: "'31.12.2000'",
  TIMESTRING: "'12:00:00'",
  TIMESTAMPSTRING: "'31.12.2000 12:00:00'",
  ZERO_OR_ONE: "1",
  ZERO_TO_ONE: "0.5",
  INT: "10",
  DECIMAL: "1.5",

  ...Object.fromEntries(
    "IS_A IS_NOT_OBJ ALL_OF_OBJ NAVIGATION PARAMETER WS ML_COMMENT SL_COMMENT ANYCHAR"
      .split(" ")
      .map((name) => [name, null]),
  ),
};

/** The lexer reads these, but no rule takes them. */
const UNUSED = /^(COUNTD_OF|IS_(NOT_)?ONE_OF|IS_NOT_(LESS|GREATER)_THAN|IS_NOT)$/;

/** An apostrophe within a quoted text has no other spelling. Whoever shows a message decodes it, which leaves this. */
const APOSTROPHE = String.raw`\u005cu0027`;

/** What a backslash can begin in a quoted text. */
const ESCAPES = [...["\\", "/", "b", "f", "n", "r", "t"].map((rest) => `\\${rest}`), APOSTROPHE];

const textOf = (key: string, params?: unknown[]) =>
  resourceBundle.lib.getInstance().getString(key, params, bundles.lib.propertiesEnum.MESSAGES);

const map: Record<string, string | null> = {
  ...Object.fromEntries(places.names.map((name) => [name, name.toLowerCase().replaceAll("_", " ")])),
  ...SPELLINGS,
};

const words = {
  map,

  sortAndRemoveDuplicates: (texts: string[]): string[] => [...new Set(texts)].sort(),

  /** What a message offers in place of a wrong token: kinds of values, or else a few keywords. */
  getTokensNames(_parser: Parser, expected: (number | null | undefined)[]): string[] {
    const kinds: string[] = [];
    const keywords: string[] = [];
    for (const type of utilsLib.removeDuplicate(expected)) {
      const name = tokenTypes.names[Number(type)];
      if (!name || /PARAMETER|TYPECOLLECTION|DT/.test(name)) continue;
      const kind = name.match(/^TYPE(.+?)(COLLECTION)?$/)?.[1];
      if (kind) kinds.push(` ${kind.toLowerCase()}`);
      else if (map[name] !== null) keywords.push(`'${(map[name] ?? name).toLowerCase()}' `);
    }
    if (kinds.length) {
      const [first, ...others] = words.sortAndRemoveDuplicates(kinds);
      return [first.trim().replace(/^(date|time|timestamp)$/, "valid $1"), ...others];
    }
    if (keywords.length > MOST_KEYWORDS) return [];
    return keywords.map((word, i) => (i < keywords.length - 1 ? word : word.trimEnd()));
  },

  /** Such a list in the user's language. Where only dates or times fit, it shows how they are written. */
  translate(offered: string[]): string[] {
    const found = offered.map((word) => /^( ?)(?:valid )?([a-z]+)$/.exec(word));
    const examples = found.map((parts) => map[`${parts?.[2].toUpperCase()}STRING`]);
    return found.map((parts, at) => {
      if (!parts) return offered[at];
      const kind = textOf(`value_kind_${parts[2]}`);
      return parts[1] + (examples.every(Boolean) ? textOf("value_kind_with_example", [kind, examples[at]]) : kind);
    });
  },

  /** For an error that an apostrophe may have caused, by ending a text too early. */
  getApostropheHint: (): string => textOf("apostrophe_hint", [APOSTROPHE]),

  getTermHint: (term: string): string => textOf("term_hint", [`'${term}'`]),

  /** For what is said otherwise here than in English. */
  getWordingHint(expression: string): string | undefined {
    const [operator, values] = [wordings.correct(expression), wordings.listValues(expression)];
    if (operator) return textOf("wording_hint", [operator]);
    return values && textOf("several_values_hint", [values]);
  },

  /** For what begins with a date where a text is expected. */
  getDateHint(expression: string): string | undefined {
    const text = wordings.asText(expression);
    return text && textOf("wording_hint", [text]);
  },

  /** For an attribute that was denied as English does it, such as "order is not urgent". */
  getDenialHint(expression: string, isTerm: (text: string) => boolean): string | undefined {
    const text = expression.replace(/\s+/g, " ");
    for (const { 1: name, index } of text.matchAll(/ is not ([\p{L}\p{M}\p{N}_]+)/gu)) {
      const before = text.slice(0, index).split(/[ (]/);
      const subjects = before.map((_, at) => before.slice(at).join(" "));
      const subject = subjects.find((each) => isTerm(`${each} is ${name}`) && !isTerm(`${each} is not ${name}`));
      if (subject) return textOf("denial_hint", [`'${subject} is ${name} = false'`]);
    }
    return undefined;
  },

  /** The keywords that a text may have been meant to be: those that share the most letters with its beginning. */
  getTokensStartWithString(_parser: Parser, partial: string): string[] {
    // Only a wrong escape breaks off a quoted text.
    if (partial.startsWith("'")) return ESCAPES;
    const keywords = Object.keys(map).flatMap((name) =>
      UNUSED.test(name) || name.endsWith("STRING") ? [] : (map[name] ?? []),
    );
    for (let begin = partial.toLowerCase(); begin; begin = begin.slice(0, -1)) {
      const found = keywords.filter((word) => word.startsWith(begin));
      if (found.length) return found;
    }
    return [];
  },
};

export default words;
