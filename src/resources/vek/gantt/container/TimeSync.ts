import showing from "vek/ui/base/showing";
import type GanttChartBase from "../GanttChartBase";
import type GanttChartContainer from "../GanttChartContainer";
import type AxisTime from "../misc/AxisTime";

/** Keeps the charts of a container at one zoom and, if the container says so, at one time. */
export default class TimeSync {
  /** The charts that have been drawn, with their axes then. */
  private readonly known = new WeakMap<GanttChartBase, AxisTime>();
  private isZooming = false;

  constructor(private readonly container: GanttChartContainer) {}

  /** Before a drawing: charts that have come since the container was given a rate get it too. */
  prepare(): void {
    const { container } = this;
    if (container.mProperties.timeZoomRate === undefined || this.leader) return;
    for (const chart of container.getGanttCharts()) chart.setTimeZoomRate(container.getTimeZoomRate());
  }

  zoom(rate: number): void {
    this.isZooming = true;
    try {
      for (const chart of this.container.getGanttCharts()) chart._zoomByHand(rate);
    } finally {
      this.isZooming = false;
    }
    this.scrollWith(this.leader);
  }

  /** The toolbar shows the zoom of the first chart. One that joins later, or gets another axis, takes it over. */
  onZoomed(chart: GanttChartBase): void {
    const isNew = !this.known.has(chart);
    const former = this.leader;
    const { _oTimeZoom: zoom } = chart._oGanttChart;
    const { axis } = zoom;
    const hasOtherAxis = this.known.get(chart) !== axis;
    this.known.set(chart, axis);
    if (hasOtherAxis && former && former !== chart) {
      showing.run(chart, () => chart.setTimeZoomRate(former.getTimeZoomRate()));
      this.scrollWith(former);
    } else if (chart === this.leader) {
      zoom.store(this.container, () => {
        if (!this.isZooming && !isNew) this.zoom(chart.getTimeZoomRate());
        this.container.setProperty("timeZoomRate", chart.getTimeZoomRate(), true);
      });
      this.container._oToolbar.setZoomInfo(chart.getZoomInfo());
    }
  }

  /** By time and not by position: the charts' horizons and widths can differ. */
  scrollWith(source = this.leader): void {
    if (!source || !this.container.getEnableTimeScrollSync() || !source._oGanttChart._oViewport.width) return;
    const time = source._oGanttChart._oViewport.leadingTime;
    for (const chart of this.container.getGanttCharts())
      if (chart !== source && this.known.has(chart)) chart.jumpTo(time);
  }

  private get leader(): GanttChartBase | undefined {
    return this.container.getGanttCharts().find((chart) => this.known.has(chart));
  }
}
