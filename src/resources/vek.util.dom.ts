import jQuery from "vek/ui/thirdparty/jquery";

/** A control, seen from below. */
interface Drawn {
  getDomRef(): Element | null;
  toggleStyleClass?(name: string, add?: boolean): unknown;
}

const CAN_TAKE_FOCUS =
  "a[href], area[href], button, input, select, textarea, summary, iframe, [tabindex], [contenteditable]:not([contenteditable=false])";

/** Finds, tests and focuses elements of the page. */
const dom = {
  domById: (id?: string | null): HTMLElement | null => (id ? document.getElementById(id) : null),

  /** Takes any id as it is; a selector would trip over dots and colons. */
  byId(id?: string | null, context?: Element | Document): JQuery {
    const element = id && context ? context.querySelector<HTMLElement>(`#${CSS.escape(id)}`) : dom.domById(id);
    return element ? jQuery(element) : jQuery();
  },

  /** @returns Whether there was something to focus. */
  focus(target?: { focus?(): unknown } | null): boolean {
    if (typeof target?.focus !== "function") return false;
    target.focus();
    return true;
  },

  /** As the Tab key does it: what is typed then takes the place of the text. */
  enterField(node: HTMLElement): void {
    node.focus({ preventScroll: true });
    if (node instanceof HTMLInputElement) node.select();
  },

  containsOrEquals: (container?: Node | null, node?: EventTarget | null): boolean =>
    node instanceof Node && Boolean(container?.contains(node)),

  isFocusable(element: Element): boolean {
    if (!element.matches(CAN_TAKE_FOCUS) || element.matches(":disabled") || element.closest("[inert]")) return false;
    return element.getClientRects().length > 0 && getComputedStyle(element).visibility === "visible";
  },

  /** Whether the tab key reaches the element. */
  isTabbable: (element: Element): boolean =>
    !(Number(element.getAttribute("tabindex")) < 0) && dom.isFocusable(element),

  /** The elements inside that the tab key reaches, in document order. */
  tabbables: (container?: Element | null): HTMLElement[] =>
    [...(container?.querySelectorAll<HTMLElement>(CAN_TAKE_FOCUS) ?? [])].filter(dom.isTabbable),

  /** Changes an element's text in place. Keeping its text node is the cheapest way and leaves a selection alone. */
  setText(element: Element, text: string): void {
    const node = element.firstChild;
    if (text && node instanceof Text && !node.nextSibling) node.data = text;
    else element.textContent = text;
  },

  /** Gives the destination the class if the source lies in an element that has it, and takes it away otherwise. */
  syncStyleClass<Destination extends Drawn | Element | JQuery>(
    name: string,
    source: Drawn | Element | JQuery | string | null | undefined,
    destination: Destination,
  ): Destination {
    if (!name || !source) return destination;
    const isPresent = Boolean(elementOf(source)?.closest(`.${CSS.escape(name)}`));
    if ("getDomRef" in destination) destination.toggleStyleClass?.(name, isPresent);
    else jQuery(destination as Element).toggleClass(name, isPresent);
    return destination;
  },
};

function elementOf(source: Drawn | Element | JQuery | string): Element | null | undefined {
  if (typeof source === "string") return dom.domById(source);
  if (source instanceof Element) return source;
  return "getDomRef" in source ? source.getDomRef() : source[0];
}

Object.assign(jQuery.expr.pseudos, { vekTabbable: dom.isTabbable, vekFocusable: dom.isFocusable });

const { domById, byId, focus, containsOrEquals, syncStyleClass } = dom;
const published = { domById, byId, focus, containsOrEquals, syncStyleClass };
type Published = typeof published;

declare global {
  interface VekUtil extends Published {}
}

Object.assign(vek.util, published);

export default dom;
