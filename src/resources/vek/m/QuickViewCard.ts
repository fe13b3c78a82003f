/*
 * Shows one page at a time inside a NavContainer. Before each rendering every page gets a frame
 * that supplies header, back button and scrolling. A press on a page link reaches the card as an
 * event that bubbles up from the page, and the card then moves to the frame at the same index.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import NavContainer from "./NavContainer";
import Page from "./Page";
import type QuickViewPage from "./QuickViewPage";
import "./QuickViewPage";

interface QuickViewCard extends Declared<typeof QuickViewCard> {}

/** Shows the first of its quick view pages, and the others as their links are followed. */
const QuickViewCard = defineClass("vek.m.QuickViewCard").extends(
  Control,
  {
    library: "vek.m",
    properties: { showVerticalScrollBar: { type: "boolean", defaultValue: true } },
    defaultAggregation: "pages",
    aggregations: {
      pages: { type: "vek.m.QuickViewPage", bindable: "bindable" },
      _navContainer: { type: "vek.m.NavContainer", multiple: false, visibility: "hidden" },
    },
  },
  {
    init() {
      this.setAggregation("_navContainer", new NavContainer(`${this.getId()}-nav`), true);
      this.attachEvent("_pageLinkPress", this._followLink, this);
    },

    getNavContainer(): NavContainer {
      return this.getAggregation<NavContainer>("_navContainer");
    },

    onBeforeRendering() {
      // The frames are built anew each time, in the order of the pages; _followLink() depends on
      // the two orders being equal.
      const container = this.getNavContainer().destroyPages();
      for (const [index, page] of this.getPages().entries()) container.addPage(this._createFrame(page, index > 0));
    },

    /** The frame only shows the page, which stays the card's. */
    _createFrame(page: QuickViewPage, isLinked: boolean): Page {
      const frame = new Page({
        backgroundDesign: "Transparent",
        showHeader: isLinked || page.getHeader() !== "",
        showNavButton: isLinked,
        enableScrolling: this.getShowVerticalScrollBar(),
        navButtonPress: () => this.getNavContainer().back(),
      });
      // Overriding getContent() lets the frame draw the page without becoming its parent.
      return Object.assign(frame.setTitle(page.getHeader()), { getContent: () => [page] });
    },

    _followLink(event: { getParameter(name: string): unknown }): void {
      // An unknown id gives -1 and the press does nothing; if two pages share an id, the first is
      // shown.
      const index = this.getPages().findIndex((page) => page.getPageId() === event.getParameter("pageId"));
      if (index >= 0) this.getNavContainer().to(this.getNavContainer().getPages()[index]);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.QuickViewCard": QuickViewCard;
  }
}

export default QuickViewCard;
