/*
 * Turns reads, writes, function calls and drafts of new entities into requests for the model's
 * queue. `prepare` captures what the caller has passed and gives back two steps, `build` and
 * `enqueue`, which the simple operations run inside the callback they hand to `_processRequest`,
 * where types are looked up in the metadata. Function calls and drafts instead put a record under
 * a temporary key into the store, with a `created` description of how to send it. A function call
 * queues a request made from that record straight away, whereas a draft is only announced to
 * `changes`.
 */
import log from "vek.util.log";
import script from "vek.util.script";
import type Context from "../../../Context";
import type Sorter from "../../../Sorter";
import type { MaybeContext, Value, Values } from "../../../types";
import type { Handle } from "../../client/records";
import type { EntityType, FunctionImport, Property } from "../../metadata/schema";
import ODataUtils, { type AnyFilter } from "../../ODataUtils";
import UpdateMethod from "../../UpdateMethod";
import Helper from "./Helper";
import type { CallParameters, Creation, Entity, Request } from "./records";

/**
 * `_isAside` and `_isForSave` are copied onto the request; the latter also makes `prepare` take
 * the callbacks just as they were given, without `callbacksOf`.
 */
export interface ReadParameters extends CallParameters, Pick<Request, "_isAside" | "_isForSave"> {
  filters?: AnyFilter[];
  sorters?: Sorter[];
}

export interface EntryParameters extends CallParameters {
  /** The first values, or the names of the properties that start at their defaults. */
  properties?: Values | string[];
  /** Gets the context once the metadata is there. */
  created?: (context?: Context) => void;
}

/**
 * The promise rejects, without a reason, if the metadata has no such function for the method.
 */
export interface FunctionHandle extends Handle {
  /** The context of the call's record: its parameters, and later its `$result`. */
  contextCreated(): Promise<Context>;
}

/** What applications and bindings ask for. Each call returns at once; the request leaves with its group. */
export default class Operations extends Helper {
  read(path: string, parameters: ReadParameters = {}): Handle {
    const { context, filters, sorters } = parameters;
    // A refresh group set on the model overrules even the group that the caller names.
    const groupId = this.model.sRefreshGroupId ?? parameters.groupId;
    const call = this.prepare("GET", path, { ...parameters, groupId });
    return this.helpers.queue._processRequest((handle) => {
      // The filter needs the entity type, so it is made in the callback and not beside the
      // sorters' group above.
      const filter = ODataUtils.createFilterParams(filters, this.model.oMetadata, this.typeAt(path, context));
      return call.enqueue(call.build(undefined, [ODataUtils.createSortParams(sorters), filter]), handle);
    });
  }

  create(path: string, data: Entity, parameters: CallParameters = {}): Handle {
    const call = this.prepare("POST", path, parameters);
    // Ticked before the callback, so that it marks when the creation was asked for, however much
    // later the request is built.
    const _createdAt = this.heart.tick();
    return this.helpers.queue._processRequest((handle) => {
      const type = this.typeAt(path, parameters.context);
      const entityTypes = type ? { [type.entityType]: true } : {};
      return call.enqueue({ ...call.build(this.withoutLinks(data)), entityTypes, _createdAt }, handle);
    });
  }

  private typeAt(path: string, context?: MaybeContext): EntityType | undefined {
    return this.model.oMetadata._getEntityTypeByPath(this.endpoint._normalizePath(path, context));
  }

  update(path: string, data: Entity, parameters: CallParameters & { merge?: boolean } = {}): Handle {
    // An ETag from the caller wins. Otherwise the one known at the time of the call is used, not
    // one that arrives before the request is built.
    const eTag = parameters.eTag ?? this.model._getETag(path, parameters.context, data);
    const call = this.prepare(this.updateMethod(parameters.merge), path, { ...parameters, eTag });
    return this.helpers.queue._processRequest((handle) => call.enqueue(call.build(this.withoutLinks(data)), handle));
  }

  /** Applications edit copies of what the model has, in which other entities are named as only the model knows them. */
  private withoutLinks(data: Entity): Entity {
    // Anything but a plain object passes through unchanged.
    return script.isPlainObject(data) ? this.model._removeReferences(data) : data;
  }

  updateMethod(merge?: boolean): UpdateMethod {
    // Only a missing `merge` leaves the choice to the model; an explicit `false` means PUT.
    if (merge === undefined) return this.model.sDefaultUpdateMethod;
    return merge ? UpdateMethod.Merge : UpdateMethod.Put;
  }

