// Turns the errors of lexer and parser into a message and a place in the text.
import zelkException from "../../infrastructure/errorHandling/zelkException";
import tokenTypes from "../engine/tokenTypes";
import antlr, { type RecognitionError, type Token } from "../lib/antlr3_all_min";
import constants from "../lib/constants";
import parserTokens from "../lib/parserTokens";
import type { Lexer } from "../lib/UlqLexer";
import type { Parser } from "../lib/UlqParser";
import errors from "./errors";
import expressionTypes from "./expressionTypes";
import type ModelManager from "./ModelManager";
import rootObject from "./rootObject";
import findUnknownTerm from "./unknownTerm";
import words from "./words";

const { MismatchedTokenException, NoViableAltException, UnwantedTokenException } = antlr.lib;
const { EOF, NAVIGATION, WS } = parserTokens.lib;
const { statusEnum } = constants.lib;

const SINGLE_VALUE_MISSING = "error_in_expression_single_value_missing_message";

/**
 * In the order in which `errors.handleError` takes them.
 */
type Message = [key: string, params: unknown[]];

const reporters = {
  // Both handlers have to be in place before the parse starts. The navigations are compared only
  // after a parse without errors. A ZelkException ends that comparison quietly, at the first
  // navigation that raises one; any other error passes on to the caller.
  parseWithValidation(lexer: Lexer, parser: Parser, returnType: string | null, manager: ModelManager): void {
    reporters.overwriteLexerReportError(parser, lexer, manager);
    reporters.overwriteParserReportErrorValidateMode(parser, manager);
    expressionTypes.parseType(parser, returnType);
    if (manager.flags.rootObjectContext !== true || manager.parseResult.status === statusEnum.ERROR) return;
    try {
      for (const object of manager.navigations) rootObject.validateRootObjectContext(object, manager);
    } catch (error) {
      if (!(error instanceof zelkException.lib.ZelkException)) throw error;
    }
  },

  overwriteLexerReportError(parser: Parser, lexer: Lexer, manager: ModelManager): void {
    lexer.reportError = (error) => {
      const start = lexer.state.tokenStartCharIndex;
      // Set before `report`, which doesn't return. The token list uses this start to show all that
      // follows as one unknown piece.
      parser.lexerErrorOccurred = true;
      parser.lexerErrorStartIndex = start;
      // The part of the token that was read before the lexer failed, with longer runs of blanks
      // cut to one, so that it can be compared with the words of the language.
      const partial = lexer.input.data.slice(start, error.charPositionInLine).replace(/\s{2,}/g, " ");
      report(describeLexerError(parser, error, partial), error.charPositionInLine, manager);
    };
  },

  /** The rules around a failed one report its error again as one of their own decisions; the last report counts. */
  overwriteParserReportErrorValidateMode(parser: Parser, manager: ModelManager): void {
    parser.reportError = (error) => {
      manager.parseResult.status = statusEnum.ERROR;
      noteError(parser, error.token);
      // The expression was complete, but more text follows it. No list of expected words would
      // help there, so none is collected.
      const isLeftOver = error instanceof UnwantedTokenException && error.expecting === EOF;
      // May try the alternatives again and so move `parser.errorIndex`. The comparison with the
      // furthest failure has to come after it.
      let expected = isLeftOver ? [] : expectedBy(parser, error);
      const { furthestFailure } = parser;
      // If another reading got further than the reported error, its token and its expectations
      // describe the mistake better. Where no visible token follows the reported one, the error
      // stays where it is.
      if (furthestFailure.isBehind(parser.errorIndex ?? 0) && !isLast(parser, error.token)) {
        expected = furthestFailure.expected;
        noteError(parser, furthestFailure.token as Token);
      } else if (isLeftOver) {
        report(["error_in_expression_invalid_token_message", [parser.tokenError]], error.charPositionInLine, manager);
      }
      const unknown = unknownTermOf(parser, manager);
      // The message then names the unknown term instead of the token, and the place moves to that
      // term. This must precede `describeParserError`, which takes the found text from
      // `parser.tokenError`.
      if (unknown) parser.tokenError = `'${unknown.text}'`;
      const message = describeParserError(parser, error, expected, manager);
      report(message, unknown?.place ?? parser.errorIndex ?? 0, manager, unknown?.meant);
    };
  },

  /** For the time in which the alternatives of a failed decision are tried: keeps the error that lies furthest. */
  overwriteParserReportErrorValidateModeFailedDFA(parser: Parser): void {
    parser.reportError = (error) => {
      const { decisionNumber = 0, charPositionInLine: place } = error;
      const known = parser.errorIndex ?? 0;
      // A decision within the failed one is opened up in the same way, and its alternatives report
      // here again.
      if (parser.DFA_decisions.includes(decisionNumber)) {
        expressionTypes.handleAllDFAOptions(parser, decisionNumber);
      } else if (place === EOF || (place && known !== EOF && place >= known)) {
        // Next tokens collected for an earlier place don't fit the new one. At the same place they
        // are kept, so several alternatives can add to them.
        if (place !== known) parser.outputTokens.nextTokens = [];
        noteError(parser, error.token);
      }
      // Ends this attempt alone, without a message; the handler that was in force before writes it
      // later.
      errors.endParse();
    };
  },

  /** Where several readings were possible, the error is where none of them went further. */
  handleFailedDFA(parser: Parser, { decisionNumber = 0 }: RecognitionError): void {
    const { reportError } = parser;
    reporters.overwriteParserReportErrorValidateModeFailedDFA(parser);
    expressionTypes.handleAllDFAOptions(parser, decisionNumber);
    // The trial handler writes no message, so the former one has to be back before the error is
    // finally described.
    parser.reportError = reportError;
    // If no token stands at the furthest index, the error counts as one at the end of the text.
    noteError(parser, parser.input.tokens[parser.lastExpecting.index] ?? antlr.lib.Token.EOF_TOKEN);
  },

  isFirstErrorAfterWS({ errorIndex, manager }: Parser): boolean {
    // True if nothing but blanks stands before the error, also at place 0. The end of the text is
    // ruled out first, since a negative index would make `slice` count from the back.
    return errorIndex != null && errorIndex !== EOF && !manager.expression?.slice(0, errorIndex).trim();
  },

  getTokenTypeOfFirstErrorAfterWS({ token, input }: RecognitionError): number {
    if (token.type !== WS || !("tokens" in input)) return token.type;
    // Looks behind the blank for the next token that isn't one. If there is none, the text ends
    // there, so the answer is EOF.
    return input.tokens.find(({ index, type }) => index > token.index && type !== WS)?.type ?? EOF;
  },
};

