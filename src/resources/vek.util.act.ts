import Listeners from "vek/ui/util/Listeners";

const IDLE_AFTER = 10_000;
const SIGNS_OF_LIFE = [
  "resize",
  "orientationchange",
  "pointerdown",
  "pointermove",
  "wheel",
  "keydown",
  "input",
  "focus",
];

const activated = new Listeners();
let lastSign = performance.now();

/** Whether the user is at work in the page, so that polling can rest while they are not. */
const act = {
  isActive: (): boolean => performance.now() - lastSign < IDLE_AFTER,

  /** The function is called whenever the page becomes active again. */
  attachActivate: (handler: () => void, listener?: unknown): void => activated.add(handler, listener),

  detachActivate: (handler: () => void, listener?: unknown): void => activated.remove(handler, listener),

  /** Counts as activity; for changes that the user did not make. */
  refresh(): void {
    const wasIdle = !act.isActive();
    lastSign = performance.now();
    if (wasIdle) activated.call();
  },
};

for (const type of [...SIGNS_OF_LIFE, "visibilitychange"]) {
  addEventListener(type, () => act.refresh(), { capture: true, passive: true });
}

declare global {
  interface VekUtil {
    act: typeof act;
  }
}

vek.util.act = act;

export default act;
