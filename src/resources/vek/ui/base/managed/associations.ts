// biome-ignore-all lint/suspicious/noExplicitAny: by its name alone an association may hold one id or many.

import log from "vek.util.log";
import ManagedObject from "../ManagedObject";
import sparseMaps from "./sparseMaps";

/**
 * A target may be given as the object or as its id; `toId` reduces both to the id before anything
 * is stored or compared.
 */
type Target = ManagedObject | string | null | undefined;

/** A managed object's references to others, held as ids. */
const associations = {
  /** The id, or a copy of the list of ids. */
  getAssociation(this: ManagedObject, name: string, defaultValue?: string | string[] | null): any {
    // Unlike in `getAggregation`, the default is only returned, not stored. A list is copied so
    // that a caller's changes to it cannot bypass `invalidate`.
    const content = this.mAssociations[name] ?? defaultValue ?? null;
    return Array.isArray(content) ? [...content] : content;
  },

  setAssociation<This extends ManagedObject>(this: This, name: string, target?: Target, suppress?: boolean): This {
    const id = toId(target) ?? null;
    // Null and undefined count as equal here, so clearing an unset association does not
    // invalidate.
    if ((id !== null && typeof id !== "string") || id === (this.mAssociations[name] ?? null)) return this;
    this.mAssociations = sparseMaps.with(this.mAssociations, name, id);
    invalidate(this, suppress);
    return this;
  },

  addAssociation<This extends ManagedObject>(this: This, name: string, target: Target, suppress?: boolean): This {
    const id = toId(target);
    if (typeof id !== "string") return this;
    if (!this.mAssociations[name]) this.mAssociations = sparseMaps.with(this.mAssociations, name, []);
    // Duplicates are kept: adding "a" to ["a"] gives ["a", "a"], and removing "a" then takes out
    // just the first.
    (this.mAssociations[name] as string[]).push(id);
    invalidate(this, suppress);
    return this;
  },

  removeAssociation(this: ManagedObject, name: string, target: Target | number, suppress?: boolean): string | null {
    const ids = this.mAssociations[name];
    if (!Array.isArray(ids)) return null;
    const index = typeof target === "number" ? target : ids.indexOf(toId(target) as string);
    // An id that is not found gives -1, which is no key of the array, so `splice` cannot take it
    // as "last entry". With two ids, index 2 fails too, and being a number it is logged.
    if (!(index in ids)) {
      if (typeof target === "number") {
        log.warning(`ManagedObject.removeAssociation called with invalid index: ${name}, ${index}`);
      }
      return null;
    }
    const [id] = ids.splice(index, 1);
    invalidate(this, suppress);
    return id;
  },

  removeAllAssociation(this: ManagedObject, name: string, suppress?: boolean): string[] {
    const ids = this.mAssociations[name];
    if (!ids) return [];
    this.mAssociations = sparseMaps.without(this.mAssociations, name);
    invalidate(this, suppress);
    // A single id comes back wrapped in a list, so callers can loop either way.
    return Array.isArray(ids) ? ids : [ids];
  },
};

function toId(target: Target): string | null | undefined {
  return target instanceof ManagedObject ? target.getId() : target;
}

function invalidate(object: ManagedObject, suppress?: boolean): void {
  if (!suppress && !object.isInvalidateSuppressed()) object.invalidate();
}

export default associations;
