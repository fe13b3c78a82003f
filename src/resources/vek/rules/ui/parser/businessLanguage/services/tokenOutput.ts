// What kind of thing each token is, for an editor's colours and for suggestions.
import tokenTypes from "../engine/tokenTypes";
import antlr, { type Token } from "../lib/antlr3_all_min";
import constants from "../lib/constants";
import parserTokens from "../lib/parserTokens";
import type { Parser } from "../lib/UlqParser";
import context from "../vocabulary/context";
import type ModelManager from "./ModelManager";
import sourcePlaces from "./sourcePlaces";

const { lib } = constants;
const { tokenTypesEnum: groups, tokenCategoryEnum: categories } = lib;
const { ANYCHAR, COLON, NAVIGATION, TYPEATTRIBUTE, TYPECOLLECTION, WS } = parserTokens.lib;

export interface TokenDetails {
  category?: string | null;
  /** The type of a constant. */
  type?: string | null;
  /** The name of a value's list. */
  key?: string | null;
}

class TokenInfo {
  token: string;
  tokenType: string | undefined;
  info: TokenDetails | null | undefined;
  start: number;
  /** Place of the last character. A record that runs to the end of a text that was not read has the text's length. */
  end: number;

  constructor(
    text: string,
    group: string | undefined,
    info: TokenDetails | null | undefined,
    start: number,
    end: number,
    valueListName: string | null = null,
  ) {
    this.token = text;
    this.tokenType = group;
    // A value from a list carries the list's name instead of the given details; for other groups
    // the name is dropped. A missing name becomes null.
    this.info = group === groups.valueList ? { key: valueListName } : info;
    this.start = start;
    this.end = end;
  }
}

export type { TokenInfo };

/**
 * Being listed here is also what makes a type a constant in `getTokenTypeMetadata`. A new kind of
 * literal without a row would be passed on to the later tests there.
 */
const CONSTANTS = byType<TokenDetails>([
  [{ category: categories.dynamic, type: lib.TYPE_STRING }, "STRING"],
  [{ category: categories.dynamic, type: lib.TYPE_NUMERIC }, "INT ZERO_TO_ONE ZERO_OR_ONE DECIMAL"],
  [{ category: categories.dynamic, type: lib.TYPE_TIME }, "TIMESTRING"],
  [{ category: categories.dynamic, type: lib.TYPE_DATE }, "DATESTRING"],
  [{ category: categories.dynamic, type: lib.TYPE_TIMESTAMP }, "TIMESTAMPSTRING"],
  [{ category: categories.fixed, type: lib.TYPE_BOOLEAN }, "TRUE FALSE"],
  [{ category: categories.fixed, type: null }, "NULL"],
]);

/**
 * A word without a row can still be shown as a reserved word; its category is then null.
 */
const CATEGORIES = byType<string>([
  [categories.conjunctionOp, "OR AND"],
  [
    categories.comparisonOp,
    `EQ_SIGN NOT_EQUAL_SIGN GREATER_EQUAL_SIGN LESS_EQUAL_SIGN GREATER_SIGN LESS_SIGN IS_EQUAL IS_NOT_EQUAL
    IS_GREATER_THAN IS_LESS_THAN IS_EQUAL_OR_GREATER_THAN IS_EQUAL_OR_LESS_THAN IS_LIKE IS_NOT_LIKE CONTAINS
    DOES_NOT_CONTAIN START_WITH DOES_NOT_START END_WITH DOES_NOT_END IS_BEFORE BEFORE IS_NOT_BEFORE IS_AFTER AFTER
    IS_NOT_AFTER IS_IN_THE_LAST IS_NOT_IN_THE_LAST IS_IN_THE_NEXT IS_NOT_IN_THE_NEXT`,
  ],
  [categories.comparisonBetweenOp, "BETWEEN IS_BETWEEN IS_NOT_BETWEEN"],
  [categories.comparisonExistOp, "IN NOT_IN EXISTS_IN DOES_NOT_EXISTS_IN"],
  [categories.func, "NUMBER_OF COUNT_DISTINCT_OF SUM_OF AVERAGE_OF LOWEST HIGHEST EARLIEST MOST_RECENT"],
  [categories.funcAdvances, "CONCATENATE ROUND POWER SIN COS LOG WITH_FUZZY"],
  [categories.arithmeticOp, "PLUS MINUS MULT DIV"],
  [categories.value, "TODAY TOMORROW YESTERDAY"],
  [categories.UOM, "SECOND MINUTE HOUR DAY WEEK MONTH YEAR"],
  [
    categories.sortingOp,
    "WITH_THE_HIGHEST WITH_THE_LOWEST WITH_THE_MOST_RECENT WITH_THE_EARLIEST SORTED_FROM_Z_TO_A_BY SORTED_FROM_A_TO_Z_BY",
  ],
  [categories.structuredCond, "ALL_OF ANY_OF"],
  [categories.filterOp, "WHERE"],
  [categories.groupOp, "GROUP_BY PER"],
]);

