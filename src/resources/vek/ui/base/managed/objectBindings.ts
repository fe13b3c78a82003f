import type ContextBinding from "vek/ui/model/ContextBinding";
import type Model from "vek/ui/model/Model";
import bindingFaults from "../bindingFaults";
import bindingInfo, { type BindingInfo, type StoredBindingInfo } from "../bindingInfo";
import type ManagedObject from "../ManagedObject";
import unfinished from "../unfinished";
import formerRecords from "./formerRecords";
import propagation, { type MaybeContext } from "./propagation";
import sparseMaps from "./sparseMaps";

const { toKey } = propagation;

/** Binds a whole object to a path, one for each model: relative bindings on and below it start there. */
const objectBindings = {
  bindObject<This extends ManagedObject>(this: This, target: string | BindingInfo, parameters?: object): This {
    const given = typeof target === "string" ? { path: target, parameters } : target;
    const info = bindingInfo.splitPath(bindingInfo.take(given as StoredBindingInfo));
    const key = toKey(info.model);
    const shown = this.mElementBindingContexts[key];
    if (this.mObjectBindingInfos[key]) this.unbindObject(info.model, true);
    this.mObjectBindingInfos = sparseMaps.with(this.mObjectBindingInfos, key, info);
    if (this.getModel(info.model)) this._bindObject(info, shown);
    return this;
  },

  /** @param shown What those below go on showing until the new record is there. */
  _bindObject(this: ManagedObject, info: StoredBindingInfo, shown?: MaybeContext): void {
    const name = info.model;
    const model = this.getModel(name) as Model;
    const binding = model.bindContext(info.path as string, this._getOuterBindingContext(name), info.parameters);
    info.binding = binding;
    info.modelChangeHandler = () => {
      formerRecords.forget(info);
      this.setElementBindingContext(binding.getBoundContext() ?? null, name);
    };
    binding.attachChange(info.modelChangeHandler);
    binding.attachEvents(info.events);
    binding.initialize();
    // An order's customer who has yet to be read, or does not exist, must not look like the order.
    if (!shown && !binding.getBoundContext()) this.setElementBindingContext(null, name);
    this._awaitRecord(info);
    bindingFaults.watch(this, "binding", binding);
  },

  /** While the next record is being read, the former one is still shown. */
  _awaitRecord(this: ManagedObject, info: StoredBindingInfo): void {
    const next: MaybeContext = info.binding._getAwaitedContext();
    if (next === undefined) return;
    // What was typed before is meant for the former one.
    unfinished.leaveRecord(this, next, info.model);
    formerRecords.keep(info, { object: this, goOn: () => this.setElementBindingContext(next, info.model) });
  },

  /** @param skipUpdate Leaves the other bindings and the children with the context that they have. */
  unbindObject<This extends ManagedObject>(this: This, name?: string, skipUpdate?: boolean): This {
    const key = toKey(name);
    const info = this.mObjectBindingInfos[key];
    if (!info) return this;
    if (!skipUpdate) unfinished.leaveRecord(this, this._getOuterBindingContext(name), name);
    this._dropBinding(info);
    this.mObjectBindingInfos = sparseMaps.without(this.mObjectBindingInfos, key);
    this.mElementBindingContexts = sparseMaps.without(this.mElementBindingContexts, key);
    if (!skipUpdate) this._announceContext(false, name);
    return this;
  },

  _dropStaleObjectBinding(this: ManagedObject, name?: string): void {
    const info = this.mObjectBindingInfos[toKey(name)];
    if (!info?.binding || info.binding.updateRequired(this.getModel(name))) return;
    this._dropBinding(info);
    this.mElementBindingContexts = sparseMaps.without(this.mElementBindingContexts, toKey(name));
  },

  getObjectBinding(this: ManagedObject, name?: string): ContextBinding | undefined {
    return this.mObjectBindingInfos[toKey(name)]?.binding;
  },

  /** An older name of `bindObject`. */
  bindContext<This extends ManagedObject>(this: This, target: string | BindingInfo, parameters?: object): This {
    return this.bindObject(target, parameters);
  },

  /** An older name of `unbindObject`. */
  unbindContext<This extends ManagedObject>(this: This, name?: string, skipUpdate?: boolean): This {
    return this.unbindObject(name, skipUpdate);
  },
};

export default objectBindings;
