import log from "vek.util.log";
import BindingMode from "../../../BindingMode";
import CountMode from "../../CountMode";
import OperationMode from "../../OperationMode";
import UpdateMethod from "../../UpdateMethod";
import type { ModelParameters } from "./records";

/** What the model's helpers take by themselves. */
const OTHERS = ["serviceUrl", "headers", "metadataNamespaces", "serviceUrlParams", "metadataUrlParams"];

/** The model's parameters with their defaults, under the names of its fields. */
export default function readSettings(parameters: ModelParameters) {
  const known = new Set(OTHERS);
  const take = <Name extends keyof ModelParameters>(name: Name): ModelParameters[Name] => {
    known.add(name);
    return parameters[name];
  };

  /** A misspelt value would be none of those that the bindings know. */
  const choose = <Choice extends string>(
    name: keyof ModelParameters,
    choices: Record<string, Choice>,
    usual: Choice,
  ) => {
    const value = (take(name) ?? usual) as Choice;
    const values = Object.values(choices);
    if (values.includes(value)) return value;
    log.error(`The model of ${parameters.serviceUrl} has no ${name} "${value}", only ${values.join(", ")}`);
    return usual;
  };

  const settings = {
    sUser: take("user"),
    sPassword: take("password"),
    bJSON: take("json") !== false,
    bUseBatch: take("useBatch") !== false,
    bRefreshAfterChange: take("refreshAfterChange") !== false,
    bTokenHandling: take("tokenHandling") !== false,
    bWithCredentials: take("withCredentials") === true,
    bLoadAnnotationsJoined: take("loadAnnotationsJoined") !== false,
    bSkipMetadataAnnotationParsing: !!take("skipMetadataAnnotationParsing"),
    bDisableHeadRequestForToken: !!take("disableHeadRequestForToken"),
    bSequentializeRequests: !!take("sequentializeRequests"),
    bDisableSoftStateHeader: !!take("disableSoftStateHeader"),
    sMaxDataServiceVersion: take("maxDataServiceVersion"),
    sAnnotationURI: take("annotationURI"),
    sDefaultBindingMode: choose("defaultBindingMode", BindingMode, BindingMode.OneWay),
    sDefaultCountMode: choose("defaultCountMode", CountMode, CountMode.Request),
    sDefaultOperationMode: choose("defaultOperationMode", OperationMode, OperationMode.Server),
    sDefaultUpdateMethod: choose("defaultUpdateMethod", UpdateMethod, UpdateMethod.Merge),
    aBindableResponseHeaders: take("bindableResponseHeaders") ?? null,
    oMessageParser: take("messageParser"),
  };
  const unknown = Object.keys(parameters).filter((name) => !known.has(name));
  if (unknown.length) log.warning(`The model of ${parameters.serviceUrl} has no setting "${unknown.join('", "')}"`);
  return settings;
}
