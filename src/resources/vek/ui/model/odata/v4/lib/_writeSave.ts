import type { Value } from "../../../types";
import ChangeOrder from "../../sync/ChangeOrder";
import type { Change, SaveRequest } from "../../sync/types";
import type Changes from "./_Changes";
import mergePatches from "./_mergePatches";
import type { QueuedRequest } from "./_Requestor";
import withValue from "./_withValue";

const METHODS = { edit: "PATCH", call: "POST", deletion: "DELETE", creation: "POST" };

/**
 * The requests of a save.
 * @param take Gets the answer or the failure of each change, once all are there.
 */
export default function writeSave(
  { parts }: SaveRequest,
  changes: Changes,
  take: (results: Map<Change, Value>) => void,
): QueuedRequest[] {
  const results = new Map<Change, Value>();
  const count = parts.flatMap((part) => part.changes).length;
  const write = (change: Change, eTag?: string): QueuedRequest => {
    const { parameters, url } = changes.detailsOf(change);
    const { path, sight, value, what } = change;
    const payload = what === "edit" ? withValue({}, path.split("/"), value) : parameters;
    const note = (result: Value) => {
      results.set(change, result);
      if (results.size === count) take(results);
    };
    return {
      method: METHODS[what],
      url,
      headers: { "If-Match": what === "call" && !sight ? undefined : eTag },
      body: payload && JSON.stringify(payload),
      $resolve: note,
      $reject: note,
    };
  };
  return parts.flatMap(({ changes: own, eTag }) => {
    const [first, ...others] = mergePatches(own.map((change) => write(change, eTag)));
    // The first one checks the ETag for all, and makes it an old one.
    if (eTag) for (const other of others) other.headers = { "If-Match": ChangeOrder.UNGUARDED };
    return [first, ...others];
  });
}
