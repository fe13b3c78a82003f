/*
 * Decides when the waiting subsections of an object page connect to their models. Scroll events
 * reach `lazyLoadDuringScroll`, which records position, progress and time and starts the timer
 * `pass`. That timer runs `doLazyLoading`, which reads those fields, compares the page's outline
 * with the visible area, connects what is due and starts the timer again while there is more to
 * look at. `getSubsectionsToPreload` stands apart from this cycle: it picks by count, not by
 * position.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import Device from "vek/ui/Device";
import Timers from "vek/ui/util/Timers";
import log from "vek.util.log";
import type { SectionInfo } from "./layout/PageOutline";
import type ObjectPageLayout from "./ObjectPageLayout";
import type ObjectPageSectionBase from "./ObjectPageSectionBase";
import ObjectPageSubSection from "./ObjectPageSubSection";

interface LazyLoading extends Declared<typeof LazyLoading> {
  _oObjectPageLayout: ObjectPageLayout;
  /**
   * This and the next two fields describe the last scroll event for `doLazyLoading`: where it
   * ended, how far it went (negative when going up) and when it came.
   */
  _iPreviousScrollTop: number;
  _iScrollProgress: number;
  _iPreviousScrollTimestamp: number;
  _oTimers: Timers;
  /**
   * In milliseconds. Half of it is the limit for still counting as scrolling, and five times it is
   * the wait before a look ahead goes on.
   */
  LAZY_LOADING_DELAY: number;
  /** How far the engine looks ahead, in visible page heights. */
  LAZY_LOADING_EXTRA_PAGE_SIZE: number;
  /** In per cent of the visible page height, for one scroll event. */
  LAZY_LOADING_FAST_SCROLLING_THRESHOLD: number;
  NUMBER_OF_SUBSECTIONS_TO_PRELOAD: { FirstRendering: number; ScrollToSection: number };
}

const note = (details: string) => log.debug("ObjectPageLayout :: lazyLoading", details);

