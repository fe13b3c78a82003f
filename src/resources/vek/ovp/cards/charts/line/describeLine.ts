import describeChart from "../generic/describeChart";
import Utils from "../Utils";

const { LineChart } = Utils;

export default describeChart.withDataset(({ template, dimensions, measures }) => ({
  vizProperties: LineChart.getVizProperties(template, dimensions, measures),
  valueAxis: LineChart.getValueAxisFeed(template, measures),
  categoryAxis: LineChart.getCategoryAxisFeed(template, dimensions),
  color: LineChart.getColorFeed(template, dimensions),
}));
