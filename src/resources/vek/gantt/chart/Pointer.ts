import type Lifetime from "vek/ui/util/Lifetime";
import CursorLine from "../drawer/CursorLine";
import type { RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import applyClick from "./applyClick";
import pointOf, { type PointerInput } from "./pointOf";
import ShapeDrag from "./ShapeDrag";
import scrollBar from "./scrollBar";
import TouchGesture from "./TouchGesture";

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
  private readonly cursorLine = new CursorLine();
  /** While the main button is down: the uid of what it went down on. */
  private pressed?: { uid?: string };
  private hovered: { rowIndex: number; uid?: string } = { rowIndex: -1 };

  constructor(private readonly chart: GanttChart) {}

  attach(lifetime: Lifetime): void {
    const { chart } = this;
    const [body, header] = [chart.getDomRef("svg-ctn"), chart.getDomRef("header")];
    if (!body || !header) return;
    lifetime.listen(body, "wheel", (event) => this.onWheel(event), { passive: false });
    lifetime.listen(body, "mouseenter", (event) => chart._oDrag.enter(event));
    lifetime.listen(body, "mousemove", (event) => this.onMove(event));
    lifetime.listen(body, "mousedown", (event) => this.onDown(event));
    lifetime.listen(body, "mouseup", (event) => this.onUp(event));
    lifetime.listen(body, "dblclick", (event) => {
      if (!event.ctrlKey && !event.shiftKey && !ShapeDrag.isMoving) chart.fireChartDoubleClick(this.describe(event));
    });
    lifetime.listen(body, "contextmenu", (event) => chart.fireChartRightClick(this.describe(event)));
    lifetime.listen(body, "mouseleave", (event) => this.onLeave(event));
    for (const area of [body, header])
      lifetime.listen(area, "touchstart", (event) => this.onTouch(event), { passive: true });
  }

  locate(event: PointerInput): Place {
    const { clientX, clientY } = pointOf(event);
    const { left = 0, top = 0 } = this.chart.getDomRef("svg")?.getBoundingClientRect() ?? {};
    return { x: clientX - left, y: clientY - top, ...this.chart._oRows.at(clientY - top) };
  }

  hideCursorLine(): void {
    this.cursorLine.destroySvg(...this.surfaces());
  }

  private onWheel(event: WheelEvent): void {
    // With Ctrl the wheel zooms the page.
    if (event.ctrlKey) return;
    const [direction, pixels] = scrollBar.readWheel(event);
    const bar = this.chart._oViewport.bar(direction);
    if (bar) scrollBar.moveTo(bar, direction, scrollBar.positionOf(bar, direction) + pixels, event);
  }

  private onTouch(event: TouchEvent): void {
    // A second finger ends the gesture of the first.
    const lifetime = this.chart.lifetime.renew("touch");
    if (event.touches.length === 1) new TouchGesture(this.chart, event, lifetime);
  }

  private onMove(event: MouseEvent): void {
    const { chart } = this;
    const { x, y, rowIndex, record } = this.locate(event);
    const uid = this.uidAt(event);
    const hasChanged = rowIndex !== this.hovered.rowIndex || uid !== this.hovered.uid;
    this.hovered = { rowIndex, uid };
    if (chart.getEnableCursorLine() && chart._oStatusSet) {
      this.cursorLine.drawSvg(...this.surfaces(), chart.getLocale(), { svgId: `${chart.getId()}-svg`, x, y });
    }
    chart._hoverRow(record && !record.index ? rowIndex : -1);
    if (hasChanged && rowIndex >= 0) chart.fireChartMouseOver(this.describe(event));
  }

  /** The button that is down clicks on nothing any more. */
  forgetPress(): void {
    this.pressed = undefined;
  }

  private uidAt(event: MouseEvent): string | undefined {
    return this.chart._oUids.of(this.chart._oShapes.hit(event.target)?.datum);
  }

  private onDown(event: MouseEvent): void {
    if (event.button !== 0) return;
    const hit = this.chart._oShapes.hit(event.target);
    this.pressed = { uid: this.chart._oUids.of(hit?.datum) };
    if (hit) this.chart._oDrag.start(hit, event);
  }

  private onUp(event: MouseEvent): void {
    const { chart, pressed } = this;
    this.pressed = undefined;
    if (event.button !== 0 || !pressed || ShapeDrag.isMoving) return;
    const hit = chart._oShapes.hit(event.target);
    const isClick = applyClick(
      chart,
      chart._oUids.of(hit?.datum) === pressed.uid ? hit : undefined,
      this.locate(event),
      event,
    );
    if (isClick) chart.fireChartClick(this.describe(event));
  }

  private onLeave(event: MouseEvent): void {
    this.pressed = undefined;
    this.hovered = { rowIndex: -1 };
    this.hideCursorLine();
    this.chart._hoverRow(-1);
    this.chart._oDrag.leave(event);
  }

  /** The parameters of the chart's pointer events. */
  private describe(originEvent: MouseEvent) {
    const { chart } = this;
    const { x, y, rowIndex, record } = this.locate(originEvent);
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

  /** The bodies and the headers that the cursor line runs through: in a container, those of all its charts. */
  private surfaces(): [Element[], Element[]] {
    const root = this.chart.getDomRef();
    const scope = root?.closest(".vekGanttChartContainer") ?? root;
    const all = (className: string) => [...(scope?.getElementsByClassName(className) ?? [])];
    return [all("vekGanttChartSvg"), all("vekGanttChartHeaderSvg")];
  }
}