  remove(path: string, parameters: CallParameters = {}): Handle {
    const call = this.prepareRemoval(path, parameters);
    return this.helpers.queue._processRequest((handle) => call.enqueue(call.build(), handle));
  }

  prepareRemoval(path: string, parameters: CallParameters) {
    const eTag = parameters.eTag ?? this.model._getETag(path, parameters.context);
    return this.prepare("DELETE", path, { ...parameters, eTag });
  }

  callFunction(path: string, parameters: CallParameters & { method?: string } = {}): FunctionHandle | undefined {
    // The slash is required because the key is cut from the path below: "/Approve" becomes
    // "Approve", from which the record's temporary key is made.
    if (!path.startsWith("/")) {
      log.fatal(`${this.model} callFunction: path '${path}' must be absolute!`);
      return undefined;
    }
    const { method = "GET" } = parameters;
    const call = this.prepare(method, path, parameters);
    const created = { ...this.describe(parameters), key: path.slice(1), method, functionImport: true };

    // The promise runs its function at once, so `handle` is set before it is returned, even if the
    // context comes later.
    let handle!: Handle;
    const context = new Promise<Context>((resolve, reject) => {
      handle = this.helpers.queue._processRequest((own) => {
        const functionImport = this.model.oMetadata._getFunctionImportMetadata(path, method);
        if (!functionImport) {
          log.error(`${this.model} - Function import '${path}' not found for method ${method}`);
          reject();
          return undefined;
        }
        const key = this.storeCall(functionImport, created);
        resolve(this.model.getContext(`/${key}`));
        // The request is made from the stored record, not with `call.build`; `call` serves here
        // only to put it into the queue. The temporary key on the request leads back to the
        // record.
        return call.enqueue({ ...this.model._processChange(key, this.store.get(key) as Entity), key }, own);
      });
    });
    // Few callers ask for the context, and the failure is in the log.
    context.catch(() => {});
    return Object.assign(handle, { contextCreated: () => context });
  }

  /** The values of a function's parameters as literals. */
  _createFunctionImportParameters(name: string, method: string, values: Values): Values {
    const declared = this.model.oMetadata._getFunctionImportMetadata(name, method)?.parameter ?? [];
    // Values that the function doesn't declare are dropped, as are undefined ones; null is kept
    // and formatted.
    const given = declared.filter((parameter) => values[parameter.name] !== undefined);
    return Object.fromEntries(given.map(({ name, type }) => [name, ODataUtils.formatValue(values[name], type)]));
  }

  /**
   * Complex types are filled in recursively: one with the properties City and Zip gives an object
   * with the default of each. A type that the metadata doesn't know gives an empty object.
   */
  _createPropertyValue(typeName: string): Value {
    const { name, namespace } = this.model.oMetadata._splitName(typeName);
    if (namespace.toUpperCase() === "EDM") return this.model._getDefaultPropertyValue(name, namespace);
    const properties: Property[] =
      this.model.oMetadata._getObjectMetadata("complexType", name, namespace)?.property ?? [];
    return Object.fromEntries(properties.map((property) => [property.name, this._createPropertyValue(property.type)]));
  }

  /** Takes what a call says now, so that the caller may reuse its records; the request is built later. */
  private prepare(method: string, path: string, parameters: ReadParameters) {
    const { model, endpoint, queue } = this.helpers;
    const { context, changeSetId, eTag, _isAside, _isForSave } = parameters;
    const { success, error } = _isForSave ? parameters : this.callbacksOf(parameters);
    const groupId = parameters.groupId ?? parameters.batchGroupId;
    const query = ODataUtils._createUrlParamsArray(parameters.urlParameters);
    const headers = endpoint._getHeaders(parameters.headers);
    return {
      // The caller's own query parts come before the options, which may contain undefined where
      // there is no sorter or filter.
      build(data?: Value, options: (string | undefined)[] = []): Request {
        const url = endpoint._createRequestUrl(path, context, [...query, ...options], model.bUseBatch);
        return { ...endpoint._createRequest(url, method, headers, data, eTag), _isAside, _isForSave };
      },

      enqueue(request: Request, handle: Handle): Request {
        const queues = queue.queuesOf(groupId, method);
        queue._pushToRequestQueue(queues, groupId, changeSetId, request, success, error, handle);
        return request;
      },
    };
  }

