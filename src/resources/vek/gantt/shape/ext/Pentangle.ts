/*
 * Builds the points of a ten-cornered star outline around the rotation center, alternating between
 * an outer and an inner radius. The inner radius is derived from the outer one unless it is
 * configured, and configured points bypass the whole calculation.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../drawingRecords";
import getText from "../../getText";
import attribute, { type Row } from "../attribute";
import isNumeric from "../isNumeric";
import Polygon from "../Polygon";

interface Pentangle extends Declared<typeof Pentangle> {}

/** A five-pointed star at a point in time. */
const Pentangle = defineClass("vek.gantt.shape.ext.Pentangle").extends(
  Polygon,
  {
    library: "vek.gantt",
    properties: {
      radius: { type: "number", defaultValue: 10 },
      /** To the inner corners; by default such that the edges lie in straight lines. */
      radius2: { type: "number" },
    },
  },
  {
    getRadius: attribute.size("radius"),

    init() {
      this.setAriaLabel(getText("ARIA_PENTANGLE"));
    },

    // A configured 0 is kept, because only null or undefined leads to the derived radius.
    getRadius2(datum?: Datum | null, row?: Row): number {
      return (
        this._configFirst<number | null | undefined>("radius2", datum, true) ??
        this.calRadius2ByGoldenRatio(this.getRadius(datum, row))
      );
    },

    // For a radius of 10 this gives 10 * 0.309 / 0.809, about 3.82. An inner corner then lies 3.82
    // * 0.809 = 3.09 above the center, level with the outer corners beside it, which makes the
    // edge straight.
    calRadius2ByGoldenRatio(radius: number): number {
      return (radius * Math.cos((2 * Math.PI) / 5)) / Math.cos(Math.PI / 5);
    },

    getPoints(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("points")) return this._configFirst("points", datum);
      const center = this.getRotationCenter(datum, row);
      const radii = [this.getRadius(datum, row), this.getRadius2(datum, row)];
      // Without a full center or with a radius that is not numeric, the result is an empty string,
      // so no NaN gets into the points.
      return center.length === 2 && radii.every((radius) => isNumeric(radius))
        ? this._generatePentaclePoints(center, radii[0], radii[1]).join("")
        : "";
    },

    /** Clockwise from the top. */
    _generatePentaclePoints([x, y]: number[], outer: number, inner: number): string[] {
      return Array.from({ length: 10 }, (_, index) => {
        // Even indexes are tips and odd ones inner corners, 36 degrees apart. Index 0 has angle 0
        // and so lies straight above the center, since y grows downwards.
        const radius = index % 2 ? inner : outer;
        const angle = (index * Math.PI) / 5;
        return ` ${this._getPointX(x, radius, angle)},${this._getPointY(y, radius, angle)}`;
      });
    },

    _getPointX: (x: number, radius: number, angle: number): number => x + radius * Math.sin(angle),
    _getPointY: (y: number, radius: number, angle: number): number => y - radius * Math.cos(angle),

    _getMarkSize(datum?: Datum | null, row?: Row): number[] {
      return [2 * this.getRadius(datum, row), 2 * this.getRadius(datum, row)];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.Pentangle": Pentangle;
  }
}

export default Pentangle;
