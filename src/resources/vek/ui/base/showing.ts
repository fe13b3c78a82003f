import type ManagedObject from "./ManagedObject";

let objects: ManagedObject[] = [];

/**
 * Knows which objects are busy showing data: taking a value or rows from a binding, taking another context or model,
 * or preparing to be drawn. They see half of one record and half of another, so what they and those below them change
 * meanwhile reaches no model.
 */
const showing = {
  run(object: ManagedObject, work: () => void): void {
    objects.push(object);
    try {
      work();
    } finally {
      objects.pop();
    }
  },

  /** For the app's own code and the user's input, whose changes are meant. */
  aside<Result>(work: () => Result): Result {
    const interrupted = objects;
    objects = [];
    try {
      return work();
    } finally {
      objects = interrupted;
    }
  },

  isUnderWay: (): boolean => objects.length > 0,

  covers(object: ManagedObject): boolean {
    if (objects.length === 0) return false;
    for (let one: ManagedObject | null = object; one; one = one.oParent) if (objects.includes(one)) return true;
    return false;
  },
};

export default showing;
