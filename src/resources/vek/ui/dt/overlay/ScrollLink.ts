import type Lifetime from "vek/ui/util/Lifetime";
import DOMUtil from "../DOMUtil";

const followed = new WeakMap<Node, ScrollLink>();

/** Milliseconds without a scroll event after which scrolling counts as over. */
const REST = 100;

/** Keeps a node of the app and the overlay above it at one scroll position, whichever of them is scrolled. */
export default class ScrollLink {
  /** Where the overlay was put last. Its scroll event for that must not pull back a node that has moved on. */
  private copied = "";

  static isFollowed(node: Node): boolean {
    return followed.has(node);
  }

  /** @param onRest Sticky parts have not moved with the rest, and have to be measured again. */
  constructor(
    private readonly covered: HTMLElement,
    private readonly overlay: HTMLElement,
    lifetime: Lifetime,
    onRest: () => void,
  ) {
    followed.set(covered, this);
    lifetime.own(() => followed.get(covered) === this && followed.delete(covered));
    lifetime.listen(covered, "scroll", () => {
      lifetime.start("copy", 0, () => this.copyToOverlay());
      lifetime.start("rest", REST, onRest);
    });
    lifetime.listen(overlay, "scroll", () => {
      if (positionOf(overlay) === this.copied) return;
      this.copied = "";
      DOMUtil.syncScroll(overlay, covered);
    });
  }

  copyToOverlay(): void {
    DOMUtil.syncScroll(this.covered, this.overlay);
    this.copied = positionOf(this.overlay);
  }
}

function positionOf({ scrollLeft, scrollTop }: HTMLElement): string {
  return `${scrollLeft} ${scrollTop}`;
}
