import type { NativeCalls } from "../calls";
import { platformId } from "../device";
import { labels } from "../labels";
import { KEEP_OPEN, type Service } from "../Service";
import { element, icon, showLayer } from "../ui/element";
import { goHome, isErrorPage, refresh } from "../webView";

interface Item {
  id?: string;
  label?: string;
  hidden?: string;
  press(): void;
}

const ownItems = (): Item[] => [
  { id: "home", label: labels.home, press: goHome },
  { id: "refresh", label: labels.refresh, press: refresh },
];

let pageItems: Item[] = [];
let enabled = true;
let sheet: HTMLElement | undefined;
let observer: ((event: NativeCalls["toolbar"]["setObserver"]["result"]) => void) | undefined;

export const toolbar: Service<"toolbar"> = {
  actions: {
    add(item) {
      pageItems.push({ ...item, press: this.send });
      draw();
      return KEEP_OPEN;
    },
    clear() {
      pageItems = [];
      draw();
    },
    show,
    setEnabled(wanted) {
      enabled = wanted;
      if (!enabled) hide();
      placeOpener();
    },
    setObserver() {
      observer = this.send;
      addEventListener("click", notePress, { capture: true });
      // The first-use tips name the double tap to everybody.
      addEventListener("dblclick", onGesture);
      if (platformId === "windows") addEventListener("contextmenu", onGesture);
      new MutationObserver(placeOpener).observe(document.body, { childList: true });
      return KEEP_OPEN;
    },
  },
};

/** For keys and screen readers, which find no empty spot. It shows only while it has the focus. */
const opener = element("button", { className: "vekNativeButton vekNativeOpener", type: "button", onclick: show });

/** It stays the page's last thing, whatever the page draws later. */
function placeOpener(): void {
  opener.textContent = labels.toolbar;
  if (!pageItems.length || !enabled || isErrorPage()) opener.remove();
  else if (opener !== document.body.lastElementChild && opener !== document.activeElement) showLayer(opener);
}

/** Whether something was pressed by the last click, and by the one before it. */
let presses = [false, false];

/** Before the page acts on the click, after which something else may stand there. */
function notePress({ target }: MouseEvent): void {
  presses = [isControl(target), presses[0]];
}

/** What can be pressed or dragged has a pointer of its own, also a tick, a row or a tile that is no element of HTML's. */
function isControl(node: EventTarget | null): boolean {
  if (!(node instanceof Element)) return false;
  const isKnown = Boolean(node.closest("a, input, textarea, select, button, label, [contenteditable], .vekNative"));
  return isKnown || !/^(auto|default|)$/.test(getComputedStyle(node).cursor);
}

/** The gesture keeps its meaning on controls, and does nothing in an app that has put no items in the toolbar. */
function onGesture(event: Event): void {
  const isPress = isControl(event.target) || (event.type === "dblclick" && presses.includes(true));
  if (isPress || event.defaultPrevented || !pageItems.length || !enabled) return;
  event.preventDefault();
  show();
}

function show(): void {
  if (sheet || !enabled) return;
  // An error page has no other way on, and not everybody remembers the gesture.
  const popover = isErrorPage() ? null : "auto";
  const shown = element("div", { className: "vekNativeToolbar", popover, role: "toolbar", ariaLabel: labels.toolbar });
  sheet = shown;
  draw();
  shown.addEventListener("toggle", ({ newState }) => newState === "closed" && sheet === shown && hide());
  showLayer(shown);
  if (popover) shown.showPopover();
  shown.tabIndex = -1;
  shown.focus();
  observer?.(["show"]);
}

function hide(): void {
  if (!sheet) return;
  // Gives the focus back.
  if (sheet.popover) sheet.hidePopover();
  sheet.remove();
  sheet = undefined;
  observer?.(["hide"]);
}

function draw(): void {
  placeOpener();
  const own = ownItems().filter(({ id }) => !pageItems.some((item) => item.id === id));
  sheet?.replaceChildren(...[...own, ...pageItems].filter(({ hidden }) => hidden !== "true").map(toButton));
}

function toButton({ label = "", id = label, press }: Item): HTMLElement {
  const onclick = () => {
    observer?.(["itemClick", id]);
    if (!isErrorPage()) hide();
    // What the page's listeners store has been handed over by then.
    setTimeout(press);
  };
  return element("button", { id: `toolbar-${id}`, onclick }, icon(id.replace(/\W/g, "")), label);
}
