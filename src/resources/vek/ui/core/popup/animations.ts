import isMotionWanted from "../isMotionWanted";

/** Milliseconds, or "fast" or "slow". */
export type Duration = number | string;
/** Must call `done` when it has ended. */
export type Animation = (content: JQuery, duration: Duration, done: () => void) => void;

const SPEEDS: Record<string, number> = { fast: 200, slow: 600 };
/** A page in the background may never tell that an animation has ended. */
const LONGEST_WAIT = 1000;

const fade =
  (opacity: number[]): Animation =>
  (content, duration, done) => {
    const milliseconds = typeof duration === "number" ? duration : (SPEEDS[duration] ?? 400);
    if (isMotionWanted()) content[0].animate({ opacity }, milliseconds);
    waitForAnimations(content[0], done);
  };

/** How popups come and go. */
const animations = {
  fadeIn: fade([0, 1]),
  fadeOut: fade([1, 0]),

  /** An animation that changes classes and leaves the rest to the style sheet. */
  byStyle:
    (change: (root: HTMLElement) => void): Animation =>
    ([root], _duration, done) => {
      // Transitions start from the style that was last computed.
      void root.offsetWidth;
      change(root);
      waitForAnimations(root, done);
    },
};

/** Never calls back at once, so that events come in the same order with and without motion. */
function waitForAnimations(node: HTMLElement, done: () => void): void {
  const running = node.getAnimations().map(({ finished }) => finished);
  const timer = setTimeout(done, running.length > 0 ? LONGEST_WAIT : 0);
  if (running.length === 0) return;
  Promise.allSettled(running).then(() => {
    clearTimeout(timer);
    done();
  });
}

export default animations;
