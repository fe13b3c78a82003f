/*
 * Shape data flows from the chart's drawn rows through `entryOf` into each shape's `dataSet`, and
 * from there to one of two drawers picked by category. Relationships take another path: they are
 * resolved once against the shapes at their ends, then shared by the relationship shapes.
 * `drawSelected` filters the data sets that `drawShapes` left behind, so it has to run after it.
 * Drawing is guarded shape by shape, so an error ends up in the log and the loop goes on.
 */
import log from "vek.util.log";
import ask from "../drawer/ask";
import ShapeCrossRow from "../drawer/ShapeCrossRow";
import ShapeInRow from "../drawer/ShapeInRow";
import svg from "../drawer/svg";
import type { DataSetEntry, Datum, RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import library from "../library";
import Utility from "../misc/Utility";
import type Shape from "../shape/Shape";

/** Gives each of a chart's shapes the data of the rows in view, and has it drawn; the same for selection outlines. */
export default class ShapeLayers {
  private readonly inRow = new ShapeInRow();
  private readonly crossRow = new ShapeCrossRow();
  /** The relationships that were drawn last. */
  private relationships: DataSetEntry[] = [];

  constructor(private readonly chart: GanttChart) {}

  /**
   * Works in two passes: all data sets are filled before the first shape is drawn. The list runs
   * from the lowest shape to the topmost, and drawing keeps that order.
   */
  drawShapes(root: Element): void {
    const { _oShapes: shapes, _oRows: rows, _oSchemes: schemes } = this.chart;
    const lines = shapes.list.filter((shape) => shapes.isRelationship(shape));
    for (const shape of shapes.list) {
      shape._attributeNameBindingMap = undefined;
      shape.dataSet = lines.includes(shape) ? [] : rows.drawn.flatMap((row) => this.entryOf(shape, row) ?? []);
    }
    // Emptied first, because resolving can return early or throw, and the lines would otherwise
    // get the relationships of the previous drawing.
    this.relationships = [];
    if (lines.length > 0) guarded(lines[0], () => this.resolveRelationships(root, lines[0]));
    // Lines outside the current mode keep the empty data set from above. The others share one
    // array, so changing it through one line changes it for all.
    for (const line of lines) if (schemes.isInMode(line.mShapeConfig)) line.dataSet = this.relationships;
    for (const shape of shapes.list) this.draw(root, shape, shape);
  }

  drawSelected(root: Element): void {
    const { _oShapes: shapes, _oRelationshipSelection: relationships } = this.chart;
    for (const shape of shapes.list) {
      const outline = shape.getSelectedShape() as Shape | null;
      // A text gets an outline only if its configuration names a class for it.
      const hasOutline = shape.getTag() !== "text" || shape.mShapeConfig.getSelectedClassName();
      if (!outline || !hasOutline) continue;
      outline._attributeNameBindingMap = undefined;
      outline.dataSet = shapes.isRelationship(shape)
        ? (shape.dataSet ?? []).filter((entry) => relationships.has((entry.shapeData as Datum[])[0]))
        : (shape.dataSet ?? []).flatMap((entry) => this.selectedOf(shape, entry));
      // The outline is drawn by the category of the shape it belongs to, not by its own.
      this.draw(root, outline, shape);
      svg.group(root, `${outline.getId()}-top`).classList.add("vekGanttSelectedShapes");
    }
  }

  /** Takes the shapes' elements out of the page. */
  remove(root: Element | null): void {
    for (const layer of root?.querySelectorAll(":scope > [class*='-top']") ?? []) layer.remove();
  }

  /**
   * Undefined means no entry, and the caller's `flatMap` drops it: three rows, one of them blank,
   * give at most two entries.
   */
  private entryOf(shape: Shape, row: RowInfo): DataSetEntry | undefined {
    if (row.isBlank) return undefined;
    const name = shape.mShapeConfig.getShapeDataName();
    if (!name) return { objectInfoRef: row, shapeData: row.data };
    const shapeData = row.data[name];
    return shapeData && this.chart._oSchemes.shows(row, shape.mShapeConfig)
      ? { objectInfoRef: row, shapeData }
      : undefined;
  }

  /**
   * If a shape lets the user select a datum, only such shapes outline it; if none does, every
   * shape drawing it may.
   */
  private selectedOf(shape: Shape, { objectInfoRef, shapeData }: DataSetEntry): DataSetEntry[] {
    const { _oShapes: shapes, _oUids: uids } = this.chart;
    const canSelect = (one: Shape, datum: Datum) => one.getEnableSelection(datum, objectInfoRef);
    // The application can select what the user can't. A row's own object is drawn by every shape without a data name, a
    // calendar for one.
    const isOutlined = (datum: Datum) =>
      canSelect(shape, datum) ||
      (Utility.getShapeDataNameByUid(uids.of(datum)) && !shapes.drawing(datum).some((one) => canSelect(one, datum)));
    // `shapeData` can be one datum or an array; flattening treats both alike.
    const selected = [shapeData]
      .flat()
      .filter((datum) => datum && this.chart._oSelection.has(datum) && isOutlined(datum));
    return selected.map((datum) => ({ objectInfoRef, shapeData: [datum] }));
  }

  private resolveRelationships(root: Element, line: Shape): void {
    const { chart } = this;
    const records = chart._oRelationships.crossing(chart._oRows.range, line);
    if (records.length === 0) return;
    const resolved = this.crossRow.generateRelationshipDataSet(
      root,
      chart._oShapes.byKey,
      chart._oRows.outOfView(),
      chart.getShapeDataNames(),
      records,
      chart.getAxisTime(),
      chart._oRows.axis,
    );
    // Judged by the first datum of each entry.
    this.relationships = resolved.filter((entry) => !this.isBesideBand(line, (entry.shapeData as Datum[])[0]));
  }

  /** Whether the shapes at both ends lie on the same side of what is drawn. */
  private isBesideBand(line: Shape, record: Datum): boolean {
    const places = (["From", "To"] as const).flatMap((end) => {
      const shape = this.chart._oShapes.byKey[ask<string>(line, `get${end}ShapeId`, record) as string];
      const datum = end === "From" ? record.fromShapeRawData : record.toShapeRawData;
      const times = shape.getIsDuration(datum)
        ? [shape.getTime(datum), shape.getEndTime(datum)]
        : [shape.getTime(datum)];
      return times.map((time) => shape._timeToView(time));
    });
    // With a width of 800, places -50, -10 and -30 drop the relationship, while -50 and 900 keep
    // it, as its line crosses the band. A NaN place fails both comparisons and so keeps it.
    // Without a known width, `x > x` is false and nothing is dropped on the right.
    return places.every((x) => x < 0) || places.every((x) => x > (this.chart._oStatusSet?.nWidth ?? x));
  }

  /** @param model The shape whose category decides on the drawer. */
  private draw(root: Element, shape: Shape, model: Shape): void {
    const { chart } = this;
    const { InRowShape, Relationship } = library.shape.ShapeCategory;
    guarded(shape, () => {
      const category = chart._oShapes.categoryOf(model);
      if (category === InRowShape)
        this.inRow.drawSvg(root, shape, chart.getAxisTime(), chart._oRows.axis, chart._oStatusSet);
      else if (category === Relationship) this.crossRow.drawSvg(root, shape, chart.getAxisTime(), chart._oRows.axis);
    });
  }
}

/** Shapes can be the application's classes; one that fails must not take the others with it. */
function guarded(shape: Shape, draw: () => void): void {
  try {
    draw();
  } catch (error) {
    log.error(`The shape '${shape.mShapeConfig.getKey()}' could not be drawn`, String(error), "vek.gantt.GanttChart");
  }
}
