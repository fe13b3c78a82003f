// biome-ignore-all lint/suspicious/noExplicitAny: the class's hooks are found by their names.

import type Model from "vek/ui/model/Model";
import type { Filters, Sorters } from "vek/ui/model/types";
import log from "vek.util.log";
import bindingFaults from "../bindingFaults";
import bindingInfo, { type BindingInfo, type Factory, type StoredBindingInfo } from "../bindingInfo";
import type { VekEvent } from "../Event";
import type ManagedObject from "../ManagedObject";
import type { AggregationInfo } from "../settingInfo";
import showing from "../showing";
import userWork from "../userWork";
import family from "./family";
import updateRows from "./updateRows";

const holders = new WeakMap<BindingInfo, ManagedObject>();

/** Binds aggregations to lists and trees. */
const aggregationBindings = {
  /** Takes a binding info, or a path with a template or factory, sorters and filters. */
  bindAggregation<This extends ManagedObject>(
    this: This,
    name: string,
    target: BindingInfo | string,
    maker?: ManagedObject | Factory,
    sorter?: Sorters,
    filters?: Filters,
  ): This {
    const aggregation = aggregationOf(this, name);
    if (!aggregation.multiple) log.error(`Binding of single aggregation "${name}" of ${this} is not supported!`);
    const info = take(
      this,
      typeof target === "string"
        ? { path: target, sorter, filters, [typeof maker === "function" ? "factory" : "template"]: maker }
        : target,
    );
    const { template } = info;
    if (!template && !info.factory) {
      if (!aggregation._doesNotRequireFactory) {
        throw new Error(`Missing template or factory function for aggregation ${name} of ${this} !`);
      }
      info.factory = refuseToBuild;
    }
    if (this.isBound(name)) showing.run(this, () => unbindFor(this, name, template));
    if (template) {
      if (template._vekui_candidateForDestroy) warnOfReuse(this, name, template);
      info.templateShareable ??= 1;
      info.factory = (id) => template.clone(id);
    }
    this.mBindingInfos[name] = bindingInfo.splitPath(info);
    if (this.getModel(info.model)) this._bindAggregation(name, info);
    return this;
  },

  /** A class takes over the work for "items" by having `updateItems` or `refreshItems`; both get the reason. */
  _bindAggregation(this: ManagedObject, name: string, info: StoredBindingInfo): void {
    const { _sUpdater, _sRefresher } = aggregationOf(this, name);
    /** Whose entries the children show. */
    let parent: unknown;
    const onChange = (event?: VekEvent) => {
      const reason = event?.getParameter("reason");
      parent = binding.getContext();
      showing.run(this, () => {
        if (!(_sUpdater in this)) this.updateAggregation(name);
        else if (reason) family.call(this, _sUpdater, reason);
        else family.call(this, _sUpdater);
      });
      this._offerCorrectedAgain(name);
    };
    /** Children stay until the new ones can take their place, and for good if the read fails. */
    const awaitsEntries = () => {
      if (parent !== binding.getContext()) return false;
      const contexts = info.binding.getContexts?.(info.startIndex, info.length);
      return contexts?.length === 0 && contexts.dataRequested;
    };
    const onRefresh = (event: VekEvent) => {
      const reason = event.getParameter("reason");
      if (_sRefresher in this) return family.call(this, _sRefresher, reason);
      // Nobody must choose what another filter no longer offers: a class that has an updater is left without.
      const isWithdrawn = reason === "filter" && _sUpdater in this;
      if (isWithdrawn) info.binding._forgetFormer?.();
      if (isWithdrawn || !awaitsEntries()) onChange(event);
    };

    const binding = createPlacedBinding(this, name, info);
    if (info.suspended) binding.suspend();
    Object.assign(info, { binding, modelChangeHandler: onChange, modelRefreshHandler: onRefresh });
    binding.attachChange(onChange);
    binding.attachRefresh(onRefresh);
    binding.attachEvents(info.events);
    binding.initialize();
    bindingFaults.watch(this, name, binding);
  },

  /** @param keepChildren Otherwise they are destroyed. */
  unbindAggregation<This extends ManagedObject>(this: This, name: string, keepChildren?: boolean): This {
    const info = this.mBindingInfos[name];
    if (!info) return this;
    this._dropBinding(info);
    if (info.templateShareable === false) info.template?.destroy();
    else if (info.template && info.templateShareable === 1) info.template._vekui_candidateForDestroy = true;
    delete this.mBindingInfos[name];
    if (!keepChildren) family.call(this, aggregationOf(this, name)._sDestructor);
    return this;
  },

  /** Gives the aggregation one child for each entry of its binding. */
  updateAggregation(this: ManagedObject, name: string): void {
    const info = this.mBindingInfos[name];
    if (info?.binding) updateRows(this, aggregationOf(this, name), info);
  },

  /** Has the binding fetch its entries; the children follow when it reports the change. */
  refreshAggregation(this: ManagedObject, name: string): void {
    const info = this.mBindingInfos[name];
    info?.binding?.getContexts(info.startIndex, info.length);
  },

  isTreeBinding(this: ManagedObject, _name: string): boolean {
    return false;
  },
};