/** The token ends where the vocabulary knows no further, so the wrong word stands behind it. */
function unknownTermOf({ errorIndex, errorTokenType }: Parser, manager: ModelManager) {
  const { expression, vocaRTServ, vocabulary } = manager;
  // Only a name at a real place can be looked up; an error at the end of the text has a negative
  // index.
  const isName = errorTokenType === NAVIGATION && errorIndex != null && errorIndex >= 0;
  return isName && vocaRTServ ? findUnknownTerm(expression ?? "", errorIndex, vocaRTServ, vocabulary) : undefined;
}

/** @param meant The term that was perhaps meant by one that isn't known. */
function report([key, params]: Message, place: number, manager: ModelManager, meant?: string): never {
  manager.parseResult.cursorPosition = place;
  errors.handleError(key, params, manager);
  const { errorDetails } = manager.parseResult;
  const { actualReturnType, expression, vocaRTServ, vocabulary } = manager;
  const text = expression ?? "";
  const isTerm = (phrase: string) => !!vocaRTServ?.getTerm(vocabulary, phrase);
  const hints = [
    isBehindText(text, place) && words.getApostropheHint(),
    words.getDenialHint(text, isTerm),
    words.getWordingHint(text),
    actualReturnType === constants.lib.TYPE_STRING && words.getDateHint(text.slice(place)),
    meant && words.getTermHint(meant),
  ];
  for (const hint of hints) if (hint && !errorDetails.includes(hint)) errorDetails.push(hint);
  return errors.endParse();
}

