import ManagedObject from "vek/ui/base/ManagedObject";

/** Each managed object remembers the component on whose behalf it was made. */
const ownership = {
  /** Objects that the work creates belong to the component of that id. */
  run<Result>(ownerId: string | undefined, work: () => Result): Result {
    const before = ManagedObject._sOwnerId;
    ManagedObject._sOwnerId = ownerId;
    try {
      return work();
    } finally {
      ManagedObject._sOwnerId = before;
    }
  },

  idFor: (object: unknown): string | undefined => (object instanceof ManagedObject ? object._sOwnerId : undefined),
};

export default ownership;
