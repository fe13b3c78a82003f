/*
 * Fills the band of a row with a theme color, behind whatever else the row shows. Position and
 * size all come from the acrossBand getters and not from a datum's times, so change these four
 * together. By default it is drawn in bulk and cannot be selected.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import acrossBand from "../acrossBand";
import Rectangle from "../Rectangle";

interface RowBackgroundRectangle extends Declared<typeof RowBackgroundRectangle> {}

/** Tints its row. The grid lines stay visible above it. */
const RowBackgroundRectangle = defineClass("vek.gantt.shape.ext.RowBackgroundRectangle").extends(
  Rectangle,
  {
    library: "vek.gantt",
    properties: {
      isBulk: { type: "boolean", defaultValue: true },
      enableSelection: { type: "boolean", defaultValue: false },
      fill: { type: "string", defaultValue: "var(--vekHover)" },
    },
  },
  {
    getX: acrossBand.left("x"),
    getY: acrossBand.top(),
    getWidth: acrossBand.width(),
    getHeight: acrossBand.height(),
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.RowBackgroundRectangle": RowBackgroundRectangle;
  }
}

export default RowBackgroundRectangle;
