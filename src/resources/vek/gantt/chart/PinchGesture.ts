import type ManagedObject from "vek/ui/base/ManagedObject";
import type Lifetime from "vek/ui/util/Lifetime";
import type GanttChart from "../GanttChart";
import type GanttChartBase from "../GanttChartBase";
import type GanttChartContainer from "../GanttChartContainer";

/** Two fingers on a chart zoom its time axis, with those of its container, and not the page. */
export default class PinchGesture {
  private readonly rate: number;
  private readonly distance: number;

  constructor(
    private readonly chart: GanttChart,
    start: TouchEvent,
    lifetime: Lifetime,
  ) {
    this.rate = chart.getTimeZoomRate();
    this.distance = distanceIn(start);
    // Each finger is told of on what it has touched.
    for (const { target } of start.touches) {
      lifetime.listen(target as Element, "touchmove", (event) => this.move(event), { passive: false });
      for (const end of ["touchend", "touchcancel"] as const)
        lifetime.listen(target as Element, end, () => lifetime.end());
    }
  }

  private move(event: TouchEvent): void {
    if (event.cancelable) event.preventDefault();
    const { fMaxRate } = this.chart._oTimeZoom.info.determinedByConfig;
    zoom(this.chart, Math.min((this.rate * distanceIn(event)) / this.distance, fMaxRate ?? Number.POSITIVE_INFINITY));
  }
}

function distanceIn({ touches: [one, other] }: TouchEvent): number {
  return Math.max(Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY), 1);
}

function zoom(chart: GanttChart, rate: number): void {
  const holder = outermostHolder(chart);
  if ("_zoomByHand" in holder) holder._zoomByHand(rate);
  else holder.setTimeZoomRate(rate);
}

/** It passes its zoom on to all charts that it holds. */
function outermostHolder(chart: GanttChart): GanttChartBase | GanttChartContainer {
  let holder: ManagedObject = chart;
  for (let parent = chart.getParent(); parent; parent = parent.getParent())
    if ("setTimeZoomRate" in parent) holder = parent;
  return holder as GanttChartBase | GanttChartContainer;
}
