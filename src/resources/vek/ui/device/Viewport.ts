/*
 * Tracks the window's size and orientation and tells attached handlers of changes. The window's
 * events record the size and set flags, then restart one timer, so that a burst of events ends in
 * a single `notify`. That brings the public `resize` and `orientation` records up to date before
 * any handler runs.
 */
import Listeners from "vek/ui/util/Listeners";

const NOTIFY_DELAY = 50;
const SETTLE_DELAY = 1200;
/** Height changes that follow each other within this time belong to one move of the keyboard. */
const KEYBOARD_MOVE = 300;

type Size = { width: number; height: number };

/** The window's size and orientation. An on-screen keyboard changes the size, but never the orientation. */
class Viewport {
  private readonly resized = new Listeners<[Size]>();
  private readonly turned = new Listeners<[{ landscape: boolean }]>();
  /**
   * Needs `resized` to be initialised above it, just as `orientation` needs `turned`.
   */
  readonly resize = { width: innerWidth, height: innerHeight, ...handlersOf(this.resized) };
  readonly orientation = { landscape: false, portrait: true, ...handlersOf(this.turned) };

  private recorded: Size = { width: innerWidth, height: innerHeight };
  private isResized = false;
  private isTurning = false;
  private isKeyboardOpen = false;
  /**
   * Makes the first height change count as the start of a new move.
   */
  private lastResize = Number.NEGATIVE_INFINITY;
  private notifyTimer?: number;
  private settleTimer?: number;

  /** `hasKeyboard`: an on-screen one. `isGuarded`: this browser reports false sizes while a field has the focus. */
  constructor(private readonly device: { hasKeyboard: boolean; isGuarded: boolean }) {
    this.readOrientation();
    addEventListener("resize", () => this.onResize());
    addEventListener("orientationchange", () => {
      this.isTurning = true;
      this.notifySoon();
    });
  }

  private onResize(): void {
    const isTyping = /^(INPUT|TEXTAREA|SELECT)$/.test(document.activeElement?.tagName ?? "");
    if (this.device.isGuarded && isTyping && !this.isTurning) return;
    const { width, height } = this.recorded;
    if (innerWidth === width && innerHeight === height) return;

    // A keyboard leaves the width alone. From 800 to 500 high it counts as open; 500 to 520 within
    // 300 ms changes nothing; 520 to 800 a second later closes it.
    if (innerWidth !== width) this.isKeyboardOpen = false;
    else if (Date.now() - this.lastResize > KEYBOARD_MOVE) this.isKeyboardOpen = innerHeight < height;
    this.recorded = { width: innerWidth, height: innerHeight };
    this.lastResize = Date.now();
    this.isResized = true;

    clearTimeout(this.settleTimer);
    this.settleTimer = window.setTimeout(() => {
      this.isTurning = false;
    }, SETTLE_DELAY);
    this.notifySoon();
  }

  private notifySoon(): void {
    clearTimeout(this.notifyTimer);
    this.notifyTimer = window.setTimeout(() => this.notify(), NOTIFY_DELAY);
  }

  private notify(): void {
    const wasLandscape = this.orientation.landscape;
    // A window 400 wide and 700 high, cut to 350 by the keyboard, would pass for landscape, so the
    // old orientation is kept unless a turn is going on.
    if (!(this.device.hasKeyboard && this.isKeyboardOpen) || this.isTurning) this.readOrientation();
    const { landscape } = this.orientation;
    // Changes the record in place, so references to it stay valid.
    Object.assign(this.resize, this.recorded);
    if (landscape !== wasLandscape) this.turned.call({ landscape });
    if (this.isResized) this.resized.call({ ...this.recorded });
    this.isResized = false;
  }

  private readOrientation(): void {
    // A square window counts as portrait.
    this.orientation.landscape = innerWidth > innerHeight;
    this.orientation.portrait = !this.orientation.landscape;
  }
}

/** The operations by which apps attach and detach their handlers. */
function handlersOf<Change>(listeners: Listeners<[Change]>) {
  return {
    attachHandler: (handler: (change: Change) => void, listener?: unknown) => listeners.add(handler, listener),
    detachHandler: (handler: (change: Change) => void, listener?: unknown) => listeners.remove(handler, listener),
  };
}

export default Viewport;
