import shownRecords from "vek/ui/base/shownRecords";
import jQuery from "vek/ui/thirdparty/jquery";
import events, { type ControlEvent, type TouchPoint } from "vek.util.events";
import type Element from "../Element";
import ElementRegistry from "../ElementRegistry";
import pressSeries from "./pressSeries";

type Deliver = (event: ControlEvent) => void;

/** What a finger has touched, before anybody heard of that. */
interface Touched {
  /** With an id, by which it can be found again when it has been drawn anew. */
  node: HTMLElement;
  /** Among all that the node scrolls with. */
  left: number;
  top: number;
  /** The finger's distance from the node's corner. */
  across: number;
  along: number;
}

/** From the moment that a finger or a mouse button goes down until its tap. */
interface Press {
  start: ControlEvent;
  x: number;
  y: number;
  element: Element | undefined;
  /** Tells whether the element still stands for the record that it was pressed on, or another one does in its place. */
  isStill: (present?: Element | null) => boolean;
  canTap: boolean;
}

/** Browsers make a click of a finger that goes less far, as one in a glove does. */
const TAP_SLOP = 16;
const SWIPE = { minAcross: 30, maxAlong: 75, maxDuration: 1000 };
const MOUSE_ECHO = { maxDelay: 1000, maxDistance: 25 };
const DOUBLE_TAP = { maxDelay: 400, maxDistance: 25 };
const COPIED = ["button", "which", "shiftKey", "ctrlKey", "altKey", "metaKey"] as const;

let press: Press | undefined;
let touched: Touched | undefined;
let lastTouch: { point: TouchPoint; time: number } | undefined;
let mouseTracking: AbortController | undefined;
/** Whether the mouse button went down only because a finger had tapped. */
let isPressEcho = false;

/** Lets controls treat finger and mouse alike: the mouse makes touch events too, and both make taps and swipes. */
const gestures = {
  /** Delivers the event together with those that follow from it, each in its turn. */
  pass(event: ControlEvent, deliver: Deliver): void {
    if (event.type === "click") onClick(event);
    else if (event.type === "mousedown" && !event.isMarked("delayedMouseEvent")) onMouseDown(event, deliver);
    deliver(event);
    if (event.type.startsWith("touch") && event.changedTouches?.length) onTouch(event);
  },
};

function begin(start: ControlEvent, { clientX, clientY }: TouchPoint | ControlEvent): Press {
  const element = ElementRegistry.closest(start.target);
  press = {
    start,
    x: clientX,
    y: clientY,
    element,
    isStill: shownRecords.rememberContexts(element),
    canTap: !start.button,
  };
  return press;
}

/** A "Delete" that was pressed on one record must not hit another that has come under the finger. */
function isOnRecord({ element, isStill }: Press, target: HTMLElement): boolean {
  return element?.bIsDestroyed ? isStill(ElementRegistry.closest(target) ?? null) : isStill();
}

function onTouch(event: ControlEvent): void {
  const point = event.changedTouches[0];
  if (event.type === "touchstart" && event.touches.length <= 1) {
    const begun = begin(event, point);
    event.target.addEventListener("touchend", (end) => endOnFormerNode(begun, end), { once: true });
  } else if (event.type === "touchstart" || event.type === "touchcancel") press = undefined;
  if (!press) return;
  if (Math.hypot(point.clientX - press.x, point.clientY - press.y) > TAP_SLOP) press.canTap = false;
  if (event.type !== "touchend") return;
  const ended = press;
  swipe(ended, event, point);
  // The browser sends no click after a touch whose default was prevented.
  if (ended.start.isDefaultPrevented() || event.isDefaultPrevented()) tap(ended, event, point);
  else if (ended.canTap) keepToTouched(ended, event);
}

/** The page never hears that a finger has left a node which has been drawn anew since. */
function endOnFormerNode(ended: Press, end: TouchEvent): void {
  const [{ clientX, clientY }] = end.changedTouches;
  noteEnd(end);
  const isStill = Math.hypot(clientX - ended.x, clientY - ended.y) <= TAP_SLOP;
  if (press === ended && ended.canTap && isStill && !ended.start.target.isConnected) keepToTouched(ended, end);
}

