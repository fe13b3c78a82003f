import type Lifetime from "vek/ui/util/Lifetime";

/** Milliseconds. */
const HOLD_TIME = 500;
/** Pixels by which a resting finger may wander. */
const SLACK = 16;

/**
 * Tells of a finger that is held where the browser makes no "contextmenu" of it. iOS never does. Others begin a drag
 * instead where they can, and one that ends where it began counts too. The next press ends the lifetime.
 *
 * @param onDragged The finger was meant to drag after all: some people's tablets wait longer than this before they begin.
 */
export default function whenHeld(
  press: PointerEvent,
  lifetime: Lifetime,
  onHeld: () => void,
  onDragged: () => void,
): void {
  const first = { capture: true, passive: false };
  const waiting = lifetime.renew("waiting");
  const tell = () => {
    waiting.end();
    // Lifting the finger would be a click.
    lifetime.listen(window, "touchend", (event) => event.cancelable && event.preventDefault(), first);
    lifetime.listen(window, "dragover", (event) => hasLeft(event) && onDragged(), first);
    onHeld();
  };
  const hasLeft = ({ clientX, clientY }: MouseEvent) =>
    Math.hypot(clientX - press.clientX, clientY - press.clientY) > SLACK;

  lifetime.listen(window, "pointerdown", () => lifetime.end(), first);
  waiting.start("hold", HOLD_TIME, tell);
  for (const type of ["pointerup", "contextmenu"]) waiting.listen(window, type, () => waiting.end(), first);
  waiting.listen(window, "pointercancel", () => waiting.cancel("hold"), first);
  waiting.listen(window, "dragover", (event) => hasLeft(event) && waiting.end(), first);
  waiting.listen(window, "dragend", () => waiting.start("hold", 0, tell), first);
}
