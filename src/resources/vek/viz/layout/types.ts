import type { Category, Paint, Point, Wording } from "../model/types";

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Figure {
  d: string;
  /** Where the outline's origin lies. Browsers draw many copies of one outline faster than as many outlines. */
  at?: [x: number, y: number];
  className: string;
  paint?: Paint;
}

/** The figure of a point. */
export interface Mark extends Figure {
  point: Point;
  box: Box;
  /** It lies above the lines. */
  isRaised?: boolean;
  /** It is drawn only while it is hovered or selected. */
  isQuiet?: boolean;
  /** Its outline while it is hovered, and that of its focus ring, where the box does not tell them. */
  enlarged?: () => string;
  ring?: () => string;
  contains?: (x: number, y: number) => boolean;
}

export interface Label {
  x: number;
  /** The middle of the line. */
  y: number;
  text: string;
  anchor: "start" | "middle" | "end";
  className?: string;
  isTurned?: boolean;
  /** Its state puts an icon before the text. */
  paint?: Paint;
  /** The points that it speaks of. */
  points?: Point[];
  /** It stands on an axis, where a click selects its points. */
  isOnAxis?: boolean;
}

export interface Scroll {
  /** The lane of the scroll bar. */
  box: Box;
  isVertical: boolean;
  band: number;
  /** The band that holds the point, counted from the first of all. */
  bandOf(point: Point): number;
}

/** A drawing, measured from the top left. A right-to-left page turns it round unless it `keepsSides`. */
export interface Scene {
  plot: Box;
  grid: Figure[];
  marks: Mark[];
  lines: Figure[];
  labels: Label[];
  bands?: { category: Category; box: Box }[];
  scroll?: Scroll;
  keepsSides?: boolean;
  /** The series are named in the drawing, so the legend need not. */
  namesSeries?: boolean;
}

export type Ruler = (text: string) => number;

/** What a layout knows besides the model. */
export interface Sheet {
  width: number;
  height: number;
  measure: Ruler;
  wording: Wording;
  /** Learns how many bands there are and how many fit; gives the first in view. */
  scrollTo(bands: number, visibleBands: number): number;
  /** Whether the series may be named in the drawing instead of a legend. */
  mayNameSeries: boolean;
}
