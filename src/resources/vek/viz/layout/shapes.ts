/*
 * Writes SVG path texts for rectangles, markers and lines, and does sums with boxes. Coordinates
 * are rounded to a tenth only while a path is written; the box functions return unrounded numbers,
 * so their results can be combined without adding up rounding errors. No state is kept between
 * calls.
 */
import d3Shape from "vek/ui/thirdparty/d3-shape";
import type { Box } from "./types";

export type Side = "top" | "bottom" | "left" | "right";

const round = (value: number) => Math.round(value * 10) / 10;

/** The corners of the markers that follow the circle, for a radius of 1; all cover about the same area. */
const MARKERS = [
  [0, -1.33, 1.33, 0, 0, 1.33, -1.33, 0],
  [-0.9, -0.9, 0.9, -0.9, 0.9, 0.9, -0.9, 0.9],
  [0, -1.35, 1.3, 0.95, -1.3, 0.95],
  [0, 1.35, 1.3, -0.95, -1.3, -0.95],
  [
    -0.45, -1.3, 0.45, -1.3, 0.45, -0.45, 1.3, -0.45, 1.3, 0.45, 0.45, 0.45, 0.45, 1.3, -0.45, 1.3, -0.45, 0.45, -1.3,
    0.45, -1.3, -0.45, -0.45, -0.45,
  ],
  [1.35, 0, -0.95, 1.3, -0.95, -1.3],
  [-1.35, 0, 0.95, 1.3, 0.95, -1.3],
];

/** Outlines as the texts of SVG paths, and the sums with boxes. */
const shapes = {
  MARKER_COUNT: MARKERS.length + 1,
  round,

  /** @param side The one that is rounded; without it, all are. */
  rectangle({ x, y, width, height }: Box, radius = 0, side?: Side): string {
    const [left, top, right, bottom] = [round(x), round(y), round(x + width), round(y + height)];
    // No corner may take more than half the shorter side, or two would overlap: a box of 10 by 4
    // with radius 5 gets 2.
    const r = round(Math.min(radius, width / 2, height / 2));
    if (r < 0.5) return `M${left} ${top}H${right}V${bottom}H${left}z`;
    const at = (a: Side, b: Side) => (!side || side === a || side === b ? r : 0);
    const [a, b, c, d] = [at("top", "left"), at("top", "right"), at("bottom", "right"), at("bottom", "left")];
    return (
      `M${left} ${round(top + a)}${a ? `q0 ${-a} ${a} ${-a}` : ""}H${round(right - b)}${b ? `q${b} 0 ${b} ${b}` : ""}` +
      `V${round(bottom - c)}${c ? `q0 ${c} ${-c} ${c}` : ""}H${round(left + d)}${d ? `q${-d} 0 ${-d} ${-d}` : ""}z`
    );
  },

  marker(index: number, x: number, y: number, radius: number): string {
    // Index 0 finds no entry and falls through to the circle. The count is 8, so 8 is the circle
    // again and 9 the first entry.
    const corners = MARKERS[(index % shapes.MARKER_COUNT) - 1];
    const r = round(radius);
    if (!corners) return `M${round(x - r)} ${round(y)}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0z`;
    // Even places hold x offsets, odd ones y; pairs after the first are implicit line commands.
    return `M${corners.map((offset, at) => round((at % 2 ? y : x) + offset * radius)).join(" ")}z`;
  },

  // d3 returns null for an empty list, hence the fallback.
  line: (corners: [number, number][]): string => d3Shape.line().digits(1)(corners) ?? "",

  /** A hairline that lies on whole pixels. */
  across: (y: number, from: number, to: number) => `M${round(from)} ${Math.round(y) + 0.5}H${round(to)}`,
  down: (x: number, from: number, to: number) => `M${Math.round(x) + 0.5} ${round(from)}V${round(to)}`,

  around: (x: number, y: number, radius: number): Box => ({
    x: x - radius,
    y: y - radius,
    width: 2 * radius,
    height: 2 * radius,
  }),

  // A negative amount shrinks the box, but its size stops at 0.
  grow: ({ x, y, width, height }: Box, by: number): Box => ({
    x: x - by,
    y: y - by,
    width: Math.max(0, width + 2 * by),
    height: Math.max(0, height + 2 * by),
  }),

  // Boxes that merely touch do not overlap, since the comparisons are strict.
  overlap: (a: Box, b: Box): boolean =>
    a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height,

  /** 0 within the box. */
  distance: (box: Box, x: number, y: number): number =>
    Math.hypot(Math.max(box.x - x, 0, x - box.x - box.width), Math.max(box.y - y, 0, y - box.y - box.height)),
};

export default shapes;
