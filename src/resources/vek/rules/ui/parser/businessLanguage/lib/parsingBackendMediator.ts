/*
 * Turns requests about a text of the rule language into runs of parseText and shapes the outcome
 * for the caller. The parsing methods all end in parseExpression, which makes a new model manager,
 * fills it with vocabulary, parameters, mode and flags, and hands it to parseText. That manager is
 * shared through parseModel, so the next parse replaces it together with its results. Methods that
 * take a service use the caller's vocabulary, while those that take a connection fetch the current
 * provider. The order of calls matters to handleParse, which can reread the last results, and to
 * isReservedWord, which clears them.
 */
import log from "vek.util.log";
import type { Dependencies } from "../../resources/dependencies/lib/objects";
import vocabularyDataProviderFactory from "../../resources/vocabulary/lib/vocabularyDataProviderFactory";
import tokenTypes from "../engine/tokenTypes";
import type { Flags } from "../services/ModelManager";
import parseText, { type ParseOutput } from "../services/parseText";
import type { Parameter, VocabularyService } from "../vocabulary/types";
import antlr from "./antlr3_all_min";
import constants from "./constants";
import parseModel from "./parseModel";
import parseUtils from "./parseUtils";
import UlqLexer from "./UlqLexer";

export type { Flags, ParseOutput };

/**
 * Null and undefined both mean absent in these three types. parseExpression brings them down to
 * null for the text, the service and the parameters.
 */
type Text = string | null | undefined;
type Service = VocabularyService | null | undefined;
type Parameters = Parameter[] | null | undefined;

/** What kind of value an expression of any type yields. */
export interface ExpressionTypeInfo {
  type: string | null;
  dataObject: string | null;
  businessDataType: string | null;
  /**
   * An empty object when the text is valid, otherwise whatever the parse result holds.
   */
  unknownTokens: Record<string, number> | undefined;
  isCollection: boolean;
  errorDetails: string | null;
  isValid: boolean;
  dependenciesOutput: Dependencies;
  /**
   * The key exists only if the text is valid and the parse result has it, so its absence differs
   * from a null value.
   */
  convertedExpression?: string | null;
}

/**
 * handleParse writes its defaults into this object, so a request that is used again already
 * carries them.
 */
export interface Request {
  expression?: Text;
  vocabulary?: Text;
  mode?: string;
  returnType?: Text;
  parameters?: Parameters;
  flags?: Flags;
  connection?: unknown;
}

const { conversionOutputEnum, statusEnum, TYPE_ALL, VALIDATE_MODE } = constants.lib;
const parseUtilsLib = new parseUtils.lib.parseUtilsLib();
/**
 * Holds no state of its own. The manager lives in the parseModel module, so every instance of this
 * class reaches the same one.
 */
const parseModelLib = new parseModel.lib.parseModelLib();

/**
 * Token types that do not make a word reserved: isReservedWord answers false when the lexer gives
 * one of them.
 */
const NOT_RESERVED = tokenTypes.setOf(`
  NAVIGATION TYPEATTRIBUTE ANYCHAR INT ZERO_OR_ONE ZERO_TO_ONE DECIMAL STRING DATESTRING TIMESTRING TIMESTAMPSTRING`);

