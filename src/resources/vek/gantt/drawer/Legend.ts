/*
 * Renders a shape tree as legend symbols. `_recursiveDraw` joins elements to the data of their
 * parents, and `_drawPerTag` fixes the shape's times and row centre before handing over to the
 * method for its tag; groups then recurse with their own elements as parents. Each element's
 * attributes are merged from the shape's getters, its place in the cell and its accessibility
 * values, where a later source overrides an earlier one.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../drawingRecords";
import type DimensionLegend from "../legend/DimensionLegend";
import type LegendBase from "../legend/LegendBase";
import library from "../library";
import type Group from "../shape/Group";
import type Shape from "../shape/Shape";
import ask from "./ask";
import Drawer from "./Drawer";
import paintOf from "./paintOf";
import svg, { type Attributes } from "./svg";

/**
 * Space-separated attribute names for each tag. Each is read through a getter whose name is
 * derived from it, so a new name here needs a matching getter or an entry in `GETTERS`. Shapes
 * with a tag that is not a key here are skipped.
 */
const ATTRIBUTES = {
  g: "",
  line: "x1 y1 x2 y2 filter stroke stroke-width stroke-dasharray transform",
  rect: "x y width height fill rx ry filter stroke stroke-width stroke-dasharray opacity transform",
  text: "x font-size fill filter stroke stroke-width font-family transform",
  path: "d fill stroke stroke-width stroke-dasharray opacity filter transform",
  image: "xlink:href x y width height filter transform",
  polygon: "fill points stroke-width stroke filter transform",
  polyline: "fill points stroke-width stroke filter transform",
  circle: "fill stroke-width stroke filter cx cy r transform",
};

/**
 * Has to have the same keys as `ATTRIBUTES`, because `isDrawn` checks only that table before this
 * one is indexed.
 */
const OPERATIONS = {
  g: "_drawGroup",
  line: "_drawLine",
  rect: "_drawRect",
  text: "_drawText",
  path: "_drawPath",
  image: "_drawImage",
  polygon: "_drawPolygon",
  polyline: "_drawPolyline",
  circle: "_drawCircle",
} as const;

/** Where an attribute's getter is not named after it. */
const GETTERS: Record<string, string> = { opacity: "getFillOpacity", "xlink:href": "getImage" };

type Tag = keyof typeof ATTRIBUTES;

interface Legend extends Declared<typeof Legend> {}

