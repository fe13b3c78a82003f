import type ManagedObject from "../ManagedObject";
import type { PropagatedProperties } from "./propagation";

/** What objects that have lost their parent had from it, until they are on their own for good. */
const inherited = new WeakMap<ManagedObject, PropagatedProperties>();

/** A field that is taken out while the user is at work in it is asked for its record when that is committed. */
const orphans = {
  note(object: ManagedObject): void {
    inherited.set(object, object.oPropagatedProperties);
  },

  forget(object: ManagedObject): void {
    inherited.delete(object);
  },

  /** For work on the object that an app may answer: it finds the models and records that were there. */
  asBefore(object: ManagedObject, work: () => void): void {
    let top = object;
    while (top.oParent) top = top.oParent;
    const former = inherited.get(top);
    if (!former) {
      work();
      return;
    }
    const present = top.oPropagatedProperties;
    top.oPropagatedProperties = former;
    try {
      work();
    } finally {
      // Unless the app has given it another parent.
      if (!top.oParent) top.oPropagatedProperties = present;
    }
  },
};

export default orphans;
