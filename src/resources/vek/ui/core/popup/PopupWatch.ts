import ManagedObject from "vek/ui/base/ManagedObject";
import family from "vek/ui/base/managed/family";
import userWork from "vek/ui/base/userWork";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type Element from "../Element";
import ElementRegistry from "../ElementRegistry";
import userKeys from "../input/userKeys";
import type Popup from "../Popup";
import anchors from "./anchors";
import layers from "./layers";
import popupFocus, { type SavedFocus } from "./popupFocus";
import sendEscape from "./sendEscape";

/** What acts on controls. The ends of presses are left alone, so that no control stays pressed. */
const INPUT = ["mousedown", "touchstart", "click", "dblclick", "contextmenu", "keydown", "keypress", "keyup"];

const BEGINNINGS = ["touchstart", "keydown"];

const wrap = (event: Event) => jQuery.Event(event as never, { target: event.target }) as unknown as ControlEvent;

/**
 * Follows the user while a popup is open: closes it or keeps the focus in it, gives the focus back at the end, and lets
 * nothing act on a popup that is closing.
 */
export default class PopupWatch {
  private readonly popup: Popup;
  private listeners?: AbortController;
  private lastFocused?: HTMLElement;
  /** Where the focus came from, then where it was before that: the opener may lie in a popup that has closed since. */
  private origins: SavedFocus[] = [];

  constructor(popup: Popup) {
    this.popup = popup;
  }

  rememberFocus(): void {
    const saved = popupFocus.save();
    const earlier = layers.popupAround(saved?.oFocusedElement)?._oWatch.origins ?? [];
    this.origins = saved ? [saved, ...earlier] : [];
  }

  /** The elements that had the focus before the popup opened, the last one first. Its owner may ask them what it is about. */
  get openers(): Element[] {
    return this.origins.flatMap(({ sFocusId }) => ElementRegistry.byId(sFocusId) ?? []);
  }

  /** What was opened from there no longer keeps the user. */
  forgetFocus(): void {
    this.origins = [];
    setTimeout(userWork.noticeMove);
  }

  /** Leaves a focus alone that somebody has put elsewhere. */
  returnFocus(): void {
    const { origins, popup } = this;
    if (!popup.restoreFocus || !(popup._isFocusInsidePopup() || document.activeElement === document.body)) return;
    origins.some(popupFocus.restore);
  }

  start(): void {
    if (this.listeners) return;
    this.listeners = new AbortController();
    const { signal } = this.listeners;
    // Before the controls, which may replace the target or stop the event.
    const early = { signal, capture: true, passive: true };
    document.addEventListener("focus", (event) => this.onFocus(event.target), early);
    document.addEventListener("mousedown", (event) => this.onPress(event), early);
    document.addEventListener("touchstart", (event) => this.onPress(event), early);
    document.addEventListener("keydown", (event) => this.onKeyBehind(event), { signal, capture: true });
    document.addEventListener("keydown", (event) => this.onKey(event), { signal });
  }

  stop(): void {
    this.listeners?.abort();
    this.listeners = this.lastFocused = undefined;
  }

  /** Until `stop`. The second click of a double click must reach neither the popup's button nor the page beneath. */
  refuseInput(): void {
    this.stop();
    this.listeners = new AbortController();
    const first = { signal: this.listeners.signal, capture: true, passive: false };
    for (const type of INPUT) window.addEventListener(type, (event) => this.refuse(event), first);
    window.addEventListener("focus", (event) => this.refuseFocus(event), first);
  }

  /** Behind the page's last tab stop come those of the popup. */
  private refuseFocus({ target, relatedTarget: left }: FocusEvent): void {
    const comesFromPage = left instanceof HTMLElement && !layers.popupAround(left);
    if (comesFromPage && dom.containsOrEquals(this.popup._getRoot(), target)) left.focus({ preventScroll: true });
  }