/**
 * When what is above it has become smaller or larger meanwhile, another control lies under the finger. The browser would
 * press that one.
 */
function keepToTouched(ended: Press, end: Pick<Event, "preventDefault">): void {
  const { start, x, y } = ended;
  // What has changed since would be drawn before the browser presses.
  if (vek.ui.getCore()._sRerenderTimer) vek.ui.getCore().applyChanges();
  const node = touched && (touched.node.isConnected ? touched.node : document.getElementById(touched.node.id));
  if (!touched || !node || !hasSlippedAway(node, touched, x, y)) return;
  end.preventDefault();
  if (!isOnRecord(ended, node)) return;
  const { left, top } = node.getBoundingClientRect();
  const place = { clientX: left + touched.across, clientY: top + touched.along };
  focusAround(node);
  const target = start.target.isConnected ? start.target : node;
  target.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, ...place }));
}

function hasSlippedAway(node: HTMLElement, { left, top }: Touched, x: number, y: number): boolean {
  const now = touch(node, x, y);
  const { width, height } = node.getBoundingClientRect();
  const isOutside = now.across < 0 || now.across > width || now.along < 0 || now.along > height;
  return isOutside && width > 0 && Math.hypot(now.left - left, now.top - top) > 1;
}

function touch(target: HTMLElement, x: number, y: number): Touched {
  const node = target.closest<HTMLElement>("[id]") ?? target;
  let { left, top } = node.getBoundingClientRect();
  const [across, along] = [x - left, y - top];
  for (let outer = node.parentElement; outer; outer = outer.parentElement) {
    left += outer.scrollLeft;
    top += outer.scrollTop;
  }
  return { node, left, top, across, along };
}

/** As a press does. */
function focusAround(target: HTMLElement): void {
  for (let node: HTMLElement | null = target; node; node = node.parentElement) {
    node.focus({ preventScroll: true });
    if (document.activeElement === node) return;
  }
}

function onMouseDown(down: ControlEvent, deliver: Deliver): void {
  mouseTracking?.abort();
  mouseTracking = new AbortController();
  const tracking = mouseTracking;
  const current = begin(down, down);
  // Like a finger's, the later events go to where the press began.
  const simulate = (type: string, source: ControlEvent) => {
    const target = down.target.isConnected ? down.target : current.element?.getDomRef();
    if (target) deliver(asTouch(type, source, target));
  };
  const follow = (type: string, handle: (event: ControlEvent) => void) =>
    window.addEventListener(type, (native) => handle(wrap(native)), { capture: true, signal: tracking.signal });

  follow("mousemove", (move) => simulate("touchmove", move));
  follow("mouseup", (up) => {
    tracking.abort();
    simulate("touchend", up);
    swipe(current, up, up);
    if (down.target.isConnected || !current.canTap || !isOnRecord(current, up.target)) return;
    if (ElementRegistry.closest(up.target) !== current.element && !pressSeries.isOn(up.target)) return;
    // The browser makes none when the pressed node has been drawn anew in the meantime. All that waits for one gets it.
    up.target.dispatchEvent(new MouseEvent("click", up.originalEvent));
  });
  // After these, the page never sees the button go up.
  for (const type of ["contextmenu", "dragend"]) {
    follow(type, (end) => {
      tracking.abort();
      simulate("touchcancel", end);
    });
  }
  simulate("touchstart", down);
}

/** A click that a key caused is no tap: controls handle keys themselves. */
function onClick(click: ControlEvent): void {
  if (press && !isOnRecord(press, click.target)) press.canTap = false;
  if (click.originalEvent?.isTrusted) {
    if (press) tap(press, click, click);
  } else if (press?.canTap !== false || press.start.target !== click.target) {
    trigger("tap", click, click, click.target);
  }
  press = undefined;
}

function tap(ended: Press, source: ControlEvent, point: TouchPoint | ControlEvent): void {
  if (!ended.canTap || !isOnRecord(ended, source.target)) return;
  ended.canTap = false;
  trigger("tap", source, point, source.target);
}

