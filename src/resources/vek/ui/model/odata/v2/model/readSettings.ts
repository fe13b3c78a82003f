import BindingMode from "../../../BindingMode";
import CountMode from "../../CountMode";
import OperationMode from "../../OperationMode";
import UpdateMethod from "../../UpdateMethod";
import type { ModelParameters } from "./records";

/** The model's parameters with their defaults, under the names of its fields. */
export default function readSettings(parameters: ModelParameters) {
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
    sDefaultBindingMode: (parameters.defaultBindingMode ?? BindingMode.OneWay) as BindingMode,
    sDefaultCountMode: parameters.defaultCountMode ?? CountMode.Request,
    sDefaultOperationMode: parameters.defaultOperationMode ?? OperationMode.Server,
    sDefaultUpdateMethod: parameters.defaultUpdateMethod ?? UpdateMethod.Merge,
    aBindableResponseHeaders: parameters.bindableResponseHeaders ?? null,
    oMessageParser: parameters.messageParser,
  };
}
