/*
 * Connects shapes across rows in two stages. `generateRelationshipDataSet` resolves both ends of
 * each record and stores the rows and data found on the record itself. `drawSvg` later binds those
 * records to path elements, and `_findObjectInfo` reads the ends back from them for the shape's
 * getters. A record therefore has to pass through the first stage before it can be drawn.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { DataSetEntry, Datum, RelationshipEnds, RowInfo } from "../drawingRecords";
import library from "../library";
import type AxisOrdinal from "../misc/AxisOrdinal";
import type AxisTime from "../misc/AxisTime";
import Utility from "../misc/Utility";
import type Shape from "../shape/Shape";
import ask from "./ask";
import Drawer from "./Drawer";
import paintOf from "./paintOf";
import svg from "./svg";

interface ShapeCrossRow extends Declared<typeof ShapeCrossRow> {
  _oAxisTime: AxisTime | undefined;
  _oAxisOrdinal: AxisOrdinal | undefined;
}

/** Draws relationships, the lines from a shape in one row to a shape in another. */
const ShapeCrossRow = defineClass("vek.gantt.drawer.ShapeCrossRow").extends(
  Drawer,
  {},
  {
    /** Finds the row and the datum at both ends of each record. Records with an end that is not found are left out. */
    generateRelationshipDataSet(
      _root: Element,
      shapes: Record<string, Shape>,
      rowsOutOfView: RowInfo[] | undefined,
      _shapeDataNames: string[],
      records: Datum[] | undefined,
      axisTime?: AxisTime,
      axisOrdinal?: AxisOrdinal,
    ): DataSetEntry[] {
      const { Relationship } = library.shape.ShapeCategory;
      const all = Object.values(shapes);
      // The first relationship shape found supplies the getters that read the ends of all records.
      const line = all.find((shape) => shape.getCategory(undefined, axisTime, axisOrdinal) === Relationship);
      if (!line || !records?.length) return [];

      // The other shapes' data sets supply the rows they were drawn from. Rows out of view are
      // added so that a line can also lead to a row that is not drawn.
      const drawn = all.flatMap((shape) => (dataNameOf(shape) === Relationship ? [] : (shape.dataSet ?? [])));
      const rows = mapByPath([...drawn.flatMap((entry) => entry.objectInfoRef ?? []), ...(rowsOutOfView ?? [])]);
      const findEnd = (record: Datum, end: "From" | "To") => {
        const row = rows[ask<string>(line, `get${end}ObjectPath`, record) ?? ""];
        const key = ask<string>(line, `get${end}ShapeId`, record) ?? "";
        // The shape id has to be a key of `shapes`, since that shape's data name tells where in
        // the row to search.
        if (!row || !Object.hasOwn(shapes, key)) return undefined;
        const id = ask(line, `get${end}DataId`, record);
        const datum = this._findShapeDataFromRowObjectByShapeDataName(row, id, dataNameOf(shapes[key]));
        return datum && { row, datum };
      };
      return records.flatMap((record) => {
        const [from, to] = [findEnd(record, "From"), findEnd(record, "To")];
        if (!from || !to) return [];
        // Not enumerable: the record is the application's, and a row leads to its binding, which cannot be serialized.
        const ends = { fromObject: from.row, toObject: to.row, fromShapeRawData: from.datum, toShapeRawData: to.datum };
        for (const [name, value] of Object.entries(ends)) {
          // A record can come back in a later call. Being writable and configurable, the
          // properties can then be defined again with the new ends.
          Object.defineProperty(record, name, { value, writable: true, configurable: true, enumerable: false });
        }
        // One entry for each record, with the record as the only item; `drawSvg` takes that first
        // item.
        return { shapeData: [record] };
      });
    },

    _findShapeDataFromRowObjectByShapeDataName(row: RowInfo, id: unknown, dataName?: string): Datum | undefined {
      // Looks from the most specific place to the least: the row's `shapeData`, the data under the
      // shape's name, the row's data as a whole, and at last the row itself.
      const held = (row.shapeData ?? (dataName ? row.data?.[dataName] : undefined) ?? row.data ?? row) as
        | Datum
        | Datum[];
      // Ids are compared as strings, so 7 finds "7". A datum without an id does not match, even
      // when the id sought is missing as well.
      const hasId = (datum?: Datum) => datum?.id !== undefined && datum.id !== null && String(datum.id) === String(id);
      // A relationship that names no datum means the row's first; one whose datum has gone leads nowhere.
      const isNamed = id !== undefined && id !== null && id !== "";
      // An empty array yields undefined for an unnamed datum, and the caller then drops the
      // record.
      return Array.isArray(held) && !isNamed ? held[0] : [held].flat().find(hasId);
    },

    drawSvg(root: Element, shape: Shape, axisTime?: AxisTime, axisOrdinal?: AxisOrdinal): void {
      this._oAxisTime = axisTime;
      this._oAxisOrdinal = axisOrdinal;
      const records = (shape.dataSet ?? []).map((entry) => (entry.shapeData as Datum[])[0]);
      const paths = svg.join(svg.group(root, `${shape.getId()}-top`), "path", shape.getId(), records);
      this._drawPath(paths, shape);
      this._drawInsertTitle(paths, shape);
    },

    /** Paths go when a later drawing has no records for them. */
    destroySvg(_root?: Element, _shape?: Shape): void {},

    _drawPath(paths: Element[], shape: Shape): void {
      for (const path of paths) {
        const ends = this._findObjectInfo(path);
        const read = (getter: string) => ask(shape, getter, svg.datumOf(path), ends);
        // For an open path both opacities are undefined, whatever the shape's getters would
        // return.
        const readIfClosed = read("getIsClosed") ? read : () => undefined;
        // The `!!` matters: `toggle` with undefined as its second argument would flip the class at
        // each drawing instead of removing it.
        path.classList.toggle("enableSelected", !!read("getEnableSelection"));
        svg.setAttributes(path, {
          d: read("getD"),
          fill: read("getIsClosed") ? paintOf("fill", shape, svg.datumOf(path), ends) : undefined,
          stroke: paintOf("stroke", shape, svg.datumOf(path), ends),
          "stroke-width": read("getStrokeWidth"),
          "stroke-dasharray": read("getStrokeDasharray"),
          "fill-opacity": readIfClosed("getFillOpacity"),
          "stroke-opacity": readIfClosed("getStrokeOpacity"),
        });
      }
    },

    _drawInsertTitle(paths: Element[], shape: Shape): void {
      for (const path of paths) {
        const title = ask(shape, "getTitle", svg.datumOf(path), this._findObjectInfo(path));
        path.classList.toggle("hasTitle", !!title);
        svg.setTitle(path, String(title ?? ""));
      }
    },

    _findObjectInfo(path: Element): RelationshipEnds {
      const record = svg.datumOf(path) as Datum;
      // An end may be a data set entry, which refers to its row, or the row itself.
      const end = (row: unknown, datum: unknown) => ({
        objectInfo: (row as DataSetEntry).objectInfoRef ?? (row as RowInfo),
        shapeRawData: datum as Datum,
      });
      return { from: end(record.fromObject, record.fromShapeRawData), to: end(record.toObject, record.toShapeRawData) };
    },
  },
);

const dataNameOf = (shape: Shape) => shape.mShapeConfig?.getShapeDataName() ?? undefined;

/** A row in a tree answers to its id, and to the ids of its ancestors and its own joined by dots. */
function mapByPath(rows: RowInfo[]): Record<string, RowInfo> {
  // Without a prototype, a path such as "constructor" finds nothing instead of an inherited
  // member.
  const map: Record<string, RowInfo> = Object.create(null);
  Utility.generateObjectPathToObjectMap(rows, map);
  // A row's explicit path overrides a generated one. If two rows share a path, the later one wins,
  // so a row out of view takes precedence.
  for (const row of rows) if (row.objectPath) map[row.objectPath] = row;
  return map;
}

declare global {
  interface VekTypes {
    "vek.gantt.drawer.ShapeCrossRow": ShapeCrossRow;
  }
}

export default ShapeCrossRow;
