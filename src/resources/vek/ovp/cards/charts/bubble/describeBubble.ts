import describeChart from "../generic/describeChart";
import Utils from "../Utils";

const { BubbleChart } = Utils;

export default describeChart.withDataset(({ template, dimensions, measures }) => ({
  vizProperties: BubbleChart.getVizProperties(template, dimensions, measures),
  valueAxis: BubbleChart.getValueAxisFeed(template, measures),
  valueAxis2: BubbleChart.getValueAxis2Feed(template, measures),
  bubbleWidth: BubbleChart.getBubbleWidthFeed(template, measures),
  color: BubbleChart.getColorFeed(template, dimensions),
  shape: BubbleChart.getShapeFeed(template, dimensions),
}));
