/*
 * Watches how far the row of facets is scrolled and sets two classes on its parent, one for each
 * arrow. Scrolling and changes of the row's size both lead to the same check, and a tap on an
 * arrow scrolls the row. The scroll offset is carried over each rendering.
 */
import Configuration from "vek/ui/core/Configuration";
import type Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";

/** Shows an arrow at each end of the row of facets that has more behind it, and scrolls when one is pressed. */
export default class FacetScrolling {
  private readonly observer = new ResizeObserver(() => this.showArrows());
  private offset = 0;

  constructor(private readonly filter: Control) {
    filter.addDelegate(this);
  }

  onBeforeRendering(): void {
    this.offset = this.head()?.scrollLeft ?? 0;
  }

  onAfterRendering(): void {
    const head = this.head();
    // The row's node may be a new one after rendering, so the old one is let go. Observing a node
    // also reports once at the start, which sets the arrows.
    this.observer.disconnect();
    if (!head) return;
    if (this.offset) head.scrollTo({ left: this.offset, behavior: "instant" });
    head.onscroll = () => this.showArrows();
    this.observer.observe(head);
  }

  ontap({ target }: ControlEvent): void {
    const head = this.head();
    if (!head || !target.matches(".vekMFFArrowScroll")) return;
    // From right to left the forward arrow leads to the left: a row 500 pixels wide then scrolls
    // by -350.
    const toRight = target.matches(".vekMFFArrowScrollForward") !== Configuration.current.getRTL();
    head.scrollBy({ left: head.clientWidth * (toRight ? 0.7 : -0.7) });
  }

  destroy(): void {
    this.observer.disconnect();
  }

  private showArrows(): void {
    const head = this.head();
    if (!head) return;
    // From right to left scrollLeft runs from 0 down into negative numbers.
    const passed = Math.abs(head.scrollLeft);
    const classes = head.parentElement?.classList;
    classes?.toggle("vekMFFScrollBack", passed > 1);
    // One pixel of slack absorbs fractions: 499.5 passed plus 500 visible of 1000 counts as the
    // end.
    classes?.toggle("vekMFFScrollForward", passed + head.clientWidth < head.scrollWidth - 1);
  }

  private head(): HTMLElement | null {
    return this.filter.getDomRef("head");
  }
}
