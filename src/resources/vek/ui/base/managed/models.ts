import type Binding from "vek/ui/model/Binding";
import type Model from "vek/ui/model/Model";
import isolate from "vek/ui/util/isolate";
import script from "vek.util.script";
import bindingFaults from "../bindingFaults";
import bindingInfo, { type StoredBindingInfo } from "../bindingInfo";
import type ManagedObject from "../ManagedObject";
import showing from "../showing";
import unfinished from "../unfinished";
import propagation, { type MaybeContext, type PropagatedProperties } from "./propagation";
import sparseMaps, { type SparseMap } from "./sparseMaps";

const { toKey, toName } = propagation;
const { entryOf } = sparseMaps;

/**
 * A managed object's models and binding contexts, and their way down the tree. They serve many bindings and children that
 * don't know each other: one that fails is told of, and the others get theirs.
 */
const models = {
  /** The object's own model of that name, or else the inherited one. */
  getModel<Kind extends Model = Model>(this: ManagedObject, name?: string): Kind | undefined {
    const key = toKey(name);
    return (entryOf(this.oModels, key) ?? this.oPropagatedProperties.oModels[key]) as Kind | undefined;
  },

  hasModel(this: ManagedObject): boolean {
    return !script.isEmptyObject(this.oPropagatedProperties.oModels) || !script.isEmptyObject(this.oModels);
  },

  setModel<This extends ManagedObject>(this: This, model?: Model | null, name?: string): This {
    const key = toKey(name);
    if ((model ?? undefined) === this.oModels[key]) return this;
    unfinished.leaveModel(this, name);
    this.oModels = model ? sparseMaps.with(this.oModels, key, model) : sparseMaps.without(this.oModels, key);
    // First, or the children would bind to the new model with a context of the old one.
    this._dropStaleObjectBinding(name);
    showing.run(this, () => {
      this.propagateProperties(name);
      this.updateBindingContext(false, name);
      this.updateBindings(false, name);
    });
    this.fireModelContextChange();
    return this;
  },

  /** The context of the object's own binding, else the one set on it, else the inherited one. */
  getBindingContext(this: ManagedObject, name?: string): MaybeContext {
    return entryOf(this.mElementBindingContexts, toKey(name)) || this._getOuterBindingContext(name);
  },

  /** For what the object itself shows. An order's customer who doesn't exist must not look like the order. */
  _getShownContext(this: ManagedObject, name?: string): MaybeContext {
    const key = toKey(name);
    const isNowhere = entryOf(this.mObjectBindingInfos, key) && entryOf(this.mElementBindingContexts, key) === null;
    return isNowhere ? null : this.getBindingContext(name);
  },

  /** The context that the object's own binding starts from. */
  _getOuterBindingContext(this: ManagedObject, name?: string): MaybeContext {
    const key = toKey(name);
    const own = entryOf(this.oBindingContexts, key);
    if (own) return own;
    const inherited = this.oPropagatedProperties.oBindingContexts[key];
    const ownModel = entryOf(this.oModels, key);
    return ownModel && this.oParent && ownModel !== this.oParent.getModel(name) ? undefined : inherited;
  },

  setBindingContext<This extends ManagedObject>(this: This, context: MaybeContext, name?: string): This {
    const key = toKey(name);
    if ((context ?? undefined) === this.oBindingContexts[key]) return this;
    if (!this.mElementBindingContexts[key])
      unfinished.leaveRecord(this, context ?? this.oPropagatedProperties.oBindingContexts[key], name);
    const own = this.oBindingContexts;
    this.oBindingContexts = context ? sparseMaps.with(own, key, context) : sparseMaps.without(own, key);
    this._announceContext(false, name);
    return this;
  },

  setElementBindingContext<This extends ManagedObject>(this: This, context: MaybeContext, name?: string): This {
    const key = toKey(name);
    if (context === this.mElementBindingContexts[key]) return this;
    unfinished.leaveRecord(this, context, name);
    this.mElementBindingContexts = sparseMaps.with(this.mElementBindingContexts, key, context);
    this._announceContext(true, name);
    return this;
  },

  _announceContext(this: ManagedObject, skipLocal: boolean, name?: string): void {
    showing.run(this, () => {
      this.updateBindingContext(skipLocal, name);
      this.propagateProperties(name);
    });
    if (this.hasListeners("modelContextChange")) this.fireModelContextChange();
  },

  /**
   * Hands the present context to the bindings of one model, or of all.
   * @param skipLocal Leaves out the object's own binding, which otherwise is told instead of the others.
   */
  updateBindingContext(this: ManagedObject, skipLocal?: boolean, name?: string, updateAll?: boolean): void {
    if (!updateAll) {
      updateContext(this, skipLocal, name);
      return;
    }
    const inherited = this.oPropagatedProperties.oModels;
    for (const key in this.oModels) updateContext(this, skipLocal, toName(key));
    for (const key in inherited) if (!(key in this.oModels)) updateContext(this, skipLocal, toName(key));
  },

  /** Drops the bindings whose model is gone or replaced, and creates those whose models are there. */
  updateBindings(this: ManagedObject, updateAll?: boolean, name?: string): void {
    const changed = updateAll ? undefined : toKey(name);
    for (const key in this.mObjectBindingInfos) {
      if (changed && key !== changed) continue;
      const info = this.mObjectBindingInfos[key];
      this._dropStaleObjectBinding(info.model);
      if (!info.binding && this.getModel(info.model)) isolate(() => this._bindObject(info));
    }
    const infos = this._mBindingInfos;
    for (const setting in infos) {
      const info = infos[setting];
      if (info.binding && isStale(this, info, changed)) this._dropBinding(info);
      if (info.binding || !this._hasModelsFor(info)) continue;
      bindUnlessFaulty(this, setting, info);
    }
  },

  _hasModelsFor(this: ManagedObject, info: StoredBindingInfo): boolean {
    if (!info.parts) return Boolean(this.getModel(info.model));
    for (const part of info.parts) if (!this.getModel(part.model)) return false;
    return true;
  },

  /** Hands the models and contexts to the children: after a change of one model or, with `true`, of any. */
  propagateProperties(this: ManagedObject, which?: string | true): void {
    let record: PropagatedProperties | undefined;
    const aggregations = this._mAggregations;
    for (const name in aggregations) {
      if (this._mSkipPropagation?.[name]) continue;
      const content = aggregations[name];
      record ??= this._getPropertiesToPropagate();
      // A copy: the children's new bindings may change the list.
      if (Array.isArray(content)) for (const child of content.slice()) handDown(child, record, which);
      else handDown(content, record, which);
    }
  },

  _inherit(this: ManagedObject, record: PropagatedProperties, which?: string | true): void {
    const before = this.oPropagatedProperties;
    if (record === before) return;
    const hasSameModels = record.oModels === before.oModels;
    // A row that has only moved hands down what its children have.
    if (hasSameModels && hasSameEntries(record.oBindingContexts, before.oBindingContexts)) return;
    this.oPropagatedProperties = record;
    if (!hasSameModels || which === true) {
      propagation.update(this, which);
    } else if (this.oParent) {
      // The parent is busy showing data, and so is all that is below it.
      this.updateBindingContext(false, which);
      this.propagateProperties(which);
      if (this.hasListeners("modelContextChange")) this.fireModelContextChange();
    } else {
      this._announceContext(false, which);
    }
  },

  _getPropertiesToPropagate(this: ManagedObject): PropagatedProperties {
    const inherited = this.oPropagatedProperties;
    const oModels = overlay(inherited.oModels, this.oModels);
    const oBindingContexts = overlay(
      overlay(inherited.oBindingContexts, this.oBindingContexts),
      this.mElementBindingContexts,
    );
    const isSame = oModels === inherited.oModels && oBindingContexts === inherited.oBindingContexts;
    return isSame ? inherited : { oModels, oBindingContexts };
  },
};

