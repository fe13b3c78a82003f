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

  /** For what takes the keys at once: the next blank would press a button that nobody has seen. */
  async whenPaused(): Promise<void> {
    const timeLeft = () => (typing.isUnderWay() ? typing.pauseLeft(0) : 0);
    while (timeLeft() > 0) await new Promise((resolve) => setTimeout(resolve, timeLeft()));
  },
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
