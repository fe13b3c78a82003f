/*
 * Draws a shape tree into the rows of a chart. `drawSvg` stores the axes and status, makes one
 * group for each row entry and starts `_recursiveDraw`, which chooses the data for each parent,
 * creates the elements for the shape's tag and sets titles last. Groups repeat this with their
 * elements as parents. The data bound to the elements carry the state: `_findObjectInfo` climbs
 * from an element to the nearest ancestor whose datum refers to a row.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { DataSetEntry, Datum, RowInfo, StatusSet } from "../drawingRecords";
import library from "../library";
import type AxisOrdinal from "../misc/AxisOrdinal";
import type AxisTime from "../misc/AxisTime";
import Format from "../misc/Format";
import type Shape from "../shape/Shape";
import ask from "./ask";
import countFitting from "./countFitting";
import Drawer from "./Drawer";
import nameRooms from "./nameRooms";
import paintOf from "./paintOf";
import svg, { type Attributes } from "./svg";
import tagAttributes, { type Getters } from "./tagAttributes";

interface ShapeInRow extends Declared<typeof ShapeInRow> {
  /**
   * The axes and the status set are replaced at each `drawSvg` and read by the helpers, so these
   * must not run before it.
   */
  _oAxisTime: AxisTime;
  _oAxisOrdinal: AxisOrdinal | undefined;
  _oStatusSet: StatusSet | null | undefined;
  /** The paint of each raw fill or stroke. */
  _mValueColors: Map<string, string>;
}

/** A parent element and the data that it is to show. */
interface Match {
  parent: Element;
  data: Datum[];
}

interface RangeTest {
  oShape: Shape;
  objectInfo?: RowInfo;
  dShapeData: Datum;
  aViewRange: number[];
}

type Tag = keyof typeof tagAttributes;

