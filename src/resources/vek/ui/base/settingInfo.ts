// What the metadata knows about each declared setting.
import strings from "vek.util.strings";
import type { AggregationDeclaration, AssociationDeclaration, EventDeclaration } from "./classMetadata";
import DataType from "./DataType";

const Kind = {
  SPECIAL_SETTING: -1,
  PROPERTY: 0,
  SINGLE_AGGREGATION: 1,
  MULTIPLE_AGGREGATION: 2,
  SINGLE_ASSOCIATION: 3,
  MULTIPLE_ASSOCIATION: 4,
  EVENT: 5,
} as const;

/** Besides the fields named here a record keeps all keys of its declaration. */
interface Setting<K> {
  name: string;
  _iKind: K;
  deprecated?: boolean;
}

export interface SpecialSettingInfo extends Setting<-1> {
  type: string;
}

export interface PropertyInfo extends Setting<0> {
  type: string;
  group: string;
  /** Absent when none is declared. */
  defaultValue?: unknown;
  bindable?: string | boolean;
  /** A text that programs read, and not people, such as a timestamp. */
  _isPlain?: boolean;
  _sGetter: string;
  _sMutator: string;
  _oType?: DataType;
  /** Nothing while no data type of that name is known. */
  getType(): DataType | undefined;
  getDefaultValue(): unknown;
}

interface Relation<K> extends Setting<K> {
  type: string;
  multiple: boolean;
  singularName?: string;
  _sGetter: string;
  /** Sets the one entry, or adds one to many. */
  _sMutator: string;
  _sRemoveMutator?: string;
  _sRemoveAllMutator?: string;
}

export interface AggregationInfo extends Relation<1 | 2> {
  altTypes?: readonly string[];
  visibility: string;
  bindable?: string | boolean;
  _sInsertMutator?: string;
  _sIndexGetter?: string;
  _sDestructor: string;
  /** The class's own hooks for a binding's change and refresh, where it has them. */
  _sUpdater: string;
  _sRefresher: string;
  /** A class sets this where it builds the children of the bound aggregation itself. */
  _doesNotRequireFactory?: boolean;
  /** The class that the last accepted child was found to be of. */
  _oClass?: unknown;
}

export interface AssociationInfo extends Relation<3 | 4> {}

export interface EventInfo extends Setting<5> {
  allowPreventDefault: boolean;
  enableEventBubbling: boolean;
  parameters?: object;
  _sMutator: string;
  _sDetachMutator: string;
  _sTrigger: string;
}

export type SettingInfo = SpecialSettingInfo | PropertyInfo | AggregationInfo | AssociationInfo | EventInfo;

const upper = (name: string) => strings.charToUpperCase(name);

/** Types without an empty value: they read as their own default where null is declared. */
const NEVER_NULL = ["boolean", "int", "float"];

function getType(this: PropertyInfo): DataType | undefined {
  this._oType ??= DataType.getType(this.type);
  return this._oType;
}

function getDefaultValue(this: PropertyInfo): unknown {
  const declared = this.defaultValue;
  if (declared === undefined) return this.getType()?.getDefaultValue();
  return declared === null && NEVER_NULL.includes(this.type) ? this.getType()?.getDefaultValue() : declared;
}

/** accessors.ts tells the type checker the same rules: change both. */
function toSingular(name: string): string {
  if (/children$/i.test(name)) return name.slice(0, -3);
  if (name.endsWith("ies")) return `${name.slice(0, -3)}y`;
  return name.replace(/(ch|sh|ss|x)es$|s$/, "$1");
}

function describeRelation(name: string, declared: AssociationDeclaration, multiple: boolean) {
  const common = { ...declared, name, type: declared.type ?? "vek.ui.core.Control", _sGetter: `get${upper(name)}` };
  if (!multiple) return { ...common, multiple, singularName: undefined, _sMutator: `set${upper(name)}` };
  const singularName = declared.singularName ?? toSingular(name);
  return {
    ...common,
    multiple,
    singularName,
    _sMutator: `add${upper(singularName)}`,
    _sRemoveMutator: `remove${upper(singularName)}`,
    _sRemoveAllMutator: `removeAll${upper(name)}`,
  };
}

/** Turns declarations into records. */
const settingInfo = {
  Kind,

  specialSetting(name: string, declared: { type?: string }): SpecialSettingInfo {
    return { ...declared, name, type: declared.type ?? "any", _iKind: Kind.SPECIAL_SETTING };
  },

  property(name: string, declared: { type?: string; group?: string }): PropertyInfo {
    return {
      name,
      type: "string",
      group: "Misc",
      defaultValue: undefined,
      _iKind: Kind.PROPERTY,
      _sGetter: `get${upper(name)}`,
      _sMutator: `set${upper(name)}`,
      _oType: undefined,
      getType,
      getDefaultValue,
      ...declared,
    };
  },

  aggregation(name: string, declared: AggregationDeclaration): AggregationInfo {
    const relation = describeRelation(name, declared, declared.multiple ?? true);
    const entry = relation.singularName && upper(relation.singularName);
    return {
      ...relation,
      visibility: declared.visibility ?? "public",
      _iKind: relation.multiple ? Kind.MULTIPLE_AGGREGATION : Kind.SINGLE_AGGREGATION,
      _sInsertMutator: entry && `insert${entry}`,
      _sIndexGetter: entry && `indexOf${entry}`,
      _sDestructor: `destroy${upper(name)}`,
      _sUpdater: `update${upper(name)}`,
      _sRefresher: `refresh${upper(name)}`,
    };
  },

  association(name: string, declared: AssociationDeclaration): AssociationInfo {
    const relation = describeRelation(name, declared, declared.multiple ?? false);
    return { ...relation, _iKind: relation.multiple ? Kind.MULTIPLE_ASSOCIATION : Kind.SINGLE_ASSOCIATION };
  },

  event(name: string, declared: EventDeclaration): EventInfo {
    return {
      ...declared,
      name,
      allowPreventDefault: Boolean(declared.allowPreventDefault),
      enableEventBubbling: Boolean(declared.enableEventBubbling),
      _iKind: Kind.EVENT,
      _sMutator: `attach${upper(name)}`,
      _sDetachMutator: `detach${upper(name)}`,
      _sTrigger: `fire${upper(name)}`,
    };
  },
};

export default settingInfo;
