export type PointerInput = MouseEvent | TouchEvent;

/** Where the mouse or the finger is. */
export default function pointOf(event: PointerInput): Pick<MouseEvent, "clientX" | "clientY" | "pageX" | "pageY"> {
  return "changedTouches" in event ? event.changedTouches[0] : event;
}