/** Draws a shape as a legend's symbol: at the legend's own times, and in a dimension legend in its datum's cell. */
const Legend = defineClass("vek.gantt.drawer.Legend").extends(
  Drawer,
  {},
  {
    /** Gives each parent one element for each of its data. */
    _recursiveDraw(parents: Iterable<Element>, shape: Shape): void {
      const tag = shape.getTag();
      if (!isDrawn(tag)) return;
      // A parent's datum may be an array, which gives one element for each item. A parent without
      // a datum still gets one element, bound to undefined.
      for (const parent of parents)
        this._drawPerTag(svg.join(parent, tag, shape.getId(), [svg.datumOf(parent)].flat()), shape);
    },

    _drawPerTag(nodes: Element[], shape: Shape): void {
      const legend = shape.mChartInstance as LegendBase;
      const [start, end] = shape.getIsDuration() ? legend.TIME_RANGE : [legend.TIME, legend.TIME];
      // This replaces the getters on the shape object itself, so it has to come before any
      // attribute is asked for. A shape without duration starts and ends at the same time.
      Object.assign(shape, { getTime: () => start, getEndTime: () => end });
      shape.setProperty("rowYCenter", legend.getScaledLegendHeight() / 2, true);

      const tag = shape.getTag();
      if (isDrawn(tag)) this[OPERATIONS[tag]](nodes, shape);
      // The title comes last because setting `textContent` on a text element removes its children,
      // and an SVG title is a child.
      this._insertTitle(nodes, shape);
    },

    _drawGroup(nodes: Element[], shape: Shape): void {
      this._setAttributes("g", nodes, shape);
      for (const member of (shape as Group).getShapes()) this._recursiveDraw(nodes, member);
    },

    _drawText(nodes: Element[], shape: Shape): void {
      this._setAttributes("text", nodes, shape);
      for (const node of nodes) node.textContent = String(ask(shape, "getText") ?? "");
    },

    _drawLine: drawAs("line"),
    _drawRect: drawAs("rect"),
    _drawPath: drawAs("path"),
    _drawImage: drawAs("image"),
    _drawPolygon: drawAs("polygon"),
    _drawPolyline: drawAs("polyline"),
    _drawCircle: drawAs("circle"),

    _setAttributes(tag: Tag, nodes: Element[], shape: Shape): void {
      for (const node of nodes) {
        const datum = svg.datumOf<Datum>(node);
        svg.setAttributes(node, {
          ...this._getAttributes(tag, shape, datum),
          ...placeInCell(tag, shape, datum),
          ...describe(shape, datum),
        });
      }
    },

    _getAttributes(tag: Tag, shape: Shape, datum?: Datum): Attributes {
      const attributes: Attributes = {};
      for (const name of ATTRIBUTES[tag].split(" ").filter(Boolean)) {
        attributes[name] =
          name === "fill" || name === "stroke"
            ? this.determineValue(name, shape, datum)
            : ask(shape, GETTERS[name] ?? getterOf(name), datum);
      }
      // A path's opacity is read with `getFillOpacity`, so it is kept only for a closed path.
      if (tag === "path" && !ask(shape, "getIsClosed")) attributes.opacity = undefined;
      if (tag !== "text") return attributes;
      return { ...attributes, y: shape.getRowYCenter(datum), "text-anchor": "middle", "alignment-baseline": "central" };
    },

    determineValue(kind: "fill" | "stroke", shape: Shape, datum?: Datum): string | null | undefined {
      return library.ValueSVGPaintServer.normalize(paintOf(kind, shape, datum));
    },

    _insertTitle(nodes: Element[], shape: Shape): void {
      for (const node of nodes)
        svg.setTitle(node, shape.getParent() ? "" : String(shape.getTitle(svg.datumOf<Datum>(node)) ?? ""));
    },
  },
);

function drawAs(tag: Tag): (nodes: Element[], shape: Shape) => void {
  // A plain function rather than an arrow, so that `this` is the drawer on which the method is
  // called.
  return function (this: Legend, nodes, shape) {
    this._setAttributes(tag, nodes, shape);
  };
}

const isDrawn = (tag: string): tag is Tag => Object.hasOwn(ATTRIBUTES, tag);

/**
 * Turns "stroke-width" into "getStrokeWidth" and "d" into "getD".
 */
const getterOf = (attribute: string) => `get${attribute.replace(/(?:^|-)(.)/g, (_, letter) => letter.toUpperCase())}`;

function placeInCell(tag: Tag, shape: Shape, datum?: Datum): Attributes {
  const legend = shape.mChartInstance as LegendBase & Partial<DimensionLegend>;
  // Having `_getCellCorner` is what marks a dimension legend. A group is not moved, since its
  // members are placed one by one and would otherwise be shifted twice.
  if (!legend._getCellCorner || !datum || tag === "g") return {};
  const [x, y] = legend._getCellCorner(datum.xIndex, datum.yPosition ?? datum.yIndex);
  // These replace the shape's own x and y, including the row centre that a text was given.
  if (tag === "rect" || tag === "text" || tag === "image") return { x, y };
  // A circle is centred in its cell: a corner at (40, 20) and a cell of 30 by 16 give the centre
  // (55, 28).
  if (tag === "circle")
    return { cx: x + legend.getScaledLegendWidth() / 2, cy: y + legend.getScaledLegendHeight() / 2 };
  // SVG applies the rightmost transform first, so the shape's own one acts before the move into
  // the cell.
  return { transform: `translate(${x} ${y}) ${shape.getTransform(datum) ?? ""}`.trim() };
}

/** The members of a group are told of as one. */
function describe(shape: Shape, datum?: Datum): Attributes {
  if (shape.getParent()) return {};
  // An empty label counts as missing and passes on to the next source.
  const label = shape.getAriaLabel(datum) || shape.getLegend(datum) || shape.mShapeConfig.getKey();
  return { role: "tooltip", focusable: true, tabindex: 0, "aria-label": label };
}

declare global {
  interface VekTypes {
    "vek.gantt.drawer.Legend": Legend;
  }
}

export default Legend;
