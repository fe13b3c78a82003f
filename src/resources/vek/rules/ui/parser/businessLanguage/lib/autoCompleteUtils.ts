import tokenTypes from "../engine/tokenTypes";
import NavigationSuggestions from "../suggestions/NavigationSuggestions";
import type { ParsingOutputInfo } from "../suggestions/SuggestionList";
import context from "../vocabulary/context";
import type { VocabularyService } from "../vocabulary/types";
import antlr from "./antlr3_all_min";
import constants from "./constants";
import parseModel from "./parseModel";
import parserTokens from "./parserTokens";
import parseUtils from "./parseUtils";
import type { Lexer } from "./UlqLexer";
import type { Parser } from "./UlqParser";
import utils from "./utils";

/** A keyword or a constant that the parser expects. */
interface Candidate {
  type: number;
  name: string;
}

type Service = VocabularyService | null;
type Tokens = ParsingOutputInfo["nextTokens"];

const { TYPE_ALL, TYPE_AUTOCOMPLETE, tokenCategoryEnum } = constants.lib;
const { ALL, CURRENT, EOF, OF } = parserTokens.lib;
const parseModelLib = new parseModel.lib.parseModelLib();
const parseUtilsLib = new parseUtils.lib.parseUtilsLib();
const utilsLib = new utils.lib();
const { map } = parseUtilsLib;

/** Tokens by type as they are typed; those that stand for something in the vocabulary keep their names. */
const WORDS = tokenTypes.names.map((name) => map[name] ?? name);

/** Other ways to say what a suggested word says. */
const NEVER_SUGGESTED = tokenTypes.setOf(`
  COUNT_OF MAXIMUM_OF MINIMUM_OF FIRST LAST EQ_SIGN NOT_EQUAL_SIGN GREATER_EQUAL_SIGN LESS_EQUAL_SIGN GREATER_SIGN
  LESS_SIGN EQUALS DOES_NOT_EQUAL NOT_EQUAL ZERO_OR_ONE ALL_OF_OBJ`);

/** Tells what can be typed at the end of a text: first what the vocabulary has, then keywords and constants. */
class autoCompleteUtilsLib extends NavigationSuggestions {
  /** The suggestions as a JSON array. Lexer and parser are new ones over the text. */
  getNextSuggestions(text: string, lexer: Lexer, parser: Parser, service: Service, type: string): string {
    this.startSuggestionList();
    this.initParsingOutputInfo(text);
    const info = this.parsingOutputInfo;
    this.replaceWithVarNames(parser);
    this.overwriteParserReportError(parser);
    this.overwriteLexerReportError(lexer, parser, info);
    parseUtilsLib.parseType(parser, type === TYPE_ALL ? TYPE_AUTOCOMPLETE : type);

    this.setDOContext(parser);
    info.nextTokens = parser.lastExpecting.expecting;
    this.handleEmptyNextTokens(parser);
    this.handleWhitespaceCharsInLastText();
    const candidates = this.filterTokens(service, parser);
    this.addNavigationSuggestions(service, parser);
    this.addNonNavigationSuggestions(candidates, this.calcSpacePrefixAdditionForNonNavigation());
    this.closeSuggestionList();
    return this.strSuggestions;
  }

  replaceWithVarNames(parser: Parser): void {
    parser.getTokenNames = () => WORDS;
  }

  /** The first error ends the parse. By then the parser has noted what it expected. */
  overwriteParserReportError(parser: Parser): void {
    parser.reportError = (error) => {
      parser.manager.setDFAFailed(true);
      if (parser.DFA_decisions.includes(error.decisionNumber ?? 0)) parseUtilsLib.handleFailedDFA(parser, error);
      parseUtilsLib.endParse();
    };
  }

  /** Words that break off, such as "is equal t", become one name that the parser cannot take. */
  overwriteLexerReportError(lexer: Lexer, parser: Parser, info: ParsingOutputInfo): void {
    lexer.reportError = (error) => {
      if (parser.lexerErrorOccurred) return;
      parser.lexerErrorOccurred = true;
      parser.lexerErrorStartIndex = lexer.state.tokenStartCharIndex;
      const { c: found } = error;
      if (found === EOF || error instanceof antlr.lib.NoViableAltException) {
        info.isPartialText = true;
        lexer.readRestAsName();
      } else if (found === " ") {
        parseUtilsLib.endParse();
      }
    };
  }

  /** Takes over where the cursor stands: in which filter, behind which attribute. */
  setDOContext(parser: Parser): void {
    const { situation, expecting } = parser.lastExpecting;
    const { collection, isInsideWhere, disableAliases, isAllContext, valueListAttribute } = situation;
    // The values of a list replace all other suggestions, so they count only where a value can stand.
    const takesValue = expecting.some((type) => parseUtilsLib.getTokenTypeInfoForConstant(type).type);
    const contextDO = collection && context.objectOf(collection);
    Object.assign(parser, { isInsideWhere, disableAliases, context: contextDO, fullContext: collection });
    this.parsingOutputInfo.contextInfo = {
      valueListAttribute: takesValue ? valueListAttribute : null,
      isDeprecatedAllContext: isAllContext,
      isTermAllContext: parser.manager.isTermAllContext(),
      contextDO,
      contextNavigation: collection,
    };
  }

