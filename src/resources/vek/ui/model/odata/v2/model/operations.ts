import log from "vek.util.log";
import script from "vek.util.script";
import type Context from "../../../Context";
import type Sorter from "../../../Sorter";
import type { Value, Values } from "../../../types";
import type { Handle } from "../../client/records";
import type { FunctionImport, Property } from "../../metadata/schema";
import ODataUtils, { type AnyFilter } from "../../ODataUtils";
import UpdateMethod from "../../UpdateMethod";
import type ODataModel from "../ODataModel";
import type { CallParameters, Creation, Entity, Request } from "./records";

export interface ReadParameters extends CallParameters {
  filters?: AnyFilter[];
  sorters?: Sorter[];
}

export interface FunctionHandle extends Handle {
  /** The context of the call's record: its parameters, and later its `$result`. */
  contextCreated(): Promise<Context>;
}

/** The requests that applications and bindings ask for. Each returns at once; the request leaves with its group. */
const operations = {
  read(this: ODataModel, path: string, parameters: ReadParameters = {}): Handle {
    const { context, filters, sorters } = parameters;
    const groupId = this.sRefreshGroupId ?? parameters.groupId;
    const call = prepare(this, "GET", path, { ...parameters, groupId, changeSetId: undefined });
    return this._processRequest((handle) => {
      const type = filters?.length
        ? this.oMetadata._getEntityTypeByPath(this._normalizePath(path, context))
        : undefined;
      const options = [
        ODataUtils.createSortParams(sorters),
        ODataUtils.createFilterParams(filters, this.oMetadata, type),
      ];
      return call.enqueue(call.build(undefined, options), handle);
    });
  },

  create(this: ODataModel, path: string, data: Entity, parameters: CallParameters = {}): Handle {
    const call = prepare(this, "POST", path, parameters);
    return this._processRequest((handle) => {
      const type = this.oMetadata._getEntityTypeByPath(this._normalizePath(path, parameters.context));
      const entityTypes = type ? { [type.entityType]: true } : {};
      return call.enqueue({ ...call.build(data), entityTypes }, handle);
    });
  },

  update(this: ODataModel, path: string, data: Entity, parameters: CallParameters & { merge?: boolean } = {}): Handle {
    const eTag = parameters.eTag ?? this._getETag(path, parameters.context, data);
    const call = prepare(this, this._getUpdateMethod(parameters.merge), path, { ...parameters, eTag });
    return this._processRequest((handle) => call.enqueue(call.build(data), handle));
  },

  _getUpdateMethod(this: ODataModel, merge?: boolean): UpdateMethod {
    if (merge === undefined) return this.sDefaultUpdateMethod;
    return merge ? UpdateMethod.Merge : UpdateMethod.Put;
  },

  remove(this: ODataModel, path: string, parameters: CallParameters = {}): Handle {
    const eTag = parameters.eTag ?? this._getETag(path, parameters.context);
    const call = prepare(this, "DELETE", path, { ...parameters, eTag });
    return this._processRequest((handle) => call.enqueue(call.build(), handle));
  },

  callFunction(
    this: ODataModel,
    path: string,
    parameters: CallParameters & { method?: string } = {},
  ): FunctionHandle | undefined {
    if (!path.startsWith("/")) {
      log.fatal(`${this} callFunction: path '${path}' must be absolute!`);
      return undefined;
    }
    const { method = "GET", urlParameters, success, error, headers, changeSetId, eTag } = parameters;
    const groupId = parameters.groupId ?? parameters.batchGroupId;
    const values: Values = script.isPlainObject(urlParameters) ? { ...urlParameters } : {};
    const readyTexts = script.isPlainObject(urlParameters) ? undefined : urlParameters;
    const call = prepare(this, method, path, { ...parameters, context: undefined, urlParameters: readyTexts });
    const created: Creation = {
      ...{ key: path.slice(1), success, error, headers, method, groupId, changeSetId, eTag },
      functionImport: true,
    };

    let handle!: Handle;
    const context = new Promise<Context>((resolve, reject) => {
      handle = this._processRequest((own) => {
        const functionImport = this.oMetadata._getFunctionImportMetadata(path, method);
        if (!functionImport) {
          log.error(`${this} - Function import '${path}' not found for method ${method}`);
          reject();
          return undefined;
        }
        const key = storeCall(this, functionImport, values, created);
        resolve(this.getContext(`/${key}`));
        const query = { ...values, ...this._createFunctionImportParameters(path, method, values) };
        const sent = Object.fromEntries(Object.entries(query).filter(([, value]) => value !== undefined));
        return call.enqueue({ ...call.build(undefined, ODataUtils._createUrlParamsArray(sent)), key }, own);
      });
    });
    // Few callers ask for the context, and the failure is in the log.
    context.catch(() => {});
    return Object.assign(handle, { contextCreated: () => context });
  },

  /** The values of a function's parameters as literals. */
  _createFunctionImportParameters(this: ODataModel, name: string, method: string, values: Values): Values {
    const declared = this.oMetadata._getFunctionImportMetadata(name, method)?.parameter ?? [];
    const given = declared.filter((parameter) => values[parameter.name] !== undefined);
    return Object.fromEntries(given.map(({ name, type }) => [name, ODataUtils.formatValue(values[name], type)]));
  },

  _createPropertyValue(this: ODataModel, typeName: string): Value {
    const { name, namespace } = this.oMetadata._splitName(typeName);
    if (namespace.toUpperCase() === "EDM") return this._getDefaultPropertyValue(name, namespace);
    const properties: Property[] = this.oMetadata._getObjectMetadata("complexType", name, namespace)?.property ?? [];
    return Object.fromEntries(properties.map((property) => [property.name, this._createPropertyValue(property.type)]));
  },

  /** A member without a value is not sent, which leaves keys and defaults to the service. */
  _getDefaultPropertyValue: (_name: string, _namespace: string): Value => undefined,

  /** The key and the `__metadata` under which something is stored until the service has seen it. */
  _createTemporaryIdentity(this: ODataModel, name: string, created: Creation): { key: string; __metadata: Values } {
    const key = `${name}('${script.uid()}')`;
    return { key, __metadata: { uri: `${this.sServiceUrl}/${key}`, created } };
  },
};