/** Connects a page's subsections to their models when they come near. */
const LazyLoading = defineClass("vek.uxap._helpers.LazyLoading").extends(
  BaseObject,
  {},
  {
    constructor: function (this: LazyLoading, page: ObjectPageLayout) {
      BaseObject.call(this);
      this._oObjectPageLayout = page;
      this._iPreviousScrollTop = this._iScrollProgress = this._iPreviousScrollTimestamp = 0;
      this._oTimers = new Timers();
      this.setLazyLoadingParameters();
    },

    setLazyLoadingParameters(): void {
      const [FirstRendering, ScrollToSection] = preloadCounts();
      this.LAZY_LOADING_DELAY = 200;
      this.LAZY_LOADING_EXTRA_PAGE_SIZE = 0.5;
      this.LAZY_LOADING_FAST_SCROLLING_THRESHOLD = 5;
      this.NUMBER_OF_SUBSECTIONS_TO_PRELOAD = { FirstRendering, ScrollToSection };
    },

    /** @param timeStamp On the clock of `Date.now`. */
    lazyLoadDuringScroll(scrollTop: number, timeStamp: number | undefined, pageHeight: number): void {
      this._iScrollProgress = scrollTop - this._iPreviousScrollTop;
      this._iPreviousScrollTop = scrollTop;
      // Recorded even when this call returns early below, so that a pass already waiting sees the
      // latest movement. A missing time becomes 0, which is too long ago to count as scrolling.
      this._iPreviousScrollTimestamp = timeStamp || 0;
      const percentage = Math.round((Math.abs(this._iScrollProgress) / pageHeight) * 100);
      const delay = scrollTop === 0 ? 0 : this.LAZY_LOADING_DELAY;
      if (this._oTimers.isPending("pass")) {
        // With a page height of 800, a step of 30 pixels rounds to 4 per cent and leaves the
        // waiting pass alone; a step of 40 is 5 per cent and starts the timer anew.
        if (percentage < this.LAZY_LOADING_FAST_SCROLLING_THRESHOLD) return;
        note(`delayed by ${delay} ms because of fast scroll`);
      }
      this._schedule(delay);
    },

    /** Until the next call of `lazyLoadDuringScroll`. */
    _pause(): void {
      this._oTimers.cancel("pass");
    },

    doLazyLoading(): void {
      const page = this._oObjectPageLayout;
      // What is connected now would hide that the browser has cut the scroll position short.
      page._oPositions.adjustIfShrunk();
      const heights = page._getHeightRelatedParameters();
      const isStuck = this._iPreviousScrollTop >= heights.iHeaderContentHeight;
      const pageHeight =
        heights.iScreenHeight - (isStuck ? heights.iAnchorBarHeight + heights.iHeaderTitleHeightStickied : 0);
      const progress = this._iScrollProgress;
      const isScrolling =
        Date.now() - this._iPreviousScrollTimestamp < this.LAZY_LOADING_DELAY / 2 && Math.abs(progress) > 5;
      // Moves the examined area in the direction of the scrolling, by half a page at most. With a
      // progress of -30 and a page height of 800, the shift is min(600, 400) = 400, so the area
      // starts 400 pixels above the scroll position.
      const shift = isScrolling ? Math.round(Math.min(Math.abs(progress) * 20, pageHeight / 2)) : 0;
      if (isScrolling) note(`Visible page shifted from : ${shift}`);
      const start = heights.iScrollTop + Math.sign(progress) * shift;
      const [top, bottom] = [start + 16, start + pageHeight];
      const horizon = bottom + pageHeight * this.LAZY_LOADING_EXTRA_PAGE_SIZE;

      const waiting = page._oOutline.entries.filter(isWaiting);
      const due = waiting.filter((entry) => entry.positionTop <= bottom && top < entry.positionBottom - 1);
      const [next] = waiting
        .filter(({ positionTop }) => positionTop > bottom && positionTop < horizon)
        .sort((first, second) => first.positionTop - second.positionTop);
      // The nearest subsection below the area gets its turn only when nothing inside the area is
      // waiting.
      if (next && due.length === 0) {
        due.push(next);
        note(`extra section added : ${next.sectionReference.getId()}`);
      }
      for (const entry of due) {
        note(`connecting ${entry.sectionReference.getId()}`);
        entry.sectionReference.connectToModels();
        // Takes the entry out of `isWaiting`, so that later passes do not connect it again.
        entry.loaded = true;
      }

      // After scrolling the next look comes in 200 ms. At rest it comes in 1000 ms, so look-ahead
      // subsections connect one by one.
      if (isScrolling || next) this._schedule(this.LAZY_LOADING_DELAY * (isScrolling ? 1 : 5));
      else this._oTimers.cancel("pass");
    },

    /** @param sectionId The section or subsection to start with; without one, the first. */
    getSubsectionsToPreload(sectionBases: ObjectPageSectionBase[], sectionId?: string): ObjectPageSectionBase[] {
      const { FirstRendering, ScrollToSection } = this.NUMBER_OF_SUBSECTIONS_TO_PRELOAD;
      const start = sectionId ? sectionBases.findIndex((base) => base.getId() === sectionId) : 0;
      // An unknown id gives an empty list and does not fall back to the first subsections.
      if (start < 0) return [];
      return sectionBases
        .slice(start)
        .filter((base) => base instanceof ObjectPageSubSection && base._isShown())
        .slice(0, sectionId ? ScrollToSection : FirstRendering);
    },

    _schedule(delay: number): void {
      this._oTimers.start("pass", delay, () => this.doLazyLoading());
    },

    destroy(): void {
      this._oTimers.cancelAll();
    },
  },
);

function preloadCounts(): [firstRendering: number, scrollToSection: number] {
  const hasWidthOf = (name: string) => document.documentElement.classList.contains(`vekUiMedia-Std-${name}`);
  // The phone test comes first, so a phone-wide page on a tablet gets [1, 1], not [2, 1].
  if (hasWidthOf("Phone") || Device.system.phone) return [1, 1];
  if (Device.system.tablet) return [2, 1];
  return hasWidthOf("Tablet") ? [2, 2] : [3, 3];
}

function isWaiting({ isSection, loaded, sectionReference }: SectionInfo): boolean {
  return !isSection && !loaded && Boolean((sectionReference.getParent() as ObjectPageSectionBase | null)?.getVisible());
}

declare global {
  interface VekTypes {
    "vek.uxap._helpers.LazyLoading": LazyLoading;
  }
}

export default LazyLoading;