  /**
   * When the parser stopped before the end, the rest of the text may be the beginning of what it expected there. After
   * a real error nothing begins with it.
   */
  handleEmptyNextTokens({ input, lastExpecting }: Parser): void {
    const info = this.parsingOutputInfo;
    const stop = input.tokens[lastExpecting.index];
    if (!stop) return;
    info.lastText = info.text.slice(stop.start);
    info.isPartialText = true;
  }

  handleWhitespaceCharsInLastText(): void {
    const info = this.parsingOutputInfo;
    if (!info.lastText.startsWith("'")) info.lastText = info.lastText.replace(/\s+/g, " ");
  }

  /** The keywords and constants to offer, sorted. Notes the expected tokens that stand for the vocabulary. */
  filterTokens(service: Service, parser: Parser): Candidate[] {
    const info = this.parsingOutputInfo;
    info.nextTokens = utilsLib.removeDuplicate(info.nextTokens);
    const candidates = info.nextTokens.map(Number).flatMap((type) => {
      if (type <= 0) return [];
      const name = parser.getTokenNames()[type].toLowerCase();
      const isDisabled =
        this.disableToken(service, parser, name, type) ||
        this.disableAdvancedFunctions(service, name) ||
        this.disableDateTimeFormatsForString(name, info.nextTokens) ||
        this.disableNumericFragements(name, info.nextTokens);
      if (isDisabled) return [];
      const beginning = name.slice(0, info.lastText.length);
      return this.isValidTokenToSuggest(name, beginning, this.checkNavigationToken(name)) ? { type, name } : [];
    });
    return utilsLib.removeDupplicateByName(candidates).sort((a, b) => (a.name < b.name ? -1 : 1));
  }

  /** Where the vocabulary's terms say "current" and "all" themselves, these words are left to them. */
  disableToken(service: Service, parser: Parser, name: string, type: number): boolean {
    const { lastText, contextInfo } = this.parsingOutputInfo;
    const { vocabulary } = parser.manager;
    if (name === map.DOT) return lastText.endsWith(" ");
    if (type === ALL || type === OF) return service?.isTermModifierEmpty(vocabulary) === false;
    if (type !== CURRENT) return NEVER_SUGGESTED.has(type);
    const isInAll = contextInfo.isDeprecatedAllContext || contextInfo.isTermAllContext;
    return !parser.isInsideWhere || !isInAll || service?.isCurrentTermModifierEmpty(vocabulary) === false;
  }

  disableAdvancedFunctions(service: Service, name: string): boolean {
    const { category } = parseUtilsLib.getTokenTypeInfoForReservedword(WORDS.indexOf(name));
    if (category !== tokenCategoryEnum.funcAdvances) return false;
    const offered = service?.getAdvancedFunctions(parseModelLib.getModelManger().vocabulary).advancedFunctions ?? [];
    return !offered.some((known) => name.split(" ").includes(known.name.toLowerCase()));
  }

  /** A date can stand for a string, but is offered only where dates are wanted. */
  disableDateTimeFormatsForString(name: string, expected: Tokens): boolean {
    const kind = ["DATE", "TIME", "TIMESTAMP"].find((kind) => name === map[`${kind}STRING`]);
    return kind !== undefined && !this.expects(`TYPE${kind}PARAMETER`, expected);
  }

  /** One example stands for all numbers. */
  disableNumericFragements(name: string, expected: Tokens): boolean {
    return (name === map.DECIMAL || name === map.ZERO_TO_ONE) && this.expects("INT", expected);
  }

  checkNavigationToken(name: string): boolean {
    if (!name.startsWith("type")) return false;
    this.parsingOutputInfo.allowedTypes.push(name);
    this.parsingOutputInfo.navigationCompleteion ||= !name.endsWith("parameter");
    return true;
  }

  isValidTokenToSuggest(_name: string, beginning: string, isNavigation: boolean): boolean {
    return !isNavigation && beginning === this.parsingOutputInfo.lastText.toLowerCase();
  }

  calcSpacePrefixAdditionForNonNavigation(): string {
    return this.spaceBeforeNextWord();
  }

  addNonNavigationSuggestions(candidates: Candidate[], prefix: string): void {
    if (this.navigationCompletionInfo.isValueListSuggestions) return;
    const manager = parseModelLib.getModelManger();
    for (const { type, name: text } of candidates) {
      const rest = this.isPartialCompletion() ? text.slice(this.parsingOutputInfo.lastText.length) : text;
      if (!rest) continue;
      const { group: tokenType, info } = parseUtilsLib.getTokenTypeMetadata(type, text, 0, false, manager);
      if (this.strSuggestions !== "[") this.strSuggestions += ",";
      this.strSuggestions += JSON.stringify({ text, completion: prefix + rest, tokenType, info });
    }
  }
}

export default { lib: { autoCompleteUtilsLib } };
