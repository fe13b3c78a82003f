import type { Datum, RelationshipEnds, RowInfo } from "../drawingRecords";
import type Shape from "../shape/Shape";
import ask from "./ask";

/** The built-in colours of the utilization shapes and of what is selected, and what a theme has for them. */
const TOKENS = new Map([
  ["#40d44c", "--vekGanttFree"],
  ["#CAC7BA", "--vekGanttUsed"],
  ["#F2F2F2", "--vekGanttCurve"],
  ["#F6F6F6", "--vekGanttOverZone"],
  ["#FF0000", "--vekGanttShortage"],
  ["blue", "--vekGanttDemand"],
  ["red", "--vekAccent"],
]);
/** Not a curve's line, whose colour is among the application's `utilizationCurves`. */
const UTILIZATION = /^vek\.gantt\.shape\.ext\.u[bl]c\.(?!UlcBorderPath)/;
/** What is configured for these is meant for the shapes that they outline. */
const SELECTED = /^vek\.gantt\.shape\.(ext\.rls\.)?Selected/;

/** A shape's fill or stroke. What the application has chosen is taken as it is; a built-in colour follows the theme. */
export default function paintOf(
  kind: "fill" | "stroke",
  shape: Shape,
  datum?: Datum,
  row?: RowInfo | RelationshipEnds,
) {
  const paint = ask<string>(shape, kind === "fill" ? "getFill" : "getStroke", datum, row);
  const token = paint && TOKENS.get(paint);
  const name = shape.getMetadata().getName();
  const isBuiltIn = SELECTED.test(name) || (UTILIZATION.test(name) && !shape._isConfigured(kind));
  return token && isBuiltIn ? `var(${token}, ${paint})` : paint;
}
