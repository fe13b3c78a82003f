import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";

const ITEM = ".vekOvpObjectStreamItem";

/** The keys of an open object stream. Its cards are one tab stop; Tab goes round the current card and the close button. */
export default class ObjectStreamKeyboardNavigation {
  private readonly items: HTMLElement[];
  private readonly closeButton: HTMLElement | null;
  /** Where in each card the user was before F7 led out of it. */
  private readonly lastInside = new Map<HTMLElement, HTMLElement>();
  private readonly listening = new AbortController();

  constructor(
    private readonly root: HTMLElement,
    private readonly close: () => void,
  ) {
    this.items = [...root.querySelectorAll<HTMLElement>(ITEM)];
    this.closeButton = root.querySelector(".vekOvpObjectStreamClose");
    const follow = ({ target }: Event) => this.makeTabStop((target as Element).closest<HTMLElement>(ITEM));
    root.addEventListener("focusin", follow, { signal: this.listening.signal });
  }

  get currentIndex(): number {
    return this.items.findIndex((item) => item.tabIndex === 0);
  }

  /** At the last card, if there are fewer by now. */
  startAt(index: number, takesFocus: boolean): void {
    const item = this.items[Math.min(index, this.items.length - 1)];
    this.makeTabStop(item);
    if (takesFocus) (item ?? this.closeButton)?.focus({ preventScroll: true });
  }

  keydownHandler(event: ControlEvent): void {
    const handlers: Record<number, (() => void) | undefined> = {
      [KeyCodes.TAB]: () => (event.shiftKey ? this.shiftTabButtonHandler(event) : this.tabButtonHandler(event)),
      [KeyCodes.ENTER]: () => this.enterHandler(event),
      [KeyCodes.SPACE]: () => this.enterHandler(event),
      [KeyCodes.F6]: () => this.f6Handler(event),
      [KeyCodes.F7]: () => this.f7Handler(event),
      [KeyCodes.ARROW_UP]: () => this.leftRightHandler(event, true),
      [KeyCodes.ARROW_DOWN]: () => this.leftRightHandler(event, false),
      [KeyCodes.ARROW_LEFT]: () => this.leftRightHandler(event, !this.isRTL),
      [KeyCodes.ARROW_RIGHT]: () => this.leftRightHandler(event, this.isRTL),
      [KeyCodes.HOME]: () => this.homeEndHandler(event, true),
      [KeyCodes.END]: () => this.homeEndHandler(event, false),
      [KeyCodes.PAGE_UP]: () => this.pageUpDownHandler(event, true),
      [KeyCodes.PAGE_DOWN]: () => this.pageUpDownHandler(event, false),
    };
    handlers[event.keyCode ?? 0]?.();
  }

  tabButtonHandler(event: ControlEvent): void {
    const item = event.target.closest<HTMLElement>(ITEM);
    if (event.target === this.closeButton) this.go(event, this.items[this.currentIndex]);
    else if (item && event.target === this.lastStopOf(item)) this.go(event, this.closeButton);
  }

  /** The title lies before the close button; from there the round goes on at the end of the current card. */
  shiftTabButtonHandler(event: ControlEvent): void {
    const current = this.items[this.currentIndex];
    if (this.items.includes(event.target)) this.go(event, this.closeButton);
    else if (event.target === dom.tabbables(this.root)[0]) this.go(event, current && this.lastStopOf(current));
  }

  /** On a card, these keys do what a click on its header does. */
  enterHandler(event: ControlEvent): void {
    const isCard = this.items.includes(event.target);
    if (!isCard && event.target !== this.closeButton) return;
    event.preventDefault();
    event.setMarked();
    if (isCard) event.target.querySelector<HTMLElement>(".vekOvpCardHeader, .vekOvpStackPlaceHolder")?.click();
    else this.close();
  }

  /** Back and forth between the stream's two groups: the cards and the close button. */
  f6Handler(event: ControlEvent): void {
    event.stopPropagation();
    this.go(event, event.target === this.closeButton ? this.items[this.currentIndex] : this.closeButton);
  }

  /** Back and forth between a card and the place inside it. */
  f7Handler(event: ControlEvent): void {
    const item = event.target.closest<HTMLElement>(ITEM);
    if (!item) return;
    if (event.target !== item) this.lastInside.set(item, event.target);
    this.go(event, event.target === item ? (this.lastInside.get(item) ?? this.stopsOf(item)[0]) : item);
  }

  leftRightHandler(event: ControlEvent, isBackwards: boolean): void {
    this._swapItemsFocus(event, this.beyond(event.target, isBackwards)[0]);
  }

  homeEndHandler(event: ControlEvent, isBackwards: boolean): void {
    this._swapItemsFocus(event, this.beyond(event.target, isBackwards).at(-1));
  }

  /** To the nearest card that lies wholly outside the window, or else to the last. */
  pageUpDownHandler(event: ControlEvent, isBackwards: boolean): void {
    const candidates = this.beyond(event.target, isBackwards);
    const isOutside = (item: HTMLElement) => {
      const { left, right } = item.getBoundingClientRect();
      return isBackwards === this.isRTL ? left > innerWidth : right <= 0;
    };
    this._swapItemsFocus(event, candidates.find(isOutside) ?? candidates.at(-1));
  }

  _swapItemsFocus(event: ControlEvent, item: HTMLElement | undefined): void {
    if (!item) return;
    this.makeTabStop(item);
    this.go(event, item);
    item.scrollIntoView({ block: "nearest", inline: "nearest" });
  }

  destroy(): void {
    this.listening.abort();
  }

  private get isRTL(): boolean {
    return getComputedStyle(this.root).direction === "rtl";
  }

  /** The cards on one side of a card, the nearest first; none for anything that is no card. */
  private beyond(start: HTMLElement, isBackwards: boolean): HTMLElement[] {
    const index = this.items.indexOf(start);
    if (index < 0) return [];
    return isBackwards ? this.items.slice(0, index).reverse() : this.items.slice(index + 1);
  }

  private stopsOf(item: HTMLElement): HTMLElement[] {
    return dom.tabbables(item).filter((stop) => stop !== item);
  }

  private lastStopOf(item: HTMLElement): HTMLElement {
    return this.stopsOf(item).at(-1) ?? item;
  }

  private makeTabStop(current: HTMLElement | null | undefined): void {
    if (current) for (const item of this.items) item.tabIndex = item === current ? 0 : -1;
  }

  private go(event: ControlEvent, target: HTMLElement | null | undefined): void {
    event.preventDefault();
    event.setMarked();
    target?.focus();
  }
}
