/*
 * Turns the events of one gesture into calls on the engine. `press` records where it starts,
 * `move` decides whether it is a drag or scrolling and shifts the strip along, and `release` turns
 * the page or lets the strip spring back. A gesture once judged to be scrolling stays so until the
 * next press.
 */
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ControlEvent } from "vek.util.events";
import type Engine from "./Engine";
import Utils from "./Utils";

/** Controls that are dragged sideways themselves. */
const OWN_GESTURES = ["vek.m.Slider", "vek.m.Switch", "vek.m.IconTabBar"];

/** Follows a finger or the mouse across an engine's strip, and turns the page when it lets go. */
export default class Drag {
  /** Whether the last gesture has moved the strip. */
  isEngaged = false;
  private readonly engine: Engine;
  private isPressed = false;
  private isCancelled = false;
  private start = { x: 0, y: 0 };
  /** Positive when the finger has gone left. */
  private distance = 0;
  private width = 0;

  constructor(engine: Engine) {
    this.engine = engine;
  }

  press(event: ControlEvent): void {
    if (event.isMarked("delayedMouseEvent")) return;
    event.setMarked();
    // Reset here and not in `release`, because the engine's click handler still reads it after the
    // finger has lifted.
    this.isEngaged = false;
    this.isCancelled = hasOwnGesture(event.target);
    if (this.isCancelled) return;
    this.isPressed = true;
    this.start = Utils.getCursorPosition(event);
    this.distance = 0;
    this.width = this.engine.element?.offsetWidth ?? 0;
    // Without transitions the strip follows the finger at once. `release` switches them on again
    // before the strip travels.
    this.engine._disableAnimation();
  }

  move(event: ControlEvent): void {
    if (!this.isPressed || this.isCancelled || event.isMarked("delayedMouseEvent")) return;
    event.setMarked();
    const { x, y } = Utils.getCursorPosition(event);
    const [across, along] = [Math.abs(this.start.x - x), Math.abs(this.start.y - y)];
    const { dragRadius } = this.engine.options;
    // Once engaged it stays so, even if the finger comes back to where it started.
    this.isEngaged ||= across > along && across > dragRadius;
    if (!this.isEngaged) {
      // Mostly vertical: the gesture is left to the page's scrolling.
      this.isCancelled = along > across && along > dragRadius;
      return;
    }
    event.preventDefault();
    this.distance = this.start.x - x;
    // Beyond its ends the strip gives way less and less.
    const end = this.isForward() ? this.engine._length : 1;
    // With a width of 300, a pull of 100 moves the strip by 100 * 300 / 400 = 75 pixels.
    if (this.engine._index === end) this.distance *= this.width / (across + this.width);
    this.engine.shift(-this.distance);
  }

  release(event: ControlEvent): void {
    if (!this.isPressed || event.isMarked("delayedMouseEvent")) return;
    event.setMarked();
    const { engine } = this;
    this.isPressed = false;
    engine._enableAnimation();
    const isTurned = !this.isCancelled && event.type !== "touchcancel";
    // With a `moveRadius` of 20, a distance of 20 springs back and 21 turns the page. At the ends
    // the damped distance is compared.
    if (!isTurned || Math.abs(this.distance) <= engine.options.moveRadius) engine.shift(0);
    else if (this.isForward()) engine.next();
    else engine.prev();
  }

  private isForward(): boolean {
    // Going left means forward, and in a right-to-left layout backward.
    return this.distance > 0 !== this.engine.getRTL();
  }
}

function hasOwnGesture(target: HTMLElement): boolean {
  const metadata = ElementRegistry.closest(target)?.getMetadata();
  return target.closest(".vekMITH") !== null || OWN_GESTURES.some((name) => metadata?.isKindOf(name));
}
