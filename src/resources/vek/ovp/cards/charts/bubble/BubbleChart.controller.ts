import chartCard from "../generic/chartCard";

export default chartCard({ frameId: "bubbleChartCard", kind: "Bubble", dateFeed: "valueAxis" });
