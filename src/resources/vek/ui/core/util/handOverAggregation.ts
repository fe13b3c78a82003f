/*
 * Replaces the generic aggregation methods on a class's prototype so that calls for one
 * aggregation name go to an inner control under the target name. Calls for other names, or made
 * while there is no inner control, run the inherited method. Cloning is replaced too and fills the
 * copy through these same methods.
 */
import type ManagedObject from "vek/ui/base/ManagedObject";

const ANSWERING = [
  ...["validateAggregation", "getAggregation", "indexOfAggregation", "removeAggregation", "removeAllAggregation"],
  ...["getBinding", "getBindingInfo", "getBindingPath", "isBound"],
];
const CHAINING = [
  ...["setAggregation", "addAggregation", "insertAggregation", "destroyAggregation"],
  ...["bindAggregation", "unbindAggregation"],
];

/**
 * Makes an aggregation of a class another name for one of an inner control, binding and all. For children that share
 * the inner aggregation with others, see `forwardAggregation`.
 */
export default function handOverAggregation<Owner extends ManagedObject>(
  prototype: Owner,
  name: string,
  getTarget: (owner: Owner) => ManagedObject | null | undefined,
  targetName = name,
): void {
  const members = prototype as unknown as Record<string, (...args: unknown[]) => unknown>;
  for (const method of [...ANSWERING, ...CHAINING]) {
    const inherited = members[method];
    members[method] = function (this: Owner, aggregation, ...args) {
      // The target is looked up at each call, so the inner control may be made later or exchanged.
      const target = aggregation === name && (getTarget(this) as unknown as typeof members | undefined);
      if (!target) return inherited.call(this, aggregation, ...args);
      const answer = target[method](targetName, ...args);
      // The inner control's answer to a setter is dropped, as a chained call on the owner must go
      // on with the owner.
      return CHAINING.includes(method) ? this : answer;
    };
  }

  const { clone } = prototype;
  members.clone = function (this: Owner, ...args) {
    const [suffix, localIds, options] = args as Parameters<ManagedObject["clone"]>;
    const copy = clone.call(this, suffix, localIds, options);
    const info = this.getBindingInfo(name);
    if (info && (!options || options.cloneBindings)) {
      // The copy binds with the same template object as this owner, hence the mark that it is
      // shared.
      copy.bindAggregation(name, { ...info, templateShareable: true });
    } else if (!options || options.cloneChildren) {
      const held = this.getAggregation<ManagedObject[] | ManagedObject | null>(name);
      // A single aggregation may hold a plain value such as a string, which has no clone method
      // and is passed on as it is.
      if (Array.isArray(held)) for (const child of held) copy.addAggregation(name, child.clone(suffix, localIds));
      else if (held) copy.setAggregation(name, typeof held === "object" ? held.clone(suffix, localIds) : held);
    }
    return copy;
  };
}
