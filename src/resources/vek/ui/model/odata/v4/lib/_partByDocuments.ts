import nameDocument, { type DocumentOf } from "../../nameDocument";
import type Changes from "./_Changes";
import entities from "./_entities";
import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";

/**
 * Gives each document's changes a change set of their own. What the service has refused before comes last, since some
 * services pass over all that follows a failure.
 */
export default function partByDocuments(
  requests: QueuedRequest[],
  documentOf: DocumentOf,
  changes: Changes,
): QueuedRequest[][] {
  const parts = new Map<string, QueuedRequest[]>();
  const refused = new Set<string>();
  for (const request of requests) {
    const address = Helper.dropQuery(request.url);
    const change = changes.open.find(request);
    // An action's address begins with that of its entity.
    const entity = change?.entity ?? changes.findCopy(address) ?? changes.findCopy(address.replace(/\/[^/]*$/, ""));
    // What is about no entity that we know stays together.
    const name = entity ? nameDocument(entities.valueAt(entity), address, documentOf) : "";
    parts.set(name, [...(parts.get(name) ?? []), request]);
    if (change?.isRefused) refused.add(name);
  }
  const names = [...parts.keys()].sort((one, other) => Number(refused.has(one)) - Number(refused.has(other)));
  return names.map((name) => parts.get(name) ?? []);
}
