import formerRecords from "vek/ui/base/managed/formerRecords";
import jQuery from "vek/ui/thirdparty/jquery";
import isolate from "vek/ui/util/isolate";
import events, { type ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import trace from "vek.util.trace";
import type Control from "../Control";
import ElementRegistry from "../ElementRegistry";
import "./fastNavigation";
import "./focusRing";
import gestures from "./gestures";
import "./turnedField";
import "./userKeys";

const AREA_ATTRIBUTE = "data-vek-ui-area";
const TYPES = events.ControlEvents.join(" ");
/** The events that begin a step of the user's, where those are measured. */
const STEP_TYPES = ["tap", "keydown", "change"];

/** The events with which the user turns to a control. */
const ACTS = ["touchstart", "mousedown", "click", "focusin", "keydown", "paste"];

/** An area inside another one keeps its events to itself. */
const delivered = new WeakSet<object>();
let silenced = 0;

/** Brings browser events to controls, with one listener for each type of event and UI area. */
const eventDelivery = {
  listen(root: HTMLElement): void {
    root.setAttribute(AREA_ATTRIBUTE, root.id);
    jQuery(root).on(TYPES, receive as never);
  },

  stopListening(root: HTMLElement): void {
    root.removeAttribute(AREA_ATTRIBUTE);
    jQuery(root).off(TYPES, receive as never);
  },

  /** Hands the event to each element around its target, from the inside out; pseudo events go first. */
  deliver(event: ControlEvent): void {
    const ownType = event.type;
    const path = pathOf(event.target);
    if (path.length === 0) return;
    const types = [...event.getPseudoTypes().filter((type) => type !== ownType), ownType];
    const { currentTarget } = event;
    event.srcControl = path[0].element as Control;
    try {
      for (const { element, node } of path) {
        event.currentTarget = node;
        for (const type of types) {
          event.type = type;
          if (!element.bIsDestroyed) isolate(() => element._handleEvent(event));
        }
        if (event.isPropagationStopped()) break;
      }
    } finally {
      Object.assign(event, { type: ownType, currentTarget });
    }
  },

  /** Replaces markup. A control does not lose the focus just because its old node does. */
  silently(change: () => void): void {
    silenced++;
    try {
      change();
    } finally {
      silenced--;
    }
  },
};

function receive(event: ControlEvent): void {
  if (silenced > 0 || delivered.has(event)) return;
  // Each listener gets its own wrapper of a browser's event; a triggered event is the same for all.
  const native = event.originalEvent?.type === event.type ? event.originalEvent : undefined;
  if (native && delivered.has(native)) return;
  delivered.add(native ?? event);
  if (event.type.startsWith("key") && !event.keyCode) event.keyCode = event.which ||= codeOfKey(event.key);
  const acted = ACTS.includes(event.type) && ElementRegistry.closest(event.target);
  if (acted) formerRecords.leave(acted);
  const isStep = STEP_TYPES.includes(event.type) && trace.interaction.getActive();
  if (isStep) {
    trace.interaction.notifyEventStart(event);
    trace.interaction.notifyEventEnd();
    trace.interaction.notifyStepStart(ElementRegistry.closest(event.target));
  }
  gestures.pass(event, eventDelivery.deliver);
  if (isStep) trace.interaction.notifyStepEnd();
}

/** Events that are made by scripts often name only the key: "ArrowDown" is ARROW_DOWN. */
function codeOfKey(key = ""): number {
  const name =
    key === " "
      ? "SPACE"
      : key
          .replace(/([a-z])([A-Z])/, "$1_$2")
          .replace(/^\d$/, "DIGIT_$&")
          .toUpperCase();
  return KeyCodes[name as keyof typeof KeyCodes] ?? 0;
}

/** Known before the first handler runs, since that may draw the controls anew. */
function pathOf(target: Node) {
  const path = [];
  for (let node: Node | null = target; node; node = node.parentNode) {
    if (!(node instanceof Element)) continue;
    if (node.hasAttribute(AREA_ATTRIBUTE) && node !== target) break;
    const element = ElementRegistry.byId(node.getAttribute("data-vek-ui"));
    if (element) path.push({ element, node: node as HTMLElement });
  }
  return path;
}

// No key tells of a word that a phone proposes, and it is meant for the next record too.
window.addEventListener(
  "beforeinput",
  ({ target }) => {
    const acted = ElementRegistry.closest(target as Node);
    if (acted) formerRecords.leave(acted);
  },
  true,
);

export default eventDelivery;
