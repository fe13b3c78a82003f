/*
 * Keeps entities flat, under their keys, and replaces nested entities by links: `__ref` for one,
 * `__list` for several, `__deferred` for what was not loaded. Importing takes nested answers apart
 * into this form, and reading walks a path step by step, jumping to the linked entity at each
 * `__ref`. Pending changes live in a second record under the same keys, which lookups follow in
 * parallel and lay over the stored values. Restoring references turns the links back into nested
 * copies.
 */
import script from "vek.util.script";
import Context from "../../../Context";
import Model, { type ChangedKeys } from "../../../Model";
import type { MaybeContext, Value, Values } from "../../../types";
import keyOf from "../../client/keyOf";
import type { ODataResponse } from "../../client/records";
import ODataUtils from "../../ODataUtils";
import type ODataModel from "../ODataModel";
import type { Entity, Response } from "./records";

/** Where in the store a path ends. */
export interface Place {
  /**
   * The entity's key in the store, without a leading slash.
   */
  key?: string;
  /** Empty for the entity itself. */
  propertyPath?: string;
}

/** The entities that were read, each once, under its key. What is looked up has the pending changes laid over it. */
const store = {
  /** Copies an entity or a collection into the store, notes each key in `read`, and gives the key or keys. */
  _importData(this: ODataModel, data: Values, read: ChangedKeys, response?: Response): string | string[] | undefined {
    // Entries that are null or have no key drop out, so the list of keys can be shorter than the
    // results.
    if (isCollection(data)) {
      return data.results.flatMap((entry: Value) => (entry && this._importData(entry, read, response)) || []);
    }
    const key = this._getKey(data);
    if (!key) return undefined;

    // An answer is overtaken if the entity was changed at a later turn: a change at turn 5 beats
    // an answer of turn 3. Without a turn the answer counts as current, since nothing exceeds
    // Infinity.
    const isOvertaken = (this.mChangeTurns.get(key) ?? 0) > (response?._iTurn ?? Infinity);
    // An overtaken answer must not bring an entity into the store that is not there, for instance
    // one that was deleted meanwhile.
    if (isOvertaken && !this.oData[key]) return undefined;
    this.oData[key] ??= {};
    const target = this.oData[key];
    for (const name in data) {
      const value = data[name];
      // Overtaken data just fills gaps, meaning properties that are undefined or deferred.
      // Assigning to `__proto__` would swap the target's prototype instead of storing a property.
      if (name === "__proto__" || (isOvertaken && target[name] !== undefined && !target[name]?.__deferred)) continue;
      if (typeof value !== "object" || value === null) {
        target[name] = value;
      } else if (value.__deferred) {
        // A deferred link says merely that this answer did not expand the property, so it does not
        // replace a link or list already known.
        if (target[name] === undefined) target[name] = { __deferred: { ...value.__deferred } };
      } else if (name === "__metadata") {
        target[name] = { ...value };
      } else if (isCollection(value) && (!value.results.length || value.results.some(isEntity))) {
        target[name] = { __list: this._importData(value, read, response) };
      } else {
        target[name] = value.__metadata?.uri
          ? { __ref: this._importData(value, read, response) }
          : script.deepCopy(value);
      }
    }
    // Must follow the loop, which replaces `__metadata` and would drop headers noted earlier.
    if (this.aBindableResponseHeaders) takeHeaders(target, this.aBindableResponseHeaders, response);
    if (this.mChangedEntities[key]) this._updateChangedEntities({ [key]: target });
    read[key] = true;
    return key;
  },

  _getKey(entity?: Entity): string | undefined {
    const uri: string | undefined = entity?.__metadata?.uri;
    return uri && keyOf(uri);
  },

  getKey(this: ODataModel, entity?: Entity | Context): string | undefined {
    return entity instanceof Context ? entity.getPath().slice(1) : this._getKey(entity);
  },

  // A single key gives "Products(1)", a compound one "Items(Order=1,Pos=2)". The order comes from
  // the metadata, not from `values`.
  createKey(this: ODataModel, entitySet: string, values: Values): string {
    const type = this.oMetadata._getEntityTypeByPath(entitySet);
    if (!type) throw new Error(`Could not find the entity type of "${entitySet}" in the service metadata`);
    const names = type.key.propertyRef.map(({ name }) => name);
    const literals = names.map((name) => {
      const literal = ODataUtils.formatValue(values[name], this.oMetadata._getPropertyMetadata(type, name)?.type);
      return (names.length > 1 ? `${name}=` : "") + encodeURIComponent(literal);
    });
    return `${entitySet}(${literals.join(",")})`;
  },

  getETag: (entity?: Entity | null): string | undefined => entity?.__metadata?.etag,

  _getETag(this: ODataModel, path: string, context?: MaybeContext, data?: Entity): string | undefined {
    // The fallback reads the stored entity without pending changes.
    return this.getETag(data) ?? this.getETag(this._getObject(this._normalizePath(path, context), undefined, true));
  },

  _isCreatedEntity: (entity?: Entity | null): boolean => !!entity?.__metadata?.created,

  isMetaModelPath: (path?: string): boolean => !!path?.includes("/##"),

  /** A canonical path starts at the last entity on the way. There is none through a link that leads nowhere. */
  resolve(this: ODataModel, path: string | undefined, context?: MaybeContext, canonical?: boolean): string | undefined {
    const resolved: string | undefined = Model.prototype.resolve.call(this, path, context);
    if (!canonical || !resolved) return resolved;
    // If Customer links to "Customers(7)", then "/Orders(1)/Customer/Name" becomes
    // "/Customers(7)/Name". Each pass uses up one step, and the first step that is no link ends
    // the loop.
    let [, key, ...steps] = resolved.split("/");
    while (steps.length) {
      const link = this.oData[key]?.[steps[0]];
      if (!link?.__ref) break;
      [key, steps] = [link.__ref, steps.slice(1)];
    }
    const navigations = steps.length
      ? this.oMetadata._getNavigationPropertyNames(this.oMetadata._getEntityTypeByPath(key))
      : [];
    const isCollection = steps.length === 1 && this.oData[key]?.[steps[0]]?.__list;
    // A navigation property left at the front means that its target is unknown or absent. A stored
    // list at the end of the path is the exception, as it has no key of its own and is addressed
    // through its owner.
    return navigations.includes(steps[0]) && !isCollection ? undefined : ["", key, ...steps].join("/");
  },

  /** The stored entity that holds a path; `place` learns its key and the rest of the path. */
  getEntityByPath(this: ODataModel, path: string, context?: MaybeContext, place: Place = {}): Entity | undefined {
    const [, key, ...steps] = this.resolve(path, context, true)?.split("/") ?? [];
    // Covers an unresolved path too, where `key` is undefined, and ignores inherited names such as
    // "toString". `place` stays untouched then.
    if (!Object.hasOwn(this.oData, key)) return undefined;
    Object.assign(place, { key, propertyPath: steps.join("/") });
    return this.oData[key];
  },

  /** For a navigation property: the related entity, the keys of the related entities, or nothing if not loaded. */
  getProperty(this: ODataModel, path: string, context?: MaybeContext): Value {
    return this._getObject(path, context);
  },

  /** Not a copy, unless it has pending changes. */
  getData(this: ODataModel, path = "/", context?: MaybeContext): Value {
    return this._getObject(path, context);
  },

  getOriginalProperty(this: ODataModel, path: string, context?: MaybeContext): Value {
    return this._getObject(path, context, true);
  },

  isList(this: ODataModel, path: string, context?: MaybeContext): boolean {
    return this.oMetadata._isCollection(this.resolve(path, context) ?? "");
  },

  _getObject(this: ODataModel, path: string, context?: MaybeContext, withoutChanges?: boolean): Value {
    const resolved = this.resolve(path, context);
    if (!resolved) return this.isLegacySyntax() ? this.oData : null;
    if (resolved === "/") return this.oData;
    if (resolved.includes("/#") && this.oMetadata.isLoaded()) return readMetadata(this, resolved);

    const steps = resolved.split("/");
    const changes = withoutChanges ? undefined : this.mChangedEntities;
    // The stored and the changed side are walked together, because a change may hold just part of
    // an entity. With Size stored as { W: 1, H: 2 } and changed to { W: 5 }, "Size/H" still finds
    // 2 on the stored side.
    let [stored, changed] = [this.oData[steps[1]], changes?.[steps[1]]];
    let value = changed ?? stored;
    for (let i = 2; i < steps.length && value != null; i++) {
      const isChanged = changed != null && Object.hasOwn(changed, steps[i]);
      changed = isChanged ? changed?.[steps[i]] : undefined;
      stored = stored != null && Object.hasOwn(stored, steps[i]) ? stored[steps[i]] : undefined;
      value = isChanged ? changed : stored;
      if (typeof value !== "object" || value === null) continue;
      if (value.__ref) {
        // Both sides move to the linked entity, which can have pending changes of its own.
        [stored, changed] = [this.oData[value.__ref], changes?.[value.__ref]];
        value = changed ?? stored;
      } else if (value.__ref === null) value = null;
      else if (value.__list) value = stored = value.__list;
      else if (value.__deferred) value = undefined;
    }
    // The merge goes into a new object, so the store keeps its original values: for the Size above
    // it gives { W: 5, H: 2 }.
    return script.isPlainObject(changed) ? script.deepExtend({}, stored, changed) : value;
  },

  /** Puts copies of the linked entities in the place of a record's links. */
  _restoreReferences(this: ODataModel, record: Entity, restored: Record<string, Entity | undefined> = {}): Entity {
    const restore = (key: string) => {
      const entity = restored[key] ? undefined : script.deepCopy(this._getObject(`/${key}`));
      if (entity) {
        // Noted before descending, so that entities that link back to each other end the recursion
        // and share one copy.
        restored[key] = entity;
        this._restoreReferences(entity, restored);
      }
      return restored[key];
    };
    for (const [name, link] of Object.entries(record)) {
      // Works on the record itself. Linked entities that the store lacks drop out of a list, while
      // a single one becomes an empty object and a null link stays null.
      if (link?.__list) record[name] = { results: link.__list.map(restore).filter(Boolean) };
      else if (link?.__ref !== undefined) record[name] = link.__ref === null ? null : (restore(link.__ref) ?? {});
    }
    return record;
  },

  // Gives a new record without the links; deferred ones stay.
  _removeReferences: (entity: Entity): Entity =>
    Object.fromEntries(Object.entries(entity).filter(([, value]) => !value?.__list && value?.__ref === undefined)),
};

const isEntity = (value: Value) => !!value?.__metadata?.uri;
/**
 * An entity may have a property of its own called "results", so having a URI rules a collection
 * out.
 */
const isCollection = (value: Values) => Array.isArray(value.results) && !isEntity(value);

function takeHeaders(entity: Entity, names: string[], response?: ODataResponse): void {
  const headers = Object.entries(response?.headers ?? {})
    .map(([name, value]) => [name.toLowerCase(), value])
    .filter(([name]) => names.includes(name));
  if (headers.length) entity.__metadata.headers = Object.fromEntries(headers);
}

function readMetadata(model: ODataModel, path: string): Value {
  if (!model.isMetaModelPath(path)) return model.oMetadata._getAnnotation(path);
  // Asking for the meta model also starts its loading, so this must come before the check.
  const metaModel = model.getMetaModel();
  if (!model.bMetaModelLoaded) return null;
  // "/Products(1)/##type" splits into the data path "/Products(1)" and the path "type" below its
  // meta context.
  const [dataPath, metaPath] = path.split("/##");
  return metaModel.getProperty(metaPath, metaModel.getMetaContext(dataPath));
}

export default store;