  /**
   * A press or key beside the popup finds its end told, with what was chosen there: "Save" must not leave that out. The
   * press that closes it goes on as a click. On its opener that finds it open still, and opens it no second time.
   */
  private refuse(event: Event): void {
    const { target, type } = event;
    if (dom.containsOrEquals(this.popup._getRoot(), target)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (type === "mousedown") {
      if (!wrap(event).isMarked("delayedMouseEvent")) this.finishWithRelease();
    } else if (type === "click" ? !this.isAtOpener(target) : BEGINNINGS.includes(type)) {
      this.popup._finishClosing();
    }
  }

  /** What was chosen may move the button away from under the mouse, which would press nothing then. */
  private finishWithRelease(): void {
    const { signal } = this.listeners as AbortController;
    window.addEventListener("mouseup", () => this.popup._finishClosing(), { signal, capture: true });
  }

  private isAtOpener(target: EventTarget | null): boolean {
    const nodes = [anchors.nodeOf(this.popup._oLastPosition?.of), this.openers[0]?.getDomRef()];
    return nodes.some((node) => dom.containsOrEquals(node, target));
  }

  private onFocus(target: EventTarget | null): void {
    const { popup } = this;
    const root = popup._getRoot();
    if (!root || !(target instanceof HTMLElement) || layers.isBlocked(popup)) return;
    if (root.contains(target)) this.lastFocused = target;
    else if (!popup.getModal()) this.closeIfOutside(target);
    // A text that was under way when the popup came may be drawn anew, and goes on.
    else if (this.isBehind(target) && (this.lastFocused || !userKeys.isAtText())) this.takeFocusBack(root);
  }

  private isBehind(target: HTMLElement): boolean {
    const { popup } = this;
    const isOutside = !popup._contains(target) || target.id === layers.BLOCK_LAYER_ID;
    return isOutside && (layers.popupAround(target)?._iZIndex ?? 0) <= popup._iZIndex;
  }

  private takeFocusBack(root: HTMLElement): void {
    this.lastFocused?.focus({ preventScroll: true });
    if (!this.popup._isFocusInsidePopup()) popupFocus.enterAt(root, 0);
  }

  /** Who has typed on behind the popup, and now sees it, means that: his text must not be taken back. */
  private onKeyBehind(event: KeyboardEvent): void {
    const { popup } = this;
    const { key, target } = event;
    if (key !== "Escape" || !popup.getModal() || layers.isBlocked(popup)) return;
    if (!(target instanceof HTMLElement) || target === document.body || !this.isBehind(target)) return;
    event.stopImmediatePropagation();
    popup._enter();
  }

  private onPress(event: Event): void {
    const press = wrap(event);
    if (press.isMarked("delayedMouseEvent") || press.isMarked("cancelAutoClose")) return;
    if (!this.popup.getModal() && !layers.isBlocked(this.popup)) this.closeIfOutside(event.target);
  }

  private closeIfOutside(target: EventTarget | null): void {
    if (this.popup.getAutoClose() && !this.popup._contains(target)) this.popup._dismiss();
  }

  private onKey(event: KeyboardEvent): void {
    const { popup } = this;
    const root = popup._getRoot();
    if (!root || layers.isBlocked(popup)) return;
    const isInside = dom.containsOrEquals(root, event.target);
    // The focused node may have been removed; the keys still belong to a modal popup.
    const isAstray = popup.getModal() && event.target === document.body;
    const keepsTab = popup.getModal() || popup._sNavigationMode === "SCOPE";
    if (event.key === "Tab" && isAstray) {
      event.preventDefault();
      popupFocus.enterAt(root, event.shiftKey ? -1 : 0);
    } else if (event.key === "Tab" && isInside && keepsTab && !event.defaultPrevented) {
      popupFocus.keepTabInside(root, event);
    } else if (event.key === "Escape" && isAstray) {
      sendEscape(root);
    } else if (event.key === "Escape" && isInside && popup.getContent() instanceof Node) {
      popup.onvekescape(wrap(event));
    }
  }
}

userWork.addWitness(function* () {
  for (const popup of [...layers.openPopups].reverse()) {
    // A notice in a corner asks nothing.
    if (!popup.getModal() && !popup.getAutoClose()) continue;
    const content = popup.getContent();
    for (const object of popup._oWatch.openers) {
      // A list of choices is a part of what has opened it.
      const isPart = content instanceof ManagedObject && family.isWithin(content, object);
      yield { object, kind: isPart ? "entry" : "popup" };
    }
  }
});
