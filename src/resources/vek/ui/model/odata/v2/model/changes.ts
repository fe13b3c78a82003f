import log from "vek.util.log";
import script from "vek.util.script";
import type Context from "../../../Context";
import type { MaybeContext, Value, Values } from "../../../types";
import type { Handle } from "../../client/records";
import ODataUtils from "../../ODataUtils";
import type ODataModel from "../ODataModel";
import type { CallParameters, Creation, Entity, Request } from "./records";
import type { Place } from "./store";

export interface EntryParameters extends CallParameters {
  /** The first values, or the names of the properties that start at their defaults. */
  properties?: Values | string[];
  /** Gets the context once the metadata is there. */
  created?: (context?: Context) => void;
}

export interface SubmitParameters extends Pick<CallParameters, "groupId" | "batchGroupId" | "success" | "error"> {
  merge?: boolean;
}

/** Edits and new entities that the service has not confirmed. They lie beside the store, which stays as it was read. */
const changes = {
  hasPendingChanges(this: ODataModel): boolean {
    return !script.isEmptyObject(this.mChangedEntities);
  },

  /** False if the path is not that of a loaded entity's property. */
  setProperty(this: ODataModel, path: string, value: Value, context?: MaybeContext, async?: boolean): boolean {
    const place: Place = {};
    const entity = this.getEntityByPath(path, context, place);
    const { key = "", propertyPath } = place;
    const steps = propertyPath?.split("/") ?? [];
    if (!entity || !propertyPath || steps.includes("__proto__")) return false;

    this.mChangedEntities[key] ??= { __metadata: { ...entity.__metadata } };
    const change = this.mChangedEntities[key];
    const holder = steps.slice(0, -1).reduce((record, step) => {
      if (!script.isPlainObject(record[step])) record[step] = {};
      return record[step];
    }, change);
    holder[steps.at(-1) as string] = script.deepCopy(value);

    // A new entity is stored with its first values, yet all of it is still to be sent.
    const isUndone =
      !this._isCreatedEntity(entity) &&
      !this.isLaundering(`/${key}`) &&
      script.equal(value, this.getOriginalProperty(`/${key}/${propertyPath}`));
    if (isUndone) dropEqual(change, entity);
    if (isEmpty(change)) {
      discard(this, key);
    } else {
      // For a deferred group this only keeps the change's place in the order; `submitChanges` builds the payload.
      const isDeferred = this._getQueues(this._resolveGroup(key).groupId) === this.mDeferredRequests;
      const data = isDeferred ? { __metadata: change.__metadata } : script.deepCopy(change);
      enqueueSoon(this, key, () => this._processChange(key, data, this.sDefaultUpdateMethod));
    }
    this.checkUpdate(false, async, { [key]: true });
    return true;
  },

  /** Drafts an entity. Its context moves on to the service's key when the entity has been saved. */
  createEntry(this: ODataModel, path: string, parameters: EntryParameters = {}): Context | undefined {
    const { context, success, error, headers, changeSetId, eTag, created: callback } = parameters;
    const groupId = parameters.groupId ?? parameters.batchGroupId ?? this.sDefaultChangeGroup;
    const urlParameters = ODataUtils._createUrlParamsArray(parameters.urlParameters);
    const properties = script.deepCopy(parameters.properties);

    const draft = (): Context | undefined => {
      const collection = this._normalizePath(path, context);
      const type = this.oMetadata._getEntityTypeByPath(collection);
      if (!type) return undefined;
      const defaults = type.property
        .filter(({ name }) => !Array.isArray(properties) || properties.includes(name))
        .map((property) => [property.name, this._createPropertyValue(property.type)]);
      const values = script.isPlainObject(properties) ? properties : Object.fromEntries(defaults);
      const created = { key: collection.slice(1), success, error, headers, urlParameters, groupId, changeSetId, eTag };
      const setName = this.oMetadata._getEntitySetByPath(collection)?.name ?? type.name;
      const { key, __metadata } = this._createTemporaryIdentity(setName, created);
      const change = { ...values, __metadata: { type: type.entityType, ...__metadata } };
      this.oData[key] = script.deepCopy(change);
      this.mChangedEntities[key] = change;
      // What goes out at once may hold related entities, which later requests for the draft leave out.
      enqueueSoon(this, key, () => ({ ...this._processChange(key, change), data: change }));
      return Object.assign(this.getContext(`/${key}`), { bCreated: true });
    };

    if (callback) this.oMetadata.loaded().then(() => callback(draft()));
    else if (this.oMetadata.isLoaded()) return draft();
    else log.error("Tried to use createEntry without created-callback, before metadata is available!");
    return undefined;
  },

  /** Sends what waits in one deferred group, or in all. The callbacks are for each `$batch`. */
  submitChanges(this: ODataModel, parameters: SubmitParameters = {}): Required<Handle> {
    const wanted = parameters.groupId ?? parameters.batchGroupId;
    const method = this._getUpdateMethod(parameters.merge);
    if (wanted && this._getQueues(wanted) !== this.mDeferredRequests) {
      log.fatal(`${this} submitChanges: "${wanted}" is not a deferred group!`);
    }
    const pending = script.deepCopy(this.mChangedEntities);
    let handles: Handle[] = [];
    let isAborted = false;
    const abort = () => {
      isAborted = true;
      for (const handle of handles) handle.abort();
    };

    const completed = this.oMetadata.loaded().then(() => {
      const retried = new Set<string | undefined>();
      for (const [key, change] of Object.entries(pending)) {
        const { groupId } = this._resolveGroup(key);
        if ((wanted && groupId !== wanted) || this._getQueues(groupId) !== this.mDeferredRequests) continue;
        if (!this.mDeferredRequests[String(groupId)]?.map[key]) retried.add(key);
        enqueue(this, key, this._processChange(key, change, method));
      }
      putFirst(this, retried);
      handles = [
        this._processRequestQueue(this.mDeferredRequests, wanted, parameters.success, parameters.error),
      ].flat();
      if (isAborted) abort();
      return Promise.all(handles.map((handle) => handle.completed));
    });
    return { abort, completed };
  },

  /** Discards the changes of the given entities and properties, or all. */
  resetChanges(this: ODataModel, paths?: string[]): void {
    for (const path of paths ?? Object.keys(this.mChangedEntities).map((key) => `/${key}`)) {
      const place: Place = {};
      this.getEntityByPath(path, undefined, place);
      const { key = path.slice(1), propertyPath } = place;
      const change = this.mChangedEntities[key];
      if (!change) {
        log.warning(`${this} - resetChanges: ${path} is not changed`);
        continue;
      }
      if (propertyPath) dropMember(change, propertyPath.split("/"));
      if (!propertyPath || isEmpty(change)) discard(this, key);
      else if (this._getQueues(this._resolveGroup(key).groupId) === this.mRequests) rebuildQueued(this, key);
    }
    this.checkUpdate();
  },

  /** Takes the service's word for entities with pending changes, and drops the changes that it confirms. */
  _updateChangedEntities(this: ODataModel, entities: Record<string, Entity>): void {
    for (const [key, data] of Object.entries(entities)) {
      const [stored, change] = [this.oData[key], this.mChangedEntities[key]];
      if (!change || !stored) continue;
      if (data !== stored) script.deepExtend(stored, data);
      dropEqual(change, stored, (name) => this.isLaundering(`/${key}/${name}`));
      change.__metadata = { ...stored.__metadata };
      if (!isEmpty(change)) continue;
      delete this.mChangedEntities[key];
      this.abortInternalRequest(key, this._resolveGroup(key).groupId);
    }
  },
};

