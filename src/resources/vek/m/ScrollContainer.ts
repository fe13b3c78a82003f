/*
 * Gives its content a scrolling area by handing all the scrolling to a `ScrollEnablement`. That
 * delegate lives as long as the control: it is made in `init`, told the permitted directions
 * before each drawing, and destroyed in `exit`. The scroll methods only pass their arguments on
 * and return the control for chaining.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import Element from "vek/ui/core/Element";

interface ScrollContainer extends Declared<typeof ScrollContainer> {
  _oScroller: ScrollEnablement;
}

/** An area whose content scrolls. */
const ScrollContainer = defineClass("vek.m.ScrollContainer").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      width: { type: "vek.ui.core.CSSSize", defaultValue: "auto" },
      height: { type: "vek.ui.core.CSSSize", defaultValue: "auto" },
      horizontal: { type: "boolean", defaultValue: true },
      vertical: { type: "boolean", defaultValue: false },
      /** For content that has nothing to focus, so that the keyboard can scroll it. */
      focusable: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "content",
    aggregations: { content: { singularName: "content" } },
  },
  {
    init() {
      // The id must match the one that the renderer gives to the inner element.
      this._oScroller = new ScrollEnablement(this, `${this.getId()}-scroll`);
    },

    onBeforeRendering() {
      // The directions are copied at each drawing, so a changed property reaches the scroller with
      // the next one.
      this._oScroller.setHorizontal(this.getHorizontal());
      this._oScroller.setVertical(this.getVertical());
    },

    getScrollDelegate(): ScrollEnablement {
      return this._oScroller;
    },

    scrollTo<This>(this: This, x: number, y: number, duration = 0): This {
      (this as ScrollContainer)._oScroller.scrollTo(x, y, duration);
      return this;
    },

    scrollToElement<This>(this: This, target: Element | HTMLElement, duration = 0): This {
      // A control is replaced by its DOM element, which it has only once it is drawn.
      const node = target instanceof Element ? target.getDomRef() : target;
      (this as ScrollContainer)._oScroller.scrollToElement(node, duration);
      return this;
    },

    exit() {
      this._oScroller.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ScrollContainer": ScrollContainer;
  }
}

export default ScrollContainer;
