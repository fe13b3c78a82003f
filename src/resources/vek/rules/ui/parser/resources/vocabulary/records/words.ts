// The records of what expressions can name besides data objects.
import fields, { type Digit, type Scope, type Size } from "./fields";

/** A name for an expression or a decision table. Tables, metadata and rendering data are given as JSON texts. */
class AliasInfo {
  /**
   * The constructor parses its JSON texts at once, so malformed text makes the construction itself
   * throw, and no half-filled alias is left behind.
   */
  vocaId: string;
  vocaName: string;
  id: string;
  name: string;
  /** Null for a collection of data objects. */
  businessDT: string | null;
  isCollection: boolean;
  /**
   * An object when the type is the decision table one, otherwise the text as given.
   */
  content: string | object;
  scope: Scope;
  isPrivate: boolean;
  type: string;
  description?: string | null;
  externalMetadata: unknown;
  renderingData: unknown;
  isValueListConverted: boolean;

  constructor(
    vocaId: string,
    vocaName: string,
    id: string,
    name: string,
    content: string,
    businessDT: string | null,
    isCollection?: Digit,
    scope?: Scope,
    isPrivate?: Digit,
    type?: string | null,
    description?: string | null,
    externalMetadata?: string | null,
    renderingData?: string | null,
    isValueListConverted?: Digit,
  ) {
    this.vocaId = vocaId;
    this.vocaName = vocaName;
    this.id = id;
    this.name = name;
    this.businessDT = businessDT;
    // Only "0", 0 and false give false. Null or an omitted flag makes the alias a collection, the
    // opposite of OutputRequiredParams.
    this.isCollection = fields.getFromDigitToBoolean(isCollection);
    // Tests the type as passed. A missing type never matches the decision table, so the content
    // stays text, which agrees with the default type set below.
    this.content = fields.getContent(content, type);
    this.scope = fields.getScope(scope, isPrivate, vocaName);
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
    // Null, omitted and empty types all become the expression type.
    this.type = fields.getAliasType(type);
    this.description = description;
    // JSON.parse would throw on undefined, so a missing text is replaced by "null", which parses
    // to null. An empty string is not replaced and throws.
    this.externalMetadata = JSON.parse(externalMetadata ?? "null");
    this.renderingData = JSON.parse(renderingData ?? "null");
    this.isValueListConverted = fields.getIsValueListConverted(isValueListConverted);
  }
}

/**
 * Describes where a list's entries are stored, by schema, runtime name and columns, and which type
 * they have. The entries themselves are not passed in: `values` stays undefined until it is
 * assigned from outside.
 */
class ValueListInfo {
  vocaId: string;
  vocaName: string;
  id: string;
  name: string;
  schema: string;
  runtimeName: string;
  dataType: string;
  businessDataType: string;
  size: Size;
  valueColumn: string;
  /**
   * Null when the list has no column of descriptions.
   */
  descriptionColumn: string | null;
  runtimeType?: string;
  scope: Scope;
  isPrivate: boolean;
  /** As last read. */
  values?: ValueListValues | null;

  constructor(
    vocaId: string,
    vocaName: string,
    id: string,
    name: string,
    schema: string,
    runtimeName: string,
    dataType: string,
    businessDataType: string,
    size: Size,
    valueColumn: string,
    descriptionColumn: string | null,
    scope?: Scope,
    isPrivate?: Digit,
    runtimeType?: string,
  ) {
    this.vocaId = vocaId;
    this.vocaName = vocaName;
    this.id = id;
    this.name = name;
    this.schema = schema;
    this.runtimeName = runtimeName;
    this.dataType = dataType;
    this.businessDataType = businessDataType;
    this.size = size;
    this.valueColumn = valueColumn;
    this.descriptionColumn = descriptionColumn;
    this.runtimeType = runtimeType;
    this.scope = fields.getScope(scope, isPrivate, vocaName);
    // Uses the scope as passed, because the line above may have replaced PUBLIC by the
    // vocabulary's name.
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
  }
}

/** A phrase that stands for a path: "amount of an order" for `order.amount`. */
class TermInfo {
  vocaName: string;
  vocaId: string;
  termId: string;
  description: string;
  expression: string;
  /** Null for a term that means data objects. */
  businessDataType: string | null;
  context: string | null;
  scope: Scope;
  isCollection: boolean;
  isConditionalContext: boolean;
  isPrivate: boolean;
  isDeprecated: boolean;
  /** Set when a vocabulary takes the term in. */
  modifiers?: Record<string, boolean>;

  /**
   * The two flags before `context` have no default, and null or undefined passed for them counts
   * as true. Pass "0", 0 or false to turn them off.
   */
  constructor(
    vocaId: string,
    vocaName: string,
    termId: string,
    description: string,
    expression: string,
    businessDataType: string | null,
    isCollection: Digit,
    isConditionalContext: Digit,
    context: string | null,
    scope?: Scope,
    isPrivate?: Digit,
    isDeprecated?: Digit,
  ) {
    this.vocaName = vocaName;
    this.vocaId = vocaId;
    this.termId = termId;
    this.description = description;
    this.expression = expression;
    this.businessDataType = businessDataType;
    this.context = context;
    this.scope = fields.getScope(scope, isPrivate, vocaName);
    this.isCollection = fields.getFromDigitToBoolean(isCollection);
    this.isConditionalContext = fields.getFromDigitToBoolean(isConditionalContext);
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
    // Here a missing flag means false: only "1", 1 and true mark the term as deprecated.
    this.isDeprecated = fields.getIsDeprecatedFromDigit(isDeprecated);
  }
}

/**
 * Ties a single modifier to a term through `termId`; a term with two modifiers takes two of these.
 */
class TermModifierInfo {
  termId: string;
  modifier: string;
  id: string;

  constructor(termId: string, modifier: string, id: string) {
    this.termId = termId;
    this.modifier = modifier;
    this.id = id;
  }
}

class AdvancedFunctionInfo {
  id: string;
  name: string;
  vocaId: string;
  vocaName: string;
  scope: Scope;
  isPrivate: boolean;

  /**
   * The function's own id and name come before those of its vocabulary, the reverse of the other
   * records here. All four are strings, so a wrong order compiles.
   */
  constructor(id: string, name: string, vocaId: string, vocaName: string, scope?: Scope, isPrivate?: Digit) {
    this.id = id;
    this.name = name;
    this.vocaId = vocaId;
    this.vocaName = vocaName;
    // With a null flag the function takes its vocabulary's name as scope, unless it is global.
    this.scope = fields.getScope(scope, isPrivate, vocaName);
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
  }
}

/** The entries of a value list: the text that users see, and the key that stands for it. */
export type ValueListValues = Record<string, unknown>;

export type { AdvancedFunctionInfo, AliasInfo, TermInfo, TermModifierInfo, ValueListInfo };

export default { AliasInfo, ValueListInfo, TermInfo, TermModifierInfo, AdvancedFunctionInfo };