  /** How it is to be sent once it leaves. */
  private describe(parameters: CallParameters): Omit<Creation, "key"> {
    const { headers, changeSetId, eTag, groupId = parameters.batchGroupId, urlParameters: given } = parameters;
    // The filtered object is a copy, which matters because `storeCall` deletes members from it;
    // the caller's own must stay whole.
    const urlParameters = script.isPlainObject(given)
      ? Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined))
      : ODataUtils._createUrlParamsArray(given);
    return { ...this.callbacksOf(parameters), headers: { ...headers }, groupId, changeSetId, eTag, urlParameters };
  }

  /** The function's parameters can be edited until the call leaves. What else was given goes with its address. */
  private storeCall(functionImport: FunctionImport, created: Creation): string {
    const record: Entity = {};
    // This is the very object in `created`, so each deletion below also takes the parameter out of
    // what is sent with the address. If Id is declared and { Id: "7", lang: "en" } is given, the
    // record gets Id, and lang alone remains.
    const others: Values = script.isPlainObject(created.urlParameters) ? created.urlParameters : {};
    for (const { name, type } of functionImport.parameter ?? []) {
      if (others[name] === undefined) log.warning(`${this.model} - No value for parameter '${name}' found!'`);
      record[name] = others[name] === undefined ? this._createPropertyValue(type) : others[name];
      delete others[name];
    }
    if (functionImport.entitySet || functionImport.entitySetPath) {
      // Gives the result a place before there is an answer: an empty list for a collection,
      // otherwise a reference to nothing. Functions without an entity set get none.
      record.$result = functionImport.returnType?.includes("Collection") ? { __list: [] } : { __ref: null };
    }
    return this.storeNew(created.key, created, record);
  }

  /** @returns The key that it has until the service has seen it. */
  private storeNew(name: string, created: Creation, members: Values, type?: string): string {
    // For the name "Orders" and the uid "id-1" this is "Orders('id-1')", which has the form of a
    // real key and so can serve as a path in the model.
    const key = `${name}('${script.uid()}')`;
    const __metadata = { ...(type && { type }), uri: `${this.endpoint.url}/${key}`, created };
    // `__metadata` comes last, so that members given by the caller can't replace it.
    this.store.put(key, { ...members, __metadata });
    return key;
  }

  /** Drafts an entity. Its context moves on to the service's key when the entity has been saved. */
  createEntry(path: string, parameters: EntryParameters = {}): Context | undefined {
    const { model } = this;
    const { context, created: callback } = parameters;
    // Copied now, as the draft may be stored only after the metadata has loaded, when the caller
    // may have altered the original.
    const properties = script.deepCopy(parameters.properties);
    const created = this.describe(parameters);
    // Applies only if neither `groupId` nor `batchGroupId` was given, since `describe` has already
    // fallen back on the latter.
    created.groupId ??= model.sDefaultChangeGroup;

    const draft = () => this.storeDraft({ ...created, key: model._normalizePath(path, context).slice(1) }, properties);
    // With a callback the context comes through it alone, even if the metadata is already there,
    // and the method returns undefined. The callback gets undefined if the path leads to no entity
    // type.
    if (callback) model.oMetadata.loaded().then(() => callback(draft()));
    else if (model.oMetadata.isLoaded()) return draft();
    else log.error("Tried to use createEntry without created-callback, before metadata is available!");
    return undefined;
  }

  private storeDraft(created: Creation, properties?: Values | string[]): Context | undefined {
    const { model } = this;
    const type = model.oMetadata._getEntityTypeByPath(`/${created.key}`);
    if (!type) {
      log.error(`createEntry: there is no entity set "/${created.key}"`);
      return undefined;
    }
    const defaults = type.property
      .filter(({ name }) => !Array.isArray(properties) || properties.includes(name))
      .map((property) => [property.name, model._createPropertyValue(property.type)]);
    // Given values are taken as they are, without defaults for the rest: { Name: "A" } stores just
    // Name. The list ["Name"] stores Name with its default, and without `properties` every
    // property gets one.
    const values = script.isPlainObject(properties) ? properties : Object.fromEntries(defaults);
    // The temporary key is named after the entity set, while `created.key` keeps the path for
    // sending, which may lead through another entity.
    const setName = model.oMetadata._getEntitySetByPath(`/${created.key}`)?.name ?? type.name;
    const key = this.storeNew(setName, created, values, type.entityType);
    // The record must be in the store by now, as `changes` is told no more than its key.
    this.helpers.changes.create(key);
    // The mark is set on the context that the model hands out, not on a copy.
    return Object.assign(model.getContext(`/${key}`), { bCreated: true });
  }
}
