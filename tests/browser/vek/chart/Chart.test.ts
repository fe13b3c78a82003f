import Chart from "vek/chart/Chart";
import ChartType from "vek/chart/ChartType";
import Dimension from "vek/chart/data/Dimension";
import Measure from "vek/chart/data/Measure";
import TimeDimension from "vek/chart/data/TimeDimension";
import type AnalyticalBinding from "vek/ui/model/analytics/AnalyticalBinding";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type Model from "vek/ui/model/Model";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import log from "vek.util.log";
import { describe, expect, test, vi } from "vitest";
import { startService } from "../../../odata/client";
import { draw, own, show } from "../../show";

const ROWS = [
  ["DE", "Germany", 2016, "Bonn", "20160301"],
  ["DE", "Germany", 2017, "Kiel", "20170301"],
  ["FR", "<b>{France}</b>", 2016, "Lyon", "20160302"],
  ["DE", "Germany", 2018, "Ulm", "20180301"],
].map(([Country, Name, Year, City, Day], index) => ({ Country, Name, Year, City, Day, Revenue: index + 1, Cost: 0.5 }));
const FAILED = "The data could not be loaded";
const MESSAGE = ":is(.vekVizMessage, .vekUiFailure) b";
const REFUSAL = { status: 500, body: "Down" };

const all = (chart: Chart, selector: string) => [...(chart.getDomRef()?.querySelectorAll<HTMLElement>(selector) ?? [])];
const texts = (chart: Chart, selector: string) => all(chart, selector).map((node) => node.textContent);
const axisOf = (chart: Chart) => texts(chart, ".vekVizOnAxis");
const bindingOf = (chart: Chart) => chart.getBinding("data") as AnalyticalBinding;

const createCompany = () => new V4Model({ serviceUrl: startService("v4").url, synchronizationMode: "None" });

function drawn(chart: Chart) {
  return new Promise((resolve) => chart.attachEventOnce("renderComplete", resolve));
}

function showJson(settings: object = {}, rows: object[] = ROWS) {
  const chart = new Chart({
    width: "600px",
    data: { path: "/" },
    dimensions: [{ name: "Country", textProperty: "Name" }, { name: "Year" }, { name: "City" }].map((one) =>
      own(new Dimension(one)),
    ),
    measures: ["Revenue", "Cost", "Quantity"].map((name) => new Measure({ name })),
    visibleDimensions: ["Country", "Year"],
    visibleMeasures: ["Revenue", "Cost"],
    ...settings,
  });
  return show(chart.setModel(new JSONModel(structuredClone(rows))));
}

function createQuery(settings: object = {}) {
  const service = startService("analytics");
  const chart = new Chart({
    width: "600px",
    data: { path: "sales>/Sales" },
    visibleDimensions: ["Region"],
    visibleMeasures: ["Revenue"],
    ...settings,
  });
  const start = () => show(chart.setModel(own(new ODataModel(service.url)), "sales"));
  const reads = async () =>
    (await service.requests()).flat().flatMap((line) => decodeURIComponent(String(line)).split("Sales?")[1] ?? []);
  return { chart, service, start, reads };
}

async function showQuery(settings: object = {}) {
  const query = createQuery(settings);
  await drawn(query.start());
  return query;
}

test.each(["a list in memory", "an analytical service"])("every type draws 1,500 records of %s", async (source) => {
  const settings = {
    visibleDimensions: ["Customer"],
    visibleMeasures: ["Revenue", "Cost", "Quantity"],
    enablePagination: true,
  };
  const rows = Array.from({ length: 1500 }, (_, row) => ({
    Customer: `C${row}`,
    Revenue: row,
    Cost: row % 7,
    Quantity: 3,
  }));
  const chart = source.includes("memory")
    ? showJson({ ...settings, dimensions: [{ name: "Customer" }] }, rows)
    : (await showQuery(settings)).chart;
  expect(texts(chart, ".vekVizLegend li")).toHaveLength(3);
  for (const type of Object.values(ChartType).reverse()) {
    await drawn(chart.setChartType(type));
    const markup = all(chart, ".vekVizSvg")[0]?.innerHTML;
    expect([type, chart._oFrame.getVizType(), /<path/.test(markup), /NaN/.test(markup)]).toEqual([
      type,
      type,
      true,
      false,
    ]);
  }
});

