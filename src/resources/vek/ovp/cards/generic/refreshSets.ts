import type Context from "vek/ui/model/Context";
import type { FunctionImport } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";

/** Whichever cards show records of the sets that an action has to do with read them again: what it changes may leave them. */
export default function refreshSets(
  model: ODataModel | undefined,
  item: Context | null | undefined,
  { entitySet = "" }: FunctionImport,
): void {
  const types = [item?.getPath(), `/${entitySet}`].flatMap(
    (path) => model?.oMetadata._getEntityTypeByPath(path)?.entityType ?? [],
  );
  model?._refresh(false, undefined, undefined, Object.fromEntries(types.map((type) => [type, true])));
}
