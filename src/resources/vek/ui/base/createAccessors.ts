// biome-ignore-all lint/suspicious/noExplicitAny: accessors pass on whatever they get.
import strings from "vek.util.strings";
import type ManagedObject from "./ManagedObject";
import settingInfo, {
  type AggregationInfo,
  type AssociationInfo,
  type EventInfo,
  type PropertyInfo,
  type SettingInfo,
} from "./settingInfo";

type Accessors = Record<string, (this: ManagedObject, ...args: any[]) => unknown>;

const { Kind } = settingInfo;

/**
 * The methods that a setting gives its class, such as `addItem`. accessors.ts tells the type checker the same: change
 * both. Only `true` suppresses invalidation, so that an accessor can be handed to `forEach`.
 */
export default function createAccessors(info: SettingInfo): Accessors {
  switch (info._iKind) {
    case Kind.PROPERTY:
      return { ...forProperty(info), ...forBinding(info, "Property") };
    case Kind.SINGLE_AGGREGATION:
    case Kind.MULTIPLE_AGGREGATION:
      return { ...forAggregation(info), ...forBinding(info, "Aggregation") };
    case Kind.SINGLE_ASSOCIATION:
    case Kind.MULTIPLE_ASSOCIATION:
      return forRelation(info, "Association");
    case Kind.EVENT:
      return forEvent(info);
    default:
      return {};
  }
}

function forProperty({ name, _sGetter, _sMutator }: PropertyInfo): Accessors {
  return {
    [_sGetter]() {
      return this.getProperty(name);
    },
    [_sMutator](value, suppress) {
      this.setProperty(name, value, suppress === true);
      return this;
    },
  };
}

function forBinding({ name, bindable }: PropertyInfo | AggregationInfo, kind: "Property" | "Aggregation"): Accessors {
  if (!bindable) return {};
  const shown = strings.charToUpperCase(name);
  return {
    [`bind${shown}`](this: any, ...args) {
      this[`bind${kind}`](name, ...args);
      return this;
    },
    [`unbind${shown}`](this: any, keep) {
      this[`unbind${kind}`](name, keep);
      return this;
    },
  };
}

function forRelation(info: AggregationInfo | AssociationInfo, kind: "Aggregation" | "Association"): Accessors {
  const { name, multiple } = info;
  const [get, put, remove, removeAll] = ["get", multiple ? "add" : "set", "remove", "removeAll"].map((v) => v + kind);
  const accessors: Accessors = {
    [info._sGetter](this: any) {
      return this[get](name) ?? (multiple ? [] : null);
    },
    [info._sMutator](this: any, entry, suppress) {
      this[put](name, entry, suppress === true);
      return this;
    },
  };
  if (!multiple) return accessors;
  return {
    ...accessors,
    [info._sRemoveMutator as string](this: any, entry, suppress) {
      return this[remove](name, entry, suppress === true);
    },
    [info._sRemoveAllMutator as string](this: any, suppress) {
      return this[removeAll](name, suppress === true);
    },
  };
}

function forAggregation(info: AggregationInfo): Accessors {
  const { name } = info;
  const accessors: Accessors = {
    ...forRelation(info, "Aggregation"),
    [info._sDestructor](suppress) {
      this.destroyAggregation(name, suppress === true);
      return this;
    },
  };
  if (!info.multiple) return accessors;
  return {
    ...accessors,
    [info._sInsertMutator as string](child, index, suppress) {
      this.insertAggregation(name, child, index, suppress === true);
      return this;
    },
    [info._sIndexGetter as string](child) {
      return this.indexOfAggregation(name, child);
    },
  };
}

function forEvent(info: EventInfo): Accessors {
  const { name, allowPreventDefault, enableEventBubbling } = info;
  return {
    [info._sMutator](data, handler, listener) {
      this.attachEvent(name, data, handler, listener);
      return this;
    },
    [info._sDetachMutator](handler, listener) {
      this.detachEvent(name, handler, listener);
      return this;
    },
    [info._sTrigger](parameters) {
      return this.fireEvent(name, parameters, allowPreventDefault, enableEventBubbling);
    },
  };
}