/** Draws the shapes that stay inside one row. Elements are kept from one drawing to the next and matched by position. */
const ShapeInRow = defineClass("vek.gantt.drawer.ShapeInRow").extends(
  Drawer,
  {},
  {
    constructor: function (this: ShapeInRow) {
      Drawer.call(this);
      this._mValueColors = new Map();
    },

    drawSvg(root: Element, shape: Shape, axisTime: AxisTime, axisOrdinal?: AxisOrdinal, statusSet?: StatusSet | null) {
      this._oAxisTime = axisTime;
      this._oAxisOrdinal = axisOrdinal;
      this._oStatusSet = statusSet;
      const id = shape.getId();
      // Each row's group is bound to its data set entry, which is where `_findObjectInfo` finds
      // the row.
      this._recursiveDraw(svg.join(svg.group(root, `${id}-top`), "g", `${id}-row`, shape.dataSet ?? []), shape);
    },

    /** Elements go when a later drawing has no data for them. */
    destroySvg(_root?: Element, _shape?: Shape): void {},

    _recursiveDraw(parents: Element[], shape: Shape, dataName?: string): void {
      const matches = parents.map((parent) => ({
        parent,
        data: this._bindRowData(svg.datumOf(parent), dataName, parent, shape),
      }));
      // Titles follow the drawing because writing and cutting a text replaces its children, and a
      // title is one of them.
      this._drawInsertTitle(this._drawPerTag(matches, shape), shape);
    },

    /** @param holder A row's entry of the data set, or the datum of a group. */
    _bindRowData(holder: Datum | undefined, dataName: string | undefined, parent: Element, shape: Shape): Datum[] {
      if (!holder) return [];
      // The holder's `shapeData` comes first, then the field called `dataName`. If neither is
      // there, the holder itself is the datum: a group member without a data name is drawn from
      // the group's datum, while one named "steps" is drawn once for each item in `steps`.
      const held = (holder.shapeData || (dataName && holder[dataName]) || undefined) as Datum | Datum[] | undefined;
      // Bulk shapes are not checked against the view, and without a boundary no shape is.
      const aViewRange = !shape.getIsBulk() && this._oStatusSet?.aViewBoundary;
      const objectInfo = this._findObjectInfo(parent);
      const isShown = (dShapeData: Datum) =>
        dShapeData &&
        !(aViewRange && this._filterDataVisibleRange({ oShape: shape, objectInfo, dShapeData, aViewRange }));
      // Only the items of an array are filtered by view; a single datum is kept wherever it lies.
      const data = (Array.isArray(held) ? held.filter(isShown) : [held ?? holder]).flat();
      // `filterValidData` is asked only when there are data, and a missing result leaves them as
      // they are.
      return (data.length > 0 && shape.filterValidData?.(data)) || data;
    },

    /** True for a datum that lies wholly outside the drawn band, whichever way time runs. */
    _filterDataVisibleRange({ oShape, objectInfo, dShapeData, aViewRange: [left, right] }: RangeTest): boolean {
      const place = (getter: string) => {
        const time = ask(oShape, getter, dShapeData, undefined, this._oAxisTime, this._oAxisOrdinal, objectInfo);
        return this._oAxisTime.timeToView(Format.ketraTimestampToDate(time));
      };
      const start = place("getTime");
      // A shape without duration is a point, so its one position serves as both ends.
      const end = oShape.getIsDuration(dShapeData) ? place("getEndTime") : start;
      // Taking the larger and the smaller end makes the direction of time irrelevant. For a band
      // from 0 to 1000, ends at 1200 and 1100 are outside, while -50 and 20 still reach in. A NaN
      // position makes both comparisons false, so such a datum is kept.
      return Math.max(start, end) < left || Math.min(start, end) > right;
    },

    /** @returns The elements that can have a title. */
    _drawPerTag(matches: Match[], shape: Shape): Element[] {
      const tag = shape.getTag();
      if (tag === "g") return this._drawGroup(matches, shape);
      if (tag === "text") return this._drawText(matches, shape);
      if (tag === "clippath") this._drawClipPath(matches, shape);
      // A tag without an entry in the table gets no elements here, and so no titles.
      return Object.hasOwn(tagAttributes, tag) ? this._drawElements(matches, shape, tag as Tag) : [];
    },

    _drawElements(matches: Match[], shape: Shape, tag: Tag): Element[] {
      const { attributes, style, closed } = tagAttributes[tag] as Record<string, Getters>;
      const nodes = matches.flatMap(({ parent, data }) => svg.join(parent, tag, shape.getId(), data));
      for (const node of nodes) {
        const [datum, row] = [svg.datumOf<Datum>(node), this._findObjectInfo(node)];
        // The `!!` gives `toggle` a real boolean; undefined would flip the class on elements kept
        // from the last drawing.
        if (tag === "rect") node.classList.toggle("enableClone", !!shape.getEnableDnD(datum, row));
        const values: Attributes = {};
        for (const [name, getter] of attributes) values[name] = ask(shape, getter, datum, row);
        const declarations: Attributes = {};
        // The getters for closed outlines are added only if this datum's outline is closed, so one
        // shape can yield both kinds.
        for (const [name, getter] of closed && ask(shape, "getIsClosed", datum, row) ? [...style, ...closed] : style) {
          const isPaint = name === "fill" || name === "stroke";
          const value = isPaint ? this.determineValue(name, shape, datum, node) : ask(shape, getter, datum, row);
          // CSS needs a unit on a font size, unlike the SVG attribute. Undefined is passed on, as
          // a unit would turn it into the text "undefinedpx".
          declarations[name] = name === "font-size" && value !== undefined ? `${value}px` : value;
        }
        values.style = svg.toStyle(declarations);
        // Only an element with a role may have a label.
        values.role = values["aria-label"] ? "img" : undefined;
        svg.setAttributes(node, values);
      }
      return nodes;
    },

    _drawGroup(matches: Match[], shape: Shape): Element[] {
      const groups = this._drawElements(matches, shape, "g");
      // Members are drawn after the groups exist, with the groups as parents. The data name
      // selects the part of the group's datum that a member shows.
      for (const child of ask<Shape[]>(shape, "getShapes") ?? []) {
        this._recursiveDraw(groups, child, child.mShapeConfig?.getShapeDataName() ?? undefined);
      }
      return groups;
    },

    _drawClipPath(matches: Match[], shape: Shape): void {
      // Only the first of the shape's paths gives the clip its outline.
      const [path] = ask<Shape[]>(shape, "getPaths") ?? [];
      for (const node of matches.flatMap(({ parent, data }) => svg.join(parent, "defs", shape.getId(), data))) {
        const [datum, row] = [svg.datumOf<Datum>(node), this._findObjectInfo(node)];
        // The `defs` element is kept between drawings, so the old clip path has to go before a new
        // one is appended.
        node.replaceChildren();
        const clipPath = svg.append(node, "clipPath", { id: shape.getHtmlClass(datum, row) });
        svg.append(clipPath, "path", { d: path && ask(path, "getD", datum, row) });
      }
    },

    /** All texts are written, then measured, then cut: each measurement after a change would cost a layout. */
    _drawText(matches: Match[], shape: Shape): Element[] {
      const nodes = this._drawElements(matches, shape, "text") as SVGTextElement[];
      const read = <Value>(node: Element, getter: string) =>
        ask<Value>(shape, getter, svg.datumOf(node), this._findObjectInfo(node));
      for (const node of nodes) {
        node.classList.add("vekGanttShapeSvgText");
        node.textContent = String(read(node, "getText") ?? "");
      }
      const rowOf = (node: Element) => this._findObjectInfo(node);
      // Sharing sees the whole set of nodes with their full texts, before a width is asked for any
      // one of them.
      nameRooms.share(shape, nodes, svg.datumOf<Datum>, rowOf);
      const cuts = nodes.map((node) => {
        // A width of -1 or less means that there is no limit, and the text stays whole.
        const width = nameRooms.widthOf(shape, node, svg.datumOf<Datum>(node), rowOf(node));
        return width > -1 && this._textTruncate(node, width, read<number>(node, "getEllipsisWidth") ?? -1);
      });
      // Runs only after the last node has been measured.
      for (const cut of cuts) if (cut) cut();
      return nodes;
    },

    /** Only measures. @returns The function that cuts the text, if it is too long. */
    _textTruncate(node: SVGTextElement, width: number, ellipsisWidth: number): (() => void) | undefined {
      const fullWidth = node.getComputedTextLength();
      if (fullWidth <= width) return undefined;
      const text = node.textContent ?? "";
      // With width 100 and an ellipsis of 12, the text has 88 left. With width 10 the same
      // ellipsis does not fit, so the text is cut to 10 without dots.
      const hasEllipsis = ellipsisWidth > -1 && ellipsisWidth < width;
      const room = hasEllipsis ? width - ellipsisWidth : width;
      // Counted now and not in the returned function, because measuring needs the full text still
      // in the node.
      const count = this._getTextTruncatCountByBinarySearch(node, fullWidth, room, text);
      return () => {
        // `slice` counts UTF-16 units and can split a character such as an emoji. The replacement
        // drops the half left at the end.
        node.textContent = text.slice(0, count).replace(/[\ud800-\udbff]$/, "");
        // The fixed `textLength` makes the dots fill just the width that was set aside for them.
        if (hasEllipsis)
          svg.append(node, "tspan", { lengthAdjust: "spacingAndGlyphs", textLength: ellipsisWidth }, "...");
      };
    },

    _getTextTruncatCountByBinarySearch(node: SVGTextElement, fullWidth: number, room: number, text: string): number {
      return countFitting(text.length, fullWidth, room, (count) => node.getSubStringLength(0, count));
    },

    _drawInsertTitle(nodes: Element[], shape: Shape): void {
      for (const node of nodes) {
        const title = shape.getTitle(svg.datumOf<Datum>(node), this._findObjectInfo(node));
        node.classList.toggle("hasTitle", !!title);
        svg.setTitle(node, title ? String(title) : undefined);
      }
    },

    _findObjectInfo(start: Element): RowInfo | undefined {
      // Starts at the element itself. Data of shapes and groups are passed over unless they refer
      // to a row, so members of nested groups reach the same row as the outermost one.
      for (let node: Element | null = start; node; node = node.parentElement) {
        const row = svg.datumOf<DataSetEntry>(node)?.objectInfoRef;
        if (row) return row;
      }
      return undefined;
    },

    determineValue(kind: "fill" | "stroke", shape: Shape, datum?: Datum, node?: Element): string | undefined {
      // Without a node there is no row to ask the paint for, and the result is undefined.
      const raw = node && paintOf(kind, shape, datum, this._findObjectInfo(node));
      if (!raw) return undefined;
      // The normalized form is worked out once for each raw value and kept as long as the drawer
      // lives.
      if (!this._mValueColors.has(raw)) this._mValueColors.set(raw, library.ValueSVGPaintServer.normalize(raw));
      return this._mValueColors.get(raw);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.drawer.ShapeInRow": ShapeInRow;
  }
}

export default ShapeInRow;
