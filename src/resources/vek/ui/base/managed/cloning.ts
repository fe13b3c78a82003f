// biome-ignore-all lint/suspicious/noExplicitAny: a settings record holds whatever its class accepts.
import log from "vek.util.log";
import script from "vek.util.script";
import BindingParser from "../BindingParser";
import bindingInfo from "../bindingInfo";
import ManagedObject from "../ManagedObject";
import ManagedObjectMetadata from "../ManagedObjectMetadata";
import stash from "../stash";
import preprocessors from "./preprocessors";

type Settings = Record<string, any>;

export interface CloneOptions {
  cloneChildren?: boolean;
  cloneBindings?: boolean;
}

const EVERYTHING = { cloneChildren: true, cloneBindings: true };

/** Copies a managed object with all below it. */
const cloning = {
  /**
   * @param idSuffix Follows a "-" in the id of each copy.
   * @param localIds Associations to these ids lead to the copies; by default those of all descendants.
   * @param options Without them children and bindings are cloned; with them, only what they ask for.
   */
  clone<This extends ManagedObject>(this: This, idSuffix?: string, localIds?: string[], options?: CloneOptions): This {
    const { cloneChildren, cloneBindings } = options ?? EVERYTHING;
    const suffix = idSuffix || ManagedObjectMetadata.uid("clone");
    const locals = localIds ?? (cloneChildren ? this.findAggregatedObjects(true).map((child) => child.getId()) : []);
    const id = `${this.getId()}-${suffix}`;
    const skipped = (cloneBindings && this._mBindingInfos) || {};

    const settings = copyValues(this, skipped);
    if (cloneChildren) {
      cloneChildrenInto(settings, this, skipped, suffix, locals);
      copyAssociationsInto(settings, this, suffix, locals);
      for (const placeholder of stash.of(this.sId)) {
        const { sParentAggregationName } = placeholder;
        Object.assign(placeholder.clone(suffix), { sParentId: id, sParentAggregationName });
      }
    }
    this._addCloneSettings?.(settings, suffix);
    const Class = this.getMetadata().getClass();
    const clone: This = preprocessors.keepingIds(() => new Class(id, settings));

    for (const key in this.mObjectBindingInfos) clone.bindObject(bindingInfo.copy(this.mObjectBindingInfos[key]));
    copyListeners(this, clone);
    if (cloneBindings) for (const name in this._mBindingInfos) copyBinding(this, clone, name, suffix, locals);
    ManagedObject._supportInfo?.addSupportInfo(id, ManagedObject._supportInfo.byId(this.getId()));
    return clone;
  },

  /** For a child that its parent makes for itself in a public aggregation: the parent's copy does not get a second. */
  _asOwnPart<This extends ManagedObject>(this: This): This {
    this._bOwnPart = true;
    return this;
  },
};

function copyValues(source: ManagedObject, skipped: object): Settings {
  const settings: Settings = {};
  for (const name of Object.keys(source.mProperties).reverse()) {
    if (!(name in skipped) && source.getMetadata().hasProperty(name))
      settings[name] = asLiteral(source.mProperties[name]);
  }
  if (!script.isEmptyObject(source.oModels)) settings.models = source.oModels;
  if (!script.isEmptyObject(source.oBindingContexts)) settings.bindingContexts = source.oBindingContexts;
  return settings;
}

/** Keeps the constructor from reading a value as a binding. It takes the marker off again. */
function asLiteral(value: any): unknown {
  if (typeof value === "string") return BindingParser.escape(value);
  if (value?.parts || (value?.path ?? null) !== null) Reflect.set(value, "peltoobject", true);
  return value;
}

const isGiven = (child: unknown) => !(child instanceof ManagedObject && child._bOwnPart);

function cloneChildrenInto(
  settings: Settings,
  source: ManagedObject,
  skipped: object,
  suffix: string,
  locals: string[],
) {
  const contents = source._mAggregations;
  for (const name in contents) {
    if (name in skipped || !source.getMetadata().hasAggregation(name)) continue;
    const copy = (child: unknown) => (child instanceof ManagedObject ? child.clone(suffix, locals) : asLiteral(child));
    const content = contents[name];
    if (Array.isArray(content)) settings[name] = content.filter(isGiven).map(copy);
    else if (isGiven(content)) settings[name] = copy(content);
  }
}

function copyAssociationsInto(settings: Settings, source: ManagedObject, suffix: string, locals: string[]): void {
  for (const name in source.mAssociations) {
    const redirect = (id: string | null) => (id && locals.includes(id) ? `${id}-${suffix}` : id);
    const content = source.mAssociations[name];
    settings[name] = Array.isArray(content) ? content.map(redirect) : redirect(content);
  }
}

function copyListeners(source: ManagedObject, clone: ManagedObject): void {
  for (const id in source.mEventRegistry) {
    // Where the class listens to itself from the start, the copy goes on listening to itself, not the source to it.
    const own = clone.mEventRegistry[id]?.filter(({ oListener }) => oListener === clone);
    const copies = source.mEventRegistry[id]?.map(
      (entry) => (entry.oListener === source && own?.find(({ fFunction }) => fFunction === entry.fFunction)) || entry,
    );
    clone._setListeners(id, copies);
  }
}

function copyBinding(
  source: ManagedObject,
  clone: ManagedObject,
  name: string,
  suffix: string,
  locals: string[],
): void {
  const original = source.mBindingInfos[name];
  if (original.template && original.templateShareable === 1) {
    original.templateShareable = true;
    log.error(
      "During a clone operation, a template was found that neither was marked with 'templateShareable:true' nor " +
        "'templateShareable:false'. The framework won't destroy the template. This could cause errors " +
        `(e.g. duplicate IDs) or memory leaks (The template is used in aggregation '${name}' of object ` +
        `'${source.getId()}').For more information, see documentation under 'Aggregation Binding'.`,
    );
  }
  const info = bindingInfo.copy(original);
  if (info.template && !info.templateShareable) info.template = info.template.clone(suffix, locals);
  if (info.factory || info.template) clone.bindAggregation(name, info);
  else clone.bindProperty(name, info);
}

export default cloning;