describe("selection", () => {
  test("data points are set, added, removed and read by their records", () => {
    const chart = showJson({ visibleDimensions: ["Country"], selectionBehavior: "dataPoint" });
    const heard = vi.fn();
    chart.attachSelectData(heard);
    chart.setSelectedDataPoints([
      { index: 3, measures: ["Revenue", "Quantity"] },
      { index: 9, measures: ["Cost"] },
    ]);
    chart.addSelectedDataPoints([1, 3].map((index) => ({ index, measures: ["Cost"] })));
    const { count, dataPoints } = chart.getSelectedDataPoints();
    expect([count, heard.mock.calls.length]).toEqual([3, 2]);
    expect(dataPoints.map(({ context, measures }) => `${context?.getProperty("City")} ${measures}`)).toEqual([
      "Kiel Cost",
      "Ulm Revenue,Cost",
    ]);
    chart.removeSelectedDataPoints([{ index: 3, measures: ["Cost"] }]);
    chart.setSelectionMode("none").setSelectionMode("nonsense").setSelectedDataPoints([]);
    expect([chart.getSelectionMode(), chart.getSelectedDataPoints().count]).toEqual(["NONE", 2]);
    expect(chart.setSelectionBehavior("SERIES").getSelectedDataPoints()).toEqual({ count: 0, dataPoints: [] });
  });

  test("categories and series are selected whole", () => {
    const chart = showJson({ selectionBehavior: "CATEGORY" });
    chart.getDimensionByName("Year")?.setRole("series");
    chart.setSelectedCategories([{ dimensions: { Country: "DE" } }]);
    expect(chart.getSelectedCategories()).toEqual({ count: 1, categories: [{ dimensions: { Country: "DE" } }] });
    chart.setSelectionBehavior("SERIES").setSelectedSeries([{ measures: "Cost", dimensions: { Year: [2016, 2017] } }]);
    chart.removeSelectedSeries([{ dimensions: { Year: 2017 } }]);
    expect(chart.getSelectedSeries().series).toEqual([{ measures: "Cost", dimensions: { Year: 2016 } }]);
  });
});

