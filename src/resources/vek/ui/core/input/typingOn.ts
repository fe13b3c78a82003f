import type ManagedObject from "vek/ui/base/ManagedObject";
import family from "vek/ui/base/managed/family";
import typedText from "vek/ui/base/typedText";
import isComposing from "./isComposing";

/** Who has typed a letter within so many milliseconds is still typing. */
const PAUSE = 1000;
/** In the middle of a word, people look things up for longer than that. */
const LONG_PAUSE = 3000;
const PRESSING_KEYS = ["Enter", " "];

let lastTypedAt = Number.NEGATIVE_INFINITY;
/** Also by a screen's keyboard, which names no keys. */
let lastWrittenAt = Number.NEGATIVE_INFINITY;

/** Somebody is in the middle of typing, and may not have seen what has come meanwhile. */
const typingOn = {
  /** What is typed is kept for a field that is still to come, and presses no button meanwhile. */
  isKept: false,

  isUnderWay: ({ timeStamp }: Pick<Event, "timeStamp">): boolean => timeStamp - lastTypedAt < PAUSE,

  /** A message may take the focus then. The next blank must not close it unseen. */
  isPressUnseen(stroke: KeyboardEvent): boolean {
    const { key, target } = stroke;
    const isPress = PRESSING_KEYS.includes(key) && target instanceof HTMLButtonElement;
    return (
      isPress &&
      !typingOn.isKept &&
      typingOn.isUnderWay(stroke) &&
      !!target.closest("[role=dialog], [role=alertdialog]")
    );
  },

  /** Waits until nobody is in the middle of a text below the object any more. @returns Whether anybody was. */
  async end(object: ManagedObject): Promise<boolean> {
    const isWriting = () => {
      const field = typedText.getField();
      return !!field?._isTyping() && family.isWithin(field, object);
    };
    if (!isWriting()) return false;
    while (isWriting() && performance.now() - lastWrittenAt < LONG_PAUSE)
      await new Promise((resolve) => setTimeout(resolve, 50));
    return true;
  },

  note(stroke: KeyboardEvent): void {
    const { key, target, timeStamp, ctrlKey, metaKey, altKey } = stroke;
    const isText = isComposing(stroke) || (key.length === 1 && !(ctrlKey || metaKey || altKey));
    const isBlank = key === " " && !(target instanceof HTMLElement && target.matches(":read-write"));
    if (!isText) lastTypedAt = Number.NEGATIVE_INFINITY;
    else if (!isBlank) lastTypedAt = timeStamp;
  },
};

// Who takes the mouse has seen what is there.
window.addEventListener("input", ({ timeStamp }) => (lastWrittenAt = timeStamp), true);
window.addEventListener("pointerdown", () => (lastTypedAt = Number.NEGATIVE_INFINITY), true);

export default typingOn;
