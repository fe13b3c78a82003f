import type Context from "vek/ui/model/Context";
import type { Handle, RequestError } from "vek/ui/model/odata/client/records";
import type { Named } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import log from "vek.util.log";
import seenRecords from "../util/seenRecords";
import type { Callbacks, RequestParameters } from "./records";

/** Calls of the service's actions and functions. */
const functionCalls = {
  /** Those of the entity that the call is for. */
  takeKeys(entity: Values, { functionImport, urlParameters = {} }: RequestParameters, keys: Named[]): void {
    const isBound = Boolean(functionImport?.["vek:action-for"]);
    const parameters = functionImport?.parameter;
    if (isBound && !parameters) refuse("Action doesn't have any parameters");
    for (const { name } of keys) {
      if (parameters?.some((parameter) => parameter.name === name)) urlParameters[name] = entity[name];
      else if (isBound) refuse(`Action parameters do not contain key property: ${name}`);
    }
  },

  checkParameters(_entity: Values, { functionImport, urlParameters = {} }: RequestParameters, keys: Named[]): void {
    const parameters = functionImport?.parameter ?? [];
    if (parameters.length <= keys.length) return;
    for (const { name, nullable } of parameters) {
      const isGiven = keys.some((key) => key.name === name) || Object.hasOwn(urlParameters, name);
      if (!isGiven && nullable !== "true") refuse(`Unknown parameter ${name}`);
    }
  },

  /** Hands the call to the model, which sends it with its group. */
  place(model: ODataModel, record: RequestParameters, { success, error }: Callbacks) {
    const { functionImport, urlParameters, batchGroupId, changeSetId, headers, context, eTag } = record;
    const options = {
      method: functionImport?.httpMethod,
      urlParameters,
      batchGroupId,
      changeSetId,
      headers,
      eTag,
      success,
      error: (failure: RequestError) => {
        if (context && eTag) seenRecords.renew(context, failure);
        error(failure);
      },
    };
    return model.callFunction(`/${functionImport?.name}`, options) as Handle & { contextCreated(): Promise<Context> };
  },
};

function refuse(text: string): never {
  log.error(text);
  throw new Error(text);
}

export default functionCalls;