function handDown(child: ManagedObject | undefined, record: PropagatedProperties, which?: string | true): void {
  try {
    child?._inherit?.(record, which);
  } catch (error) {
    reportError(error);
  }
}

/** One misspelt type must not keep the model from all the others. */
function bindUnlessFaulty(object: ManagedObject, setting: string, info: StoredBindingInfo): void {
  try {
    const unknown = bindingInfo.hasType(info) ? info.parts?.find((part) => !bindingInfo.hasType(part)) : info;
    if (info.factory) object._bindAggregation(setting, info);
    else if (unknown) {
      const fault = `There is no type "${unknown.type}" (the controller has to import its module)`;
      bindingFaults.tell(object, setting, fault);
    } else object._bindProperty(setting, info);
  } catch (error) {
    bindingFaults.report(error, object, setting);
  }
}

function hasSameEntries<Held>(one: SparseMap<Held>, other: SparseMap<Held>): boolean {
  if (one === other) return true;
  for (const key in one) if (one[key] !== other[key]) return false;
  for (const key in other) if (!(key in one)) return false;
  return true;
}

/** A map with the entries of both; where one is empty, the other itself. */
function overlay<Held>(lower: SparseMap<Held>, upper: SparseMap<Held>): SparseMap<Held> {
  if (upper === sparseMaps.EMPTY) return lower;
  if (lower === sparseMaps.EMPTY) return upper;
  const both: Record<string, Held> = {};
  for (const key in lower) both[key] = lower[key];
  for (const key in upper) both[key] = upper[key];
  return both;
}

