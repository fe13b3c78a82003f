import type Lifetime from "vek/ui/util/Lifetime";

/** For each edge: what scrolls there, which way, and along which side of the box. */
const EDGES = {
  bottom: ["scrollTop", 1, "height"],
  top: ["scrollTop", -1, "height"],
  right: ["scrollLeft", 1, "width"],
  left: ["scrollLeft", -1, "width"],
} as const;

type Edge = keyof typeof EDGES;

/** In pixels, the widest strip along an edge that makes a node scroll, and one step; in milliseconds, a step's time. */
const ZONE = 64;
const STEP = 10;
const PERIOD = 16;

/** Scrolls nodes for as long as a drag rests near their edges. */
export default class AutoScroller {
  /** @param drag All scrolling ends with it. */
  constructor(private readonly drag: Lifetime) {}

  pointAt(node: HTMLElement, x: number, y: number): void {
    const isPage = node === document.scrollingElement;
    const box = isPage ? new DOMRect(0, 0, innerWidth, innerHeight) : node.getBoundingClientRect();
    const distances = { bottom: box.bottom - y, top: y - box.top, right: box.right - x, left: x - box.left };
    for (const edge of Object.keys(EDGES) as Edge[]) {
      const isNear = distances[edge] < Math.min(ZONE, Math.floor(box[EDGES[edge][2]] / 4));
      if (!isNear) this.drag.cancel(nameOf(node, edge));
      else if (!this.drag.isPending(nameOf(node, edge))) this.keepScrolling(node, edge);
    }
  }

  leave(node: HTMLElement): void {
    for (const edge of Object.keys(EDGES) as Edge[]) this.drag.cancel(nameOf(node, edge));
  }

  private keepScrolling(node: HTMLElement, edge: Edge): void {
    const [position, sign] = EDGES[edge];
    this.drag.start(nameOf(node, edge), PERIOD, () => {
      node[position] += sign * STEP;
      this.keepScrolling(node, edge);
    });
  }
}

function nameOf(node: HTMLElement, edge: Edge): string {
  return `${node.id} ${edge}`;
}
