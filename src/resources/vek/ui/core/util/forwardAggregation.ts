import type ManagedObject from "vek/ui/base/ManagedObject";

type Child = ManagedObject;

/**
 * Lets a multiple aggregation of a class keep its children in an aggregation of an inner control.
 * Several may lead to the same one; each then sees only what was added through it.
 *
 * @param hasTarget For an inner control that is made when its first child comes.
 */
export default function forwardAggregation<Owner extends ManagedObject>(
  prototype: Owner,
  name: string,
  getTarget: (owner: Owner) => ManagedObject,
  targetName: string,
  hasTarget = (_owner: Owner) => true,
): void {
  /** The inner control that each child was given to through this aggregation. */
  const targets = new WeakMap<Child, ManagedObject>();
  const all = (owner: Owner) => (hasTarget(owner) && getTarget(owner).getAggregation<Child[] | null>(targetName)) || [];
  const own = (owner: Owner) => all(owner).filter((child) => targets.get(child) === getTarget(owner));

  const operations = {
    getAggregation: own,

    indexOfAggregation: (owner: Owner, child: Child) => own(owner).indexOf(child),

    addAggregation: (owner: Owner, child: Child | null, suppress?: boolean): Owner =>
      operations.insertAggregation(owner, child, Number.POSITIVE_INFINITY, suppress),

    insertAggregation(owner: Owner, child: Child | null, index: number, suppress?: boolean): Owner {
      if (!child) return owner;
      const isOther = (other: Child) => other !== child;
      const next = own(owner).filter(isOther)[Math.max(index || 0, 0)];
      const others = all(owner).filter(isOther);
      owner.validateAggregation(name, child, true);
      getTarget(owner).insertAggregation(targetName, child, next ? others.indexOf(next) : others.length, suppress);
      targets.set(child, getTarget(owner));
      return owner;
    },

    removeAggregation(owner: Owner, which: Child | string | number, suppress?: boolean): Child | null {
      const child = own(owner).find((one, index) => one === which || index === which || one.getId() === which);
      if (!child) return null;
      targets.delete(child);
      return getTarget(owner).removeAggregation(targetName, child, suppress);
    },

    removeAllAggregation: (owner: Owner, suppress?: boolean) =>
      own(owner).map((child) => operations.removeAggregation(owner, child, suppress)),

    destroyAggregation(owner: Owner, suppress?: boolean): Owner {
      for (const child of own(owner)) child.destroy(suppress);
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
    if (this.isBound(name) || (options && !options.cloneChildren)) return copy;
    for (const child of own(this)) copy.addAggregation(name, child.clone(suffix, localIds));
    return copy;
  };
}