/** The entry into the rule language. Members that take a connection work with the vocabulary loaded last. */
class parsingBackendMediatorLib {
  /** Validates a text, suggests what may follow it, or types its tokens. It never throws. */
  parseExpression(
    text: Text,
    mode: string,
    service: Service,
    parameters: Parameters,
    returnType: Text,
    vocabulary: Text,
    flags?: Flags | null,
  ): ParseOutput {
    // Stands outside the try because the catch needs it to report the failure. From here on the
    // results of the previous parse can no longer be reached through parseModel.
    const manager = parseModelLib.createModelManger();
    try {
      log.debug(`ParsingBackendMediator expression to parse: ${text}`);
      manager.vocaRTServ = service ?? null;
      manager.vocabulary = vocabulary as string;
      manager.mode = mode;
      manager.paramServ = parameters ?? null;
      manager.flags = flags ?? {};
      // A missing text stays null instead of becoming the word "null"; any other value is made a
      // string, so the number 5 is parsed as "5". The return type is worked out inside the try, so
      // an error there also ends in an error result.
      return parseText(text == null ? null : String(text), this.getRELType(returnType, flags), manager);
    } catch (error) {
      // The caller learns of the failure by this status, so it has to be set before the results
      // are read.
      manager.parseResult.status = statusEnum.ERROR;
      log.error(`ParsingBackendMediator error: ${error}`);
      return manager.parseResult.getParseResults();
    }
  }

  /**
   * A missing return type becomes "All", but an empty string is kept. Only a flag that is exactly
   * true asks for the collection type.
   */
  getRELType(returnType: Text, flags?: Flags | null): string {
    const type = returnType ?? TYPE_ALL;
    return flags?.isCollection === true ? parseUtilsLib.getCollectionRelTypeFromBusinessDT(type) : type;
  }

  parseInputRT(
    text: Text,
    mode: string,
    service: Service,
    parameters: Parameters,
    returnType: Text,
    vocabulary: Text,
    flags?: Flags | null,
  ): ParseOutput {
    return this.parseExpression(text, mode, service, parameters || null, returnType, vocabulary, flags);
  }

  /**
   * The connection is not used. The provider is looked up anew on each call, so a vocabulary
   * loaded between two calls counts for the second.
   */
  parseInput(
    text: Text,
    mode: string,
    _connection: unknown,
    parameters: Parameters,
    returnType: Text,
    vocabulary: Text,
    flags?: Flags | null,
  ): ParseOutput {
    return this.parseInputRT(text, mode, currentService(), parameters, returnType, vocabulary, flags);
  }

  convertExpressionToKeys(
    text: Text,
    service: Service,
    parameters: Parameters,
    returnType: Text,
    vocabulary: Text,
    flags?: Flags | null,
  ): ParseOutput {
    // Writes into the flags object that was passed in, so the caller's object keeps this setting
    // after the call.
    const asked = Object.assign(flags ?? {}, { conversionOutput: conversionOutputEnum.toKeys });
    return this.parseExpression(text, VALIDATE_MODE, service, parameters, returnType, vocabulary, asked);
  }

  convertExpressionToDescriptions(
    text: Text,
    service: Service,
    parameters: Parameters,
    returnType: Text,
    vocabulary: Text,
    flags?: Flags | null,
  ): ParseOutput {
    // Replaces a toKeys left in the same object by convertExpressionToKeys, so one flags object
    // can serve both in turn.
    const asked = Object.assign(flags ?? {}, { conversionOutput: conversionOutputEnum.toDescriptions });
    return this.parseExpression(text, VALIDATE_MODE, service, parameters, returnType, vocabulary, asked);
  }

  validateAndGetExpressionActualReturnTypeRT(
    service: Service,
    text: Text,
    vocabulary: Text,
    parameters?: Parameters,
    raisesError?: boolean | null,
    flags?: Flags | null,
  ): ExpressionTypeInfo {
    // The defaults apply only when no flags are given at all. Callers with flags of their own have
    // to ask for unknown tokens and dependencies themselves.
    const asked = flags ?? { unknownTokens: true, dependenciesOutput: true };
    // Null and undefined leave the flag as it is; only an explicit false sets it.
    if (raisesError === false) asked.raiseError = false;
    // Asks for "All" so that the text is not held to one type and the result can tell which type
    // it has.
    const result = this.parseExpression(text, VALIDATE_MODE, service, parameters ?? null, TYPE_ALL, vocabulary, asked);
    const isValid = result.status !== statusEnum.ERROR;
    const type = result.actualReturnType ?? null;
    if (type) log.debug(`ParsingBackendMediator actual return type: ${type}`);
    const { businessType, isCollection } = parseUtilsLib.getBusinessDTFromRelType(type);
    return {
      type,
      dataObject: result.dataObject ?? null,
      businessDataType: businessType,
      unknownTokens: isValid ? {} : result.unknownTokens,
      isCollection,
      errorDetails: result.errorDetails ?? null,
      isValid,
      dependenciesOutput: result.dependenciesOutput ?? {},
      ...(isValid && "convertedExpression" in result && { convertedExpression: result.convertedExpression }),
    };
  }