const isEmpty = (change: Entity) => Object.keys(change).every((name) => name === "__metadata");

function dropEqual(change: Entity, stored: Entity, isSpared?: (name: string) => boolean): void {
  for (const [name, value] of Object.entries(change)) {
    if (name === "__metadata" || isSpared?.(name)) continue;
    const isNested = script.isPlainObject(value) && script.isPlainObject(stored[name]);
    if (isNested) dropEqual(value, stored[name]);
    if (isNested ? isEmpty(value) : script.equal(value, stored[name])) delete change[name];
  }
}

function dropMember(record: Entity, [name, ...below]: string[]): void {
  const isNested = below.length > 0 && Object.hasOwn(record, name) && script.isPlainObject(record[name]);
  if (isNested) dropMember(record[name], below);
  if (!below.length || (isNested && isEmpty(record[name]))) delete record[name];
}

function discard(model: ODataModel, key: string): void {
  const { groupId } = model._resolveGroup(key);
  delete model.mChangedEntities[key];
  model.oMetadata.loaded().then(() => model.abortInternalRequest(key, groupId));
}

/** A change that has failed before has lost its place, and is older than all that has been queued since. */
function putFirst(model: ODataModel, keys: Set<string | undefined>): void {
  for (const entries of Object.values(model.mDeferredRequests).flatMap((group) => Object.values(group.changes))) {
    entries.sort((a, b) => Number(keys.has(b.request.key)) - Number(keys.has(a.request.key)));
  }
}

/** A request that is about to leave must not carry what was taken back. */
function rebuildQueued(model: ODataModel, key: string): void {
  const change = script.deepCopy(model.mChangedEntities[key]);
  model.oMetadata.loaded().then(() => {
    const isQueued = model.mRequests[String(model._resolveGroup(key).groupId)]?.map[key];
    if (isQueued) enqueue(model, key, model._processChange(key, change, model.sDefaultUpdateMethod));
  });
}

/** Goes the same way as all other requests, which keeps their order. */
function enqueueSoon(model: ODataModel, key: string, build: () => Request): void {
  model.oMetadata.loaded().then(() => {
    if (model.bDestroyed) return;
    enqueue(model, key, build());
    model._processRequestQueueAsync(model.mRequests);
  });
}

function enqueue(model: ODataModel, key: string, request: Request): void {
  const { groupId, changeSetId } = model._resolveGroup(key);
  const created: Creation | undefined = model.oData[key]?.__metadata?.created;
  // A draft that is on its way would be created twice. What is edited meanwhile follows under its new key.
  if (created && !created.functionImport && model.isLaundering(`/${key}`)) return;
  const queues = model._getQueues(groupId);
  model._pushToRequestQueue(queues, groupId, changeSetId, { ...request, key }, created?.success, created?.error);
}

export default changes;