describe("drilling", () => {
  test("narrows to the selection, drops what that has settled, and leads back", () => {
    const chart = showJson();
    const events: string[] = [];
    chart.attachDrilledDown((event) => events.push(`+${event.getParameter("dimensions")}`));
    chart.attachDrilledUp((event) => events.push(`-${event.getParameter("dimensions")}`));
    const errors = vi.spyOn(log, "error").mockImplementation(() => log);
    chart.setSelectedDataPoints([0, 1].map((index) => ({ index, measures: ["Revenue"] })));
    for (const name of ["Nothing", "Year", "City", "Country"]) chart.drillDown(name);
    draw();
    expect(errors.mock.calls.map(([text]) => /already (.*)!/.exec(String(text))?.[1])).toEqual([
      "drilled down",
      "filtered",
    ]);
    expect([chart._getVisibleDimensions(), chart._getVisibleMeasures()]).toEqual([["Year", "City"], ["Revenue"]]);
    expect(axisOf(chart)).toEqual(["2016 / Bonn", "2017 / Kiel"]);
    expect(all(chart, ".vekVizBar")).toHaveLength(2);

    for (const index of [1, 5, undefined, undefined]) chart.drillUp(index);
    draw();
    expect(events).toEqual(["+City", "-City"]);
    expect(all(chart, ".vekVizBar")).toHaveLength(8);
    expect(chart.getDomRef()?.textContent).toContain("<b>{France}</b>");
  });

  test("goes on at its level when an app binds other data, and ends with another model", () => {
    const chart = showJson({ data: { path: "/2026" } });
    chart.setModel(new JSONModel({ 2026: ROWS, 2027: ROWS.slice(2) }));
    draw();
    chart.setSelectedDataPoints([{ index: 2, measures: ["Revenue"] }]).drillDown("City");
    draw();
    chart.bindData({ path: "/2027" });
    draw();
    expect(axisOf(chart)).toEqual(["Lyon"]);
    chart.setModel(new JSONModel({ 2027: ROWS }));
    draw();
    expect(axisOf(chart)).toHaveLength(ROWS.length);
  });

  test("tells points apart whose values read alike when joined", () => {
    const rows = [
      { Country: "a;Year=b", Year: "c" },
      { Country: "a", Year: "b;Year=c" },
      { Country: "x", Year: "" },
    ];
    const chart = showJson(
      {},
      rows.map((row) => ({ ...row, City: "Z", Revenue: 1 })),
    );
    chart.setSelectedDataPoints([0, 1].map((index) => ({ index, measures: ["Revenue"] }))).drillDown("City");
    draw();
    expect(bindingOf(chart).getLength()).toBe(2);
  });

  test("from a time axis filters by the day as it is stored", () => {
    const dimensions = [new TimeDimension({ name: "Day", timeUnit: "yearmonthday" }), { name: "City" }];
    const chart = showJson({ chartType: "column", dimensions, visibleDimensions: ["Day"] });
    expect(chart._oFrame.getVizType()).toBe("timeseries_column");
    chart.setSelectedDataPoints([{ index: 2, measures: ["Revenue"] }]).drillDown("City");
    draw();
    expect([chart._oFrame.getVizType(), axisOf(chart)]).toEqual(["column", ["Lyon"]]);
  });

  const members = (rows: typeof ROWS) => ({
    Members: rows.map(({ City: Name, Revenue: Age }) => ({ Name, Age, ID: `${Name}!` })),
  });
  test.each([
    ["JSON", () => new JSONModel([members(ROWS.slice(0, 3)), members(ROWS)]), "/0", "/1", "Members", "Age", 1, 3],
    ["V2", () => new ODataModel(startService("v2").url), "/Suppliers(2)", "/Suppliers(1)", "Products", "Price", 0, 2],
    ["V4", createCompany, "/TEAMS('T1')", "/TEAMS('T2')", "Members", "Age", 30, 3],
  ])(
    "ends with the record that it was for, not with a refresh, and leaves the app's filter alone: %s",
    async (_, createModel, first, second, path, name, limit, count) => {
      const chart = new Chart({
        data: { path, filters: new Filter(name, "GT", limit), parameters: { $$operationMode: "Server" } },
        dimensions: ["Name", "ID"].map((one) => new Dimension({ name: one })),
        measures: new Measure({ name }),
        visibleDimensions: ["Name"],
        visibleMeasures: [name],
      });
      const left = vi.fn();
      chart.attachDrilledUp((event) => left(`${event.getParameter("dimensions")}`));
      const drillDown = () => chart.setSelectedDataPoints([{ index: 0, measures: [name] }]).drillDown("ID");
      const model: Model = own(createModel());
      show(chart.setModel(model).bindElement(first));
      await expect.poll(() => axisOf(chart).length).toBeGreaterThan(0);
      const names = axisOf(chart);
      drillDown();
      await expect.poll(() => axisOf(chart)).not.toEqual(names);
      const drilled = axisOf(chart);
      expect(drilled).toHaveLength(1);
      chart.drillUp();
      await expect.poll(() => axisOf(chart)).toEqual(names);

      drillDown();
      await expect.poll(() => axisOf(chart)).toEqual(drilled);
      model.refresh();
      await drawn(chart.setHeight("300px"));
      expect(axisOf(chart)).toEqual(drilled);
      chart.bindElement(second);
      await expect.poll(() => axisOf(chart)).toHaveLength(count);
      expect([chart._getVisibleDimensions(), left.mock.calls]).toEqual([["Name"], [["ID"], ["ID"]]]);
    },
  );

  test.each([
    [
      "V2",
      () => startService("v2"),
      (url: string) => new ODataModel(url),
      "/Suppliers(1)/Products",
      "Price",
      "100&$filter",
      REFUSAL,
    ],
    [
      "V4",
      () => startService("v4"),
      (serviceUrl: string) => new V4Model({ serviceUrl, synchronizationMode: "None" }),
      "/EMPLOYEES",
      "Age",
      "$filter",
      500,
    ],
  ])(
    "tells that a level could not be read, and never shows the records of another one in it: %s",
    async (_, start, connect, path, name, text, refusal) => {
      const service = start();
      const chart = new Chart({
        data: { path, parameters: { $$operationMode: "Server" } },
        dimensions: ["Name", "ID"].map((one) => new Dimension({ name: one })),
        measures: new Measure({ name }),
        visibleDimensions: ["Name"],
        visibleMeasures: [name],
      });
      const model: Model = own(connect(service.url));
      show(chart.setModel(model));
      await expect.poll(() => axisOf(chart).length).toBeGreaterThan(1);
      const names = axisOf(chart);
      const failToDrill = async () => {
        await service.call("rig", text, refusal);
        chart.setSelectedDataPoints([{ index: 0, measures: [name] }]).drillDown("ID");
        await expect.poll(() => texts(chart, MESSAGE)).toEqual([FAILED]);
        bindingOf(chart)._fireChange();
        draw();
        expect([axisOf(chart), chart.getBusy()]).toEqual([[], false]);
      };
      await failToDrill();
      chart.drillUp();
      await expect.poll(() => axisOf(chart)).toEqual(names);
      await failToDrill();
      const shown = new Set<number>();
      chart.attachRenderComplete(() => shown.add(axisOf(chart).length));
      model.refresh();
      await expect.poll(() => axisOf(chart)).toHaveLength(1);
      expect([...shown]).toEqual([1]);
    },
  );

  test("asks a service once for each level, and ignores the late answer for an earlier one", async () => {
    const { chart, service, reads } = await showQuery({ chartType: "column", visibleDimensions: ["Month"] });
    expect([chart.getIsAnalytical(), chart.getDimensionByName("Category")?.getLabel()]).toEqual([
      true,
      "Product category",
    ]);
    chart.setSelectedDataPoints([{ index: 0, measures: ["Revenue"] }]);
    const month = bindingOf(chart).getContextByIndex(0)?.getProperty("Month").toISOString().slice(0, 19);
    await service.hold("CountryName");
    chart.drillDown("Country");
    await expect.poll(reads).toHaveLength(2);
    expect(chart.getBusy()).toBe(true);
    chart.drillUp();
    chart.drillDown("Quarter");
    await drawn(chart);
    await service.release();
    expect(await reads()).toEqual([
      "$select=Month,Revenue,Currency&$inlinecount=allpages",
      `$filter=(Month eq datetime'${month}')&$select=Country,CountryName,Revenue,Currency&$inlinecount=allpages`,
      "$select=Month,Quarter,Revenue,Currency&$inlinecount=allpages",
    ]);
    // Each month has one in euros and one in pounds.
    expect([chart.getBusy(), all(chart, ".vekVizBar").length]).toEqual([false, 24]);
  });
});