function aggregationOf(object: ManagedObject, name: string): AggregationInfo {
  const aggregation = object.getMetadata().getAggregation(name);
  if (!aggregation) throw new Error(`Aggregation "${name}" does not exist in ${object}`);
  return aggregation;
}

/** The record for an object to keep: the given one, or a copy of one that an app gives to several objects. */
function take(object: ManagedObject, given: BindingInfo): StoredBindingInfo {
  const info = given as StoredBindingInfo;
  const holder = holders.get(info);
  if (info.isHandedOn || holder === object) return info;
  const isHeld = holder && Object.values(holder.mBindingInfos).includes(info);
  const own = isHeld ? bindingInfo.copy(info) : bindingInfo.reset(info);
  holders.set(own, object);
  return own;
}

function refuseToBuild(): never {
  throw new Error("dummy factory called unexpectedly ");
}

/** Ends the old binding without destroying a template that the new one needs. */
function unbindFor(object: ManagedObject, name: string, nextTemplate?: ManagedObject): void {
  const old = object.mBindingInfos[name];
  const isSpared = old.template === nextTemplate && old.templateShareable === false;
  if (isSpared) old.templateShareable = true;
  object.unbindAggregation(name);
  if (isSpared) old.templateShareable = false;
}

function warnOfReuse(object: ManagedObject, name: string, template: ManagedObject): void {
  log.warning(
    "A binding template that is marked as 'candidate for destroy' is reused in a binding. " +
      "You can use 'templateShareable:true' to fix this issue for all bindings that are affected " +
      `(The template is used in aggregation '${name}' of object '${object.getId()}'). ` +
      "For more information, see documentation under 'Aggregation Binding'.",
  );
  delete template._vekui_candidateForDestroy;
}

function createPlacedBinding(object: ManagedObject, name: string, info: StoredBindingInfo) {
  try {
    return createBinding(object, name, info);
  } catch (error) {
    throw bindingFaults.locate(error, object, name);
  }
}

function createBinding(object: ManagedObject, name: string, info: StoredBindingInfo) {
  const model = object.getModel(info.model) as Model;
  const context = object._getShownContext(info.model);
  const { path = "", sorter, filters, parameters } = info;
  const isTree = object.isTreeBinding(name);
  const binding = isTree
    ? model.bindTree(path, context, filters, parameters, sorter)
    : model.bindList(path, context, sorter, filters, parameters);
  binding._identifyBy?.(info.key);
  binding._keepOrderWhile?.(() => userWork.isFillingIn([].concat(object.getAggregation(name, []) as never)));
  if (!("enableExtendedChangeDetection" in binding)) return binding;
  if (object.bUseExtendedChangeDetection) {
    binding.enableExtendedChangeDetection(!info.template, info.key);
    binding._bRowsFollow = Boolean(info.template);
  }
  return binding;
}

export default aggregationBindings;
