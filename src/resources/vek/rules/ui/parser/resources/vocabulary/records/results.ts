// The records of what rules bring about: actions and outputs. Their parameters are filled when first asked for.
import fields, { type Digit, type Scope, type Size } from "./fields";

/**
 * An action and the library that carries it out. The two parameter lists are separate: static ones
 * bring their own expression, required ones only a type.
 */
class ActionInfo {
  vocaId: string;
  vocaName: string;
  id: string;
  name: string;
  libPath: string;
  libName: string;
  /**
   * Null until loaded; an action without such parameters can then be told apart by an empty array.
   */
  staticParams: ActionStaticParams[] | null;
  requiredParams: ActionRequiredParams[] | null;
  description?: string;
  scope: Scope;
  isPrivate: boolean;
  isValueListConverted: boolean;

  /**
   * The path comes before the library name. Both are strings, so the compiler does not notice a
   * swap.
   */
  constructor(
    vocaId: string,
    vocaName: string,
    id: string,
    name: string,
    libPath: string,
    libName: string,
    scope?: Scope,
    isPrivate?: Digit,
    isValueListConverted?: Digit,
    description?: string,
  ) {
    this.vocaId = vocaId;
    this.vocaName = vocaName;
    this.id = id;
    this.name = name;
    this.libPath = libPath;
    this.libName = libName;
    this.staticParams = null;
    this.requiredParams = null;
    this.description = description;
    // A null flag puts the vocabulary's name in place of any scope but the global one. For
    // vocabulary "V", PUBLIC with null gives "V", and PUBLIC with "0" stays PUBLIC.
    this.scope = fields.getScope(scope, isPrivate, vocaName);
    // Needs the scope as passed: once PUBLIC has become "V", a null flag would make the action
    // private.
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
    // An omitted flag counts as not converted, whereas an omitted `isPrivate` counts as private.
    this.isValueListConverted = fields.getIsValueListConverted(isValueListConverted);
  }
}

/** A parameter whose value is a fixed expression, its mapping. */
class ActionStaticParams {
  id: string;
  actionId: string;
  name: string;
  mapping: string;

  /**
   * The owner's id comes first and the parameter's own id last, all of them strings.
   */
  constructor(actionId: string, name: string, mapping: string, id: string) {
    this.id = id;
    this.actionId = actionId;
    this.name = name;
    this.mapping = mapping;
  }
}

/**
 * Has a data type and size where a static parameter has a mapping, so its value is not fixed here.
 */
class ActionRequiredParams {
  id: string;
  actionId: string;
  name: string;
  dataType: string;
  size: Size;
  businessDataType: string;

  constructor(actionId: string, name: string, dataType: string, size: Size, businessDataType: string, id: string) {
    this.id = id;
    this.actionId = actionId;
    this.name = name;
    this.dataType = dataType;
    this.size = size;
    this.businessDataType = businessDataType;
  }
}

/**
 * Follows the same scope and privacy rules as ActionInfo, but has no library. Its constructor
 * therefore takes the scope right after the name.
 */
class OutputInfo {
  vocaId: string;
  vocaName: string;
  id: string;
  name: string;
  staticParams: OutputStaticParams[] | null;
  requiredParams: OutputRequiredParams[] | null;
  description?: string;
  scope: Scope;
  isPrivate: boolean;
  isValueListConverted: boolean;

  constructor(
    vocaId: string,
    vocaName: string,
    id: string,
    name: string,
    scope?: Scope,
    isPrivate?: Digit,
    isValueListConverted?: Digit,
    description?: string,
  ) {
    this.vocaId = vocaId;
    this.vocaName = vocaName;
    this.id = id;
    this.name = name;
    this.staticParams = null;
    this.requiredParams = null;
    this.description = description;
    this.scope = fields.getScope(scope, isPrivate, vocaName);
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
    this.isValueListConverted = fields.getIsValueListConverted(isValueListConverted);
  }
}

/** A parameter whose value is a fixed expression, its mapping. */
class OutputStaticParams {
  id: string;
  outputId: string;
  name: string;
  mapping: string;

  constructor(outputId: string, name: string, mapping: string, id: string) {
    this.id = id;
    this.outputId = outputId;
    this.name = name;
    this.mapping = mapping;
  }
}

/**
 * Unlike an action's required parameter, this one can be a collection and may have no id.
 */
class OutputRequiredParams {
  id?: string;
  outputId: string;
  name: string;
  dataType: string;
  size: Size;
  businessDataType: string;
  isCollection: boolean;

  constructor(
    outputId: string,
    name: string,
    dataType: string,
    size: Size,
    businessDataType: string,
    isCollection?: Digit,
    id?: string,
  ) {
    this.id = id;
    this.outputId = outputId;
    this.name = name;
    this.dataType = dataType;
    this.size = size;
    this.businessDataType = businessDataType;
    // Null and omitted mean a single value here, as "0", 0 and false do; "1" means a collection.
    // The plain digit conversion would turn a missing flag into true.
    this.isCollection = fields.getFromNullOrDigitToBoolean(isCollection);
  }
}

export type {
  ActionInfo,
  ActionRequiredParams,
  ActionStaticParams,
  OutputInfo,
  OutputRequiredParams,
  OutputStaticParams,
};

export default {
  ActionInfo,
  ActionStaticParams,
  ActionRequiredParams,
  OutputInfo,
  OutputStaticParams,
  OutputRequiredParams,
};
