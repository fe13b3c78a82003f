import type Context from "vek/ui/model/Context";
import type Model from "vek/ui/model/Model";
import type ManagedObject from "../ManagedObject";

export type MaybeContext = Context | null | undefined;

/** What an object hands down to its children. Never changed: an object that holds the same record is up to date. */
export interface PropagatedProperties {
  readonly oModels: Readonly<Record<string, Model>>;
  readonly oBindingContexts: Readonly<Record<string, MaybeContext>>;
}

/** What a missing name turns into when it is used as a key, so `oModels[name]` works for the default model too. */
const DEFAULT_MODEL = "undefined";

/** What the operations on models and contexts share. */
const propagation = {
  toKey: (modelName?: string | null): string => modelName || DEFAULT_MODEL,

  toName: (key: string): string | undefined => (key === DEFAULT_MODEL ? undefined : key),

  /** Brings an object and all below it in line with what it inherits, for one model or, with `true`, for all. */
  update(object: ManagedObject, which: string | true | undefined): void {
    const all = which === true;
    const modelName = all ? undefined : which;
    object.updateBindings(all, modelName);
    object.updateBindingContext(false, modelName, all);
    object.propagateProperties(which);
    if (object.hasListeners("modelContextChange")) object.fireModelContextChange();
  },
};

export default propagation;
