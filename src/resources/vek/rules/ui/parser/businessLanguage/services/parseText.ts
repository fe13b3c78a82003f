/*
 * Answers one request on an expression: by the manager's mode it completes the text, checks it, or
 * lists its tokens. Blank text is answered without a parser where nothing is to be completed.
 * Other text is brought into the lexer's form and read by a lexer and a parser made for this call.
 * Their findings gather on the manager, and the answer is put together from there after the parse,
 * with the error's place counted in the text as it was written.
 */
import log from "vek.util.log";
import antlr from "../lib/antlr3_all_min";
import autoCompleteUtils from "../lib/autoCompleteUtils";
import constants from "../lib/constants";
import parseUtils from "../lib/parseUtils";
import UlqLexer, { type Lexer } from "../lib/UlqLexer";
import UlqParser, { type Parser } from "../lib/UlqParser";
import type { Suggestion } from "../suggestions/SuggestionList";
import type ModelManager from "./ModelManager";
import type { ParseResults } from "./ParseResult";
import sourcePlaces from "./sourcePlaces";
import type { TokenInfo } from "./tokenOutput";

/** Which members are there depends on the mode and on the flags. */
export interface ParseOutput extends Partial<ParseResults> {
  suggs?: Suggestion[];
  tokens?: TokenInfo[];
  rootObjectContext?: { name: string | null; associations: string[] } | null;
}

const { conversionOutputEnum, statusEnum, tokenTypesEnum, PARSE_MODE, TOKEN_TYPES, TYPE_ALL, VALIDATE_MODE } =
  constants.lib;
const parseUtilsLib = new parseUtils.lib.parseUtilsLib();
const autoCompleteUtilsLib = new autoCompleteUtils.lib.autoCompleteUtilsLib();

/** Does with a text what the mode and the flags of a new model manager ask. */
function parseText(text: string | null, returnType: string, manager: ModelManager): ParseOutput {
  const { mode, flags } = manager;
  const isValidation = mode === VALIDATE_MODE || mode === PARSE_MODE;
  // Blank text is settled here for checking and for token lists alone. In a completion mode it
  // goes on, since suggestions can also be asked for at the very start.
  if (!text?.trim() && (isValidation || mode === TOKEN_TYPES)) return describeBlank(text, manager);
  if (!isValidation && mode !== TOKEN_TYPES && !parseUtilsLib.isAutocompleteMode(mode)) {
    parseUtilsLib.handleError("Unknown mode", null, manager);
    return manager.parseResult.getParseResults();
  }
  // Null has been answered above for the other known modes, so it can get here only with a
  // completion mode.
  if (text === null) throw new TypeError("There is no text to complete.");

  const { lexer, parser } = createRecognizers(text, manager);
  // A function and not a value, because the tokens are taken from the parser: call it after the
  // text has been parsed or completed.
  const tokensOf = () => parseUtilsLib.buildTokenTypes(parser, text, manager);
  if (parser.isAutocomplete) {
    log.debug("mode autocomplete");
    const list = autoCompleteUtilsLib.getNextSuggestions(
      lexer.input.data,
      lexer,
      parser,
      manager.vocaRTServ,
      returnType,
    );
    log.debug(`ParsingBackendMediator: autocomplete responseObject: ${list}`);
    // The suggestions arrive as JSON text. Spreading `false` adds nothing, so without the flag the
    // answer has no `tokens` member at all.
    return { suggs: JSON.parse(list), ...(flags.tokensOutput === true && { tokens: tokensOf() }) };
  }

  log.debug(isValidation ? "mode validate" : "mode token types");
  parseUtilsLib.parseWithValidation(lexer, parser, returnType, manager);
  return isValidation
    ? describeValidation(text, tokensOf, manager)
    : { tokens: tokensOf(), status: statusEnum.SUCCESS };
}

function createRecognizers(text: string, manager: ModelManager): { lexer: Lexer; parser: Parser } {
  const lines = sourcePlaces.lines(text);
  // Each line feed becomes exactly one blank, so a place in `expression` is the same place in
  // `lines`. With no break left, a position in the line also serves as an index into the whole
  // expression.
  manager.expression = lines.replaceAll("\n", " ");
  const lexer = new UlqLexer.lib(new antlr.lib.ANTLRStringStream(manager.expression));
  const parser = new UlqParser.lib(new antlr.lib.CommonTokenStream(lexer));
  lexer.lines = lines;
  parser.mode = manager.mode;
  for (const recognizer of [lexer, parser]) {
    recognizer.displayRecognitionError = (names, error) =>
      parseUtilsLib.handleWarning(`${recognizer.getErrorHeader(error)} ${recognizer.getErrorMessage(error, names)}`);
  }
  return { lexer, parser };
}

function describeBlank(text: string | null, manager: ModelManager): ParseOutput {
  // Blank text counts as a success. Null gives no token, while blank text, even an empty one,
  // gives a single whitespace record.
  const output: ParseOutput = { status: statusEnum.SUCCESS };
  if (manager.mode === TOKEN_TYPES || manager.flags.tokensOutput === true) {
    output.tokens =
      text === null ? [] : [new parseUtilsLib.TokenInfo(text, tokenTypesEnum.whitespace, null, 0, text.length)];
  }
  if (manager.mode === TOKEN_TYPES) return output;
  if (asksForConversion(manager)) output.convertedExpression = text;
  return { ...output, errorDetails: null, model: null, cursorPosition: null, actualReturnType: TYPE_ALL };
}

function describeValidation(text: string, tokensOf: () => TokenInfo[], manager: ModelManager): ParseOutput {
  const { flags, parseResult, vocaRTServ, vocabulary } = manager;
  // Has to come before the results are collected. In "a\r\nb" the lexer finds "b" at 2, and one
  // pair lies before it, so the place becomes 3. Null and 0 stay as they are.
  parseResult.cursorPosition &&= sourcePlaces.of(text)(parseResult.cursorPosition);
  const output: ParseOutput = parseResult.getParseResults();
  if (flags.tokensOutput === true) output.tokens = tokensOf();
  if (asksForConversion(manager)) {
    // Conversion needs the tokens even if nobody asked for them; then they are built for it alone
    // and stay out of the answer.
    const tokens = output.tokens ?? tokensOf();
    output.convertedExpression = parseUtilsLib.convertValueList(vocaRTServ, vocabulary, manager, tokens, text);
  }
  if (flags.rootObjectContext === true) {
    const { name, assocs: associations } = manager.rootObjectContext;
    // Null tells that the flag was set but the expression has an error, so that a half-collected
    // context isn't handed out.
    output.rootObjectContext = output.status === statusEnum.SUCCESS ? { name, associations } : null;
  }
  return output;
}

const asksForConversion = ({ flags: { conversionOutput } }: ModelManager) =>
  conversionOutput === conversionOutputEnum.toKeys || conversionOutput === conversionOutputEnum.toDescriptions;

export default parseText;