const tokenOutput = {
  TokenInfo,
  updateTokenType: context.updateTokenType,

  // The nulls come first, so that a row overwrites them and an unknown type still has both
  // members.
  getTokenTypeInfoForConstant: (type: number): TokenDetails => ({ category: null, type: null, ...CONSTANTS.get(type) }),
  getTokenTypeInfoForReservedword: (type: number): TokenDetails => ({ category: CATEGORIES.get(type) ?? null }),

  // The first test that fits decides, so their order matters. A token without a type, or a
  // parameter that isn't valid, gets an empty answer and so a record without a group.
  getTokenTypeMetadata(
    type: number | null | undefined,
    text: string,
    channel: number,
    isFromValueList: boolean,
    manager: ModelManager,
  ): { group?: string; info?: TokenDetails } {
    if (type == null) return {};
    // The words that continue a term are hidden.
    const isHidden = channel === antlr.lib.Token.HIDDEN_CHANNEL;
    const form = tokenTypes.dataOf(type)?.form;
    // Asked before the hidden channel is, or hidden blanks would count as part of a term.
    if (type === WS) return { group: groups.whitespace };
    // A visible name is one that no term was found for, while a hidden one continues a term.
    if (type === NAVIGATION) return { group: isHidden ? groups.vocabulary : groups.unknown };
    if (type === ANYCHAR || type === COLON) return { group: groups.unknown };
    if (CONSTANTS.has(type)) {
      // Has to precede the plain constant: a text such as 'A' has the same token type whether or
      // not it was taken from a value list.
      if (isFromValueList) return { group: groups.valueList };
      return { group: groups.constant, info: tokenOutput.getTokenTypeInfoForConstant(type) };
    }
    if (form === "DT") return { group: groups.alias, info: tokenOutput.getTokenTypeInfoForReservedword(type) };
    if (form !== undefined || type === TYPECOLLECTION || type === TYPEATTRIBUTE) {
      // The type alone doesn't tell a vocabulary term from an alias, so the navigation behind the
      // text is looked up. A navigation that is missing or not valid is still shown as vocabulary.
      const object = manager.getCurrentNavigationObject(text);
      if (form === "PARAMETER") return object?.isValid ? { group: groups.parameter } : {};
      return { group: object?.isValid && object.root.isAlias ? groups.alias : groups.vocabulary };
    }
    // Reserved words can be part of a longer term. They are then hidden, and would be coloured
    // wrongly if they got as far as the next line.
    if (isHidden) return { group: groups.vocabulary };
    return { group: groups.reservedWord, info: tokenOutput.getTokenTypeInfoForReservedword(type) };
  },

  /** The tokens that were read, cut from the text as the user wrote it. */
  buildTokenTypes(parser: Parser, text: string, manager: ModelManager): TokenInfo[] {
    const { tokens } = parser.input;
    // One record for all that was not read. Its end is the text's length, one more than the place
    // of its last character.
    const rest = (start: number) => new TokenInfo(text.slice(start), groups.unknown, null, start, text.length);
    if (!tokens.length) return [rest(0)];
    const placeOf = sourcePlaces.of(text);
    const output: TokenInfo[] = [];
    for (const token of tokens) {
      // The place behind the token is converted, not its last one. In "a\r\nb" the blank has start
      // and stop 1: its start stays 1, and 2 becomes 3, so the slice holds both characters of the
      // break and the record ends at 2.
      const [start, end] = [placeOf(token.start), placeOf(token.stop + 1)];
      // Nothing from the failed token on can be relied upon, so the rest becomes one unknown
      // record and the loop ends.
      if (parser.lexerErrorOccurred && token.start === parser.lexerErrorStartIndex) return [...output, rest(start)];
      const { type, channel, isFromValueList = false, valueListName } = token;
      const { group, info } = tokenOutput.getTokenTypeMetadata(
        type,
        token.getText() ?? "",
        channel,
        isFromValueList,
        manager,
      );
      output.push(new TokenInfo(text.slice(start, end), group, info, start, end - 1, valueListName));
    }
    return output;
  },

  // Undefined if there is nothing but blanks.
  getLastTokenTypeAndIgnoreWS: (parser: Parser): number | undefined => lastToken(parser)?.type,

  /** Whether the text ends with a name that leads nowhere yet. */
  isLastTokenPartialText: ({ input }: Parser): boolean =>
    input.tokens.findLast(({ channel }) => !channel)?.type === NAVIGATION,
};

const lastToken = ({ input }: Parser): Token | undefined => input.tokens.findLast(({ type }) => type !== WS);

/**
 * Turns rows of a value and its token names into a lookup by token type. A type named in two rows
 * would keep the value of the later one.
 */
function byType<Value>(rows: [Value, string][]): Map<number, Value> {
  return new Map(rows.flatMap(([value, names]) => Array.from(tokenTypes.setOf(names), (type) => [type, value])));
}

export default tokenOutput;
