import type { Value, Values } from "../../../types";
import ChangeOrder from "../../sync/ChangeOrder";
import type { Part, SaveRequest } from "../../sync/types";
import type Changes from "./_Changes";
import type { Change } from "./_Changes";
import type { QueuedRequest } from "./_Requestor";
import withValue from "./_withValue";

/** One request, and what it is for. */
interface Written {
  changes: Change[];
  method: string;
  url: string;
  eTag?: string;
  data?: Values;
}

const METHODS = { edit: "PATCH", call: "POST", deletion: "DELETE", creation: "POST" };

/**
 * The requests of a save: a call or a deletion has its own, and the edits of a record go together.
 * @param take Gets the answer to each change, or its failure, once all are there.
 */
export default function writeSave(
  { parts }: SaveRequest,
  changes: Changes,
  take: (results: Map<Change, Value>) => void,
): QueuedRequest[] {
  const results = new Map<Change, Value>();
  const written = parts.flatMap((part) => write(part, changes));
  const count = written.flatMap((request) => request.changes).length;
  return written.map(({ changes: own, data, eTag, method, url }) => {
    const note = (result: Value) => {
      for (const change of own) results.set(change, result);
      if (results.size === count) take(results);
    };
    const body = data && JSON.stringify(data);
    return { method, url, headers: { "If-Match": eTag }, body, $resolve: note, $reject: note };
  });
}

function write({ changes: all, eTag }: Part, changes: Changes): Written[] {
  const written: Written[] = [];
  for (const change of all) {
    const { parameters, url } = changes.detailsOf(change);
    const { path, sight, value, what } = change;
    const steps = path.split("/");
    const former = written.at(-1);
    if (former?.data && former.url === url && !isCleared(former.data, steps)) {
      former.data = withValue(former.data, steps, value);
      former.changes.push(change);
      continue;
    }
    const data = what === "edit" ? withValue({}, steps, value) : parameters;
    // The first one checks the ETag for all that follow, and makes it an old one.
    const own = what === "call" && !sight ? undefined : eTag && former ? ChangeOrder.UNGUARDED : eTag;
    written.push({ changes: [change], method: METHODS[what], url, eTag: own, data });
  }
  return written;
}

/** Whether what the value belongs to is set to null before. Only a second request leaves its other members empty. */
function isCleared(data: Values, [name, ...rest]: string[]): boolean {
  return rest.length > 0 && (data[name] === null || (!!data[name] && isCleared(data[name], rest)));
}
