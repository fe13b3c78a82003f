import type ODataMetadata from "../ODataMetadata";
import type { FunctionImport } from "./schema";

/**
 * The entity that a function call is about, by those of its parameters that are named like a key.
 * @returns Its path; otherwise what the metadata lack.
 */
export default function findCalled(
  metadata: ODataMetadata,
  { extensions, entitySet, returnType }: FunctionImport,
  parameters: Record<string, string | undefined>,
): { path: string; lacks?: undefined } | { path?: undefined; lacks: string } {
  const boundTo = extensions?.find(({ name }) => name === "action-for")?.value;
  const type =
    entitySet && !boundTo
      ? metadata._getEntityTypeByPath(entitySet)
      : metadata._getEntityTypeByName(boundTo ?? returnType);
  const set = type && metadata._getEntitySetByType(type);
  const names = type?.key?.propertyRef.map(({ name }) => name);
  if (!set) return { lacks: "path of EntitySet" };
  if (!names?.length) return { lacks: "keys of EntityType" };
  const pairs = names.filter((name) => parameters[name]).map((name) => `${name}=${parameters[name]}`);
  return { path: `/${set.name}(${names.length === 1 ? (parameters[names[0]] ?? "") : pairs.join(",")})` };
}
