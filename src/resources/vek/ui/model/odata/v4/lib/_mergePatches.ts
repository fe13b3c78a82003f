import script from "vek.util.script";
import type { Values } from "../../../types";
import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";

/** The change set with neighbouring PATCH requests of an entity merged: a second one would carry an outdated ETag. */
export default function mergePatches(changes: QueuedRequest[]): QueuedRequest[] {
  const kept: QueuedRequest[] = [];
  for (const request of changes) {
    const latest = kept.at(-1);
    if (latest && tryToMerge(latest, request)) endWith(latest, request);
    else kept.push(request);
  }
  return kept;
}

/** At once: the answers to the changes behind them are newer, and must be taken later. */
function endWith(request: QueuedRequest, merged: QueuedRequest): void {
  const { $resolve, $reject } = request;
  request.$resolve = (value) => {
    $resolve(value);
    merged.$resolve(value);
  };
  request.$reject = (error) => {
    $reject(error);
    merged.$reject(error);
  };
}

function tryToMerge(earlier: QueuedRequest, later: QueuedRequest): boolean {
  if (earlier.method !== "PATCH" || later.method !== "PATCH" || earlier.url !== later.url) return false;
  const body = JSON.parse(earlier.body ?? "{}");
  if (!script.equal(earlier.headers, later.headers) || !mergeInto(body, JSON.parse(later.body ?? "{}"))) {
    return false;
  }
  earlier.body = JSON.stringify(body);
  return true;
}

/** False where a record follows a null: only both requests together clear the record's other members. */
function mergeInto(target: Values, source: Values): boolean {
  return Object.entries(source).every(([name, value]) => {
    if (Helper.isObject(value) && target[name] === null) return false;
    if (script.isPlainObject(value) && Object.hasOwn(target, name) && script.isPlainObject(target[name])) {
      return mergeInto(target[name], value);
    }
    target[name] = value;
    return true;
  });
}
