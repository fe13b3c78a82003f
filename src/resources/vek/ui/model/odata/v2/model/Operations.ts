import log from "vek.util.log";
import script from "vek.util.script";
import type Context from "../../../Context";
import type Sorter from "../../../Sorter";
import type { Value, Values } from "../../../types";
import type { Handle } from "../../client/records";
import type { FunctionImport, Property } from "../../metadata/schema";
import ODataUtils, { type AnyFilter } from "../../ODataUtils";
import UpdateMethod from "../../UpdateMethod";
import Helper from "./Helper";
import type { CallParameters, Creation, Entity, Request } from "./records";

export interface ReadParameters extends CallParameters {
  filters?: AnyFilter[];
  sorters?: Sorter[];
  isForSave?: boolean;
}

export interface FunctionHandle extends Handle {
  /** The context of the call's record: its parameters, and later its `$result`. */
  contextCreated(): Promise<Context>;
}

/** The requests that applications and bindings ask for. Each returns at once; the request leaves with its group. */
export default class Operations extends Helper {
  read(path: string, parameters: ReadParameters = {}): Handle {
    const { context, filters, sorters, isForSave } = parameters;
    const groupId = this.model.sRefreshGroupId ?? parameters.groupId;
    const call = this.prepare("GET", path, { ...parameters, groupId, changeSetId: undefined }, isForSave);
    return this.helpers.queue.schedule((handle) => {
      const type = this.model.oMetadata._getEntityTypeByPath(this.endpoint.normalizePath(path, context));
      const options = [
        ODataUtils.createSortParams(sorters),
        ODataUtils.createFilterParams(filters, this.model.oMetadata, type),
      ];
      const request = call.build(undefined, options);
      return call.enqueue({ ...request, _isForSave: isForSave }, handle);
    });
  }

  create(path: string, data: Entity, parameters: CallParameters = {}): Handle {
    const call = this.prepare("POST", path, parameters);
    return this.helpers.queue.schedule((handle) => {
      const type = this.model.oMetadata._getEntityTypeByPath(this.endpoint.normalizePath(path, parameters.context));
      const entityTypes = type ? { [type.entityType]: true } : {};
      return call.enqueue({ ...call.build(this.withoutLinks(data)), entityTypes }, handle);
    });
  }

  update(path: string, data: Entity, parameters: CallParameters & { merge?: boolean } = {}): Handle {
    const eTag = parameters.eTag ?? this.model._getETag(path, parameters.context, data);
    const call = this.prepare(this.updateMethod(parameters.merge), path, { ...parameters, eTag });
    return this.helpers.queue.schedule((handle) => call.enqueue(call.build(this.withoutLinks(data)), handle));
  }

  /** Applications edit copies of what the model has, in which other entities are named as only the model knows them. */
  private withoutLinks(data: Entity): Entity {
    return script.isPlainObject(data) ? this.model._removeReferences(data) : data;
  }

  updateMethod(merge?: boolean): UpdateMethod {
    if (merge === undefined) return this.model.sDefaultUpdateMethod;
    return merge ? UpdateMethod.Merge : UpdateMethod.Put;
  }

  remove(path: string, parameters: CallParameters = {}): Handle {
    const call = this.prepareRemoval(path, parameters);
    return this.helpers.queue.schedule((handle) => call.enqueue(call.build(), handle));
  }

  prepareRemoval(path: string, parameters: CallParameters) {
    const eTag = parameters.eTag ?? this.model._getETag(path, parameters.context);
    return this.prepare("DELETE", path, { ...parameters, eTag });
  }

