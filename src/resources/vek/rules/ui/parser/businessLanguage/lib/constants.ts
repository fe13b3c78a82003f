// What the language services share with the lexer, the parser and the rule back end.
import constantsBase from "./constantsBase";

/**
 * The base module imports nothing, so these two can be used here while this module is still
 * loading. An enum made by defineEnum holds each member twice: as a property, as in
 * STATEMENT_OPERATOR.AND, and in a list that getByValue walks from its end.
 */
const { defineEnum, SIMPLE_SELECTION_VALUE_TYPE } = constantsBase.lib;

/** Members whose values are their names. */
const named = <Name extends string>(...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, name])) as { readonly [Key in Name]: Key };

/**
 * Built once because lib lists it under two names. Both names give the same object, so a member
 * added through one is there under the other too. A lookup ignores case and accepts a longer text:
 * getByValue("string", "Today") finds no exact text, lowers it to "today" and returns the TODAY
 * record.
 */
const DATE_VALUE_TYPES = defineEnum({
  TODAY: { string: "today" },
  YESTERDAY: { string: "yesterday" },
  TOMORROW: { string: "tomorrow" },
});

/**
 * The values are compared and passed on as plain strings, so their spelling matters more than
 * their keys, and the two can differ: TYPE_NUMERIC_COLLECTION is "NumberCollection". That text is
 * also the string of INTEGER_COLLECTION in SIMPLE_SELECTION_VALUE_TYPE, whose value "Number"
 * equals TYPE_NUMERIC, so a change to one has to be made in the other. Where named() is spread
 * into a group, key and value are the same word. The const assertion narrows the types and makes
 * them readonly for the compiler only; at run time nothing is frozen, and all importers share this
 * one object.
 */
const lib = {
  statusEnum: { SUCCESS: "Success", ERROR: "Error" },

  VALIDATE_MODE: "validate",
  PARSE_MODE: "parse",
  AUTOCOMPLETE_MODE: "autoComplete",
  AUTOCOMPLETE_MODE_LOWERCASE: "autocomplete",
  TOKEN_TYPES: "tokens",

  TYPE_ALL: "All",
  TYPE_BOOLEAN: "Boolean",
  TYPE_NUMERIC: "Number",
  TYPE_STRING: "String",
  TYPE_DATE: "Date",
  TYPE_TIME: "Time",
  TYPE_TIMESTAMP: "Timestamp",
  TYPE_TIMESPAN: "TimeSpan",
  TYPE_BOOLEAN_ENHANCED: "BooleanEnhanced",
  TYPE_NON_COLLECTION: "NonComparison",
  TYPE_COLLECTION: "Collection",
  TYPE_BOOLEAN_COLLECTION: "BooleanCollection",
  TYPE_NUMERIC_COLLECTION: "NumberCollection",
  TYPE_STRING_COLLECTION: "StringCollection",
  TYPE_DATE_COLLECTION: "DateCollection",
  TYPE_TIME_COLLECTION: "TimeCollection",
  TYPE_TIMESTAMP_COLLECTION: "TimestampCollection",
  TYPE_TIMESPAN_COLLECTION: "TimeSpanCollection",
  TYPE_SINGLE_EXPRESSION: "SingleExpression",
  TYPE_SINGLE_EXPRESSION_BOOLEAN: "SingleExpressionBoolean",
  TYPE_AUTOCOMPLETE: "Autocomplete",

  /** Keys of flags and of results. */
  propertiesEnum: {
    tokens: "tokensOutput",
    ...named("isCollection", "flags", "unknownTokens", "convertedExpression", "conversionOutput"),
    ...named("rootObjectContext", "businessType", "raiseError"),
  },
  attributesNamesEnum: named("dataObject"),
  conversionOutputEnum: named("toKeys", "toDescriptions"),

  tokenTypesEnum: {
    reservedWord: "reservedword",
    ...named("alias", "parameter", "vocabulary", "constant", "whitespace", "valueList", "unknown"),
  },
  tokenCategoryEnum: {
    func: "function",
    funcAdvances: "functionAdvanced",
    ...named("fixed", "dynamic", "value", "UOM", "structuredCond", "unknown"),
    ...named("conjunctionOp", "comparisonOp", "comparisonBetweenOp", "comparisonExistOp", "arithmeticOp"),
    ...named("filterOp", "selectionOp", "groupOp", "sortingOp"),
  },

  /** What the objects of a model answer to `getType`. */
  objectNamesEnum: {
    abstractFilterClause: "AbstractFilterClause",
    abstractSelection: "AbstractSelection",
    abstractStatement: "AbstractStatement",
    abstractValue: "AbstractValue",
    advanceFunction: "AdvanceFunction",
    aggregationOption: "AggregationOption",
    arithmeticOperator: "ArithmeticOperator",
    BooleanEqualityOperator: "BooleanEqualityOperator",
    booleanValue: "BooleanValue",
    collectionOperatorOption: "CollectionOperatorOption",
    complexStatement: "ComplexStatement",
    compoundSelection: "CompoundSelection",
    dateFilter: "DateFilter",
    filterSelectionValue: "FilterSelectionValue",
    model: "Model",
    navigationPredicateDetails: "NavigationPredicateDetails",
    operatorOption: "OperatorOption",
    selection: "Selection",
    selectionClause: "SelectionClause",
    setOfValues: "SetOfValues",
    simpleSelection: "SimpleSelection",
    simpleStatement: "SimpleStatement",
    simpleStatementFilter: "SimpleStatementFilter",
    StatementOperator: "StatementOperator",
    stringFilter: "StringFilter",
    stringValue: "StringValue",
    timeValue: "TimeValue",
  },
  complexCategoryEnum: named(
    "and",
    "booleanEquality",
    "brackets",
    "structAll",
    "structAny",
    "structNewLine",
    "unknown",
  ),
  advanceFunctionNamesEnum: named("concatenate", "fuzzy", "contains_fuzzy", "not_contain_fuzzy"),
  STATEMENT_OPERATOR: defineEnum({ AND: { string: "and" }, OR: { string: "or" } }),

  DATE_VALUE_TYPES,
  DATE_CONST: DATE_VALUE_TYPES,
  TIME_VALUE_TYPES: defineEnum({
    SECOND: { string: "second" },
    MINUTE: { string: "minute" },
    HOUR: { string: "hour" },
    DAY: { string: "day" },
    WEEK: { string: "week" },
    MONTH: { string: "month" },
    YEAR: { string: "year" },
  }),
  SIMPLE_SELECTION_VALUE_TYPE,
} as const;

/**
 * Importers read the members through lib, and some take them out into constants of their own while
 * they load, as autoCompleteUtils does with TYPE_ALL. Assigning a new value to a member of lib
 * later would not reach those.
 */
export default { lib };
