import type { Value } from "../../../types";
import type { Part, SaveRequest } from "../../sync/types";
import type Changes from "./_Changes";
import type { Change } from "./_Changes";
import type { QueuedRequest } from "./_Requestor";
import withValue from "./_withValue";

const METHODS = { edit: "PATCH", call: "POST", deletion: "DELETE", creation: "POST" };

/**
 * The requests of a save, one for each change.
 * @param take Gets the answer or the failure of each, once all are there.
 */
export default function writeSave(
  { parts }: SaveRequest,
  changes: Changes,
  take: (results: Map<Change, Value>) => void,
): QueuedRequest[] {
  const results = new Map<Change, Value>();
  const all = parts.flatMap((part) => part.changes.map((change) => ({ part, change })));
  return all.map(({ part, change }) => {
    const note = (result: Value) => {
      results.set(change, result);
      if (results.size === all.length) take(results);
    };
    return { ...write(part, change, changes), $resolve: note, $reject: note };
  });
}

function write({ eTag }: Part, change: Change, changes: Changes): Omit<QueuedRequest, "$resolve" | "$reject"> {
  const { parameters, url } = changes.detailsOf(change);
  const { path, sight, value, what } = change;
  const payload = what === "edit" ? withValue({}, path.split("/"), value) : parameters;
  return {
    method: METHODS[what],
    url,
    headers: { "If-Match": what === "call" && !sight ? undefined : eTag },
    body: payload && JSON.stringify(payload),
  };
}
