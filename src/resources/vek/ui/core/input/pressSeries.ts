import type ManagedObject from "vek/ui/base/ManagedObject";
import shownRecords from "vek/ui/base/shownRecords";
import userPress from "vek/ui/base/userPress";
import type Element from "../Element";
import ElementRegistry from "../ElementRegistry";
import typingOn from "./typingOn";

/** What a press has hit. */
interface Hit {
  /** The id of the innermost control, or else the node. */
  thing: unknown;
  /** Of the row around it. */
  record: unknown;
  /** In a row, which may be built anew after each press: how the user knows the control. */
  look: string | undefined;
}

/** Milliseconds between two strokes of a key that are meant as one. */
const KEY_PAUSE = 400;
const PRESSING_KEYS = ["Enter", " "];
const HELD_KEYS = [...PRESSING_KEYS, "Escape", "Delete", "Backspace"];
const ENDS = ["touchend", "touchcancel", "mouseup", "keyup"];
const LATER_EVENTS = [...ENDS, "touchmove", "click", "dblclick", "keypress"];

/** Of the present series. */
let first: Hit | undefined;
let lastStroke: KeyboardEvent | undefined;

/**
 * Who double-clicks "Edit" doesn't mean the "Save" that stands there by the second click. So each press of a quick series
 * counts for what the first has hit, or for nothing. Scripts press each thing for itself, and so do assistive tools, which
 * click without a press.
 */
const pressSeries = {
  /** Before anybody else hears of the press. */
  take(start: Event, goesOn: boolean): void {
    if (!start.isTrusted) return;
    userPress.note(goesOn);
    const hit = hitBy(start.target);
    if (!goesOn) first = hit;
    else if (!first || !isSame(first, hit)) refuse(start);
  },

  /** Whether the node is what the series has hit, or has been built in its place since. */
  isOn: (target: EventTarget | null): boolean => !!first && isSame(first, hitBy(target)),

  /** For a key that has done its work, and led to where the next stroke is meant. */
  startAnew(): void {
    lastStroke = undefined;
  },

  /** For what leads to another page: "Back" stands there, too, but would lead on from it. */
  end(): void {
    first = undefined;
  },
};

function hitBy(target: EventTarget | null): Hit {
  const element = ElementRegistry.closest(target);
  const record = recordOfRow(element);
  return { thing: element?.getId() ?? target, record, look: element && record ? lookOf(element) : undefined };
}

function lookOf(element: Element): string {
  const node = element.getDomRef();
  return `${element.getMetadata().getName()} ${node?.ariaLabel ?? node?.textContent}`;
}

const isSame = (one: Hit, other: Hit) =>
  one.record === other.record && (one.thing === other.thing || (one.look !== undefined && one.look === other.look));

/** Rows change their records, and a deleted one's successor is not meant. But a page's "Next" may be pressed fast. */
function recordOfRow(element: ManagedObject | undefined): unknown {
  for (let part = element; part?.oParent; part = part.oParent) {
    const rows = part.oParent.getBindingInfo(part.sParentAggregationName ?? "");
    if (rows) return shownRecords.behind(part.getBindingContext(rows.model));
  }
  return undefined;
}

/** The press means nothing, up to its click. */
function refuse(start: Event): void {
  const rest = new AbortController();
  const options = { capture: true, passive: false, signal: rest.signal };
  // The clicks come together with the end.
  for (const type of ENDS) window.addEventListener(type, () => setTimeout(() => rest.abort()), options);
  for (const type of LATER_EVENTS) window.addEventListener(type, stop, options);
  stop(start);
}

function stop(event: Event): void {
  event.stopImmediatePropagation();
  // The finger may have come to scroll.
  if (event.cancelable && !["touchstart", "touchmove"].includes(event.type)) event.preventDefault();
}

/** What keys do to a text they go on doing while they are held. Elsewhere each press counts once, and Escape everywhere. */
function isHeldInVain({ key, repeat, target }: KeyboardEvent): boolean {
  if (!repeat || !HELD_KEYS.includes(key) || !(target instanceof HTMLElement) || target === document.body) return false;
  if (key === "Escape" || !target.matches(":read-write")) return true;
  const isLine = target instanceof HTMLInputElement;
  // Before the text there may be tokens.
  return isLine && (key === "Enter" || (key === "Backspace" && target.selectionEnd === 0));
}

function onKey(stroke: KeyboardEvent): void {
  if (stroke.isTrusted && isHeldInVain(stroke)) {
    stop(stroke);
    return;
  }
  if (stroke.isTrusted && typingOn.isPressUnseen(stroke)) {
    refuse(stroke);
    return;
  }
  if (stroke.isTrusted && typingOn.isStray(stroke)) {
    stop(stroke);
    return;
  }
  typingOn.note(stroke);
  const last = lastStroke;
  lastStroke = stroke;
  if (!PRESSING_KEYS.includes(stroke.key)) return;
  const isQuick = last?.key === stroke.key && stroke.timeStamp - last.timeStamp < KEY_PAUSE;
  pressSeries.take(stroke, stroke.repeat || isQuick);
}

window.addEventListener("keydown", onKey, true);
// What has been entered or pressed in between is confirmed for itself.
for (const type of ["input", "paste", "pointerdown"]) window.addEventListener(type, pressSeries.startAnew, true);

export default pressSeries;
