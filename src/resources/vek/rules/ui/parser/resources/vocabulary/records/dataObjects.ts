// The records of data objects and their parts. Members that begin as null are filled when first asked for.
import constants from "../lib/constants";
import fields, { type Digit, type Scope, type Size } from "./fields";

/** The parameters in the mapping of a data object. */
export interface MappingParameters {
  filters?: { parameterName: string; column: string }[];
}

/** A data object. The built-in ones belong to no vocabulary. */
class ObjectInfo {
  vocaId: string | null;
  vocaName: string | null;
  source: string;
  id: string;
  name: string;
  runtimeName: string | null;
  schema: string;
  /**
   * Keyed by association name. Null means not loaded yet, while an empty map means that there are
   * none.
   */
  associations: Record<string, AssocInfo> | null;
  attributes: Record<string, AttrInfo> | null;
  origSource: string | null;
  description?: string;
  runtimeType?: string | null;
  scope: Scope;
  isPrivate: boolean;

  constructor(
    vocaId: string | null,
    vocaName: string | null,
    source: string,
    id: string,
    name: string,
    runtimeName: string | null,
    schema: string,
    scope?: Scope,
    isPrivate?: Digit,
    description?: string,
    runtimeType?: string | null,
  ) {
    this.vocaId = vocaId;
    this.vocaName = vocaName;
    this.source = source;
    this.id = id;
    this.name = name;
    this.runtimeName = runtimeName;
    this.schema = schema;
    this.associations = null;
    this.attributes = null;
    // Starts equal to `runtimeName` and keeps that first value if `runtimeName` is assigned again
    // later.
    this.origSource = runtimeName;
    this.description = description;
    this.runtimeType = runtimeType;
    // The vocabulary's name stands in for the scope only when the flag is null. If both are
    // omitted, as for built-in objects, the scope stays undefined.
    this.scope = fields.getScope(scope, isPrivate, vocaName);
    // An omitted flag counts as private, so built-in objects are marked private. Filters on this
    // member would drop them.
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
  }
}

/**
 * An attribute of a data object. For the built-in ones `runtimeName` is the column and
 * `objectRuntimeName` the table, and `objId` is empty.
 */
class AttrInfo {
  objId: string;
  name: string;
  objectName: string;
  runtimeName: string;
  description: string;
  dataType: string;
  businessDataType: string;
  size: Size;
  sourceType: string;
  objectRuntimeName: string | null;
  origSource: string;
  vocaName?: string | null;
  scope: Scope;
  isPrivate: boolean;
  valueListName?: string | null;
  id?: string;

  constructor(
    objId: string,
    name: string,
    objectName: string,
    runtimeName: string,
    description: string,
    dataType: string,
    businessDataType: string,
    size: Size,
    sourceType: string,
    objectRuntimeName: string | null,
    vocaName?: string | null,
    scope?: Scope,
    isPrivate?: Digit,
    valueListName?: string | null,
    id?: string,
  ) {
    this.objId = objId;
    this.name = name;
    this.objectName = objectName;
    this.runtimeName = runtimeName;
    this.description = description;
    this.dataType = dataType;
    this.businessDataType = businessDataType;
    this.size = size;
    this.sourceType = sourceType;
    this.objectRuntimeName = objectRuntimeName;
    this.origSource = runtimeName;
    this.vocaName = vocaName;
    this.scope = fields.getScope(scope, isPrivate, name);
    this.isPrivate = fields.getIsPrivate(scope, isPrivate);
    this.valueListName = valueListName;
    this.id = id;
  }
}

/**
 * A named link from the object that holds it to the object named by `target`. The constructor does
 * not set the join; whoever creates the association fills `attrs` afterwards.
 */
class AssocInfo {
  objId: string;
  id: string;
  name: string;
  target: string;
  cardinality: string | null;
  vocaName?: string | null;
  attrs: AssocAttrInfo[] | null;

  constructor(
    objId: string,
    id: string,
    name: string,
    target: string,
    cardinality: string | null,
    vocaName?: string | null,
  ) {
    this.objId = objId;
    this.id = id;
    this.name = name;
    this.target = target;
    this.cardinality = cardinality;
    this.vocaName = vocaName;
    this.attrs = null;
  }
}

/** A pair of attributes that joins an association's two objects. */
class AssocAttrInfo {
  /**
   * `source` is an attribute of the object that owns the association, and `target` one of the
   * object it leads to. Swapping them reverses the join without a type error.
   */
  assocId: string;
  source: string;
  target: string;
  objId?: string;
  id?: string;

  constructor(assocId: string, source: string, target: string, objId?: string, id?: string) {
    this.assocId = assocId;
    this.source = source;
    this.target = target;
    this.objId = objId;
    this.id = id;
  }
}

/** The filters among the parameters of a data object; empty when there are none. */
class ParameterInfo {
  targetDataObject?: string;
  attributes?: { parameterName: string; targetAttribute: string; parameterType: string }[];

  /**
   * Takes the same first seven arguments as ObjectInfo, in the same order, so one argument list
   * can serve both. Of these only `name` is used.
   */
  constructor(
    _vocaId: string,
    _vocaName: string,
    _source: string,
    _id: string,
    name: string,
    _runtimeName: string | null,
    _schema: string,
    parameters: MappingParameters,
    ..._rest: unknown[]
  ) {
    // Without the key both members stay undefined. `parameters` itself must not be null, since
    // Object.hasOwn throws on it.
    if (!Object.hasOwn(parameters, "filters")) return;
    this.targetDataObject = name;
    // A null or empty list still leaves `targetDataObject` set, but no `attributes`.
    if (!parameters.filters?.length) return;
    // The column becomes the target attribute: { parameterName: "P", column: "C" } gives
    // parameterName "P", targetAttribute "C" and the FILTER type.
    this.attributes = parameters.filters.map(({ parameterName, column }) => ({
      parameterName,
      targetAttribute: column,
      parameterType: constants.lib.parameterType.FILTER,
    }));
  }
}

/**
 * By name the classes leave this module as types only; they are constructed through the default
 * export.
 */
export type { AssocAttrInfo, AssocInfo, AttrInfo, ObjectInfo, ParameterInfo };

export default { ObjectInfo, AttrInfo, AssocInfo, AssocAttrInfo, ParameterInfo };
