/*
 * Helpers without state for the carousel: they read the pointer's place from an event, move an
 * element sideways and switch its transitions. Loading the module also adds touch and transform
 * flags to `jQuery.support`.
 */
import jQuery from "vek/ui/thirdparty/jquery";

type Point = { clientX: number; clientY: number };
type PointerSource = Partial<Point> & { touches?: ArrayLike<Point>; originalEvent?: unknown };

const Utils = {
  events: { down: "touchstart mousedown", move: "touchmove mousemove", up: "touchend touchcancel mouseup" },

  // Takes a jQuery event or a native one. Of several fingers the first counts; without touches the
  // event's own coordinates are used.
  getCursorPosition(event: PointerSource): { x: number; y: number } {
    const native = (event.originalEvent ?? event) as PointerSource;
    const { clientX, clientY } = native.touches?.[0] ?? (native as Point);
    return { x: clientX, y: clientY };
  },

  /** The name by which the browser knows a style property, given with a capital. */
  getProperty(name: string): string | undefined {
    const { style } = document.createElement("div");
    return ["Webkit", "Moz", "O", "ms", ""].map((prefix) => prefix + name).find((property) => property in style);
  },

  translateX(element: HTMLElement, distance: number | string): void {
    // A number is taken as pixels, a string must bring its unit: 40 becomes "40px", "50%" stays.
    element.style.transform = `translate3d(${typeof distance === "number" ? `${distance}px` : distance}, 0, 0)`;
  },

  setTransitions(element: HTMLElement, isOn: boolean): void {
    // The inline "0s" overrides the style sheet, whose duration applies again once it is removed.
    element.style.transitionDuration = isOn ? "" : "0s";
  },

  requestAnimationFrame: (callback: FrameRequestCallback): number => window.requestAnimationFrame(callback),
};

Object.assign(jQuery.support, { touch: "ontouchend" in document, transform: true, transform3d: true });

export default Utils;
