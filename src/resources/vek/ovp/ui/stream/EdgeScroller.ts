import type Lifetime from "vek/ui/util/Lifetime";

export type Direction = "left" | "right";

const MILLISECONDS_PER_PIXEL = 3;
/** How much further than the strip had come the scroll position is set, so that an end is really reached. */
const OVERSHOOT = 5;

/**
 * Moves an object stream's strip while the mouse rests on an edge: by one transition over all the way that is left,
 * which becomes a scroll position when it stops. On a right-to-left page the edge called right stands at the left.
 */
export default class EdgeScroller {
  private readonly wrapper: HTMLElement;
  private readonly strip: HTMLElement;
  private readonly startEdge: HTMLElement;
  private readonly endEdge: HTMLElement;
  private direction: Direction = "right";

  constructor(
    root: HTMLElement,
    private readonly isRTL: boolean,
    private readonly lifetime: Lifetime,
  ) {
    const find = (name: string) => root.querySelector(`.${name}`) as HTMLElement;
    this.wrapper = find("vekOvpObjectStreamCont");
    this.strip = find("vekOvpObjectStreamScroll");
    this.startEdge = find("vekOvpOSEdgeLeft");
    this.endEdge = find("vekOvpOSEdgeRight");
  }

  setUp(hasMouse: boolean): void {
    const { lifetime } = this;
    for (const edge of [this.startEdge, this.endEdge]) {
      if (!hasMouse) edge.style.display = "none";
      lifetime.listen(edge, "mouseenter", (event) => this.enter(event));
      lifetime.listen(edge, "mouseleave", () => this.stop());
    }
    lifetime.listen(this.strip, "transitionend", ({ target }) => target === this.strip && this.stop());
    lifetime.listen(this.wrapper, "scroll", () => lifetime.frame("edges", () => this.showEdges()));
    this.showEdges();
  }

  enter({ currentTarget }: Event): void {
    this.start((currentTarget === this.startEdge) === this.isRTL ? "right" : "left");
  }

  start(direction: Direction): void {
    this.direction = direction;
    const isForward = (direction === "right") !== this.isRTL;
    const distance = isForward ? this.ahead : this.behind;
    if (distance <= 0) return;
    showEdge(isForward ? this.startEdge : this.endEdge, true);
    this.strip.style.transition = `transform ${distance * MILLISECONDS_PER_PIXEL}ms linear`;
    this.strip.style.transform = `translate(${direction === "left" ? distance : -distance}px, 0px) scale(1) translateZ(0px) `;
  }

  stop(): void {
    const { transform } = getComputedStyle(this.strip);
    const position = this.wrapper.scrollLeft;
    Object.assign(this.strip.style, { transition: "", transform: "none" });
    if (transform === "none") return;
    const offset = Math.trunc(new DOMMatrix(transform).m41);
    this.wrapper.scrollLeft = position - offset + (this.direction === "left" ? -OVERSHOOT : OVERSHOOT);
    this.showEdges();
  }

  showEdges(): void {
    showEdge(this.startEdge, this.behind >= 1);
    showEdge(this.endEdge, this.ahead >= 1);
  }

  private get behind(): number {
    return Math.abs(this.wrapper.scrollLeft);
  }

  private get ahead(): number {
    return this.wrapper.scrollWidth - this.wrapper.clientWidth - this.behind;
  }
}

/** An edge that is not seen must not cover the card under it. */
function showEdge(edge: HTMLElement, isShown: boolean): void {
  Object.assign(edge.style, { opacity: isShown ? "1" : "0", pointerEvents: isShown ? "" : "none" });
}
