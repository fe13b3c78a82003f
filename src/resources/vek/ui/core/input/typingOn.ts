import type ManagedObject from "vek/ui/base/ManagedObject";
import family from "vek/ui/base/managed/family";
import typedText from "vek/ui/base/typedText";
import ElementRegistry from "../ElementRegistry";
import isComposing from "./isComposing";

/** A search does no harm, and some go on in a page or dialog that comes up with the first letters. */
const TEXT = ":read-write:not([type=search])";
/** Who has typed a letter within so many milliseconds is still typing. */
const PAUSE = 1000;
/** In the middle of a word, people look things up for longer than that. */
const LONG_PAUSE = 3000;
const POPUP = "data-vek-ui-popup";
const PRESSING_KEYS = ["Enter", " "];
const STEPS = ["Enter", "Tab"];
const ERASERS = ["Backspace", "Delete"];
const MODIFIERS = ["Shift", "Control", "Alt", "AltGraph", "Meta", "CapsLock"];

/** Has got the last letter. Null if it has got nowhere. */
let place: Element | null | undefined;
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

  /**
   * The rest of a text whose field has gone or been covered in the middle is meant for no other field, and nobody could tell
   * half a number from a whole one. Who hasn't noticed may also go on to the next field.
   */
  isStray(stroke: KeyboardEvent): boolean {
    const target = stroke.target as Element;
    if (target === place) return false;
    const isText = isWriting(stroke);
    if (!isText && !(place === null && STEPS.includes(stroke.key))) return false;
    // The browser lets nobody refuse a word that is being composed.
    const goesOn = typingOn.isUnderWay(stroke) && !typingOn.isKept && !isComposing(stroke);
    const former = goesOn ? place : undefined;
    if (former === null || (former && hasLost(former, target))) {
      typingOn.breakOff(stroke);
      return true;
    }
    place = !typingOn.isKept && target.closest?.(".vekUiGlobalBusy") ? null : target;
    return false;
  },

  /** A letter has got nowhere, or who pressed a field to type there. */
  breakOff({ timeStamp }: Event): void {
    place = null;
    lastTypedAt = timeStamp;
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
    const { key, target, timeStamp } = stroke;
    const isBlank = key === " " && !(target as Element).matches?.(":read-write");
    if (isWriting(stroke)) lastTypedAt = isBlank ? lastTypedAt : timeStamp;
    else if (!MODIFIERS.includes(key)) lastTypedAt = Number.NEGATIVE_INFINITY;
  },
};

/** Who corrects a word is still writing it. */
function isWriting(stroke: KeyboardEvent): boolean {
  const { key, target, ctrlKey, metaKey, altKey } = stroke;
  if (isComposing(stroke)) return true;
  if ((ctrlKey || metaKey || altKey) && !stroke.getModifierState("AltGraph")) return false;
  return key.length === 1 || (ERASERS.includes(key) && !!(target as Element).matches?.(":read-write"));
}

/**
 * Apps lead on from a field that is full: then that is still there. One that is gone, but not with its dialog, may have been
 * built anew.
 */
function hasLost(former: Element, present: Element): boolean {
  if (!former.matches?.(":read-write") || !present.matches?.(TEXT)) return false;
  const [left, entered] = [ElementRegistry.closest(former), ElementRegistry.closest(present)];
  // A phone has a dialog for it.
  if (left && entered && family.isWithin(entered, left)) return false;
  const [from, to] = [former, present].map((field) => field.closest(`[${POPUP}]`)?.getAttribute(POPUP));
  return former.isConnected ? from !== to || !former.checkVisibility() : !!from && from !== to;
}

// Who takes the mouse has seen what is there.
window.addEventListener("input", ({ timeStamp }) => (lastWrittenAt = timeStamp), true);
window.addEventListener(
  "pointerdown",
  (press) => {
    if ((press.target as Element).closest?.(".vekUiGlobalBusy")) typingOn.breakOff(press);
    else lastTypedAt = Number.NEGATIVE_INFINITY;
  },
  true,
);

export default typingOn;
