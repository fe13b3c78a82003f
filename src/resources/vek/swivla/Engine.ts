/*
 * Moves a strip of pages by a CSS transform and keeps track of the current one. `move` settles the
 * page number, `align` turns it into a pixel offset, and `shift` adds what a drag contributes and
 * asks `update` for a new frame. `Drag` interprets the touch events that are passed on to it and
 * calls back `shift`, `next` or `prev`. The engine listens to its own "afterSlide" to mark the
 * page that is now active, so the event also drives the engine's state in the DOM.
 */
import Device from "vek/ui/Device";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import events, { type ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import Drag from "./Drag";
import UI from "./UI";
import Utils from "./Utils";

/**
 * The roles that elements play, with their class names. `_getClass` puts the prefix before them,
 * so look classes up through it.
 */
const CLASS_NAMES = {
  outer: "vekMCrsl",
  inner: "vekMCrslInner",
  item: "vekMCrslItem",
  center: "vekMCrslCenter",
  touch: "has-touch",
  dragging: "dragging",
  active: "vekMCrslActive",
};

export interface Options {
  /** The pixels after which a gesture counts as a drag or as scrolling. */
  dragRadius: number;
  /** The pixels that a drag must exceed to turn the page. */
  moveRadius: number;
  classPrefix?: string;
  classNames: Partial<typeof CLASS_NAMES>;
}

/**
 * Shifts a strip of pages, counted from 1, inside an outer element. Its owner hands it the touch events, and hears of
 * "beforeSlide" and "afterSlide" on the outer element.
 */
export default class Engine {
  static defaults: Options = { dragRadius: 10, moveRadius: 20, classPrefix: undefined, classNames: CLASS_NAMES };

  declare options: Options;
  element?: HTMLElement;
  $element = jQuery();
  $inner = jQuery();
  $items = jQuery();
  _index = 1;
  _length = 0;
  _alignment = 0;
  _offset = 0;
  _offsetDrag = 0;
  animating = false;
  _needsUpdate = false;
  private loop = false;
  private rtl = false;
  private drag?: Drag;

  /**
   * The order matters: the elements are found by class names from the options, and `bind` needs
   * the elements.
   */
  constructor(element: HTMLElement, options?: Partial<Options>) {
    this.setOptions(options);
    this.initElements(element);
    this.initOffsets();
    this.initAnimation();
    this.bind();
  }

  /** A later call changes only the class names and their prefix. */
  setOptions(given: Partial<Options> = {}): void {
    const options = this.options ?? { ...Engine.defaults, ...given };
    const classNames = { ...Engine.defaults.classNames, ...options.classNames, ...given.classNames };
    this.options = { ...options, classNames, classPrefix: given.classPrefix ?? options.classPrefix ?? UI.classPrefix };
  }

  initElements(element: HTMLElement): void {
    this.element = element;
    this.$element = jQuery(element);
    this.$inner = this.$element.find(`.${this._getClass("inner")}`).first();
    this.$items = this.$inner.children();
    this._index = 1;
    this._length = this.$items.length;
    // The point of a page that is lined up: 0 for its left edge, 0.5 for its centre.
    this._alignment = element.classList.contains(this._getClass("center")) ? 0.5 : 0;
  }

  initOffsets(): void {
    this._offset = this._offsetDrag = 0;
  }

  initAnimation(): void {
    // `setAnimating` returns early if nothing changes, so the flag must be false for the next call
    // to reach the element.
    this.animating = this._needsUpdate = false;
    this._enableAnimation();
  }

  _getClass(role: keyof typeof CLASS_NAMES): string {
    return `${this.options.classPrefix}${this.options.classNames[role]}`;
  }

  setLoop(loop: boolean): void {
    this.loop = loop;
  }

  getLoop(): boolean {
    return this.loop;
  }

  setRTL(rtl: boolean): void {
    this.rtl = rtl;
  }

  getRTL(): boolean {
    return this.rtl;
  }

  bind(): void {
    this.drag ??= new Drag(this);
    const { drag, element } = this;
    this.$inner.on("click.carousel tap.carousel", (event) => {
      // The click that ends a drag, and not one that a key causes later.
      if (!drag.isEngaged || (event.originalEvent?.isTrusted && event.originalEvent.detail === 0)) return;
      event.preventDefault();
      event.stopPropagation();
      (event as unknown as ControlEvent).setMarked();
    });
    // A mouse that leaves the strip lets go of it, so a button released elsewhere leaves no drag
    // pending.
    this.$inner.on("mouseout.carousel", (source) => {
      const event = source as unknown as ControlEvent;
      if (events.checkMouseEnterOrLeave(event, this.$inner[0])) drag.release(event);
    });
    // Earlier handlers go first, so that binding again doesn't turn two pages for one click.
    this.$element.off(".carousel").on("click.carousel", "[data-slide]", (event) => {
      const source: HTMLElement = event.currentTarget;
      // A carousel may stand inside a page of another. Only the innermost one around the clicked
      // element reacts.
      if (source.closest(`.${this._getClass("outer")}`) !== element) return;
      event.preventDefault();
      const action = source.dataset.slide;
      if (action === "prev" || action === "next") this[action]();
    });
    // The event bubbles, so one from a nested carousel arrives here too and is passed over.
    this.$element.on("afterSlide.carousel", (event, from: number, to: number) => {
      if (event.target === element) this.markActive(from, to);
    });
    // Marks the first page as active. The handler above must be bound by then.
    this.$element.trigger("beforeSlide", [1, 1]).trigger("afterSlide", [1, 1]);
    this.update();
  }

  /** Pages that were passed stay active, so that they are seen while the strip travels. */
  private markActive(from: number, to: number): void {
    const active = this._getClass("active");
    const target = this.$items[to - 1];
    if (!target) return;
    // A jump between the two ends doesn't travel page by page. From 5 to 1 of 5 pages, |1 - 5| = 4
    // = 5 - 1, and pages 2 to 4 lose the class.
    if (Math.abs(to - from) === this._length - 1) this.$items.slice(1, -1).removeClass(active);
    target.classList.add(active);
    // The page that is left becomes inert below and would lose the focus, so the focus moves to
    // the outer element first.
    if (this.$items[from - 1] !== target && this.$items[from - 1]?.contains(document.activeElement)) {
      this.element?.focus({ preventScroll: true });
    }
    // The other pages may still be visible, but can't be reached by keyboard or pointer.
    for (const item of this.$items) item.inert = item !== target;
    const indicator = dom.byId(`${this.element?.id}-pageIndicator`);
    indicator.children(`[data-slide="${from}"]`).removeClass(active);
    indicator.children(`[data-slide="${to}"]`).addClass(active);
    this.$element.attr("aria-activedescendant", target.id);
  }

  touchstart(event: ControlEvent): void {
    this.getDrag("start")?.press(event);
  }

  /** A mouse drags only by the page's background: elsewhere it selects text. */
  touchmove(event: ControlEvent): void {
    const drag = this.getDrag("drag");
    if (Device.system.phone || Device.system.tablet || event.target.matches(".vekMCrslItemTableCell"))
      drag?.move(event);
  }

  touchend(event: ControlEvent): void {
    this.getDrag("end")?.release(event);
  }

  private getDrag(phase: string): Drag | undefined {
    if (!this.drag) log.warning(`Swivla's '${phase}' method not available yet.`);
    return this.drag;
  }

  next(): void {
    this.move(this._index + 1);
  }

  prev(): void {
    this.move(this._index - 1);
  }

  /**
   * Of 3 pages, `move(4)` goes to 1 in a loop and otherwise stays at 3. Even when the page stays
   * the same, the strip is aligned and its drag undone; only the events are left out.
   * "beforeSlide" comes while `_index` is still the old page, "afterSlide" once it is the new one,
   * though the transition may still be running.
   */
  move(page: number): void {
    const { _index: from, _length: last } = this;
    if (last === 0) return;
    let to = page;
    if (page < 1) to = this.loop ? last : 1;
    else if (page > last) to = this.loop ? 1 : last;
    if (to !== from) this.$element.trigger("beforeSlide", [from, to]);
    this._index = to;
    this.align();
    this.shift(0);
    if (to !== from) this.$element.trigger("afterSlide", [from, to]);
  }

  resize(): void {
    this.changeAnimation("vekMCrslHideNonActive");
    // The offset is in pixels, so it is stale once the pages have another width.
    this.align();
    this.update();
  }

  private align(): void {
    const anchorOf = (item?: HTMLElement) => (item ? item.offsetLeft + item.offsetWidth * this._alignment : 0);
    // With pages 300 wide, page 3 gives 0 - 600 = -600, or 150 - 750 = -600 when centred. A
    // missing page counts as 0.
    this._offset = anchorOf(this.$items[0]) - anchorOf(this.$items[this._index - 1]);
  }

  /** Holds the strip some pixels away from its page. */
  shift(pixels: number): void {
    this._offsetDrag = pixels;
    this.update();
  }

  update(): void {
    // However often the strip is shifted within a frame, it is written once, with the latest
    // offsets.
    if (this._needsUpdate) return;
    this._needsUpdate = true;
    Utils.requestAnimationFrame(() => this._update());
  }

  _update(): void {
    if (!this._needsUpdate) return;
    this._needsUpdate = false;
    // The strip may have been destroyed between the request and this frame.
    if (this.$inner[0]) Utils.translateX(this.$inner[0], Math.round(this._offset + this._offsetDrag));
  }

  _enableAnimation(): void {
    this.setAnimating(true);
  }

  _disableAnimation(): void {
    this.setAnimating(false);
  }

  private setAnimating(isOn: boolean): void {
    if (this.animating === isOn || !this.$inner[0]) return;
    this.animating = isOn;
    Utils.setTransitions(this.$inner[0], isOn);
    this.$inner.toggleClass(this._getClass("dragging"), !isOn);
  }

  /** Gives the strip a class until its next transition has ended. */
  changeAnimation(
    className: string,
    callback?: (...args: never[]) => void,
    context?: unknown,
    args: never[] = [],
  ): void {
    const { $inner } = this;
    $inner.addClass(className).one("transitionend.carousel", () => {
      $inner.removeClass(className);
      callback?.apply(context, args);
    });
  }

  unbind(): void {
    this.$inner.off();
  }

  destroy(): void {
    this.unbind();
    // Triggered before `remove`, which takes the handlers off the element. Emptying the fields
    // afterwards leaves a pending frame nothing to move.
    this.$element.trigger("destroy").remove();
    this.element = undefined;
    this.$element = this.$inner = this.$items = jQuery();
    this._length = 0;
  }
}
