import type Control from "vek/ui/core/Control";
import type View from "vek/ui/core/mvc/View";
import Lifetime from "vek/ui/util/Lifetime";

interface Page {
  getView(): View;
  getGlobalFilter(): Control | undefined;
}

const HEADER = ".ovpApplication > .vekUiFixFlexFixed > .vekMVBox";
const CONTENT = ".ovpApplication > .vekUiFixFlexFlexible";

let listening = new Lifetime();

/** On a phone, slides the page's header away when a finger moves up, and back when it moves down. */
const SmartphoneHeaderToggle = {
  threshold: 10,
  headerVisible: true,
  /** Where the touch began, or the header last moved. */
  startY: undefined as number | undefined,
  app: undefined as Page | undefined,
  view: undefined as View | undefined,

  enable(app: Page): void {
    this.disable();
    listening = new Lifetime();
    this.app = app;
    this.view = app.getView();
    // On the document, since a drawing replaces the view's root.
    const listen = <Type extends string>(type: Type, handler: (event: TouchEvent) => void) =>
      listening.listen(
        document,
        type,
        (event) => {
          if (this.view?.getDomRef()?.contains(event.target as Node)) handler(event as TouchEvent);
        },
        { passive: true },
      );
    listen("touchstart", (event) => this._start(event.touches[0].pageY));
    listen("touchmove", (event) => this._move(event.touches[0].pageY));
    for (const type of ["touchend", "touchcancel", "touchleave"]) listen(type, () => this._start(undefined));
    listen("transitionend", (event) => this.headerVisible && event.target === this._find(CONTENT) && this._extend(0));
    listening.listen(window, "resize", () => this.headerVisible || this._shift());
    // With an open filter bar no swipe could bring back a header that the former page has left hidden.
    this.headerVisible ||= !!app.getGlobalFilter()?.getVisible();
    if (!this.headerVisible) this._shift();
  },

  disable(): void {
    listening.end();
    this.app = this.view = this.startY = undefined;
  },

  /** An open filter bar keeps the header in place. */
  _start(y: number | undefined): void {
    this.startY = this.app?.getGlobalFilter()?.getVisible() ? undefined : y;
  },

  _move(y: number): void {
    if (this.startY === undefined) this._start(y);
    if (this.startY === undefined || Math.abs(y - this.startY) < this.threshold) return;
    if (y > this.startY === this.headerVisible) return;
    this.headerVisible = !this.headerVisible;
    this.startY = y;
    this._shift();
  },

  _shift(): void {
    const height = this.headerVisible ? 0 : (this.view?.byId("ovpPageHeader")?.getDomRef()?.offsetHeight ?? 0);
    const content = this._find(CONTENT);
    for (const part of [this._find(HEADER), content]) if (part) part.style.transform = `translateY(${-height}px)`;
    // On its way back the content stays extended until it has arrived.
    if (height || !content?.getAnimations().length) this._extend(height);
  },

  /** Lets the content reach into the room that the shift has freed. */
  _extend(height: number): void {
    for (const child of this._find(CONTENT)?.children ?? []) (child as HTMLElement).style.bottom = `${-height}px`;
  },

  _find(selector: string): HTMLElement | null | undefined {
    return this.view?.getDomRef()?.querySelector<HTMLElement>(selector);
  },
};

export default SmartphoneHeaderToggle;
