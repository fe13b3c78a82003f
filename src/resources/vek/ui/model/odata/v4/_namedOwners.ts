import type { Values } from "../../types";
import ownership, { type OwnerLink } from "../ownership";
import ODataHelper from "./_ODataHelper";
import type ODataModel from "./ODataModel";

/** The addresses of those that an entity names as what it belongs to, as an item names its order. */
export default function namedOwners(
  { oMetaModel: metaModel, oRequestor: requestor }: ODataModel,
  own: string,
): string[] {
  const metadata = metaModel.oMetadataPromise;
  if (!metadata?.isFulfilled()) return [];
  const scope: Values = metadata.getResult();
  const write = (set: string, key: Values) =>
    encodeURIComponent(set) + ODataHelper.getKeyPredicate(typeOf(scope, set), key, scope);
  const found = new Set([own]);
  for (const address of found) {
    const links = linksOf(scope, decodeURIComponent(/^[^(/]+(?=\([^/]+$)/.exec(address)?.[0] ?? ""));
    const record = links.length ? requestor.changes.records.recordOf(address) : undefined;
    const read = (name: string) => record?.[name];
    for (const owner of ownership.listOwners(links, read, write)) found.add(owner);
  }
  found.delete(own);
  return [...found];
}

/** Which entities those of a set belong to, as far as that can be told without doubt. */
function linksOf(scope: Values, set: string): OwnerLink[] {
  const type = typeOf(scope, set);
  return Object.entries<Values>(type ?? {}).flatMap(
    ([link, { $isCollection: isList, $ReferentialConstraint: keys }]) => {
      const owner = targetOf(scope, set, link);
      if (!keys || isList || !owner || owner === set) return [];
      const { $Key: ownerKey, ...members }: Values = typeOf(scope, owner) ?? {};
      const names = Object.entries<string>(keys).filter(([, key]) => ownerKey?.includes(key));
      const back = Object.keys(members).filter(
        (name) => members[name].$isCollection && targetOf(scope, owner, name) === set,
      );
      const isDeletedAlong = back.some((name) => members[name].$OnDelete === "Cascade");
      const isSure = isDeletedAlong || (back.length > 0 && ownership.isWithin(names, type.$Key));
      return isSure && names.length === ownerKey?.length ? { set: owner, names } : [];
    },
  );
}

const setOf = (scope: Values, name: string): Values | undefined => scope[scope.$EntityContainer]?.[name];
const typeOf = (scope: Values, set: string): Values => scope[setOf(scope, set)?.$Type];
const targetOf = (scope: Values, set: string, link: string): string | undefined =>
  setOf(scope, set)?.$NavigationPropertyBinding?.[link];
