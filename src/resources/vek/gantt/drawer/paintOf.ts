import type { Datum, RowInfo } from "../drawingRecords";
import type Shape from "../shape/Shape";
import ask from "./ask";

/** The utilization shapes' own colours, and what a theme has for them. */
const TOKENS = new Map([
  ["#40d44c", "--vekGanttFree"],
  ["#CAC7BA", "--vekGanttUsed"],
  ["#F2F2F2", "--vekGanttCurve"],
  ["#F6F6F6", "--vekGanttOverZone"],
  ["#FF0000", "--vekGanttShortage"],
  ["blue", "--vekGanttDemand"],
]);
/** Not a curve's line, whose colour is among the application's `utilizationCurves`. */
const UTILIZATION = /^vek\.gantt\.shape\.ext\.u[bl]c\.(?!UlcBorderPath)/;

/** A shape's fill or stroke. What the application has chosen is taken as it is; a built-in colour follows the theme. */
export default function paintOf(kind: "fill" | "stroke", shape: Shape, datum?: Datum, row?: RowInfo) {
  const paint = ask<string>(shape, kind === "fill" ? "getFill" : "getStroke", datum, row);
  const token = paint && TOKENS.get(paint);
  if (!token || shape._isConfigured(kind) || !UTILIZATION.test(shape.getMetadata().getName())) return paint;
  return `var(${token}, ${paint})`;
}
