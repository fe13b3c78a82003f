import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Lifetime from "vek/ui/util/Lifetime";
import type GanttChart from "../GanttChart";
import applyClick from "./applyClick";
import pointOf from "./pointOf";
import ShapeDrag from "./ShapeDrag";
import type { Hit } from "./ShapeInstances";
import scrollBar, { type Direction } from "./scrollBar";

/** In pixels: a finger that moves no further taps. */
const SLOP = 6;
/** How long a finger must rest on a shape to select it, in milliseconds. */
const HOLD = 500;

/**
 * One finger on a chart, from the touch to its end. It drags a shape that is selected, be it by resting on it; otherwise
 * it scrolls, in the direction that it began in. A tap is left to the mouse events that follow it.
 */
export default class TouchGesture {
  private kind?: Direction | "drag";
  private readonly hit?: Hit;
  private hasHeld = false;
  private origin = 0;
  /** The chart under a dragging finger. Touches, unlike the mouse, do not tell when they enter and leave. */
  private over?: GanttChart;

  constructor(
    private readonly chart: GanttChart,
    private readonly start: TouchEvent,
    private readonly lifetime: Lifetime,
  ) {
    this.hit = chart._oShapes.hit(start.target) ?? chart._oShapes.hitName(start);
    // On the touched element itself: once a drawing has removed it, its events no longer reach the chart.
    const target = start.target as Element;
    lifetime.listen(target, "touchmove", (event) => this.move(event), { passive: false });
    lifetime.listen(target, "touchend", (event) => this.end(event));
    lifetime.listen(target, "touchcancel", () => lifetime.end());
    lifetime.start("hold", HOLD, () => this.hold());
    // The browser's menu would take the finger away.
    lifetime.listen(target, "contextmenu", (event) => event.preventDefault());
    lifetime.own(() => {
      if (this.kind === "drag") ShapeDrag.cancel();
      this.over?._oPointer.hidePlace();
    });
  }

  private hold(): void {
    const { chart, start, hit } = this;
    if (!hit?.row || chart._oSelection.has(hit.datum)) return;
    this.hasHeld = true;
    if (hit.shape.getEnableSelection(hit.datum, hit.row)) applyClick(chart, hit, chart._oPointer.locate(start), start);
  }

  private move(event: TouchEvent): void {
    const [from, to] = [pointOf(this.start), pointOf(event)];
    const [dx, dy] = [to.clientX - from.clientX, to.clientY - from.clientY];
    if (!this.kind && Math.hypot(dx, dy) <= SLOP) return;
    this.lifetime.cancel("hold");
    this.kind ??= this.decide(Math.abs(dy) > Math.abs(dx) ? "vertical" : "horizontal");
    if (this.kind === "drag") {
      this.drag(event);
      return;
    }
    const bar = this.chart._oViewport.bar(this.kind);
    if (bar) scrollBar.moveTo(bar, this.kind, this.origin - (this.kind === "vertical" ? dy : dx), event);
  }

  private decide(direction: Direction): Direction | "drag" {
    const { chart, hit } = this;
    if (hit && (this.hasHeld || chart._oSelection.has(hit.datum)) && chart._oDrag.start(hit, this.start)) {
      this.over = chart;
      return "drag";
    }
    const bar = chart._oViewport.bar(direction);
    this.origin = bar ? scrollBar.positionOf(bar, direction) : 0;
    return direction;
  }

  private drag(event: TouchEvent): void {
    if (event.cancelable) event.preventDefault();
    ShapeDrag.move(event);
    const { clientX, clientY } = pointOf(event);
    const body = document.elementFromPoint(clientX, clientY)?.closest(".vekGanttChartSvgCtn");
    const over = ElementRegistry.closest(body) as GanttChart | undefined;
    if (over !== this.over) {
      this.over?._oPointer.hidePlace();
      this.over?._oDrag.leave(event);
      this.over = over;
      over?._oDrag.enter(event);
    }
    // The finger covers the place where it would drop the shape.
    if (ShapeDrag.isMoving) over?._oPointer.showPlace(event);
    else over?._oPointer.hidePlace();
  }

  private end(event: TouchEvent): void {
    // No click is to follow.
    if ((this.kind || this.hasHeld) && event.cancelable) event.preventDefault();
    if (this.kind === "drag") ShapeDrag.drop(event);
    this.lifetime.end();
  }
}
