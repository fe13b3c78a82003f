import type ManagedObject from "./ManagedObject";
import typedText from "./typedText";

/** One thing that holds the user at an object. */
export interface Work {
  object: ManagedObject;
  /**
   * An entry that he makes, or could go on to make; just the focus; or a popup that was opened from there, whose answer
   * is meant for what the object stands for.
   */
  kind: "entry" | "focus" | "popup";
}

/** Tells what the page knows, the latest first. */
type Witness = () => Iterable<Work>;

const witnesses: Witness[] = [];

/** Its value was the last to reach a model. */
let entered: ManagedObject | undefined;

/** Those who wait for the user to go elsewhere. Each says whether he has, and is asked no more then. */
const waiting = new Set<() => boolean>();

/**
 * Knows where the user is at work: in the field that is typed in, where the focus is, and where it was before each open
 * popup, be that a list of choices or a question.
 */
const userWork = {
  /** For the layers that know focus and popups. */
  addWitness(witness: Witness): void {
    witnesses.push(witness);
  },

  /** What he does in these objects, each with the one in which that is; the latest first. */
  in<Holder extends ManagedObject>(objects: readonly Holder[]): (Work & { holder: Holder })[] {
    return (objects.length ? [...all()] : []).flatMap((work) => {
      const holder = holderOf(work.object, objects);
      return holder ? { ...work, holder } : [];
    });
  },

  /**
   * Whether he fills in these objects: he is at an entry or a question, or has just made an entry there and not left
   * them since. Who only has the focus there, on a row that was clicked some time ago, does not.
   */
  isFillingIn(objects: readonly ManagedObject[]): boolean {
    const works = userWork.in(objects);
    const hasEntered = entered && holderOf(entered, objects) !== undefined;
    if (hasEntered && !works.length) entered = undefined;
    return works.some(({ kind }) => kind !== "focus" || hasEntered);
  },

  /** The object's value is about to reach a model. */
  noteEntry(object: ManagedObject): void {
    entered = object;
  },

  /** @param hasLeft Asked each time that the user has moved on, until it says yes. */
  whenMoved(hasLeft: () => boolean): void {
    waiting.add(hasLeft);
  },

  /** For the layer that sees him move. */
  noticeMove(): void {
    for (const hasLeft of [...waiting]) {
      waiting.delete(hasLeft);
      if (!hasLeft()) waiting.add(hasLeft);
    }
  },
};

function* all(): Generator<Work> {
  const field = typedText.getField();
  if (field) yield { object: field, kind: "entry" };
  for (const witness of witnesses) yield* witness();
}

function holderOf<Holder extends ManagedObject>(object: ManagedObject, objects: readonly Holder[]): Holder | undefined {
  for (let one: ManagedObject | null = object; one; one = one.oParent) {
    if (objects.includes(one as Holder)) return one as Holder;
  }
  return undefined;
}

export default userWork;
