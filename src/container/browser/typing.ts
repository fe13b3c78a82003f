/** Milliseconds. Nobody types on for longer into a window that has come in front. */
const PAUSE = 1000;
/** In the middle of a text, people think for longer than that. */
const LONG_PAUSE = 3000;

let lastStrokeAt = Number.NEGATIVE_INFINITY;
let isInText = false;

/** Who writes in the page may not look at the screen. */
export const typing = {
  isUnderWay: (): boolean => isInText && performance.now() - lastStrokeAt < LONG_PAUSE,

  /** How long to wait until nobody can be typing into a window that came then. */
  pauseLeft: (since: number): number => Math.max(since, lastStrokeAt) + PAUSE - performance.now(),
};

addEventListener(
  "keydown",
  ({ target, ctrlKey, metaKey, altKey }) => {
    lastStrokeAt = performance.now();
    // A window that covers the field leaves the focus nowhere.
    if (target === document.body) return;
    isInText = target instanceof HTMLElement && target.matches(":read-write") && !(ctrlKey || metaKey || altKey);
  },
  true,
);
// Who takes the mouse has looked.
addEventListener("pointerdown", () => (isInText = false), true);
