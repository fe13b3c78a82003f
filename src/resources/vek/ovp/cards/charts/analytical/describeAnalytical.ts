import describeChart from "../generic/describeChart";
import VizAnnotationManager from "../VizAnnotationManager";

/** The fragment needs only the type; the controller fills the frame. */
export default describeChart.helper(({ card, template, chart, dimensions }) => {
  const entry = VizAnnotationManager.getConfig(chart.ChartType ?? {});
  const model = template.getSetting("dataModel");
  const isOverTime = VizAnnotationManager.hasTimeSemantics(dimensions, entry, model, card.entitySet ?? "");
  const section = isOverTime ? entry.time : entry.default;
  return {
    canDraw: Boolean(section),
    vizType: section?.type,
    hasBubbles: section?.feeds.some(({ uid }) => uid === "bubbleWidth"),
  };
});