  callFunction(path: string, parameters: CallParameters & { method?: string } = {}): FunctionHandle | undefined {
    if (!path.startsWith("/")) {
      log.fatal(`${this.model} callFunction: path '${path}' must be absolute!`);
      return undefined;
    }
    const { method = "GET", urlParameters, headers, changeSetId, eTag } = parameters;
    const groupId = parameters.groupId ?? parameters.batchGroupId;
    const values: Values = script.isPlainObject(urlParameters) ? { ...urlParameters } : {};
    const readyTexts = script.isPlainObject(urlParameters) ? undefined : urlParameters;
    const call = this.prepare(method, path, { ...parameters, context: undefined, urlParameters: readyTexts });
    const created: Creation = {
      ...{ key: path.slice(1), ...this.callbacksOf(parameters), headers, method, groupId, changeSetId, eTag },
      functionImport: true,
    };

    let handle!: Handle;
    const context = new Promise<Context>((resolve, reject) => {
      handle = this.helpers.queue.schedule((own) => {
        const functionImport = this.model.oMetadata._getFunctionImportMetadata(path, method);
        if (!functionImport) {
          log.error(`${this.model} - Function import '${path}' not found for method ${method}`);
          reject();
          return undefined;
        }
        const key = this.storeCall(functionImport, values, created);
        resolve(this.model.getContext(`/${key}`));
        const query = { ...values, ...this.literalsOf(path, method, values) };
        const sent = Object.fromEntries(Object.entries(query).filter(([, value]) => value !== undefined));
        const request = { ...call.build(undefined, ODataUtils._createUrlParamsArray(sent)), key };
        return call.enqueue(request, own);
      });
    });
    // Few callers ask for the context, and the failure is in the log.
    context.catch(() => {});
    return Object.assign(handle, { contextCreated: () => context });
  }

  /** The values of a function's parameters as literals. */
  literalsOf(name: string, method: string, values: Values): Values {
    const declared = this.model.oMetadata._getFunctionImportMetadata(name, method)?.parameter ?? [];
    const given = declared.filter((parameter) => values[parameter.name] !== undefined);
    return Object.fromEntries(given.map(({ name, type }) => [name, ODataUtils.formatValue(values[name], type)]));
  }

  defaultValueOf(typeName: string): Value {
    const { name, namespace } = this.model.oMetadata._splitName(typeName);
    if (namespace.toUpperCase() === "EDM") return this.model._getDefaultPropertyValue(name, namespace);
    const properties: Property[] =
      this.model.oMetadata._getObjectMetadata("complexType", name, namespace)?.property ?? [];
    return Object.fromEntries(properties.map((property) => [property.name, this.defaultValueOf(property.type)]));
  }

  /** The key and the `__metadata` under which something is stored until the service has seen it. */
  temporaryIdentity(name: string, created: Creation): { key: string; __metadata: Values } {
    const key = `${name}('${script.uid()}')`;
    return { key, __metadata: { uri: `${this.endpoint.url}/${key}`, created } };
  }

  /** Takes what a call says now, so that the caller may reuse its records; the request is built later. */
  private prepare(method: string, path: string, parameters: CallParameters, isForSave?: boolean) {
    const { model, endpoint, queue } = this.helpers;
    const { context, changeSetId, eTag } = parameters;
    const { success, error } = isForSave ? parameters : this.callbacksOf(parameters);
    const groupId = parameters.groupId ?? parameters.batchGroupId;
    const query = ODataUtils._createUrlParamsArray(parameters.urlParameters);
    const headers = endpoint.headersWith(parameters.headers);
    return {
      build(data?: Value, options: (string | undefined)[] = []): Request {
        const url = endpoint.createUrl(path, context, [...query, ...options], model.bUseBatch);
        return endpoint.createRequest(url, method, headers, data, eTag);
      },

      enqueue(request: Request, handle: Handle): Request {
        queue.push(queue.queuesOf(groupId, method), groupId, changeSetId, request, success, error, handle);
        return request;
      },
    };
  }

  private storeCall(functionImport: FunctionImport, values: Values, created: Creation): string {
    const { key, __metadata } = this.temporaryIdentity(created.key, created);
    const record: Entity = { __metadata };
    for (const { name, type } of functionImport.parameter ?? []) {
      if (values[name] === undefined) log.warning(`${this.model} - No value for parameter '${name}' found!'`);
      record[name] = values[name] === undefined ? this.defaultValueOf(type) : values[name];
    }
    if (functionImport.entitySet || functionImport.entitySetPath) {
      record.$result = functionImport.returnType?.includes("Collection") ? { __list: [] } : { __ref: null };
    }
    this.store.put(key, record);
    return key;
  }
}
