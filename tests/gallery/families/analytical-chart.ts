import Chart from "vek/chart/Chart";
import type ChartType from "vek/chart/ChartType";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Sample } from "../page";
import { sampleApp } from "../sampleApp";

export default (): Sample[] => {
  const model = new ODataModel("/odata/analytics/sample/");
  const chart = (chartType: ChartType, visibleDimensions: string[], visibleMeasures: string[], settings: object = {}) =>
    new Chart({ chartType, visibleDimensions, visibleMeasures, data: { path: "/Sales" }, ...settings }).setModel(model);
  const bySeries = () => ({
    dimensions: [{ name: "Quarter" }, { name: "Category", role: "series" }],
    measures: [{ name: "Revenue" }],
  });

  return [
    {
      title: "An app that drills down",
      layout: "edge",
      height: "36rem",
      controls: [sampleApp("Revenue", "launchpad.apps.revenue")],
    },
    {
      title: "1,500 customers, page by page",
      layout: "column",
      controls: [chart("column", ["Customer"], ["Revenue"], { enablePagination: true })],
    },
    {
      title: "A time dimension gets a time axis",
      layout: "column",
      controls: [chart("combination", ["Month"], ["Revenue", "Plan"])],
    },
    {
      title: "A dimension as series",
      layout: "column",
      controls: [chart("stacked_bar", ["Quarter", "Category"], ["Revenue"], bySeries())],
    },
    {
      title: "Measures find their axes",
      layout: "column",
      controls: [chart("bubble", ["Country"], ["Revenue", "Cost", "Quantity"])],
    },
  ];
};
