import log from "vek.util.log";
import type { Value } from "../types";

const VERSIONS = new Map<string, 1 | 2>([
  ["vek.ui.model.odata.ODataModel", 1],
  ["vek.ui.model.odata.v2.ODataModel", 2],
]);

/** Tells analytical bindings which generation of OData model they work with. */
const AnalyticalVersionInfo = {
  NONE: null,
  V1: 1,
  V2: 2,

  getVersion(model?: Value): 1 | 2 | null {
    const version = VERSIONS.get(model?.getMetadata?.().getName());
    if (version) return version;
    log.info("AnalyticalVersionInfo.getVersion(...) - The given object is no instance of ODataModel V1 or V2!");
    return null;
  },
};

export default AnalyticalVersionInfo;
