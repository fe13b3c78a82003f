import type ManagedObject from "vek/ui/base/ManagedObject";
import redirectAggregation from "./redirectAggregation";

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

  redirectAggregation(prototype, name, {
    get: own,

    insert(owner, child, index, suppress) {
      const isOther = (other: Child) => other !== child;
      const next = own(owner).filter(isOther)[index];
      const others = all(owner).filter(isOther);
      getTarget(owner).insertAggregation(targetName, child, next ? others.indexOf(next) : others.length, suppress);
      targets.set(child, getTarget(owner));
    },

    remove(owner, child, suppress) {
      targets.delete(child);
      getTarget(owner).removeAggregation(targetName, child, suppress);
    },
  });
}