function swipe(ended: Press, end: ControlEvent, point: TouchPoint | ControlEvent): void {
  const across = point.clientX - ended.x;
  const along = Math.abs(point.clientY - ended.y);
  const isSideways = Math.abs(across) >= SWIPE.minAcross && along < Math.min(SWIPE.maxAlong, Math.abs(across));
  if (!isSideways || end.timeStamp - ended.start.timeStamp > SWIPE.maxDuration) return;
  ended.canTap = false;
  for (const type of ["swipe", across < 0 ? "swipeleft" : "swiperight"]) trigger(type, end, point, ended.start.target);
}

/** Through the page, so that handlers on nodes get it as well. */
function trigger(type: string, source: ControlEvent, point: TouchPoint | ControlEvent, target: HTMLElement): void {
  jQuery(target).trigger(derivedEvent(type, source, point, target) as never);
}

function asTouch(type: string, mouse: ControlEvent, target: HTMLElement): ControlEvent {
  const event = derivedEvent(type, mouse, mouse, target);
  const { pageX, pageY, clientX, clientY } = mouse;
  const changedTouches = [{ identifier: 1, target, pageX, pageY, clientX, clientY }];
  const touches = type === "touchstart" || type === "touchmove" ? changedTouches : [];
  return Object.assign(event, { touches, targetTouches: touches, changedTouches });
}

/** Shares the marks and the default action with its source, but not the way through the page. */
function derivedEvent(type: string, source: ControlEvent, point: TouchPoint | ControlEvent, target: HTMLElement) {
  const { pageX, pageY, clientX, clientY } = point;
  return events.createEvent(type, {
    ...Object.fromEntries(COPIED.map((name) => [name, source[name]])),
    ...{ target, pageX, pageY, clientX, clientY },
    originalEvent: source.originalEvent,
    // Keeps a stop from reaching the original event.
    isSimulated: true,
    preventDefault: () => source.preventDefault(),
    isDefaultPrevented: () => source.isDefaultPrevented(),
  });
}

function wrap(native: Event): ControlEvent {
  return (jQuery.event as unknown as { fix(native: Event): ControlEvent }).fix(native);
}

/** Whether the event comes so soon after the last touch, and so near it, that both belong together. */
function followsTouch(time: number, point: TouchPoint | MouseEvent, limit: typeof MOUSE_ECHO): boolean {
  if (!lastTouch || time - lastTouch.time > limit.maxDelay) return false;
  const { clientX, clientY } = lastTouch.point;
  return Math.hypot(point.clientX - clientX, point.clientY - clientY) <= limit.maxDistance;
}

function noteEnd({ changedTouches, timeStamp }: TouchEvent): void {
  if (changedTouches?.length) lastTouch = { point: changedTouches[0], time: timeStamp };
}

/** Browsers repeat a tap as mouse events, for pages that know no touch. */
function onMouse(mouse: MouseEvent): void {
  // A drag can end where a finger has just been: a release belongs to its press, wherever it is.
  const isEcho = mouse.type === "mouseup" ? isPressEcho : followsTouch(mouse.timeStamp, mouse, MOUSE_ECHO);
  if (mouse.type !== "mouseover") isPressEcho = isEcho && mouse.type === "mousedown";
  if (isEcho) wrap(mouse).setMarked("delayedMouseEvent");
  else if (mouse.type === "mousedown") pressSeries.take(mouse, mouse.detail > 1);
}

for (const type of ["mouseover", "mousedown", "mouseup"] as const) window.addEventListener(type, onMouse, true);
window.addEventListener(
  "touchstart",
  (start) => {
    const { touches, timeStamp } = start;
    if (touches?.length !== 1) return;
    const [{ target, clientX, clientY }] = touches;
    touched = touch(target as HTMLElement, clientX, clientY);
    pressSeries.take(start, followsTouch(timeStamp, touches[0], DOUBLE_TAP));
  },
  { capture: true, passive: true },
);
window.addEventListener("touchend", noteEnd, true);
window.addEventListener("keydown", () => (press = undefined), true);

export default gestures;
