// biome-ignore-all lint/suspicious/noExplicitAny: a settings record holds whatever its class accepts.
import log from "vek.util.log";
import script from "vek.util.script";
import type { BindingInfo } from "../bindingInfo";
import ManagedObject from "../ManagedObject";
import settingInfo, { type AggregationInfo, type SettingInfo } from "../settingInfo";
import family from "./family";
import propagation from "./propagation";

type Settings = Record<string, any>;

const { Kind } = settingInfo;

/** Sets many things at once, as the constructor does. */
const settings = {
  /**
   * Applies the settings in their order through the class's accessors, after the models and contexts among them. Texts
   * in braces become bindings: give a text from outside to its setter instead, or escape it.
   * @param scope Where the names in binding texts that begin with "." are looked up.
   */
  applySettings<This extends ManagedObject>(this: This, given?: Settings | null, scope?: object): This {
    if (!given) return this;
    if (given.models || given.bindingContexts || given.objectBindings) applyModelSettings(this, given);
    const known = this.getMetadata().getAllSettings();
    for (const name in given) {
      if (known[name]) applySetting(this, known[name], given[name], scope);
      else if (name !== "Type") log.warning(`Unknown setting '${name}' for class ${this.getMetadata().getName()}`);
    }
    return this;
  },
};

/** Each of these is a record by model name, or a single one for the default model. */
function applyModelSettings(object: ManagedObject, { models, bindingContexts, objectBindings }: Settings): void {
  const isSingleBinding = typeof objectBindings?.path === "string";
  for (const [name, model] of byModel(models)) object.setModel(model, name);
  for (const [name, context] of byModel(bindingContexts)) object.setBindingContext(context, name);
  for (const [name, target] of byModel(isSingleBinding ? { undefined: objectBindings } : objectBindings)) {
    const info = typeof target === "string" ? { path: target } : target;
    object.bindObject({ ...info, model: info.model ?? name });
  }
}

function byModel(value: any): [string | undefined, any][] {
  if (!value) return [];
  if (!script.isPlainObject(value)) return [[undefined, value]];
  return Object.entries(value).map(([key, entry]) => [propagation.toName(key), entry]);
}

function applySetting(object: ManagedObject, info: SettingInfo, value: any, scope?: object): void {
  switch (info._iKind) {
    case Kind.PROPERTY: {
      const read = object.extractBindingInfo(value, scope);
      if (typeof read === "object") object.bindProperty(info.name, read);
      else family.call(object, info._sMutator, read ?? value);
      break;
    }
    case Kind.SINGLE_AGGREGATION:
    case Kind.MULTIPLE_AGGREGATION:
      applyAggregation(object, info, value, scope);
      break;
    case Kind.SINGLE_ASSOCIATION:
      family.call(object, info._sMutator, value);
      break;
    case Kind.MULTIPLE_ASSOCIATION:
      for (const target of toList(value)) family.call(object, info._sMutator, target);
      break;
    case Kind.EVENT:
      if (value) family.call(object, info._sMutator, ...(Array.isArray(value) ? value : [value]));
      break;
  }
}

function applyAggregation(object: ManagedObject, info: AggregationInfo, value: any, scope?: object): void {
  // A record with a `Type` describes a child, even one with a property named "path".
  const read = value instanceof ManagedObject || value?.Type ? undefined : object.extractBindingInfo(value, scope);
  if (typeof read === "object") {
    bind(object, info, read);
  } else if (info.multiple) {
    for (const child of toList(value)) family.call(object, info._sMutator, ManagedObject.create(child, info, scope));
  } else {
    const child = Array.isArray(value) ? value.at(-1) : (read ?? value);
    family.call(object, info._sMutator, ManagedObject.create(child, info, scope));
  }
}

function bind(object: ManagedObject, { name, multiple, altTypes }: AggregationInfo, info: BindingInfo): void {
  if (!multiple && altTypes?.length && !info.template && !info.factory) object.bindProperty(name, info);
  else object.bindAggregation(name, info);
}

/** Lists within the list, as fragments give them, are spread out; gaps are left out. */
function toList(value: unknown): unknown[] {
  if (!Array.isArray(value)) return value ? [value] : [];
  return value.every((entry) => entry && !Array.isArray(entry)) ? value : value.flatMap(toList);
}

export default settings;
