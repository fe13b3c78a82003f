/*
 * Routes the generic aggregation methods of a class, for one aggregation name, to a store that
 * alone knows where the children are. The operations reduce adding, finding and removing to the
 * store's three functions, and calls for other names run the inherited method. Cloning first makes
 * the inherited copy and then adds cloned children through the redirected methods of that copy.
 */
import type ManagedObject from "vek/ui/base/ManagedObject";

type Child = ManagedObject;

/** Where the children of an aggregation really are. */
export interface ChildStore<Owner> {
  /**
   * Has to return a list that stays as it is while children are removed or destroyed, since the
   * loops below walk it during those changes.
   */
  get(owner: Owner): Child[];
  /** The index counts the other children, and may lie beyond the last. */
  insert(owner: Owner, child: Child, index: number, suppress?: boolean): void;
  remove(owner: Owner, child: Child, suppress?: boolean): void;
}

/** Lets a class keep the children of a multiple aggregation in a way of its own. */
export default function redirectAggregation<Owner extends ManagedObject>(
  prototype: Owner,
  name: string,
  store: ChildStore<Owner>,
): void {
  const operations = {
    getAggregation: (owner: Owner) => store.get(owner),

    indexOfAggregation: (owner: Owner, child: Child) => store.get(owner).indexOf(child),

    // Infinity lies beyond the last child, which the store takes as the end.
    addAggregation: (owner: Owner, child: Child | null, suppress?: boolean): Owner =>
      operations.insertAggregation(owner, child, Number.POSITIVE_INFINITY, suppress),

    insertAggregation(owner: Owner, child: Child | null, index: number, suppress?: boolean): Owner {
      if (!child) return owner;
      // Runs before the store is touched, so a child that makes the validation throw changes
      // nothing.
      owner.validateAggregation(name, child, true);
      // A missing or NaN index becomes 0 and -1 becomes 0 as well, while Infinity passes
      // unchanged.
      store.insert(owner, child, Math.max(index || 0, 0), suppress);
      return owner;
    },

    removeAggregation(owner: Owner, which: Child | string | number, suppress?: boolean): Child | null {
      // Takes the child itself, its position or its id; a child that is not in the store gives
      // null and no call to remove.
      const child = store.get(owner).find((one, index) => one === which || index === which || one.getId() === which);
      if (child) store.remove(owner, child, suppress);
      return child ?? null;
    },

    removeAllAggregation: (owner: Owner, suppress?: boolean) =>
      store.get(owner).map((child) => operations.removeAggregation(owner, child, suppress)),

    destroyAggregation(owner: Owner, suppress?: boolean): Owner {
      for (const child of store.get(owner)) child.destroy(suppress);
      return owner;
    },
  };

  const members = prototype as unknown as Record<string, (...args: unknown[]) => unknown>;
  for (const [method, operation] of Object.entries(operations)) {
    const inherited = members[method];
    members[method] = function (this: Owner, aggregation, ...args) {
      if (aggregation !== name) return inherited.call(this, aggregation, ...args);
      return (operation as (...args: unknown[]) => unknown)(this, ...args);
    };
  }

  const { clone } = prototype;
  members.clone = function (this: Owner, ...args) {
    const [suffix, localIds, options] = args as Parameters<ManagedObject["clone"]>;
    const copy = clone.call(this, suffix, localIds, options);
    // With options given, children are copied only if these ask for it; without options they are
    // copied. A bound aggregation gets no copies here.
    if (this.isBound(name) || (options && !options.cloneChildren)) return copy;
    for (const child of store.get(this)) copy.addAggregation(name, child.clone(suffix, localIds));
    return copy;
  };
}
