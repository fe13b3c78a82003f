/*
 * Shows pages through a slide engine and keeps the activePage association in step with it. Keys,
 * next, previous and setActivePage ask the engine to move; its afterSlide event then leads to
 * _onSlide, which updates the association and the position display and fires pageChanged. After
 * each drawing and change of size _settle does the reverse and places the engine by the
 * association. The engine counts slides from 1, the pages array from 0, so numbers are shifted by
 * one between them. _getEngine yields the engine only while the drawn slides match the pages.
 */
import "./library";
import type Engine from "vek/swivla/Engine";
import Swivla from "vek/swivla/Swivla";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import events, { type ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import log from "vek.util.log";
import getText from "./helpers/getText";
import ImageHelper, { type Picture } from "./helpers/ImageHelper";
import ScrollContainer from "./ScrollContainer";

interface Carousel extends Declared<typeof carouselClass> {
  /**
   * Made at the first drawing and kept for later ones, which point it at the new elements.
   */
  _oEngine?: Engine;
  _aScrollContainers: ScrollContainer[];
  _mArrows: { left?: Picture; right?: Picture };
  /** By page id. */
  _lastFocusablePageElement: Map<string, HTMLElement>;
  /** Whether the user last moved forward into the pages; unset until the user has moved at all. */
  _bDirection?: boolean;
  /**
   * Width and height at the last drawing, such as "640 480"; _turn compares it with the present
   * size.
   */
  _sDrawnSize?: string;
}

const PAGE_KEY_STEP = 10;

/**
 * Undefined without an element, which equals the unset _sDrawnSize, so a carousel not yet drawn is
 * not taken for a resized one.
 */
const sizeOf = (root: HTMLElement | null) => (root ? `${root.offsetWidth} ${root.offsetHeight}` : undefined);
const warnOf = (name: string) => log.warning(`vek.m.Carousel: Deprecated function '${name}' called. Does nothing.`);

const carouselClass = defineClass("vek.m.Carousel").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      width: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      height: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      /** Whether the first page follows the last. */
      loop: { type: "boolean", defaultValue: false },
      showPageIndicator: { type: "boolean", defaultValue: true },
      /** "Top" or "Bottom". */
      pageIndicatorPlacement: { type: "vek.m.PlacementType", defaultValue: "Bottom" },
      arrowsPlacement: { type: "vek.m.CarouselArrowsPlacement", defaultValue: "Content" },
    },
    defaultAggregation: "pages",
    aggregations: { pages: { singularName: "page" } },
    associations: { activePage: { multiple: false } },
    events: {
      pageChanged: { parameters: { oldActivePageId: { type: "string" }, newActivePageId: { type: "string" } } },
    },
  },
  {
    init() {
      this._aScrollContainers = [];
      this._mArrows = {};
      this._lastFocusablePageElement = new Map();
      this._watchSize(() => this._settle());
    },

    /** Counted from 0; -1 for what is no page. */
    _getPageNumber(pageId?: string | null): number {
      return this.getPages().findIndex((page) => page.getId() === pageId);
    },

    setActivePage<This>(this: This, page?: Control | string | null): This {
      const carousel = this as Carousel;
      // An unknown page gives -1, and what was passed then goes straight into the association;
      // onBeforeRendering later replaces it by the first page.
      const number = carousel._getPageNumber(typeof page === "string" ? page : page?.getId());
      const engine = carousel._getEngine();
      // The association is not set here: it follows in _onSlide after the slide. For the third
      // page number is 2 and the engine is sent to 3.
      if (engine && number >= 0) engine.move(number + 1);
      else carousel.setAssociation("activePage", page);
      return this;
    },

    /** Without a movement, which the focus would disturb. */
    _reveal(page: ManagedObject): void {
      const number = this._getPageNumber(page.getId()) + 1;
      if (number === 0 || this.getActivePage() === page.getId()) return;
      // First the association, then the place: _settle reads the active page that _onSlide has
      // just set.
      this._onSlide(number);
      this._settle();
    },

    next<This>(this: This): This {
      (this as Carousel)._turn(1);
      return this;
    },

    previous<This>(this: This): This {
      (this as Carousel)._turn(-1);
      return this;
    },

    _turn(step: 1 | -1): void {
      const pages = this.getPages();
      const index = Math.max(this._getPageNumber(this.getActivePage()), 0) + step;
      // With four pages and loop, a step on from index 3 gives 4 % 4 = 0, the first, and a step
      // back from 0 gives -1, which at() takes as the last. Without loop both indexes find nothing
      // and no move is made.
      const page = this.getLoop() ? pages.at(index % pages.length) : pages[index];
      if (page) this.setActivePage(page);
      // Pages that lay themselves out when they are drawn must do so again. Otherwise a drawing would only cut the slide short.
      if (this._sDrawnSize !== sizeOf(this.getDomRef())) this.invalidate();
    },

    /** None while the pages in the browser are not the carousel's present ones. */
    _getEngine(): Engine | undefined {
      const engine = this._oEngine;
      const ids = this.getPages().map((page) => `${this.getId()}-${page.getId()}-slide`);
      // Pages added, removed or reordered since the last drawing fail the checks on length or ids,
      // and callers then do without the engine.
      const isDrawn = engine?.element === this.getDomRef() && engine?._length === ids.length;
      return isDrawn && ids.every((id, index) => engine.$items[index].id === id) ? engine : undefined;
    },

    onBeforeRendering() {
      const [first] = this.getPages();
      // An empty carousel keeps what it has; otherwise a missing or unknown active page gives way
      // to the first.
      if (first && this._getPageNumber(this.getActivePage()) < 0) this.setAssociation("activePage", first, true);
    },

    _cleanUpScrollContainer(): void {
      for (const container of this._aScrollContainers.splice(0)) container.destroy("KeepDom");
    },

    /** It only shows the page, which stays the carousel's child. */
    _createScrollContainer(page: Control, index: number): ScrollContainer {
      const container = new ScrollContainer({ horizontal: false, vertical: true, width: "100%", height: "100%" });
      Object.assign(container, { getContent: () => [page] });
      // The class is put on after each drawing of the container, whose children may be new nodes
      // by then.
      container.addDelegate({ onAfterRendering: () => container.$().children().addClass("vekMCrslItemTableCell") });
      this._aScrollContainers[index] = container;
      return container;
    },

    _getNavigationArrow(side: "left" | "right"): Picture {
      const properties = { src: `vek-icon://slim-arrow-${side}`, useIconTooltip: false };
      this._mArrows[side] ??= ImageHelper.getImageControl(`${this.getId()}-arrow-${side}`, null, this, properties);
      return this._mArrows[side];
    },

    onAfterRendering() {
      const root = this.getDomRef();
      if (!root) return;
      this._sDrawnSize = sizeOf(root);
      // A kept engine must take in the new elements before its settings are applied and the page
      // is placed.
      if (this._oEngine) {
        this._oEngine.initElements(root);
        this._oEngine.initAnimation();
        this._oEngine.bind();
      }
      this._oEngine ??= new Swivla.UI.Carousel(root);
      this._oEngine.setLoop(this.getLoop());
      this._oEngine.setRTL(Configuration.current.getRTL());
      this._settle();
      // The target check leaves out the slides of a carousel within a page.
      this.$().on("afterSlide", (event, _from, to: number) => event.target === root && this._onSlide(to));
    },

    /** Puts the active page in its place without a movement. */
    _settle(): void {
      const engine = this._getEngine();
      if (!engine) return;
      engine._disableAnimation();
      engine.move(Math.max(this._getPageNumber(this.getActivePage()), 0) + 1);
      engine._update();
      // The layout must see the new place before the transitions are back.
      engine.$inner[0].getBoundingClientRect();
      engine._enableAnimation();
      this._showPosition();
    },

    _onSlide(number: number): void {
      const [oldActivePageId, page] = [this.getActivePage() ?? "", this.getPages()[number - 1]];
      // Also stops here when the page is active already, so a move by _settle to the present page
      // fires no event.
      if (!page || page.getId() === oldActivePageId) return;
      // Set before the event, so that handlers read the new page from getActivePage.
      this.setAssociation("activePage", page, true)._showPosition();
      this.firePageChanged({ oldActivePageId, newActivePageId: page.getId() });
    },

    _getPositionText(): string {
      const number = this._getPageNumber(this.getActivePage()) + 1;
      return `${number} ${getText("CAROUSEL_PAGE_INDICATOR_TEXT")} ${this.getPages().length}`;
    },

    _showPosition(): void {
      const index = this._getPageNumber(this.getActivePage());
      this.$("slide-number").text(this._getPositionText());
      // A single page without loop is at the start and the end at once; with loop neither class is
      // set.
      this.$().toggleClass("vekMCrslAtStart", !this.getLoop() && index === 0);
      this.$().toggleClass("vekMCrslAtEnd", !this.getLoop() && index === this.getPages().length - 1);
    },

    ontouchstart(event: ControlEvent) {
      // Counts as a move by the user, so that focus arriving from now on is remembered by
      // saveLastFocusReference.
      this._bDirection = true;
      // In a carousel inside another, the gesture is the inner one's.
      const isOwn = event.target.closest(".vekMCrsl") === this.getDomRef();
      if (isOwn && !event.button && !this._scrollsWithin(event.target)) this._oEngine?.touchstart(event);
    },

    /** A finger on what is wider than its page, such as a grid, scrolls that. */
    _scrollsWithin(target: Element): boolean {
      const root = this.getDomRef();
      for (let node: Element | null = target; node && node !== root; node = node.parentElement) {
        // One pixel is allowed for rounding: with a client width of 300, a scroll width of 301 is
        // not wider, 302 is.
        const isWider = node.scrollWidth > node.clientWidth + 1;
        if (isWider && /auto|scroll/.test(getComputedStyle(node).overflowX)) return true;
      }
      return false;
    },

    ontouchmove(event: ControlEvent) {
      this._oEngine?.touchmove(event);
    },

    ontouchend(event: ControlEvent) {
      this._oEngine?.touchend(event);
    },

    ontouchcancel(event: ControlEvent) {
      this._oEngine?.touchend(event);
    },

    onveknext(event: ControlEvent) {
      this._skipWithinPages(event, 1);
    },

    onvekprevious(event: ControlEvent) {
      this._skipWithinPages(event, -1);
    },

    onvekpagedown(event: ControlEvent) {
      this._skipWithinPages(event, PAGE_KEY_STEP);
    },

    onvekpageup(event: ControlEvent) {
      this._skipWithinPages(event, -PAGE_KEY_STEP);
    },

    onvekhome(event: ControlEvent) {
      this._skipWithinPages(event, Number.NEGATIVE_INFINITY);
    },

    onvekend(event: ControlEvent) {
      this._skipWithinPages(event, Number.POSITIVE_INFINITY);
    },

    /** Only single steps lead round the ends of a loop. */
    _skipWithinPages(event: ControlEvent, step: number): void {
      const index = this._getPageNumber(this.getActivePage());
      // Longer steps are cut at the ends. With twelve pages and index 4, page down asks for 10 and
      // gets 7, leading to the last page; Home gets -4, leading to the first.
      const limited =
        Math.abs(step) === 1 ? step : Math.min(Math.max(step, -index), this.getPages().length - 1 - index);
      // With nowhere left to go there must be no call at all, because 0 has a meaning of its own
      // there.
      if (limited) this._fnSkipToIndex(event, limited);
    },

    /** @param step With 0 the engine is sent to before the first page. */
    _fnSkipToIndex(event: ControlEvent, step: number): void {
      // Keys pressed on something within a page are left to it.
      if (event.target !== this.getDomRef()) return;
      event.preventDefault();
      this._getEngine()?.move(step && this._getPageNumber(this.getActivePage()) + 1 + step);
    },

    onkeydown(event: ControlEvent) {
      // Noted before the check below, so a Tab that another handler has dealt with still sets the
      // direction.
      if (event.keyCode === KeyCodes.TAB) this._bDirection = !event.shiftKey;
      if (event.isDefaultPrevented()) return;
      if (event.keyCode === KeyCodes.F7) this._handleF7Key(event);
      if (event.keyCode === KeyCodes.F6) this._handleGroupNavigation(event, event.shiftKey);
    },

    onfocusin(event: ControlEvent) {
      // Focus within an inner carousel is passed over, as the nearest item there belongs to
      // another engine.
      if (event.target.closest(".vekMCrslItem")?.parentElement === this._oEngine?.$inner[0]) {
        this.saveLastFocusReference(event);
      }
    },

    saveLastFocusReference(event: ControlEvent): void {
      // Focus that arrives before the user has moved is not kept.
      if (this._bDirection !== undefined) this._lastFocusablePageElement.set(this.getActivePage() ?? "", event.target);
    },

    _getActivePageLastFocusedElement(): HTMLElement | undefined {
      return this._lastFocusablePageElement.get(this.getActivePage() ?? "");
    },

    /** Back and forth between the carousel and the place in the page where the user last was. */
    _handleF7Key(event: ControlEvent): void {
      event.preventDefault();
      const root = this.getDomRef();
      // With no remembered element the focus stays on the carousel itself.
      ((event.target === root && this._getActivePageLastFocusedElement()) || root)?.focus();
    },

    _handleGroupNavigation(event: ControlEvent, shiftKey: boolean): void {
      event.preventDefault();
      // The focus is brought to the carousel first; the key then goes on as a new F6 event that
      // keeps the shift state and the original target.
      this.getDomRef()?.focus();
      const key = events.createEvent("keydown", { keyCode: KeyCodes.F6, shiftKey, target: event.target });
      vek.util.handleF6GroupNavigation(key);
    },

    /** @deprecated */
    setShowBusyIndicator<This>(this: This): This {
      warnOf("setShowBusyIndicator");
      return this;
    },

    /** @deprecated */
    getShowBusyIndicator(): boolean {
      warnOf("getShowBusyIndicator");
      return false;
    },

    /** @deprecated */
    setBusyIndicatorSize<This>(this: This): This {
      warnOf("setBusyIndicatorSize");
      return this;
    },

    /** @deprecated */
    getBusyIndicatorSize(): string {
      warnOf("getBusyIndicatorSize");
      return "";
    },

    exit() {
      this._oEngine?.unbind();
      // Containers and arrows are held in plain fields, not in declared aggregations, so they are
      // destroyed here by hand.
      this._cleanUpScrollContainer();
      for (const arrow of Object.values(this._mArrows)) arrow.destroy();
    },
  },
);

/** Shows one of its pages at a time; a swipe, an arrow or a key leads to the next. */
const Carousel = Object.assign(carouselClass, {
  /** From this many pages on, the position is a text instead of bullets. */
  _BULLETS_TO_NUMBERS_THRESHOLD: 9,
});

declare global {
  interface VekTypes {
    "vek.m.Carousel": Carousel;
  }
}

export default Carousel;
