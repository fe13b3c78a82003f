import log from "vek.util.log";
import BindingMode from "../../../BindingMode";
import CountMode from "../../CountMode";
import OperationMode from "../../OperationMode";
import UpdateMethod from "../../UpdateMethod";
import type { ModelParameters } from "./records";

const NAMES: Record<keyof ModelParameters, true> = {
  serviceUrl: true,
  user: true,
  password: true,
  headers: true,
  tokenHandling: true,
  withCredentials: true,
  maxDataServiceVersion: true,
  useBatch: true,
  refreshAfterChange: true,
  annotationURI: true,
  loadAnnotationsJoined: true,
  defaultBindingMode: true,
  defaultCountMode: true,
  defaultOperationMode: true,
  defaultUpdateMethod: true,
  metadataNamespaces: true,
  serviceUrlParams: true,
  metadataUrlParams: true,
  json: true,
  messageParser: true,
  skipMetadataAnnotationParsing: true,
  disableHeadRequestForToken: true,
  sequentializeRequests: true,
  disableSoftStateHeader: true,
  bindableResponseHeaders: true,
};

/** The model's parameters with their defaults, under the names of its fields. */
export default function readSettings(parameters: ModelParameters) {
  const unknown = Object.keys(parameters).filter((name) => !Object.hasOwn(NAMES, name));
  if (unknown.length) log.warning(`The model of ${parameters.serviceUrl} has no setting "${unknown.join('", "')}"`);

  /** A misspelt value would be none of those that the bindings know. */
  const choose = <Choice extends string>(
    name: keyof ModelParameters,
    choices: Record<string, Choice>,
    usual: Choice,
  ) => {
    const value = (parameters[name] ?? usual) as Choice;
    const values = Object.values(choices);
    if (values.includes(value)) return value;
    log.error(`The model of ${parameters.serviceUrl} has no ${name} "${value}", only ${values.join(", ")}`);
    return usual;
  };

  return {
    sUser: parameters.user,
    sPassword: parameters.password,
    bJSON: parameters.json !== false,
    bUseBatch: parameters.useBatch !== false,
    bRefreshAfterChange: parameters.refreshAfterChange !== false,
    bTokenHandling: parameters.tokenHandling !== false,
    bWithCredentials: parameters.withCredentials === true,
    bLoadAnnotationsJoined: parameters.loadAnnotationsJoined !== false,
    bSkipMetadataAnnotationParsing: !!parameters.skipMetadataAnnotationParsing,
    bDisableHeadRequestForToken: !!parameters.disableHeadRequestForToken,
    bSequentializeRequests: !!parameters.sequentializeRequests,
    bDisableSoftStateHeader: !!parameters.disableSoftStateHeader,
    sMaxDataServiceVersion: parameters.maxDataServiceVersion,
    sAnnotationURI: parameters.annotationURI,
    sDefaultBindingMode: choose("defaultBindingMode", BindingMode, BindingMode.OneWay),
    sDefaultCountMode: choose("defaultCountMode", CountMode, CountMode.Request),
    sDefaultOperationMode: choose("defaultOperationMode", OperationMode, OperationMode.Server),
    sDefaultUpdateMethod: choose("defaultUpdateMethod", UpdateMethod, UpdateMethod.Merge),
    aBindableResponseHeaders: parameters.bindableResponseHeaders ?? null,
    oMessageParser: parameters.messageParser,
  };
}
