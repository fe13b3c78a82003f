import type { StoredBindingInfo } from "../bindingInfo";
import type ManagedObject from "../ManagedObject";
import family from "./family";

interface Next {
  object: ManagedObject;
  /** Hands down the context of the next record. */
  goOn(): void;
}

/** By the binding of the object to its record. */
const awaited = new Map<StoredBindingInfo, Next>();

/**
 * Objects that go on showing their former record until the next one has been read. That is only to be looked at: the
 * user has chosen the next one, and means it with all that he does.
 */
const formerRecords = {
  keep(info: StoredBindingInfo, next: Next): void {
    awaited.set(info, next);
  },

  forget(info: StoredBindingInfo): void {
    awaited.delete(info);
  },

  /** Before the user does something in an object. */
  leave(place: ManagedObject): void {
    for (const [info, { object, goOn }] of [...awaited]) {
      if (!family.isWithin(place, object)) continue;
      awaited.delete(info);
      goOn();
    }
  },
};

export default formerRecords;
