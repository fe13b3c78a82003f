import library from "../../../library";

export interface Point {
  x: number;
  y: number;
}

/** A relationship from (x1, y1) to (x2, y2). */
export interface Link {
  type: number;
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  /** 1 where time runs to the right, -1 where it runs to the left. */
  ahead: number;
  /** Whether a link from finish to start enters its successor from above or below. */
  isL: boolean;
  successorHeight: number;
}

interface Clearance {
  /** The least horizontal segment at either end. */
  margin: number;
  /** 0 without an arrowhead. */
  arrowSide: number;
  predecessorRow: { y: number; rowHeight: number };
}

const { FinishToFinish, FinishToStart, StartToFinish, StartToStart } = library.shape.ext.rls.RelationshipType;

const points = (...pairs: number[][]): Point[] => pairs.map(([x, y]) => ({ x, y }));

const entersVertically = ({ type, isL, ahead, x1, x2 }: Link) =>
  type === FinishToStart && isL && (ahead > 0 ? x1 <= x2 : x1 > x2);

/** The geometry of relationships. */
const routing = {
  leavesFinish: (type: number): boolean => type === FinishToFinish || type === FinishToStart,
  entersFinish: (type: number): boolean => type === FinishToFinish || type === StartToFinish,

  /** A small box on the outer side of the predecessor. */
  startMarker(type: number, x: number, y: number, ahead: number): Point[] {
    const [near, far] = routing.leavesFinish(type) === ahead > 0 ? [x - 1, x + 2] : [x, x - 3];
    return points([near, y - 2], [far, y - 2], [far, y + 1.5], [near, y + 1.5], [near, y - 2]);
  },

  /** Horizontal and vertical segments; none for an unknown type. */
  route(link: Link, { margin, arrowSide, predecessorRow: row }: Clearance): Point[] {
    const { type, x1, y1, x2, y2, ahead } = link;
    if (![FinishToFinish, FinishToStart, StartToFinish, StartToStart].some((known) => known === type)) return [];
    if (y1 === y2) return points([x1, y1], [x2, y2]);

    // The way in which the line leaves the predecessor.
    const out = routing.leavesFinish(type) ? ahead : -ahead;
    const turnAt = (x: number) => points([x1, y1], [x, y1], [x, y2], [x2, y2]);
    const detourAlong = (y: number) => {
      const [leave, enter] = [x1 + out * margin, x2 - out * margin];
      return points([x1, y1], [leave, y1], [leave, y], [enter, y], [enter, y2], [x2, y2]);
    };

    if (type === FinishToFinish || type === StartToStart) {
      return turnAt(out > 0 ? Math.max(x1, x2) + margin : Math.min(x1, x2) - margin);
    }
    if (entersVertically(link)) {
      const distance = link.successorHeight / 2 + (ahead > 0 ? 2 : 0);
      return points([x1, y1], [x2, y1], [x2, y1 < y2 ? y2 - distance : y2 + distance]);
    }
    const room = out * (x2 - x1) - margin;
    if (room > 0 || (room === 0 && ahead > 0)) {
      const crowdsArrow = type === FinishToStart && ahead > 0 && room < arrowSide;
      return turnAt(x1 + out * (crowdsArrow ? Math.abs(margin - arrowSide) : margin));
    }
    if (y1 < y2) return detourAlong(row.y + row.rowHeight);
    return detourAlong(type === FinishToStart && !link.isL ? row.y - row.rowHeight : row.y);
  },

  /** The base of the arrowhead, whose tip is the route's last point. */
  arrowBase(link: Link, side: number): Point[] {
    const { type, y1, x2, y2, ahead } = link;
    const length = (side * Math.sqrt(3)) / 2;
    if (entersVertically(link) && y1 !== y2) {
      const down = Math.sign(y2 - y1);
      const y = y2 - (down * link.successorHeight) / 2 - down - down * length;
      return points([x2 - (ahead * side) / 2, y], [x2 + (ahead * side) / 2, y]);
    }
    const x = x2 + (routing.entersFinish(type) ? ahead : -ahead) * length;
    return points([x, y2 - side / 2], [x, y2 + side / 2]);
  },

  /** Every segment is a path of its own, so that a fill reaches only the marker and the arrowhead. */
  toPath(marker: Point[], route: Point[], arrowBase: Point[]): string {
    if (!route.length) return "";
    const write = (command: string, { x, y }: Point) => `${command}${x},${y} `;
    return [
      ...marker.map((point, index) => write(index ? "L" : "M", point)),
      write("M", route[0]),
      ...route.map((point) => write("L", point) + write("M", point)),
      ...arrowBase.map((point) => write("L", point)),
      "Z",
    ].join("");
  },
};

export default routing;
