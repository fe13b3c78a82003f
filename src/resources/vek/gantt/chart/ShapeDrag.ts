import ElementRegistry from "vek/ui/core/ElementRegistry";
import Lifetime from "vek/ui/util/Lifetime";
import svg from "../drawer/svg";
import type { Datum, RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import Format from "../misc/Format";
import type Shape from "../shape/Shape";
import DragShadow from "./DragShadow";
import pointOf, { type PointerInput } from "./pointOf";
import type { Hit } from "./ShapeInstances";

interface DraggedShape {
  shapeData: Datum;
  objectInfo: RowInfo;
}

export interface DraggingData {
  /** The grabbed shape first. */
  sourceShapeData: DraggedShape[];
  /** The pointer and the grabbed shape, in the body of the chart where the drag began. */
  dragStartPoint: { x: number; y: number; shapeX: number; shapeWidth: number };
  /** The shape that tells the grabbed datum's times, when it starts, the time at the pointer, and those at its edges. */
  grip: { shape: Shape; start?: number; time: number; edges: number[] };
  sourceSvgId: string;
  targetSvgId: string;
  domObject: SVGGraphicsElement[];
  targetData?: { mouseTimestamp: { startTime: number; endTime: number }; mode: string; objectInfo?: RowInfo };
}

/** In pixels: a press that moves no further is a click. */
const THRESHOLD = 3;
const SECOND = 1000;

/** The one drag on the page. It outlives a change of the chart that handles it. */
let running: { holder: ShapeDrag; lifetime: Lifetime; shadow?: DragShadow } | undefined;

/** Drags a chart's shapes, and takes those that come from another chart. What a drop changes is the application's. */
export default class ShapeDrag {
  private data?: DraggingData;
  /** A drop outside the chart is none. */
  private isInside = false;

  constructor(private readonly chart: GanttChart) {
    chart.lifetime.own(() => running?.holder === this && ShapeDrag.cancel());
  }

  /** Whether shapes are being dragged anywhere on the page. */
  static get isMoving(): boolean {
    return !!running?.shadow;
  }

  /** False for the data of a drag that has ended. */
  static isRunning(data?: DraggingData): boolean {
    return !!data && running?.holder.data === data;
  }

  static move(event: PointerInput): void {
    running?.holder.move(event);
  }

  static drop(event: PointerInput): void {
    const { holder, shadow } = running ?? {};
    const data = holder?.data;
    ShapeDrag.cancel();
    // A chart that has been hidden on the way does not tell that the pointer has left it.
    if (shadow && data && holder.isInside && holder.chart._oViewport.width > 0) holder.land(data, event);
  }

  /** Ends a drag without a drop. The button may still be down: its release is no click. */
  static abort(): void {
    const source = chartOf(running?.holder.data);
    if (ShapeDrag.isMoving) source?._oPointer.forgetPress();
    ShapeDrag.cancel();
  }

  static cancel(): void {
    if (running) running.holder.data = undefined;
    running?.lifetime.end();
    running = undefined;
  }

  /** @returns Whether the shape can be dragged. */
  start(hit: Hit, event: PointerInput): boolean {
    const { chart } = this;
    const sourceShapeData = this.gather(hit);
    if (!sourceShapeData) return false;
    const { x, y } = chart._oPointer.locate(event);
    const { shapeX, shapeWidth } = this.extentOf(hit) ?? { shapeX: x, shapeWidth: 1 };
    const shape = shapeOf(chart, sourceShapeData[0]) ?? hit.shape;
    const [time, ...edges] = [x, shapeX, shapeX + shapeWidth].map((place) => +chart.getAxisTime().viewToTime(place));
    ShapeDrag.cancel();
    this.take({
      sourceShapeData,
      dragStartPoint: { x, y, shapeX, shapeWidth },
      grip: {
        shape,
        start: timesOf(shape, sourceShapeData[0])?.[0],
        time,
        edges: edges.sort((a, b) => a - b),
      },
      sourceSvgId: chart.getId(),
      targetSvgId: chart.getId(),
      domObject: [hit.node],
    });
    return true;
  }

  /**
   * Moves a shape, and those selected with it, by a step of the time scale, as a drag along its row does. Nothing moves if
   * one of them would leave the plan's range, where nobody gets at it, or while some are being read.
   */
  step(shape: Shape, shapeData: Datum, objectInfo: RowInfo, direction: 1 | -1, originEvent: KeyboardEvent): void {
    if (this.chart._oSelection.isAwaited) return;
    const sourceShapeData = this.gather({ shape, datum: shapeData, row: objectInfo });
    const times = sourceShapeData && timesOf(shape, sourceShapeData[0]);
    if (!times) return;
    const distance = +this.chart.getAxisTime().stepFrom(new Date(times[0]), direction) - times[0];
    const [first, last] = this.chart._oTimeZoom.plan ?? [];
    const leavesPlan = sourceShapeData.some((one) => {
      const [start, end] = timesOf(shapeOf(this.chart, one) ?? shape, one) ?? times;
      return direction > 0 ? end + distance > Number(last) : start + distance < Number(first);
    });
    if (leavesPlan) return;
    this.selectGrabbed(sourceShapeData, originEvent);
    this.report(
      { sourceShapeData, sourceSvgId: this.chart.getId() },
      times.map((time) => time + distance),
      objectInfo,
      originEvent,
    );
  }

  /** From now on this chart handles the drag. Without data it only forgets its own. */
  take(data?: DraggingData | null): void {
    this.data = data ?? undefined;
    if (!data) return;
    data.targetSvgId = this.chart.getId();
    this.isInside = true;
    if (running) {
      if (running.holder !== this) running.holder.data = undefined;
      running.holder = this;
      return;
    }
    running = { holder: this, lifetime: new Lifetime() };
    const { lifetime } = running;
    lifetime.listen(document, "mousemove", (event) => {
      // The release has been missed, for one because it came over another window.
      if (!(event.buttons & 1)) ShapeDrag.abort();
      // A click with Ctrl stays one, also of an unsteady hand.
      else if (ShapeDrag.isMoving || !event.ctrlKey) ShapeDrag.move(event);
    });
    lifetime.listen(document, "mouseup", ShapeDrag.drop);
    lifetime.listen(window, "mousedown", ShapeDrag.abort, { capture: true });
    lifetime.listen(window, "blur", ShapeDrag.abort);
    lifetime.listen(window, "keydown", stopByKey, { capture: true });
  }

  enter(originEvent: PointerInput): void {
    this.isInside = true;
    if (ShapeDrag.isMoving) this.chart.fireChartDragEnter({ originEvent });
  }

  leave(originEvent: PointerInput): void {
    // A quick hand leaves the chart before the first move is heard of.
    if (this.data && !ShapeDrag.isMoving) this.move(originEvent);
    this.isInside = false;
    if (ShapeDrag.isMoving && this.data) this.chart.fireChartDragLeave({ originEvent, draggingSource: this.data });
  }

  private move(event: PointerInput): void {
    const [data, drag] = [this.data, running];
    if (!data || !drag) {
      ShapeDrag.cancel();
      return;
    }
    const start = data.dragStartPoint;
    if (!drag.shadow) {
      const { x, y } = this.chart._oPointer.locate(event);
      if (Math.abs(x - start.x) <= THRESHOLD && Math.abs(y - start.y) <= THRESHOLD) return;
      this.selectGrabbed(data.sourceShapeData, event);
      data.domObject = [...new Set([...data.domObject, ...this.nodesOf(data)])];
      drag.shadow = drag.lifetime.own(new DragShadow(data.domObject, data.sourceShapeData.length));
    }
    if (this.hasSlippedAway(data.grip, readAnew(data)?.[0])) {
      ShapeDrag.abort();
      return;
    }
    const { pageX, pageY } = pointOf(event);
    drag.shadow.moveTo(start.shapeX + pageX - start.x, pageY);
  }

  /** The shape and the others that are selected, as far as they can be dragged; nothing if it cannot. */
  private gather({ shape, datum, row }: Omit<Hit, "node">): DraggedShape[] | undefined {
    const { _oUids: uids, _oSelection: selection } = this.chart;
    const uid = uids.of(datum);
    if (!row || !uid || !shape.getEnableDnD(datum, row)) return undefined;
    const others = selection
      .list()
      .filter(({ shapeUid }) => shapeUid !== uid)
      .map(({ shapeData, objectInfoRef }) => ({ shapeData, objectInfo: objectInfoRef }))
      .filter((one) => shapeOf(this.chart, one));
    return [{ shapeData: datum, objectInfo: row }, ...others];
  }

  private selectGrabbed(dragged: DraggedShape[], originEvent: PointerInput | KeyboardEvent): void {
    const { chart } = this;
    const [{ shapeData, objectInfo }] = dragged;
    // The next key is meant for it.
    chart._oKeyFocus.set(objectInfo.rowIndex, shapeData);
    if (chart._oSelection.has(shapeData)) return;
    const isAlone = chart.getSelectionMode() !== "Multiple";
    if (isAlone) {
      chart._oSelection.clear();
      dragged.length = 1;
    }
    const relationships = isAlone && chart._oRelationshipSelection.clear();
    chart._oSelection.add(shapeData, objectInfo);
    chart._reportSelection({ shapes: true, relationships }, originEvent);
  }

  /** The drawn elements of the dragged data, of the same shape as the grabbed one. */
  private nodesOf({ domObject: [grabbed], sourceShapeData }: DraggingData): SVGGraphicsElement[] {
    const { _oUids: known } = this.chart;
    const uids = new Set(sourceShapeData.map(({ shapeData }) => known.of(shapeData)));
    const nodes = this.chart.getDomRef("svg")?.getElementsByClassName(grabbed?.classList[0] ?? "") ?? [];
    return [...nodes].filter((node) => uids.has(known.of(svg.datumOf<Datum>(node)))) as SVGGraphicsElement[];
  }

  private extentOf({ node, shape, datum, row }: Hit): { shapeX: number; shapeWidth: number } | undefined {
    const [x, width] = ["x", "width"].map((name) => Number.parseInt(node.getAttribute(name) ?? "", 10));
    if (Number.isFinite(x + width)) return { shapeX: x, shapeWidth: Math.max(width, 1) };
    const ends = [shape.getTime(datum, row), shape.getEndTime(datum, row)]
      .map((time) => this.chart.getAxisTime().timeToView(Format.ketraTimestampToDate(time)))
      .filter(Number.isFinite);
    const shapeX = Math.min(...ends);
    return ends.length > 0 ? { shapeX, shapeWidth: Math.max(Math.max(...ends) - shapeX, 1) } : undefined;
  }

  private land(data: DraggingData, event: PointerInput): void {
    const { x, record } = this.chart._oPointer.locate(event);
    const sourceShapeData = readAnew(data);
    if (!sourceShapeData || this.hasSlippedAway(data.grip, sourceShapeData[0])) return;
    data.sourceShapeData = sourceShapeData;
    const isFromOther = data.sourceSvgId !== this.chart.getId();
    if (isFromOther) this.turnToArrivals(event);
    // Where they arrive they have other uids.
    const arriving = sourceShapeData.filter(({ objectInfo }) => record && (isFromOther || objectInfo.id !== record.id));
    this.chart._oSelection.await(arriving.map(({ shapeData }) => shapeData));
    this.report(data, this.timesAt(x, data), record, event);
  }

  /** The next drag and the next key are meant for the shapes that come from another chart, and for them alone. */
  private turnToArrivals(originEvent: PointerInput): void {
    const { chart } = this;
    chart.getDomRef("svg-ctn")?.focus({ preventScroll: true });
    if (chart.getSelectionMode() === "Multiple") return;
    const [shapes, relationships] = [chart._oSelection.clear(), chart._oRelationshipSelection.clear()];
    chart._reportSelection({ shapes, relationships }, originEvent);
  }

  /** Whether somebody else has moved the grabbed shape: it would land beside the place where the user drops it. */
  private hasSlippedAway({ shape, start }: DraggingData["grip"], grabbed?: DraggedShape): boolean {
    const now = grabbed && timesOf(shape, grabbed)?.[0];
    if (now === undefined || start === undefined) return false;
    return Math.abs(now - start) > THRESHOLD * this.chart.getAxisTime().pixelDuration;
  }

  private report(
    data: Pick<DraggingData, "sourceSvgId" | "sourceShapeData" | "targetData">,
    [startTime, endTime]: number[],
    objectInfo: RowInfo | undefined,
    originEvent: PointerInput | KeyboardEvent,
  ): void {
    const { chart } = this;
    data.targetData = { mouseTimestamp: { startTime, endTime }, mode: chart.getMode(), objectInfo };
    const { sourceSvgId, sourceShapeData, targetData } = data;
    chart.fireShapeDragEnd({ originEvent, sourceSvgId, targetSvgId: chart.getId(), sourceShapeData, targetData });
  }

  /**
   * The grabbed shape's start and end after a drop. Applications store them, so they are its own times, moved by whole
   * pixels: a way back undoes the way there, and without a way nothing changes. Timestamps hold whole seconds.
   */
  private timesAt(x: number, { grip, sourceShapeData: [grabbed] }: DraggingData): number[] {
    const axis = this.chart.getAxisTime();
    const pixels = Math.round((+axis.viewToTime(x) - grip.time) / axis.pixelDuration);
    const distance = Math.round((pixels * axis.pixelDuration) / SECOND) * SECOND;
    return (timesOf(grip.shape, grabbed) ?? grip.edges).map((time) => time + distance);
  }
}

/** Nothing for a shape without a time; what has no end is a point in time. */
function timesOf(shape: Shape, { shapeData, objectInfo }: DraggedShape): [start: number, end: number] | undefined {
  const read = (time: unknown) => Format.ketraTimestampToDate(time)?.getTime() ?? Number.NaN;
  const start = read(shape.getTime(shapeData, objectInfo));
  const end = read(shape.getEndTime(shapeData, objectInfo));
  return Number.isNaN(start) ? undefined : [start, Number.isNaN(end) ? start : end];
}

const shapeOf = ({ _oShapes: shapes }: GanttChart, { shapeData, objectInfo }: DraggedShape) =>
  shapes.main(shapeData, (one) => one.getEnableDnD(shapeData, objectInfo));

const chartOf = (data?: DraggingData) => ElementRegistry.byId(data?.sourceSvgId ?? "") as GanttChart | undefined;

function stopByKey(event: KeyboardEvent): void {
  if (event.key !== "Escape" || !ShapeDrag.isMoving) return;
  // The dialog around the chart stays open.
  event.preventDefault();
  event.stopPropagation();
  ShapeDrag.abort();
}

/** The dragged data as they are now, without those that have gone on the way; nothing if the grabbed one has. */
function readAnew(data: DraggingData): DraggingData["sourceShapeData"] | undefined {
  const records = chartOf(data)?._oRecords;
  if (!records) return data.sourceShapeData;
  const current = data.sourceShapeData.map(({ shapeData, objectInfo }) => records.currentDatum(shapeData, objectInfo));
  if (!current[0]) return undefined;
  return current.flatMap((one) => (one ? { shapeData: one.datum, objectInfo: one.row } : []));
}
