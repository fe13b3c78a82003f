// How the types of expressions, of the vocabulary's data and of tokens belong together.
import log from "vek.util.log";
import zelkException from "../../infrastructure/errorHandling/zelkException";
import tokenTypes from "../engine/tokenTypes";
import constants from "../lib/constants";
import parserTokens from "../lib/parserTokens";
import type { EntryRule, Parser } from "../lib/UlqParser";
import navigation from "../vocabulary/navigation";
import type { NavigationObject } from "../vocabulary/types";
import errors from "./errors";
import type ModelManager from "./ModelManager";

const { lib } = constants;

const ENTRY_RULES = new Map<string, EntryRule>([
  [lib.TYPE_ALL, "model"],
  [lib.TYPE_AUTOCOMPLETE, "modelAllAutocomplete"],
  [lib.TYPE_NON_COLLECTION, "modelNonCollection"],
  [lib.TYPE_SINGLE_EXPRESSION, "modelSingleExpression"],
  [lib.TYPE_SINGLE_EXPRESSION_BOOLEAN, "modelBooleanType"],
  [lib.TYPE_BOOLEAN_ENHANCED, "modelBoolean"],
  [lib.TYPE_BOOLEAN, "modelBooleanPure"],
  [lib.TYPE_NUMERIC, "modelNumric"],
  [lib.TYPE_STRING, "modelString"],
  [lib.TYPE_DATE, "modelDate"],
  [lib.TYPE_TIME, "modelTime"],
  [lib.TYPE_TIMESPAN, "modelTimespan"],
  [lib.TYPE_TIMESTAMP, "modelTimestamp"],
  [lib.TYPE_COLLECTION, "modelCollection"],
  [lib.TYPE_BOOLEAN_COLLECTION, "modelBooleanCollection"],
  [lib.TYPE_NUMERIC_COLLECTION, "modelNumricCollection"],
  [lib.TYPE_STRING_COLLECTION, "modelStringCollection"],
  [lib.TYPE_DATE_COLLECTION, "modelDateCollection"],
  [lib.TYPE_TIME_COLLECTION, "modelTimeCollection"],
  [lib.TYPE_TIMESPAN_COLLECTION, "modelTimespanCollection"],
  [lib.TYPE_TIMESTAMP_COLLECTION, "modelTimestampCollection"],
]);

const SINGLE_TYPES = new Map(tokenTypes.dataTypes.map((type) => [`${type}${lib.TYPE_COLLECTION}`, type]));

/** Behind these a collection stands as a whole, also within a filter over its items. */
const COLLECTION_OPERATORS = tokenTypes.setOf(`
  COUNT_OF NUMBER_OF COUNT_DISTINCT_OF SUM_OF AVERAGE_OF MAXIMUM_OF MINIMUM_OF
  HIGHEST LOWEST MOST_RECENT EARLIEST FIRST LAST OF ALL`);

/** Whether rules have called each other more deeply than the browser allows; each names that in its own way. */
const isOverflow = (error: unknown) => error instanceof RangeError || (error as Error).name === "InternalError";

export default {
  /** Parses with the rule for the type that is wanted. What comes of it is in the model manager. */
  parseType(parser: Parser, returnType?: string | null): void {
    try {
      const rule = ENTRY_RULES.get(returnType ?? lib.TYPE_ALL);
      if (!rule) throw new zelkException.lib.ZelkException("ERROR: incorrect parst type!");
      parser[rule]();
    } catch (error) {
      const { parseResult } = parser.manager;
      if (parser.isAutocomplete) return;
      if (isOverflow(error)) errors.handleError("too_deep_expression_message", [], parser.manager);
      if (parseResult.status === lib.statusEnum.ERROR) return;
      // Nobody has read the text to its end, so it must not pass for valid.
      parseResult.status = lib.statusEnum.ERROR;
      if (!(error instanceof zelkException.lib.ZelkException)) log.error(`The rule parser failed: ${error}`);
    }
  },

  /** Tries each alternative of a decision that found none, so that `lastExpecting` tells what they could take. */
  handleAllDFAOptions(parser: Pick<Parser, "explore">, decision: number): void {
    parser.explore(decision);
  },

  isAutocompleteMode: (mode: string | null): boolean =>
    mode === lib.AUTOCOMPLETE_MODE || mode === lib.AUTOCOMPLETE_MODE_LOWERCASE,

  /** Resolves a path or a term, which the rules then find under the text of its token. */
  getNavigationObjectFromPath(path: string, text: string, manager: ModelManager): NavigationObject {
    const found = navigation.validateNavigationDetails(path, manager.vocaRTServ, manager.vocabulary, []);
    manager.setCurrentNavigationObject(text, found);
    return found;
  },

  getNavigationObjectType(object: NavigationObject | null | undefined): number | null {
    if (!object?.isValid) return null;
    const { root, attribute, isCollection } = object;
    if (attribute.businessDataType == null && root.businessDataType == null) return parserTokens.lib.TYPECOLLECTION;
    const dataType = root.isAlias ? root.businessDataType : attribute.businessDataType;
    const many = root.isDTAlias ? "DT" : "COLLECTION";
    const known = lib.SIMPLE_SELECTION_VALUE_TYPE.getByValue("string", dataType);
    return tokenTypes.ofData(known?.string ?? null, isCollection ? many : "");
  },

  getSingleTokenType(type: number): number {
    const data = tokenTypes.dataOf(type);
    return data?.form === "COLLECTION" ? (tokenTypes.ofData(data.dataType, "") as number) : type;
  },

  /** Whether the token stands for many values; data objects are no values. */
  isCollection(type: number): boolean {
    const form = tokenTypes.dataOf(type)?.form;
    return form === "COLLECTION" || form === "DT";
  },

  isCollectionOperator: (type: number): boolean => COLLECTION_OPERATORS.has(type),

  getCollectionRelTypeFromBusinessDT: (type: string): string =>
    tokenTypes.dataTypes.includes(type) ? `${type}${lib.TYPE_COLLECTION}` : type,

  getBusinessDTFromRelType(type: string | null = null): { isCollection: boolean; businessType: string | null } {
    if (type === lib.TYPE_SINGLE_EXPRESSION_BOOLEAN) return { isCollection: false, businessType: lib.TYPE_BOOLEAN };
    if (type === lib.TYPE_COLLECTION) return { isCollection: true, businessType: null };
    const single = SINGLE_TYPES.get(type ?? "");
    return { isCollection: Boolean(single), businessType: single ?? type };
  },
};
