import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import events, { type ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import ElementRegistry from "../ElementRegistry";

/** What `onBeforeFastNavigationFocus` gets. A handler that prevents the default moves the focus itself. */
export interface FastNavigationEvent extends ControlEvent {
  /** The node that has the focus. */
  source: HTMLElement;
  forward: boolean;
}

type KeyPress = Pick<ControlEvent, "type" | "target"> & Partial<ControlEvent>;

const CUSTOM_GROUP = '[data-vek-ui-customfastnavgroup="true"]';
const GROUP = '[data-vek-ui-fastnavgroup="true"]';

/** F6 and Shift+F6 move the focus from group to group. What lies between two groups counts as one, too. */
const fastNavigation = {
  /** @param settings `target` stands in for the focused node; `scope` is what the focus must not leave. */
  handleF6GroupNavigation(event: KeyPress, settings: { target?: HTMLElement; scope?: HTMLElement } = {}): void {
    const isF6 = event.type === "keydown" && (event.keyCode || event.which) === KeyCodes.F6;
    if (!isF6 || event.ctrlKey || event.altKey || event.metaKey) return;
    if (event.isMarked?.("fastNavigation") || event.isDefaultPrevented?.()) return;
    event.setMarked?.("fastNavigation");
    const source = settings.target ?? event.target ?? document.activeElement;
    const scope = settings.scope ?? source.closest<HTMLElement>("[data-vek-ui-popup]") ?? document.body;
    const forward = !event.shiftKey;
    const target = findTarget(source, scope, forward);
    if (!target) return;
    event.preventDefault?.();
    const groups = new Set([source.closest(CUSTOM_GROUP), target.closest(CUSTOM_GROUP)]);
    if (![...groups].some((group) => movesFocusItself(group, { source, target, forward }))) target.focus();
  },
};

/** A custom group is one as a whole, whatever groups it holds. */
function groupOf(node: Element): Element | null {
  return node.closest(CUSTOM_GROUP) ?? node.closest(GROUP);
}

/** The first tab stop of the next or the previous group; after the last group comes the first. */
function findTarget(source: HTMLElement, scope: HTMLElement, forward: boolean): HTMLElement | undefined {
  const stops = dom.tabbables(scope).filter((stop) => stop !== source);
  const after = stops.findIndex((stop) => source.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING);
  const position = after < 0 ? stops.length : after;
  stops.splice(position, 0, source);
  const groups = stops.map(groupOf);
  const starts = [...stops.keys()].filter((index) => index === 0 || groups[index] !== groups[index - 1]);
  if (starts.length === 1 && !groups[0]) return undefined;
  const current = starts.findLastIndex((start) => start <= position);
  return stops[starts[(current + (forward ? 1 : starts.length - 1)) % starts.length]];
}

function movesFocusItself(group: Element | null, move: Partial<FastNavigationEvent>): boolean {
  const event = events.createEvent("BeforeFastNavigationFocus", move);
  const focused = document.activeElement;
  ElementRegistry.closest(group)?._handleEvent(event);
  return event.isDefaultPrevented() || document.activeElement !== focused;
}

declare global {
  interface VekUtil {
    handleF6GroupNavigation: typeof fastNavigation.handleF6GroupNavigation;
  }
}

vek.util.handleF6GroupNavigation = fastNavigation.handleF6GroupNavigation;
jQuery(document).on("keydown", (event) => fastNavigation.handleF6GroupNavigation(event as never));

export default fastNavigation;
