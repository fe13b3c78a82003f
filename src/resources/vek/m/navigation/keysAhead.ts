import redirectKey from "vek/ui/core/input/redirectKey";
import dom from "vek.util.dom";
import type { Movement } from "./transitions";

const MODIFIERS = ["Shift", "Control", "Alt", "Meta", "AltGraph"];
const PRESSING_KEYS = ["Enter", " "];

/**
 * Who leaves a page by key goes on at once, and means the next one: the first key has that come in without delay. A press
 * is meant for nothing there, since nobody has seen it yet.
 *
 * @param finish What the movement has returned.
 */
export default function keysAhead(stroke: KeyboardEvent, left: Element | null, finish: ReturnType<Movement>): void {
  if (!dom.containsOrEquals(left, stroke.target) || MODIFIERS.includes(stroke.key)) return;
  if (stroke.key === "Escape") {
    // It may close the dialog that the pages are in.
    redirectKey(stroke, left?.parentElement);
    return;
  }
  if (typeof finish === "function" && !PRESSING_KEYS.includes(stroke.key)) finish();
  if (!dom.containsOrEquals(left, document.activeElement)) {
    redirectKey(stroke);
    return;
  }
  stroke.stopImmediatePropagation();
  stroke.preventDefault();
}