describe("paging", () => {
  const PAGED = { visibleDimensions: ["Customer"], enablePagination: true };
  const isLoading = (chart: Chart) => all(chart, ".loading-text")[0].checkVisibility();
  const scaleOf = (chart: Chart) => texts(chart, ".vekVizSvg text:not(.vekVizOnAxis, .vekVizValue)");
  function scroll(chart: Chart, position: number) {
    chart._oFrame._states({ plot: { transform: { translate: { position } } } });
    chart._oFrame.fireEvent("_scroll", { position });
  }

  test("reads two pages and the ranges, then the page that is scrolled to, under an indicator", async () => {
    const { chart, service, reads } = await showQuery(PAGED);
    const scale = scaleOf(chart);
    expect(await reads()).toEqual([
      "$skip=0&$top=1000&$orderby=Customer asc&$select=Customer,CustomerName,Revenue,Currency&$inlinecount=allpages",
      "$select=Customer,Currency,Revenue&$top=1&$orderby=Revenue asc",
      "$select=Customer,Currency,Revenue&$top=1&$orderby=Revenue desc",
    ]);
    chart.setSelectedDataPoints([{ index: 1, measures: ["Revenue"] }]);
    await service.hold("skip=1000");
    scroll(chart, 1);
    await expect.poll(() => isLoading(chart)).toBe(true);
    const [veil, plot] = ["[role=status]:has(.loading-text)", ".v-plot-bound"].map((one) =>
      all(chart, one)[0].getBoundingClientRect(),
    );
    expect([veil.left, veil.top + 1, veil.width - 1]).toEqual(
      [plot.left, plot.top, plot.width].map((one) => expect.closeTo(one, 0)),
    );
    scroll(chart, 0);
    expect(isLoading(chart)).toBe(false);

    scroll(chart, 1);
    await service.release();
    await expect.poll(() => axisOf(chart).at(-1)).toBe("Zelvik Textiles (EUR)");
    expect([isLoading(chart), scaleOf(chart)]).toEqual([false, scale]);
    expect(chart.getSelectedDataPoints().dataPoints[0].context?.getProperty("Customer")).toBe("C10002");
  });

  test("a page that fails is told over the picture, and is asked for again", async () => {
    const { chart, service, reads } = await showQuery(PAGED);
    await service.call("rig", "skip=1000", REFUSAL);
    const failed = new Promise((resolve) => bindingOf(chart).attachEventOnce("dataReceived", resolve));
    scroll(chart, 1);
    await failed;
    draw();
    expect([isLoading(chart), chart.getBusy(), axisOf(chart).length > 0]).toEqual([true, false, true]);
    expect(texts(chart, ".loading-text")).toEqual([FAILED]);
    scroll(chart, 1);
    await expect.poll(() => axisOf(chart).at(-1)).toBe("Zelvik Textiles (EUR)");
    expect([isLoading(chart), (await reads()).length]).toEqual([false, 5]);
  });

  test("an app's filter starts over, and narrows the ranges too", async () => {
    const { chart, reads } = await showQuery(PAGED);
    bindingOf(chart).filter(new Filter("Quarter", "EQ", "Q1"), "Application");
    await drawn(chart);
    expect((await reads()).slice(3).map((line) => line.includes("Quarter eq 'Q1'"))).toEqual([true, true, true]);
    bindingOf(chart).filter(new Filter("Country", "EQ", "NO"), "Application");
    await drawn(chart);
    expect(await reads()).toHaveLength(7);
  });

  test.each([
    ["$metadata", REFUSAL, [FAILED]],
    ["skip=0", REFUSAL, [FAILED]],
    ["skip=0", { status: 200, headers: { "Content-Type": "application/json" }, body: "{" }, [FAILED]],
    ["desc", REFUSAL, []],
  ])("a failed read of %s does not leave it busy", async (text, answer, message) => {
    const { chart, service, start } = createQuery(PAGED);
    await service.call("rig", text, answer);
    await drawn(start());
    expect([chart.getBusy(), texts(chart, MESSAGE)]).toEqual([false, message]);
  });

  test("a type that needs all records shows none if the rest fails", async () => {
    const { chart, service } = await showQuery(PAGED);
    await service.call("rig", "skip=1000", REFUSAL);
    await drawn(chart.setChartType("pie"));
    expect([chart.getBusy(), texts(chart, MESSAGE)]).toEqual([false, [FAILED]]);
  });
});

