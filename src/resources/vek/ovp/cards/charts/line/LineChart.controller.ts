/*
 * Makes the line card's controller from the shared chart controller.
 */
import chartCard from "../generic/chartCard";

export default chartCard({ frameId: "lineChartCard", kind: "Line", dateFeed: "categoryAxis" });
