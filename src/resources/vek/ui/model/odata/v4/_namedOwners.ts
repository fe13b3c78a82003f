import type { Values } from "../../types";
import ownership from "../ownership";
import type ODataModel from "./ODataModel";

/** The addresses of those that an entity names as what it belongs to, as an item names its order. */
export default function namedOwners(
  { oMetaModel: metaModel, oRequestor: requestor }: ODataModel,
  own: string,
): string[] {
  const write = (set: string, key: Values) => metaModel._kindAt(`/${set}`)?.addressOf(key, set) as string;
  const found = new Set([own]);
  for (const address of found) {
    const links = metaModel._kindAt(`/${address}`)?.ownerLinks ?? [];
    const record = links.length ? requestor.changes.records.recordOf(address) : undefined;
    for (const owner of ownership.listOwners(links, (name) => record?.[name], write)) found.add(owner);
  }
  found.delete(own);
  return [...found];
}
