import type Binding from "../Binding";
import type { Value } from "../types";
import holdsDays from "./holdsDays";

/**
 * The type of a property of a list's entries, such as "Edm.String"; "Day" for a point in time of which only the day counts.
 * Nothing while the service's description is not there.
 */
export default function propertyTypeOf(binding: Binding, path: string): string | undefined {
  const listPath = binding._getResolvedPath();
  const { oMetadata, oMetaModel }: Value = binding.oModel;
  if (!listPath) return undefined;
  if (!oMetadata) return oMetaModel?.getObject("", oMetaModel.getMetaContext(`${listPath}/${path}`))?.$Type;
  const entityType = oMetadata._getEntityTypeByPath(listPath);
  const property = entityType && oMetadata._getPropertyMetadata(entityType, path);
  return holdsDays(property) ? "Day" : property?.type;
}
