/** Who has typed a letter within so many milliseconds is still typing. */
const PAUSE = 1000;
const PRESSING_KEYS = ["Enter", " "];

let lastTypedAt = Number.NEGATIVE_INFINITY;

/** Somebody is in the middle of typing, and may not have seen what has come meanwhile. */
const typingOn = {
  isUnderWay: ({ timeStamp }: Pick<Event, "timeStamp">): boolean => timeStamp - lastTypedAt < PAUSE,

  /** A message may take the focus then. The next blank must not close it unseen. */
  isPressUnseen(stroke: KeyboardEvent): boolean {
    const { key, target } = stroke;
    const isPress = PRESSING_KEYS.includes(key) && target instanceof HTMLButtonElement;
    return isPress && typingOn.isUnderWay(stroke) && !!target.closest("[role=dialog], [role=alertdialog]");
  },

  note({ key, target, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent): void {
    const isText = key.length === 1 && !(ctrlKey || metaKey || altKey);
    const isBlank = key === " " && !(target instanceof HTMLElement && target.matches(":read-write"));
    if (!isText) lastTypedAt = Number.NEGATIVE_INFINITY;
    else if (!isBlank) lastTypedAt = timeStamp;
  },
};

// Who takes the mouse has seen what is there.
window.addEventListener("pointerdown", () => (lastTypedAt = Number.NEGATIVE_INFINITY), true);

export default typingOn;
