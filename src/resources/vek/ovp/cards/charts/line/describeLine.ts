/*
 * Describes a line chart for its fragment: the viz type, its properties and the feeds of its axes
 * and colour.
 */
import describeChart from "../generic/describeChart";
import Utils from "../Utils";
import VizAnnotationManager from "../VizAnnotationManager";

const { LineChart } = Utils;

export default describeChart.withDataset(({ card, template, dimensions, measures }) => {
  // One test decides both the viz type and the category feed, which must agree: `timeseries_line`
  // goes with `timeAxis`, `line` with `categoryAxis`.
  const isOverTime = VizAnnotationManager.isOverDays(
    dimensions,
    template.getSetting("dataModel"),
    card.entitySet ?? "",
  );
  return {
    vizType: isOverTime ? "timeseries_line" : "line",
    vizProperties: LineChart.getVizProperties(template, dimensions, measures),
    valueAxis: LineChart.getValueAxisFeed(template, measures),
    categoryFeed: isOverTime ? "timeAxis" : "categoryAxis",
    categories: LineChart.getCategoryAxisFeed(template, dimensions),
    color: LineChart.getColorFeed(template, dimensions),
  };
});
