import type ManagedObject from "../ManagedObject";

/** Whether invalidation is suppressed. For `destroy`, "KeepDom" also leaves the markup in the page. */
export type Suppress = boolean | "KeepDom";

/** What the operations on the object tree share. */
const family = {
  /** Runs a change, with the object's invalidation suppressed meanwhile if that is asked for. */
  change(object: ManagedObject, suppress: Suppress | undefined, run: () => void): void {
    if (suppress) object.iSuppressInvalidate++;
    try {
      run();
    } finally {
      if (suppress) object.iSuppressInvalidate--;
    }
  },

  invalidate(parent: ManagedObject, name: string, child?: ManagedObject): void {
    if (!parent.isInvalidateSuppressed()) parent.invalidateAggregation(name, child);
  },

  refuseDestroyed(this: ManagedObject): never {
    throw new Error(`The object with ID ${this.getId()} was destroyed and cannot be used anymore.`);
  },

  /** Whether the object is the other, or below it. */
  isWithin(object: ManagedObject, outer: ManagedObject): boolean {
    for (let one: ManagedObject | null = object; one; one = one.oParent) if (one === outer) return true;
    return false;
  },

  /** Calls a method by the name that a metadata record gives, so that the class's own version runs. */
  // biome-ignore lint/suspicious/noExplicitAny: the method is known only at run time.
  call(object: any, methodName: string | undefined, ...args: unknown[]): any {
    return object[methodName as string](...args);
  },
};

export default family;
