import type { Datum } from "../../../drawingRecords";
import type { Row } from "../../attribute";
import recordsOf from "../../recordsOf";
import type Shape from "../../Shape";

/** An entry of the setting `utilizationCurves`. */
interface Curve {
  name: string;
  color: string;
  /** The field of a tooltip's datum that holds this curve's value. */
  ratioAttribute: string;
}

type Given = Datum | null | undefined;

/** What the shapes of a utilization line chart share. A curve's datum is `{ id, dimension, values }`. */
const curves = {
  /** By dimension. */
  configured: (shape: Shape): Record<string, Curve | undefined> =>
    (shape.mShapeConfig?.getShapeProperty("utilizationCurves") as Record<string, Curve>) ?? {},

  /** How far below the row's top a percentage lies. The row ends `maxVisibleRatio` above 100. */
  depthOf(shape: Shape, datum: Given, row: Row | undefined, percent: number): number {
    const headroom = shape._isConfigured("maxVisibleRatio") ? Number(shape._configFirst("maxVisibleRatio", datum)) : 25;
    return (shape._getBand(row).rowHeight * Math.max(100 + headroom - percent, 0)) / (100 + headroom);
  },

  yOf: (shape: Shape, datum: Given, row: Row | undefined, percent: number): number =>
    shape._getBand(row).y + curves.depthOf(shape, datum, row, percent),

  /** Each connected stretch rises from the row's bottom, steps along its values and falls back. */
  outline(shape: Shape, datum: Given, row?: Row): string {
    const { y: top, rowHeight } = shape._getBand(row);
    const bottom = top + rowHeight;
    const slices = recordsOf(datum?.values);
    const steps = slices.map(({ from, to, value, firstOne, lastOne }, index) => {
      const [start, end] = [shape._timeToView(from), shape._timeToView(to)];
      const y = curves.yOf(shape, datum, row, Number(value) || 0);
      // A path has to begin with a move, marked or not.
      const rise = firstOne || index === 0 ? ` M ${start} ${bottom}` : "";
      return `${rise} L ${start} ${y} L ${end} ${y}${lastOne ? ` L ${end} ${bottom}` : ""}`;
    });
    return steps.join("");
  },

  /** Unique in the page, where two charts may show the same row, and fit to stand in `url(#…)`. */
  clipId(shape: Shape, datum: Given, row?: Row): string {
    return [shape.mChartInstance?.getId(), row?.uid, datum?.id, datum?.dimension]
      .join("_")
      .replace(/[[\]:|]/g, "_")
      .replace(/[^\w.-]/g, (sign) => `-${sign.charCodeAt(0)}-`);
  },
};

export default curves;