  validateAndGetExpressionActualReturnType(
    connection: unknown,
    text: Text,
    vocabulary: Text,
    parameters?: Parameters,
    raisesError?: boolean | null,
    flags?: Flags | null,
  ): ExpressionTypeInfo {
    // The connection only decides whether the parameters count: without one they are dropped. It
    // is not passed on.
    const known = connection ? parameters : null;
    return this.validateAndGetExpressionActualReturnTypeRT(
      currentService(),
      text,
      vocabulary,
      known,
      raisesError,
      flags,
    );
  }

  validateExpression(
    connection: unknown,
    text: Text,
    vocabulary: Text,
    mode: string,
    returnType?: Text,
    parameters?: Parameters,
  ): Pick<ParseOutput, "status" | "errorDetails"> {
    const { status, errorDetails } = this.parseInput(text, mode, connection, parameters, returnType, vocabulary);
    return { status, errorDetails };
  }

  validateAndGetExpressionModel(
    connection: unknown,
    text: Text,
    vocabulary: Text,
    mode: string,
    returnType?: Text,
    parameters?: Parameters,
  ): ParseOutput["model"] {
    // Gives the model alone. Callers that need the status or the error text get them from
    // validateExpression.
    return this.parseInput(text, mode, connection, parameters, returnType, vocabulary).model;
  }

  getRELDependencies(connection: unknown, text: Text, vocabulary: Text, parameters?: Parameters) {
    const flags = { dependenciesOutput: true };
    return this.parseInput(text, VALIDATE_MODE, connection, parameters, TYPE_ALL, vocabulary, flags).dependenciesOutput;
  }

  /** A request without an expression gets the results of the last parse. */
  handleParse(request: Request): ParseOutput {
    // The key decides, not its value: { expression: undefined } starts a parse, while {} rereads
    // the last results.
    if (!Object.hasOwn(request, "expression")) return parseModelLib.getModelManger().parseResult.getParseResults();
    request.vocabulary ??= null;
    request.mode ??= VALIDATE_MODE;
    request.returnType ??= TYPE_ALL;
    request.parameters ??= null;
    request.flags ??= {};
    const { expression, mode, connection, parameters, returnType, vocabulary, flags } = request;
    return this.parseInput(expression, mode, connection, parameters, returnType, vocabulary, flags);
  }

  /** Whether the first word of a text belongs to the language, so that nothing can be named by it. */
  isReservedWord(text: string): boolean {
    // Works on the manager of the last parse and clears it, so handleParse without an expression
    // no longer finds that parse's results afterwards.
    const manager = parseModelLib.getModelManger();
    manager.clearModelData();
    manager.parseResult.clear();
    // Looks only at what stands before the first blank: for "is equal" the lexer reads "is".
    const lexer = new UlqLexer.lib(new antlr.lib.ANTLRStringStream(text.split(" ")[0]));
    // A word that the lexer cannot read is an ordinary case here, so its errors are dropped and
    // the token type alone decides.
    lexer.reportError = () => {};
    const { type } = lexer.nextToken();
    return Boolean(type) && !NOT_RESERVED.has(type);
  }
}

/**
 * Can stand below the class because the methods call it only after the module has loaded.
 */
const currentService = () =>
  new vocabularyDataProviderFactory.lib.vocaDataProviderFactoryLib().getVocabularyDataProvider();

export default { lib: { parsingBackendMediatorLib } };
