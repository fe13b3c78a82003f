import type Control from "vek/ui/core/Control";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import PseudoEvents, { type PseudoEventName } from "vek.util.pseudoevents";

/** What handlers such as `ontap` and `onvekenter` get. Members that do not fit the kind of event are undefined. */
export interface ControlEvent {
  type: string;
  target: HTMLElement;
  currentTarget: HTMLElement;
  relatedTarget?: HTMLElement | null;
  /** The innermost control around the target. */
  srcControl: Control;
  /** In `onvekfocusleave`: the control that has the focus now. */
  relatedControlId?: string | null;
  /** The browser's event; for a touch made from the mouse and for a tap, the one behind it. */
  originalEvent?: Event;
  timeStamp: number;
  key: string;
  keyCode: number;
  which: number;
  shiftKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  metaKey: boolean;
  button?: number;
  pageX: number;
  pageY: number;
  clientX: number;
  clientY: number;
  touches: ArrayLike<TouchPoint>;
  targetTouches: ArrayLike<TouchPoint>;
  changedTouches: ArrayLike<TouchPoint>;
  preventDefault(): void;
  isDefaultPrevented(): boolean;
  stopPropagation(): void;
  isPropagationStopped(): boolean;
  stopImmediatePropagation(): void;
  isImmediatePropagationStopped(): boolean;
  /** Leaves a note for later handlers; without a key, that the event has been handled. */
  setMarked(key?: string, value?: unknown): void;
  isMarked(key?: string): boolean;
  getMark(key?: string): unknown;
  getPseudoTypes(): PseudoEventName[];
  isPseudoType(name: PseudoEventName): boolean;
}

export type TouchPoint = Pick<Touch, "identifier" | "target" | "pageX" | "pageY" | "clientX" | "clientY">;

type Listener = (event: ControlEvent) => unknown;

const definitions = Object.values(PseudoEvents);

/** Marks stand on the browser's event, where all its wrappers and the app's own listeners find them. */
const marksOf = (event: ControlEvent) => (event.originalEvent ?? event) as unknown as Record<string, unknown>;
const markName = (key = "handled") => `_vekui_${key === "handled" ? "handledByControl" : key}`;

Object.assign(jQuery.Event.prototype, {
  setMarked(key, value = true) {
    marksOf(this)[markName(key)] = value;
  },

  getMark(key) {
    return marksOf(this)[markName(key)];
  },

  isMarked(key) {
    return Boolean(this.getMark(key));
  },

  getPseudoTypes() {
    // While a pseudo event is delivered, `type` is its name.
    const type = PseudoEvents[this.type as PseudoEventName]?.aTypes[0] ?? this.type;
    if (type !== "keydown" && type !== "click") return [];
    return definitions
      .filter(({ aTypes, fnCheck }) => aTypes.includes(type) && fnCheck(this))
      .map(({ sName }) => sName);
  },

  isPseudoType(name) {
    return this.getPseudoTypes().includes(name);
  },
} satisfies Partial<ControlEvent> & ThisType<ControlEvent>);

// On the body and the document, browsers would otherwise ignore a handler that keeps the page from scrolling.
for (const type of ["touchstart", "touchmove"]) {
  jQuery.event.special[type] = {
    setup(_data: unknown, _namespaces: unknown, listener: unknown) {
      (this as unknown as EventTarget).addEventListener(type, listener as EventListener, { passive: false });
    },
  };
}

const events = {
  /** The browser events that reach controls. */
  ControlEvents: [
    ...["click", "dblclick", "contextmenu", "mousedown", "mouseup", "mouseover", "mouseout"],
    ...["touchstart", "touchmove", "touchend", "touchcancel", "tap", "swipe", "swipeleft", "swiperight"],
    ...["focusin", "focusout", "keydown", "keypress", "keyup", "compositionstart", "compositionend"],
    ...["input", "change", "select", "selectstart", "cut", "copy", "paste"],
    ...["dragstart", "dragenter", "dragover", "dragleave", "dragend", "drop"],
  ],

  /** "SIM" where all touch events are made from the mouse. */
  touchEventMode: (navigator.maxTouchPoints > 0 ? "ON" : "SIM") as "ON" | "SIM" | "OFF",

  /** An event for controls that no browser event stands behind. */
  createEvent: (type: string, members?: object): ControlEvent => jQuery.Event(type, members ?? {}) as never,

  /** Listens to all user input in the page. */
  bindAnyEvent(listener: Listener): void {
    jQuery(document).on(events.ControlEvents.join(" "), listener as never);
  },

  unbindAnyEvent(listener: Listener): void {
    if (listener) jQuery(document).off(events.ControlEvents.join(" "), listener as never);
  },

  /** Whether a mouseover or mouseout crossed the node's edge, and not only one inside it. */
  checkMouseEnterOrLeave: (event: Pick<ControlEvent, "type" | "relatedTarget">, node?: Node | null): boolean =>
    (event.type === "mouseover" || event.type === "mouseout") && !dom.containsOrEquals(node, event.relatedTarget),
};

const { createEvent: _, ...published } = events;
type Published = typeof published;

declare global {
  interface VekUtil extends Published {}
}

Object.assign(vek.util, published);

export default events;
