import type Binding from "../Binding";
import type { Value } from "../types";

/**
 * Ends once the types of a list's entries are known, or can't be had. Nothing to wait for where they are there already,
 * or where no service has the entries.
 */
export default function whenDescribed({ oModel }: Binding): Promise<unknown> | undefined {
  const { oMetadata, oMetaModel }: Value = oModel;
  if (oMetadata) return (oModel as Value)._requireMetadata() ? undefined : oMetadata.loaded();
  const description = oMetaModel?.fetchEntityContainer?.();
  const isThere = !description || description.isFulfilled() || description.isRejected();
  return isThere ? undefined : Promise.resolve(description).catch(() => {});
}
