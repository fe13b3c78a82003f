/*
 * Draws a link between two shapes as one path made of an optional start marker, a line and an
 * optional arrowhead. The getter for the path receives both ends, finds the shape instance behind
 * each, asks it for its anchors and picks one anchor per end by relationship type. The coordinates
 * then go to the routing helpers, which do the geometry and write the path. Reading direction is
 * read once in init and affects both the choice of anchors and the sign of horizontal offsets.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { Datum, RelationshipEnds } from "../../../drawingRecords";
import getText from "../../../getText";
import library from "../../../library";
import isRTL from "../../../misc/isRTL";
import attribute, { type Row } from "../../attribute";
import Path from "../../Path";
import type Shape from "../../Shape";
import routing, { type Point } from "./routing";

interface Relationship extends Declared<typeof Relationship> {
  _isRTL?: boolean;
}

/** An arrow from one datum to another, across rows. Its getters get the two ends in the place of a row. */
const Relationship = defineClass("vek.gantt.shape.ext.rls.Relationship").extends(
  Path,
  {
    library: "vek.gantt",
    properties: {
      htmlClass: { type: "string", defaultValue: "relationshipLine" },
      category: { type: "string", defaultValue: library.shape.ShapeCategory.Relationship },
      isClosed: { type: "boolean", defaultValue: true },
      isDuration: { type: "boolean", defaultValue: false },
      stroke: { type: "string", defaultValue: "#000000" },
      fill: { type: "string", defaultValue: "#000000" },
      /** A `RelationshipType`. */
      type: { type: "int", defaultValue: library.shape.ext.rls.RelationshipType.FinishToFinish },
      /** Each end is named by its row's path, the key of its shape configuration, and its datum's id. */
      fromObjectPath: { type: "string" },
      fromShapeId: { type: "string" },
      fromDataId: { type: "string" },
      toObjectPath: { type: "string" },
      toShapeId: { type: "string" },
      toDataId: { type: "string" },
      showStart: { type: "boolean", defaultValue: false },
      showEnd: { type: "boolean", defaultValue: true },
      /** Lets links from finish to start enter the successor from above or below. */
      lShapeforTypeFS: { type: "boolean", defaultValue: true },
      minXLen: { type: "number", defaultValue: 10 },
      arrowSideLength: { type: "number", defaultValue: 5 },
    },
    aggregations: {
      selectedShape: {
        type: "vek.gantt.shape.ext.rls.SelectedRelationship" as "vek.gantt.shape.Shape",
        multiple: false,
      },
    },
  },
  {
    getType: attribute.plain<number | string>("type"),
    getFromObjectPath: attribute.plain<string>("fromObjectPath"),
    getFromShapeId: attribute.plain<string>("fromShapeId"),
    getFromDataId: attribute.plain<string>("fromDataId"),
    getToObjectPath: attribute.plain<string>("toObjectPath"),
    getToShapeId: attribute.plain<string>("toShapeId"),
    getToDataId: attribute.plain<string>("toDataId"),
    getShowStart: attribute.plain<boolean>("showStart"),
    getShowEnd: attribute.plain<boolean>("showEnd"),
    getLShapeforTypeFS: attribute.plain<boolean>("lShapeforTypeFS"),

    init() {
      this.setAriaLabel(getText("ARIA_RELATIONSHIP"));
      this._isRTL = isRTL();
    },

    getD(datum?: Datum | null, ends?: Row | RelationshipEnds): string | undefined {
      // A plain row has no "from", so it yields no path; only the pair of ends can be connected.
      return this._checkPath("Relationship", datum, () =>
        ends && "from" in ends ? this._connect(datum, ends) : undefined,
      );
    },

    _connect(datum: Datum | null | undefined, { from, to }: RelationshipEnds): string | undefined {
      const predecessor = this._findShape(this.getFromShapeId(datum))?.getRLSAnchors(
        from.shapeRawData,
        from.objectInfo,
      );
      const successor = this._findShape(this.getToShapeId(datum))?.getRLSAnchors(to.shapeRawData, to.objectInfo);
      // The type may be a number or a numeric string. Anything else becomes NaN, which matches no
      // known type, so the route is empty and the path an empty string.
      const type = Number.parseInt(String(this.getType(datum)), 10);
      // From right to left a bar finishes at its startPoint, so the two names trade places.
      // Everything after this line can think in start and finish.
      const [start, finish] = !this._isRTL
        ? (["startPoint", "endPoint"] as const)
        : (["endPoint", "startPoint"] as const);
      const source = predecessor?.[routing.leavesFinish(type) ? finish : start];
      const target = successor?.[routing.entersFinish(type) ? finish : start];
      // A shape that is not found, or lacks the needed anchor, ends up here as undefined, and the
      // link is not drawn.
      if (!source || !target) return undefined;

      const link = [this.getLShapeforTypeFS(datum), type, source.x, target.x, source.y, target.y] as const;
      // Only a link that enters from above or below uses the height, to stop at the successor's
      // edge instead of running on to its anchor.
      const height = successor.startPoint?.height;
      // The order matters: the route leaves the pen on its last point, the arrow's tip, from where
      // the base is drawn and the path closed.
      return routing.toPath(
        this.getShowStart(datum) ? this._calculateSquareCoordinate(type, source.x, source.y) : [],
        this._calculateLineCoordinate(...link, from.objectInfo, height),
        this.getShowEnd(datum) ? this._calculateArrowCoordinate(...link, height) : [],
      );
    },

    /** 1 where time runs to the right, -1 where it runs to the left. */
    _getAhead(): number {
      return this._isRTL ? -1 : 1;
    },

    // Turns a key of the shape configuration into the id of the chart's shape instance, and that
    // into the instance itself. The cast is not checked at run time.
    _findShape(key: string): Shape | undefined {
      return ElementRegistry.byId(this.mChartInstance._getIdByShapeId?.(key)) as Shape | undefined;
    },

    // For a finish at (100, 20) with time running right, the box reaches from x 99 to 102 and from
    // y 18 to 21.5.
    _calculateSquareCoordinate(type: number, x: number, y: number): Point[] {
      return routing.startMarker(type, x, y, this._getAhead());
    },

    // From finish (100, 20) to start (150, 60), with a margin of 10, time running right and isL
    // false, the line turns at x 110: (100, 20), (110, 20), (110, 60), (150, 60). With isL true
    // and a successor height of 20 it runs to (150, 20) and down to (150, 48).
    _calculateLineCoordinate(
      isL: boolean,
      type: number,
      x1: number,
      x2: number,
      y1: number,
      y2: number,
      predecessorRow: { y: number; rowHeight: number },
      successorHeight: number,
    ): Point[] {
      const link = { isL, type, x1, x2, y1, y2, successorHeight, ahead: this._getAhead() };
      // With a side of 0 the router keeps its normal margin and does not shift the turn to make
      // room for an arrowhead.
      const arrowSide = this.getShowEnd() ? this.getArrowSideLength() : 0;
      return routing.route(link, { margin: this.getMinXLen(), arrowSide, predecessorRow });
    },

    // Must get the same link values as the line, since both decide from them whether the entry is
    // vertical. For a horizontal entry at start (150, 60) and a side of 5, the base lies 4.33
    // before the tip, from (145.67, 57.5) to (145.67, 62.5).
    _calculateArrowCoordinate(
      isL: boolean,
      type: number,
      x1: number,
      x2: number,
      y1: number,
      y2: number,
      successorHeight: number,
    ): Point[] {
      const link = { isL, type, x1, x2, y1, y2, successorHeight, ahead: this._getAhead() };
      return routing.arrowBase(link, this.getArrowSideLength());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.rls.Relationship": Relationship;
  }
}

export default Relationship;
