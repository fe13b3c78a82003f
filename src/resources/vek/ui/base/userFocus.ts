import type ManagedObject from "./ManagedObject";

/** In milliseconds: who is in a field for less can't have read what it tells. */
const TIME_TO_READ = 1000;

let present: ManagedObject | undefined;
let enteredAt = 0;
/** When the user has left objects in which he had stayed for long enough. */
const leftAt = new WeakMap<ManagedObject, number>();

/** Knows how long the user stays in a field. What that tells of its value, such as why it is marked, is on show only meanwhile. */
const userFocus = {
  /** For the layer that sees the focus. */
  move(object?: ManagedObject): void {
    const now = performance.now();
    if (now >= enteredAt + TIME_TO_READ) for (const one of outwards(present)) leftAt.set(one, now);
    present = object;
    enteredAt = now;
  },

  /** Whether he had read by then what the object tells since another time. Whoever presses "Save" takes the focus along. */
  hasRead(object: ManagedObject, toldAt: number, time: number): boolean {
    if (time < toldAt + TIME_TO_READ) return false;
    const isThere = time >= enteredAt + TIME_TO_READ && [...outwards(present)].includes(object);
    return isThere || (leftAt.get(object) ?? 0) >= toldAt + TIME_TO_READ;
  },
};

function* outwards(object?: ManagedObject): Generator<ManagedObject> {
  for (let one: ManagedObject | null | undefined = object; one; one = one.oParent) yield one;
}

export default userFocus;
