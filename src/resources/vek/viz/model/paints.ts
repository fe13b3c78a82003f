import type { StyleRule } from "../vizProperties";
import type { Paint } from "./types";

const HUES = 8;
const STATE = /^vekUiChartPaletteSemantic(Good|Critical|Bad|Neutral)/;
const HUE = /^vekUiChartPalette(?:Qualitative|Sequential)Hue(\d+)/;
const LINE_TYPES: Record<string, Paint["lineType"]> = { dotted: "dotted", dash: "dashed" };

/** Colours, patterns and markers. */
const paints = {
  /** Once the colours are used up they come again with a pattern. */
  ofHue(hue: number): Paint {
    const isRepeated = Math.floor(hue / HUES) % 2 === 1;
    const tone = `vekVizSeries${(hue % HUES) + 1}`;
    return { tone, marker: hue, isStriped: isRepeated, lineType: isRepeated ? "dashed" : undefined };
  },

  /** @param color A name of the theme's palette, or a CSS colour. */
  recolor(paint: Paint, color?: string): Paint {
    if (!color) return paint;
    const state = STATE.exec(color)?.[1] as Paint["state"] | "Neutral";
    const hue = Number(HUE.exec(color)?.[1]);
    const plain = { ...paint, color: undefined, state: undefined };
    if (state) return { ...plain, tone: `vekViz${state}`, state: state === "Neutral" ? undefined : state };
    return hue ? { ...plain, tone: paints.ofHue(hue - 1).tone } : { ...plain, color };
  },

  /** The paints of a point and of the line that leads to it, under a rule. */
  restyle(paint: Paint, { color, lineColor, lineType, pattern }: StyleRule["properties"] = {}): [Paint, Paint] {
    const styled = {
      ...paint,
      isStriped: pattern ? pattern !== "noFill" && pattern !== "solid" : paint.isStriped,
      lineType: lineType ? LINE_TYPES[lineType] : paint.lineType,
      marker: lineType === "dotted" ? 0 : paint.marker,
    };
    return [paints.recolor(styled, color), paints.recolor(styled, lineColor)];
  },
};

export default paints;