/** Whether a word stands right behind a quoted text, or a quoted text is still open at the end. */
function isBehindText(expression: string, place: number): boolean {
  // A negative place means the end. In "'d'Ivoire'" with the error at 3, a quote stands before it
  // and a letter behind it. In "a = 'b" at the end, one quote splits the text into two parts, and
  // an even number of parts means an open quote.
  const at = place < 0 ? expression.length : place;
  const [before, after] = [expression.slice(0, at), expression.slice(at)];
  return (/'$/.test(before) && /^[\p{L}\d']/u.test(after)) || (!after && before.split("'").length % 2 === 0);
}

/**
 * Hidden tokens and the end marker don't count as something that follows.
 */
const isLast = ({ input }: Parser, { index }: Token) =>
  !input.tokens.some((token) => token.index > index && !token.channel && token.type !== EOF);

/**
 * Text, place and type of the wrong token belong together and are replaced together, because the
 * messages draw on all three.
 */
function noteError(parser: Parser, token: Token): void {
  parser.tokenError = parser.getTokenErrorDisplay(token);
  parser.errorIndex = token.charPositionInLine;
  parser.errorTokenType = token.type;
}

/**
 * Token types that would have fitted. For a decision listed in `DFA_decisions` they are known only
 * after its alternatives were tried, which also moves the noted error. Otherwise they come with
 * the error, as one type, as a list or not at all: 7 becomes [7], and a missing value becomes [].
 */
function expectedBy(parser: Parser, error: RecognitionError): number[] {
  const { decisionNumber = 0, grammarDecisionDescription: described, expecting } = error;
  if (error instanceof NoViableAltException) {
    if (!parser.DFA_decisions.includes(decisionNumber)) return Array.isArray(described) ? described : [];
    reporters.handleFailedDFA(parser, error);
    return parser.lastExpecting.expecting;
  }
  return [expecting ?? []].flat() as number[];
}

/**
 * The first case that fits decides. An error at the start comes before all others, then the end of
 * the text, then a list where its single counterpart was expected. Only after these are the
 * expected words offered, and without any the message names just the wrong entry.
 */
function describeParserError(
  parser: Parser,
  error: RecognitionError,
  expected: number[],
  manager: ModelManager,
): Message {
  const { tokenError: found } = parser;
  const type = parser.errorTokenType ?? reporters.getTokenTypeOfFirstErrorAfterWS(error);
  const isMany = expressionTypes.isCollection(type);
  if (reporters.isFirstErrorAfterWS(parser)) {
    const isOneMissing = isMany && !manager.flags.isCollection;
    return [isOneMissing ? SINGLE_VALUE_MISSING : "error_in_expression_invalid_statement_message", [found]];
  }
  if (type === EOF) return ["incomplete_expression_message", []];
  const single = expressionTypes.getSingleTokenType(type);
  if (tokenTypes.dataOf(type)?.form === "COLLECTION" && expected.includes(single))
    return [SINGLE_VALUE_MISSING, [found]];
  const offered = words.getTokensNames(parser, expected);
  return offered.length
    ? ["error_in_expression_enter_suggestions_instead_message", [words.translate(offered), found]]
    : ["error_in_expression_invalid_entry_message", [found]];
}

function describeLexerError(parser: Parser, error: RecognitionError, partial: string): Message {
  const key = "error_in_expression_missing_token_message";
  // A number that breaks off behind its point, such as "12.", has its own message, whatever kind
  // of error the lexer raised.
  if (/^\d+\.$/.test(partial)) return ["error_in_expression_missing_digit_message", [`'${partial}'`]];
  if (!(error instanceof MismatchedTokenException)) {
    // No single character was expected here, so the message offers the words that begin with what
    // was read.
    const meant = words.sortAndRemoveDuplicates(words.getTokensStartWithString(parser, partial));
    return [key, [meant.map((word) => `'${word}'`).join(", "), partial]];
  }
  const expected = displayOf(String(error.expecting));
  return error.c === EOF
    ? ["error_in_expression_missing_token_at_the_end_of_the_expression_message", [expected, ""]]
    : [key, [expected, displayOf(String(error.c))]];
}

/**
 * Breaks and tabs would be invisible in a message, so they are written as their escapes.
 */
const displayOf = (character: string) =>
  `'${character.replace("\n", "\\n").replace("\r", "\\r").replace("\t", "\\t")}'`;

export default reporters;
