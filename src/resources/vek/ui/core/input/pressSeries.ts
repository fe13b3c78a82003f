import type ManagedObject from "vek/ui/base/ManagedObject";
import shownRecords from "vek/ui/base/shownRecords";
import ElementRegistry from "../ElementRegistry";

/** Milliseconds between two strokes of a key that are meant as one. */
const KEY_PAUSE = 400;
const PRESSING_KEYS = ["Enter", " "];
const ENDS = ["touchend", "touchcancel", "mouseup", "keyup"];
const LATER_EVENTS = [...ENDS, "touchmove", "click", "dblclick", "keypress"];

/** What the first press of the present series has hit. */
let first: ReturnType<typeof hitBy> | undefined;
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
    const hit = hitBy(start.target);
    if (!goesOn) first = hit;
    else if (!first || first.thing !== hit.thing || first.record !== hit.record) refuse(start);
  },
};

function hitBy(target: EventTarget | null): { thing: unknown; record: unknown } {
  const element = ElementRegistry.closest(target);
  return { thing: element?.getId() ?? target, record: recordOfRow(element) };
}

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

function onKey(stroke: KeyboardEvent): void {
  const last = lastStroke;
  lastStroke = stroke;
  if (!PRESSING_KEYS.includes(stroke.key)) return;
  const isQuick = last?.key === stroke.key && stroke.timeStamp - last.timeStamp < KEY_PAUSE;
  pressSeries.take(stroke, stroke.repeat || isQuick);
}

window.addEventListener("keydown", onKey, true);
// What has been entered in between is confirmed for itself.
window.addEventListener("input", () => (lastStroke = undefined), true);

export default pressSeries;
