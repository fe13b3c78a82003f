import type ShapeConfig from "../config/Shape";
import svg from "../drawer/svg";
import type { DataSetEntry, Datum, RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import library from "../library";
import Utility from "../misc/Utility";
import createShape from "../shape/createShape";
import type Shape from "../shape/Shape";
import pointOf, { type PointerInput } from "./pointOf";

/** A drawn shape: the outermost element of it, and what that shows. */
export interface Hit {
  node: SVGGraphicsElement;
  shape: Shape;
  datum: Datum;
  /** A relationship has none. */
  row?: RowInfo;
}

const DEFAULT_LEVEL = 99;

/** The shapes that a chart has made from its configurations. */
export default class ShapeInstances {
  /** From the lowest to the topmost. */
  list: Shape[] = [];
  byKey: Record<string, Shape> = {};

  constructor(private readonly chart: GanttChart) {}

  build(configs: ShapeConfig[]): void {
    this.destroy();
    const shapes = configs.flatMap((config) => createShape.withChildren(config, this.chart) ?? []);
    this.list = shapes.sort((a, b) => levelOf(b) - levelOf(a));
    for (const shape of this.list) {
      const fallback = this.isRelationship(shape) ? "ext.rls.SelectedRelationship" : "SelectedShape";
      const className = shape.mShapeConfig.getSelectedClassName() || `vek.gantt.shape.${fallback}`;
      shape.setAggregation("selectedShape", createShape(className, shape.mShapeConfig, this.chart), true);
    }
    this.byKey = Object.fromEntries(this.list.map((shape) => [shape.mShapeConfig.getKey() || shape.getId(), shape]));
  }

  categoryOf(shape: Shape): string {
    return shape.getCategory(undefined, this.chart.getAxisTime(), this.chart._oRows.axis);
  }

  isRelationship(shape: Shape): boolean {
    return this.categoryOf(shape) === library.shape.ShapeCategory.Relationship;
  }

  /** The shapes that draw a datum of a row. */
  drawing(datum: Datum): Shape[] {
    const name = Utility.getShapeDataNameByUid(this.chart._oUids.of(datum)) ?? "";
    return this.list.filter((shape) => !this.isRelationship(shape) && dataNameOf(shape) === name);
  }

  /**
   * The shape that stands for a datum that several draw, a job with its set-up for one: whichever of them the user takes
   * hold of, the same times are told. It shows the datum from `startTime` to `endTime`, if one does.
   * @param isFit Which shapes come into question.
   */
  main(datum: Datum, isFit: (shape: Shape) => boolean): Shape | undefined {
    const rank = (shape: Shape) =>
      [
        shape.getIsDuration(datum),
        shape.getTime(datum) === datum.startTime,
        shape.getEndTime(datum) === datum.endTime,
      ].filter(Boolean).length;
    const fit = this.drawing(datum).filter(isFit);
    return fit.reduce<Shape | undefined>((best, one) => (best && rank(best) >= rank(one) ? best : one), undefined);
  }

  /**
   * The top-level shape that an element belongs to, with its data as they are now: they can have changed since it was
   * drawn. A selection outline stands for the shape that it outlines.
   */
  hit(target: EventTarget | null): Hit | undefined {
    for (let node = target; node instanceof SVGGraphicsElement; node = node.parentNode) {
      const id = node.classList[0];
      const shape = this.list.find((one) => one.getId() === id || one.getSelectedShape()?.getId() === id);
      const datum = svg.datumOf<Datum>(node);
      if (!shape || !datum) continue;
      const row = svg.datumOf<DataSetEntry>(node.parentNode)?.objectInfoRef;
      const current = row
        ? this.chart._oRecords.currentDatum(datum, row)
        : { datum: this.chart._oRelationships.current(datum) };
      return current?.datum && { node, shape, ...current, datum: current.datum };
    }
    return undefined;
  }

  /** What lasts without an end has no bar that could be hit, but its name. */
  hitName(event: PointerInput): Hit | undefined {
    const { clientX, clientY } = pointOf(event);
    const names = this.chart.getDomRef("svg")?.getElementsByClassName("vekGanttShapeSvgText") ?? [];
    for (const node of names) {
      const { left, right, top, bottom } = node.getBoundingClientRect();
      const isHit = left <= clientX && clientX <= right && top <= clientY && clientY <= bottom;
      const hit = isHit ? this.hit(node) : undefined;
      const shape = hit && this.main(hit.datum, (one) => one !== hit.shape && isOpenEnded(one, hit));
      if (shape) return { ...hit, shape };
    }
    return undefined;
  }

  /** The relationship beside a point. Its line runs along the axes, so these are searched. */
  hitLine({ clientX, clientY }: MouseEvent, reach: number): Hit | undefined {
    for (let distance = 1; distance <= reach; distance++) {
      for (const [x, y] of [
        ...[-1, 1].map((side) => [side * distance, 0]),
        ...[-1, 1].map((side) => [0, side * distance]),
      ]) {
        const node = document.elementFromPoint(clientX + x, clientY + y);
        const hit = this.chart.getDomRef("svg")?.contains(node) && this.hit(node);
        if (hit && !hit.row) return hit;
      }
    }
    return undefined;
  }

  destroy(): void {
    for (const shape of this.list) shape.destroy();
    this.list = [];
    this.byKey = {};
  }
}

const dataNameOf = (shape: Shape) => shape.mShapeConfig.getShapeDataName() || "";

const isOpenEnded = (shape: Shape, { datum, row }: Hit) =>
  shape.getIsDuration(datum, row) && Number.isNaN(shape._timeToView(shape.getEndTime(datum, row)));

function levelOf(shape: Shape): number {
  const level = Number(shape.mShapeConfig.getLevel()?.trim() || Number.NaN);
  return Number.isFinite(level) ? level : DEFAULT_LEVEL;
}