/** Takes what a call says now, so that the caller may reuse its records; the request is built later. */
function prepare(model: ODataModel, method: string, path: string, parameters: CallParameters) {
  const { context, changeSetId, eTag, success, error } = parameters;
  const groupId = parameters.groupId ?? parameters.batchGroupId;
  const query = ODataUtils._createUrlParamsArray(parameters.urlParameters);
  const headers = model._getHeaders(parameters.headers);
  return {
    build(data?: Value, options: (string | undefined)[] = []): Request {
      const url = model._createRequestUrl(path, context, [...query, ...options], model.bUseBatch);
      return model._createRequest(url, method, headers, data, eTag);
    },

    enqueue(request: Request, handle: Handle): Request {
      model._pushToRequestQueue(model._getQueues(groupId), groupId, changeSetId, request, success, error, handle);
      return request;
    },
  };
}

function storeCall(model: ODataModel, functionImport: FunctionImport, values: Values, created: Creation): string {
  const { key, __metadata } = model._createTemporaryIdentity(created.key, created);
  const record: Entity = { __metadata };
  for (const { name, type } of functionImport.parameter ?? []) {
    if (values[name] === undefined) log.warning(`${model} - No value for parameter '${name}' found!'`);
    record[name] = values[name] === undefined ? model._createPropertyValue(type) : values[name];
  }
  if (functionImport.entitySet || functionImport.entitySetPath) {
    record.$result = functionImport.returnType?.includes("Collection") ? { __list: [] } : { __ref: null };
  }
  model.oData[key] = record;
  return key;
}

export default operations;