function updateContext(object: ManagedObject, skipLocal: boolean | undefined, name: string | undefined): void {
  const key = toKey(name);
  const ownBinding = entryOf(object.mObjectBindingInfos, key);
  if (ownBinding && !skipLocal && object.getModel(name)) {
    const outer = object._getOuterBindingContext(name);
    if (!ownBinding.binding) object._bindObject(ownBinding);
    else if (ownBinding.binding.getContext() !== outer) {
      ownBinding.binding.setContext(outer);
      object._awaitRecord(ownBinding);
    }
    return;
  }
  const infos = object._mBindingInfos;
  for (const setting in infos) {
    const { binding, parts, model } = infos[setting];
    if (!binding) continue;
    if (!parts) {
      if (toKey(model) === key) handContext(object, setting, binding, name);
      continue;
    }
    const partBindings = binding.getBindings?.();
    for (let index = 0; index < parts.length; index++) {
      if (toKey(parts[index].model) === key) handContext(object, setting, partBindings?.[index] ?? binding, name);
    }
  }
}

function handContext(object: ManagedObject, setting: string, binding: Binding, name: string | undefined): void {
  // A binding of a replaced model is about to be dropped.
  if (binding.oModel !== object.getModel(name)) return;
  const former = binding.getContext();
  try {
    binding.setContext(object._getShownContext(name));
  } catch (error) {
    bindingFaults.report(error, object, setting);
  }
  if (binding.getContext() === former) return;
  bindingFaults.watch(object, setting, binding);
  // The binding only tells of another value, and has not heard of the one that was set.
  if (object.mBindingInfos[setting]?.isOverridden) object._updateOrEmpty(setting);
}

function isStale(object: ManagedObject, info: StoredBindingInfo, changedKey: string | undefined): boolean {
  return (info.parts ?? [info]).some(
    ({ model }, index) =>
      (!changedKey || changedKey === toKey(model)) &&
      !bindingOfPart(info, index).updateRequired(object.getModel(model)),
  );
}

function bindingOfPart({ binding, parts }: StoredBindingInfo, index: number) {
  return parts && binding.getBindings ? binding.getBindings()[index] : binding;
}

export default models;
