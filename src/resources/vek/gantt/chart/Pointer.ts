import type Lifetime from "vek/ui/util/Lifetime";
import type { RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import applyClick from "./applyClick";
import Cursor from "./Cursor";
import PinchGesture from "./PinchGesture";
import pointOf, { type PointerInput } from "./pointOf";
import ShapeDrag from "./ShapeDrag";
import type { Hit } from "./ShapeInstances";
import scrollBar from "./scrollBar";
import TouchGesture from "./TouchGesture";

/** How far from a relationship's thin line it can be hit, in pixels. */
const MOUSE_REACH = 4;
const FINGER_REACH = 12;

/** A place in a chart's body. */
export interface Place {
  x: number;
  y: number;
  /** The table's row; -1 if there is none. */
  rowIndex: number;
  /** The row's record, or that of the line of an expanded chart. */
  record?: RowInfo;
}

/** Hears mouse, wheel and touch on a chart, and tells where on it they are. */
export default class Pointer {
  private readonly cursor: Cursor;
  /** Mouse events that follow a tap are no mouse. */
  private isFinger = false;
  /** While the main button is down: the uid of what it went down on. */
  private pressed?: { uid?: string };
  private hovered: { rowIndex: number; uid?: string } = { rowIndex: -1 };

  constructor(private readonly chart: GanttChart) {
    this.cursor = new Cursor(chart);
  }

  attach(lifetime: Lifetime): void {
    const { chart } = this;
    const [body, header] = [chart.getDomRef("svg-ctn"), chart.getDomRef("header")];
    if (!body || !header) return;
    lifetime.own(() => this.cursor.hide());
    lifetime.listen(body, "pointermove", (event) => {
      this.isFinger = event.pointerType === "touch";
    });
    lifetime.listen(body, "mouseenter", (event) => chart._oDrag.enter(event));
    lifetime.listen(body, "mousemove", (event) => this.onMove(event));
    lifetime.listen(body, "mousedown", (event) => this.onDown(event));
    lifetime.listen(body, "mouseup", (event) => this.onUp(event));
    lifetime.listen(body, "dblclick", (event) => {
      if (!event.ctrlKey && !event.shiftKey && !ShapeDrag.isMoving) chart.fireChartDoubleClick(this.describe(event));
    });
    lifetime.listen(body, "contextmenu", (event) => chart.fireChartRightClick(this.describe(event)));
    lifetime.listen(body, "mouseleave", (event) => this.onLeave(event));
    for (const area of [body, header]) {
      lifetime.listen(area, "wheel", (event) => this.onWheel(event), { passive: false });
      lifetime.listen(area, "touchstart", (event) => this.onTouch(event), { passive: true });
    }
  }

  locate(event: PointerInput): Place {
    const { clientX, clientY } = pointOf(event);
    const { left = 0, top = 0 } = this.chart.getDomRef("svg")?.getBoundingClientRect() ?? {};
    return { x: clientX - left, y: clientY - top, ...this.chart._oRows.at(clientY - top) };
  }

  hideCursorLine(): void {
    this.cursor.hide();
  }

  /** Marks the row and the time where a shape would be dropped. */
  showPlace(event: PointerInput): void {
    this.cursor.moveTo(pointOf(event));
    this.hoverRow(this.locate(event));
  }

  hidePlace(): void {
    this.hideCursorLine();
    this.chart._hoverRow(-1);
  }

  private hoverRow({ rowIndex, record }: Place): void {
    this.chart._hoverRow(record && !record.index ? rowIndex : -1);
  }

  private onWheel(event: WheelEvent): void {
    // With Ctrl the wheel zooms the page.
    if (event.ctrlKey) return;
    const [direction, pixels] = scrollBar.readWheel(event);
    const bar = this.chart._oViewport.bar(direction);
    if (bar) scrollBar.moveTo(bar, direction, scrollBar.positionOf(bar, direction) + pixels, event);
  }

  private onTouch(event: TouchEvent): void {
    this.isFinger = true;
    // A second finger ends the gesture of the first.
    const lifetime = this.chart.lifetime.renew("touch");
    if (event.touches.length === 1) new TouchGesture(this.chart, event, lifetime);
    else if (event.touches.length === 2) new PinchGesture(this.chart, event, lifetime);
  }

  private onMove(event: MouseEvent): void {
    const { chart } = this;
    const place = this.locate(event);
    const { rowIndex } = place;
    const uid = chart._oUids.of(chart._oShapes.hit(event.target)?.datum);
    const hasChanged = rowIndex !== this.hovered.rowIndex || uid !== this.hovered.uid;
    this.hovered = { rowIndex, uid };
    if (!this.isFinger) this.cursor.moveTo(event);
    this.hoverRow(place);
    if (hasChanged && rowIndex >= 0) chart.fireChartMouseOver(this.describe(event));
  }

  /** The button that is down clicks on nothing any more. */
  forgetPress(): void {
    this.pressed = undefined;
  }

  private hit(event: MouseEvent): Hit | undefined {
    const { _oShapes: shapes } = this.chart;
    const reach = this.isFinger ? FINGER_REACH : MOUSE_REACH;
    return shapes.hit(event.target) ?? shapes.hitName(event) ?? shapes.hitLine(event, reach);
  }

  private onDown(event: MouseEvent): void {
    if (event.button !== 0) return;
    const hit = this.hit(event);
    this.pressed = { uid: this.chart._oUids.of(hit?.datum) };
    if (hit) this.chart._oDrag.start(hit, event);
  }

  private onUp(event: MouseEvent): void {
    const { chart, pressed } = this;
    this.pressed = undefined;
    if (event.button !== 0 || !pressed || ShapeDrag.isMoving) return;
    const hit = this.hit(event);
    const [place, uid] = [this.locate(event), chart._oUids.of(hit?.datum)];
    // Somebody has tried to drag what can't be dragged.
    if (pressed.uid && uid !== pressed.uid) return;
    chart._oKeyFocus.set(Math.max(place.rowIndex, 0), hit?.datum);
    const isClick = applyClick(chart, pressed.uid ? hit : undefined, place, event);
    if (isClick) chart.fireChartClick(this.describe(event));
  }

  private onLeave(event: MouseEvent): void {
    this.pressed = undefined;
    this.hovered = { rowIndex: -1 };
    this.hidePlace();
    this.chart._oDrag.leave(event);
  }

  /** The parameters of the chart's pointer events. */
  describe(
    originEvent: MouseEvent | KeyboardEvent,
    { x, y, rowIndex, record } = this.locate(originEvent as MouseEvent),
  ) {
    const { chart } = this;
    return {
      objectInfo: record,
      leadingRowInfo: rowIndex < 0 ? undefined : chart._oRecords.of(rowIndex)[0],
      timestamp: chart.getAxisTime().viewToTime(x).getTime(),
      svgId: `${chart.getId()}-svg`,
      svgCoordinate: { x, y },
      effectingMode: chart.getMode(),
      originEvent,
    };
  }
}
