export type Point = [x: number, y: number];

/** A point of the node: by default its middle, else from its upper left corner, or with negative values from the opposite one. */
export function pointIn(node: Element, x?: number, y?: number): Point {
  const { left, top, right, bottom } = node.getBoundingClientRect();
  const along = (from: number, to: number, by = (to - from) / 2) => (by < 0 ? to : from) + by;
  return [along(left, right, x), along(top, bottom, y)];
}

/** Sends one event of the mouse or of a finger. */
export function send(target: EventTarget, type: string, [clientX, clientY]: Point): void {
  // Without the view, the event's place in the page would leave out how far the page is scrolled.
  const init = { bubbles: true, cancelable: true, view: window };
  if (!type.startsWith("touch")) return void target.dispatchEvent(new MouseEvent(type, { ...init, clientX, clientY }));
  const changedTouches = [
    new Touch({ identifier: 1, target, clientX, clientY, pageX: clientX + scrollX, pageY: clientY + scrollY }),
  ];
  target.dispatchEvent(
    new TouchEvent(type, { ...init, changedTouches, touches: type === "touchend" ? [] : changedTouches }),
  );
}

/** Presses the mouse and moves it. @returns The function that releases it. */
export function drag(node: Element, from: Point, to: Point): () => void {
  send(node, "mousedown", from);
  for (let step = 0; step < 3; step++) send(node, "mousemove", to);
  return () => send(node, "mouseup", to);
}