test("a list of version 4 is read to its end, and an empty one is no failure", async () => {
  const model = own(createCompany());
  const chart = new Chart({
    data: { path: "/EMPLOYEES" },
    dimensions: new Dimension({ name: "Name" }),
    measures: new Measure({ name: "Age" }),
    visibleDimensions: ["Name"],
    visibleMeasures: ["Age"],
  });
  show(chart.setModel(model));
  await expect.poll(() => axisOf(chart)).toEqual(["Ada", "Ben", "Cy", "Dee", "Eve", "O'Neil"]);
  chart.bindData({
    path: "/EMPLOYEES",
    filters: new Filter("Name", "EQ", "Zoe"),
    parameters: { $$operationMode: "Server" },
  });
  await expect.poll(() => chart.getDomRef()?.textContent).toContain("No data");
});

test("follows another model, a lost one and changed elements, and can end in mid-request", async () => {
  const { chart, service, reads } = await showQuery();
  chart.setModel(new JSONModel({ Sales: [{ Region: "Moon", Revenue: 1 }] }), "sales");
  draw();
  expect([chart.getIsAnalytical(), axisOf(chart)]).toEqual([false, ["Moon"]]);
  chart.getDimensionByName("Region")?.setTextFormatter((name: string) => `The ${name}`);
  draw();
  expect(axisOf(chart)).toEqual(["The Moon"]);
  chart.setModel(null, "sales");
  draw();
  expect(texts(chart, MESSAGE)).toEqual(["No data"]);

  await service.hold("Region");
  chart.setModel(own(new ODataModel(service.url)), "sales");
  await expect.poll(reads).toHaveLength(2);
  chart.destroy();
  await service.release();
});

test("viz properties have defaults for the type, name their rules, and hide what the chart hosts", async () => {
  const rules = [{ dataContext: { Country: { equal: "SE" } }, properties: { color: "red" } }];
  const { chart } = await showQuery({
    visibleDimensions: ["Country"],
    vizProperties: { "plotArea.dataPointStyle.rules": rules },
  });
  expect(texts(chart, ".vekVizLegend li")).toContain("Sweden");
  chart.setVizProperties({ legend: { formatString: "0.0" } }).setChartType("100_stacked_bar");
  const { tooltip, legend, interaction } = chart.getVizProperties();
  expect([tooltip, legend, interaction]).toEqual([
    { formatString: "" },
    { formatString: "0.0" },
    { extraEventInfo: true },
  ]);
  expect(chart.getAvailableChartTypes().unavailable).toContainEqual({ chart: "bubble", error: { Measure: 2 } });
});

test("a name that no dimension or measure has is told, and an empty chart speaks of filters only if there are any", () => {
  const error = vi.spyOn(log, "error").mockImplementation(() => {});
  const chart = showJson({ visibleDimensions: ["Contry"], visibleMeasures: ["Revenue", "Csot"] }, []);
  expect(error.mock.calls.map(([message]) => message)).toEqual([
    expect.stringContaining('has no dimension "Contry"'),
    expect.stringContaining('has no measure "Csot"'),
  ]);
  expect(texts(chart, ".vekVizMessage")).toEqual(["No data"]);
  bindingOf(chart).filter(new Filter("Year", "GT", 2016));
  draw();
  expect(texts(chart, ".vekVizMessage")).toEqual([expect.stringContaining("Other filters")]);
});
