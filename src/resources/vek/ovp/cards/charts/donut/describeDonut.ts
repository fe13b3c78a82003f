import describeChart from "../generic/describeChart";

/** The controller adds the feeds. */
export default describeChart.withDataset();
