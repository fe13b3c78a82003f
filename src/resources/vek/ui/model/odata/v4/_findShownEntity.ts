import type { Value, Values } from "../../types";
import type Context from "./Context";
import type { ODataError } from "./lib/_Helper";
import SyncPromise from "./lib/_SyncPromise";

/** Where a write must go. */
export interface Target {
  /** For the position that the entity has now. */
  context: Context;
  editUrl: string;
}

interface Search {
  shown?: Values;
  ended: SyncPromise;
}

/** By binding: the searches that wait for an answer. */
const searches = new WeakMap<object, Set<Search>>();

/**
 * A context stands for a position, and its row stays in view while the list is read anew. This finds the entity that
 * the row shows, wherever the answer puts it, and fails if it is gone. Unless that answer is under way it
 * does so at once, so that a group submitted right afterwards contains the write. The writes to an
 * entity go in the order in which they were asked for.
 */
export default function findShownEntity(context: Context): SyncPromise<Target> {
  // Taken now: the answer makes the rows show other entities.
  const [shown, ...shownAbove] = lineOf(context).map((each) => each._oShownEntity);

  const attempt = (): SyncPromise<Target> => {
    const scope = context.oModel.oMetaModel.fetchEntityContainer();
    const data = SyncPromise.all([scope, shown && context._fetchEntity()]);
    if (!data.isFulfilled()) {
      return data.then(attempt, (error: ODataError) => {
        if (error.canceled) return attempt();
        throw error;
      });
    }
    const found = holds(context, shown) ? context : findMoved(context, shown as Values);
    if (!found || hasLeftParent(context)) refuse(context);
    return found.fetchCanonicalPath().then((path) => {
      // The key of a contained entity is unique only within its container.
      const containers = path.includes("/", 1) ? lineOf(context).slice(1) : [];
      if (containers.some((each, i) => hasLeftParent(each) || !holds(each, shownAbove[i]))) refuse(context);
      return { context: found, editUrl: path.slice(1) };
    });
  };
  const waiting = searches.get(context.oBinding) ?? new Set<Search>();
  const earlier = [...waiting].filter((other) => shown && isSame(context, shown, other.shown));
  const found = SyncPromise.all(earlier.map(({ ended }) => ended)).then(attempt);
  if (!found.isFulfilled() && !found.isRejected()) {
    const end = () => void waiting.delete(search);
    const search: Search = { shown, ended: found.then(end, end) };
    searches.set(context.oBinding, waiting.add(search));
  }
  return found;
}

function refuse(context: Context): never {
  throw new Error(`The entity that was shown at ${context.getPath()} is no longer in its list`);
}

/** The context, and those that it depends on. */
function lineOf(context?: Context | null): Context[] {
  return context ? [context, ...lineOf(context._oParent)] : [];
}

function hasLeftParent({ _oParent: parent, oBinding: binding }: Context): boolean {
  return !!parent && parent !== binding.oContext;
}

function holds(context: Context, shown?: Values): boolean {
  if (!shown) return true;
  const entity = context._fetchEntity();
  return entity.isFulfilled() && isSame(context, shown, entity.getResult());
}

function findMoved(context: Context, shown: Values): Context | undefined {
  return context.oBinding._findContext?.((entity: Value) => isSame(context, shown, entity));
}

/** Entities whose keys are not known cannot be told apart, and have no address to write to either. */
function isSame(context: Context, shown: Values, entity?: Values | null): boolean {
  if (!entity || entity === shown) return !!entity;
  const metaModel = context.oModel.oMetaModel;
  const keys: string[] = metaModel.getObject("$Type/$Key", metaModel.getMetaContext(context.getPath())) ?? [];
  return keys.every((key) => entity[key] === shown[key]);
}
