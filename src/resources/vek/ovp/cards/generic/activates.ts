import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";

/** Whether a key press works what has the focus. If so, it is used up: nothing further out acts on it again. */
export default function activates(event: ControlEvent): boolean {
  const isKey = (event.keyCode === KeyCodes.ENTER || event.keyCode === KeyCodes.SPACE) && !event.shiftKey;
  if (!isKey || event.isMarked()) return false;
  event.preventDefault();
  event.setMarked();
  return !(event.originalEvent as KeyboardEvent | undefined)?.repeat;
}
