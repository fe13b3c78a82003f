import type { VekEvent } from "vek/ui/base/Event";
import Splitter from "vek/ui/layout/Splitter";
import SplitterLayoutData from "vek/ui/layout/SplitterLayoutData";
import Lifetime from "vek/ui/util/Lifetime";
import measured from "../chart/measured";
import type ContainerLayout from "../config/ContainerLayout";
import AssociateContainer from "../control/AssociateContainer";
import type GanttChartBase from "../GanttChartBase";
import areaSizes from "./areaSizes";

export type ChartHandlers = Record<string, (chart: GanttChartBase, event: VekEvent) => void>;

interface Area {
  control: AssociateContainer;
  layout: SplitterLayoutData;
  lifetime: Lifetime;
}

/** Gives each chart of a container an area in a splitter, and listens to the chart for as long as it is there. */
export default class ChartAreas {
  readonly splitter = new Splitter({ orientation: "Vertical" });
  private readonly areas = new Map<GanttChartBase, Area>();

  constructor(private readonly handlers: ChartHandlers) {}

  /** The first chart gets its sizes from the layout. Later ones get its table's width, and all share the room evenly. */
  follow(charts: GanttChartBase[], layout?: ContainerLayout): void {
    const shown = this.splitter.getContentAreas();
    if (
      charts.length === shown.length &&
      charts.every((chart, index) => this.areas.get(chart)?.control === shown[index])
    )
      return;
    for (const [chart, area] of this.areas) {
      if (charts.includes(chart)) continue;
      area.lifetime.end();
      this.areas.delete(chart);
    }
    const first = charts.find((chart) => this.areas.has(chart));
    for (const [index, chart] of charts.entries()) {
      if (!this.areas.has(chart)) {
        if (first) chart.setSelectionPanelSize(first.getSelectionPanelSize());
        measured("GanttChartContainer _insertGanttChart", "function", () => this.add(chart));
      }
      this.splitter.insertContentArea((this.areas.get(chart) as Area).control, index);
    }
    this.resize(charts, first ? undefined : layout);
  }

  /** Evenly, or as the layout says. */
  resize(charts: GanttChartBase[], layout?: ContainerLayout): void {
    const configured = layout?.getGanttChartLayouts().map((one) => one.getGanttChartSize());
    for (const [index, size] of areaSizes(charts.length, configured).entries()) {
      this.areas.get(charts[index])?.layout.setSize(size);
      if (layout) charts[index].setSelectionPanelSize(layout.getSelectionPanelSize());
    }
  }

  destroy(): void {
    for (const { lifetime } of this.areas.values()) lifetime.end();
  }

  private add(chart: GanttChartBase): void {
    const lifetime = new Lifetime();
    const layout = new SplitterLayoutData({ size: "auto" });
    const control = lifetime.own(new AssociateContainer({ content: chart, layoutData: layout }));
    this.areas.set(chart, { control, layout, lifetime });
    for (const [name, handle] of Object.entries(this.handlers)) {
      const handler = (event: VekEvent) => handle(chart, event);
      chart.attachEvent(name, handler);
      lifetime.own(() => chart.detachEvent(name, handler));
    }
  }
}
