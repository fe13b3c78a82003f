import type { ChartTypeName } from "vek/viz/chartTypes";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import type Chart from "../Chart";
import ChartTypeAdapterUtils from "../utils/ChartTypeAdapterUtils";
import RoleFitter, { type FittedFeeds } from "../utils/RoleFitter";

/** The type that a chart's frame draws, with the feeds and definitions that its fields were fitted to. */
export default class Feeding {
  /** The chart's type, or that type's variant with a time axis. */
  type?: ChartTypeName;
  /** The names by which pages of the records have to be sorted. */
  order: string[] = [];

  constructor(
    private readonly chart: Chart,
    private readonly frame: VizFrame,
    private readonly dataset: FlattenedDataset,
  ) {}

  update(): void {
    const { chart, frame, dataset } = this;
    const feeds = this.fit();
    this.order = feeds._order;
    dataset.destroyDimensions().destroyMeasures();
    frame.destroyFeeds();
    for (const dimension of feeds._def.dim) dataset.addDimension(dimension);
    for (const measure of feeds._def.msr) {
      const isOfQuery = measure.getUnit() === chart._getUnitInQuery(measure.getIdentity());
      if (!isOfQuery && !chart.getDimensionByName(measure.getUnit())) measure.setUnit(null);
      dataset.addMeasure(measure);
    }
    for (const feed of feeds) frame.addFeed(feed);
    dataset.setContext((feeds._context ?? []).map((id) => ({ id, showInTooltip: true })));
    frame.setVizType(this.type).invalidate();
  }

  /** A time axis cannot be paged through, and is not worth the loss of a field. */
  private fit(): FittedFeeds {
    const { dimensions, measures, inResult } = this.chart._getFields();
    const asked = this.chart.getChartType();
    this.type = this.chart.getEnablePagination() ? asked : ChartTypeAdapterUtils.adaptChartType(asked, dimensions);
    const feeds = RoleFitter.fit(this.type, dimensions, measures, inResult);
    if (this.type === asked || (feeds._valid && !feeds._unused.length)) return feeds;
    for (const element of [...feeds, ...feeds._def.dim, ...feeds._def.msr]) element.destroy();
    this.type = asked;
    return RoleFitter.fit(asked, dimensions, measures, inResult);
  }
}
