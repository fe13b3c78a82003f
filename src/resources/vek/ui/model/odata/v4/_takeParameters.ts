import type { Values } from "../../types";
import OperationMode from "../OperationMode";
import ODataHelper from "./_ODataHelper";
import type { ModelParameters, default as ODataModel } from "./ODataModel";

const PARAMETERS = ["annotationURI", "groupId", "operationMode", "serviceUrl", "synchronizationMode", "updateGroupId"];

/** Checks what the application has given, and sets up the model by it. */
export default function takeParameters(model: ODataModel, parameters?: ModelParameters): void {
  if (parameters?.synchronizationMode !== "None") throw new Error("Synchronization mode must be 'None'");
  const unknown = Object.keys(parameters).find((key) => !PARAMETERS.includes(key));
  if (unknown !== undefined) throw new Error(`Unsupported parameter: ${unknown}`);

  const { serviceUrl, operationMode, groupId = "$auto", updateGroupId } = parameters;
  if (!serviceUrl) throw new Error("Missing service root URL");
  const [, root, query] = /^([^?#]*)([^#]*)/.exec(serviceUrl) as string[];
  if (!root.endsWith("/")) throw new Error("Service root URL must end with '/'");
  if (operationMode && operationMode !== OperationMode.Server) {
    throw new Error(`Unsupported operation mode: ${operationMode}`);
  }
  model.sOperationMode = operationMode;
  model.sServiceUrl = root;
  model.mUriParameters = ODataHelper.buildQueryOptions(null, readQuery(query), [], true);

  if (groupId !== "$auto" && groupId !== "$direct") throw new Error("Group ID must be '$auto' or '$direct'");
  ODataHelper.checkGroupId(updateGroupId, false, "Invalid update group ID: ");
  model.sGroupId = groupId;
  model.sUpdateGroupId = updateGroupId ?? groupId;
}

function readQuery(query: string): Values {
  const pairs = new URLSearchParams(query);
  const oneOrAll = (values: string[]) => (values.length > 1 ? values : values[0]);
  return Object.fromEntries([...pairs.keys()].map((name) => [name, oneOrAll(pairs.getAll(name))]));
}
