import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "./Control";

interface ScrollBar extends Declared<typeof barClass> {
  /** Where the node was last put or seen. A scroll event that finds it there is only an echo. */
  _iKnownOffset: number;
}

const barClass = defineClass("vek.ui.core.ScrollBar").extends(
  Control,
  {
    library: "vek.ui.core",
    properties: {
      /** The height of what the bar stands for. */
      contentSize: { type: "vek.ui.core.CSSSize" },
      /** In pixels. */
      scrollPosition: { type: "int", defaultValue: 0 },
    },
    events: {
      /** The user has moved the bar. */
      scroll: { parameters: { newScrollPos: { type: "int" } } },
    },
  },
  {
    setContentSize<This>(this: This, size?: string | null): This {
      const bar = this as ScrollBar;
      bar.setProperty("contentSize", size, true);
      bar.getDomRef("content")?.style.setProperty("height", bar.getContentSize());
      bar._showPosition();
      return this;
    },

    setScrollPosition<This>(this: This, position?: number | null): This {
      const bar = this as ScrollBar;
      const former = bar.getScrollPosition();
      if (bar.setProperty("scrollPosition", position, true).getScrollPosition() !== former) bar._showPosition();
      return this;
    },

    onAfterRendering(): void {
      this._showPosition();
      const root = this.getDomRef();
      if (root) this.lifetime.renew("drawing").listen(root, "scroll", () => this._onScroll());
    },

    _showPosition(): void {
      const node = this.getDomRef();
      if (!node) return;
      node.scrollTop = this.getScrollPosition();
      this._iKnownOffset = node.scrollTop;
    },

    _onScroll(): void {
      const offset = this.getDomRef()?.scrollTop ?? this._iKnownOffset;
      if (offset === this._iKnownOffset) return;
      this._iKnownOffset = offset;
      this.setProperty("scrollPosition", Math.round(offset), true);
      this.fireScroll({ newScrollPos: this.getScrollPosition() });
    },
  },
);

/** The browser's vertical scroll bar alone, as high as its container, for content that scrolls elsewhere. */
const ScrollBar = Object.assign(barClass, {
  /** The room that the browser's scroll bars take, in pixels; none where they lie over the content. */
  getThickness(): number {
    const probe = document.body.appendChild(document.createElement("div"));
    probe.style.cssText = "position: fixed; width: 100px; overflow: scroll; visibility: hidden";
    const thickness = probe.offsetWidth - probe.clientWidth;
    probe.remove();
    return thickness;
  },
});

declare global {
  interface VekTypes {
    "vek.ui.core.ScrollBar": ScrollBar;
  }
}

export default ScrollBar;
