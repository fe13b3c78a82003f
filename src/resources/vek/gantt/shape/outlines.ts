/** Paths around shapes. */
const outlines = {
  box: (left: number, top: number, right: number, bottom: number): string =>
    `M ${left} ${top} L ${right} ${top} L ${right} ${bottom} L ${left} ${bottom} z`,

  circle: (x: number, y: number, radius: number): string =>
    `M ${x - radius} ${y} a ${radius} ${radius} 0 1 0 ${2 * radius} 0 a ${radius} ${radius} 0 1 0 ${-2 * radius} 0 z`,

  /** Through the points of a polygon or polyline; empty for fewer than two. */
  through(points: string | undefined, end: "" | " z"): string {
    const pairs = (points ?? "")
      .split(" ")
      .map((point) => point.split(","))
      .filter((pair) => pair.length >= 2);
    return pairs.length < 2 ? "" : `M ${pairs.map(([x, y]) => `${x} ${y}`).join(" L ")}${end}`;
  },
};

export default outlines;
