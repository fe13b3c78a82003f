/*
 * Draws the chart types from small in-memory tables. A table starts with a row of column names;
 * chart() turns it into a dataset and a model, and the feeds then pick columns by those names. A
 * column name must therefore be spelled alike in table, feeds and colour rules. The figures are
 * fixed or computed without randomness, so the charts look the same on each run. The exported
 * function groups the frames into samples, laid out on a grid.
 */
import Grid from "vek/ui/layout/Grid";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { ChartTypeName } from "vek/viz/chartTypes";
import FeedItem from "vek/viz/pelto/controls/common/feeds/FeedItem";
import VizFrame from "vek/viz/pelto/controls/VizFrame";
import DimensionDefinition from "vek/viz/pelto/data/DimensionDefinition";
import FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import MeasureDefinition from "vek/viz/pelto/data/MeasureDefinition";
import type { Sample } from "../page";

/** A row of names, then the records. A column is a measure if it holds numbers only. */
type Sheet = [string[], ...unknown[][]];
/**
 * Maps the id of a feed to column names; several names are joined by commas without spaces.
 */
type Feeds = Record<string, string>;

/**
 * Builds one frame from a table. The rows become the root of the model, so the dataset's path "/"
 * yields one record per row and a column is bound by its position: the second one is "{1}". The
 * tables are shared by several charts, and only the outer list is copied here, so the rows must
 * not be changed through a model.
 */
function chart(vizType: ChartTypeName, [names, ...rows]: Sheet, feeds: Feeds, vizProperties: object = {}): VizFrame {
  const dataset = new FlattenedDataset({ data: { path: "/" } });
  for (const [index, name] of names.entries()) {
    const settings = { name, value: `{${index}}` };
    // Null and undefined count as 0, so a column with gaps such as Forecast stays a measure. Dates
    // and numeric strings don't pass, which makes them dimensions.
    const isMeasure = rows.every((row) => typeof (row[index] ?? 0) === "number");
    if (isMeasure) dataset.addMeasure(new MeasureDefinition(settings));
    else dataset.addDimension(new DimensionDefinition(settings));
  }
  // The chart type is the default title; vizProperties is spread after it and can replace it.
  // setModel returns the frame, so the call can end the expression.
  return new VizFrame({
    vizType,
    dataset,
    vizProperties: { "title.text": vizType, ...vizProperties },
    feeds: Object.entries(feeds).map(([uid, values]) => new FeedItem({ uid, values })),
  }).setModel(new JSONModel(rows));
}

/**
 * A repeatable ripple around 1: the two sines add at most 0.14 and 0.1, so the result stays
 * between 0.76 and 1.24. Another phase gives a series that moves differently, and wave(0) is
 * exactly 1.
 */
const wave = (step: number, phase = 0) => 1 + 0.14 * Math.sin(step * 2.3 + phase) + 0.1 * Math.sin(step / 5 + phase);
/**
 * Describes one colour rule. The name becomes part of a palette parameter, so "Good" gives
 * vekUiChartPaletteSemanticGoodLight1, and dataContext says which points it applies to.
 */
const state = (name: string, displayName: string, dataContext: object) => ({
  dataContext,
  displayName,
  properties: { color: `vekUiChartPaletteSemantic${name}Light1` },
});
/**
 * Returns a whole vizProperties object, so it can be passed to chart() as it is or spread among
 * other properties.
 */
const rules = (...list: object[]) => ({ "plotArea.dataPointStyle.rules": list });

/**
 * The years are column names here, not values, which makes them two measures side by side.
 */
const GROUPS: Sheet = [
  ["Material group", "2027", "2026"],
  ["Steel and aluminium", 3.8, 3.1],
  ["Electronic components", 2.9, 2.2],
  ["Freight and warehousing", 3.3, 2.7],
  ["Polymers and coatings", 1.6, 1.9],
  ["Maintenance, repair and operating supplies", 1.4, 1.2],
];
/**
 * Late and Disputed are far smaller than the amounts per plant, so the feeds put them on a second
 * axis.
 */
const INVOICES: Sheet = [
  ["Supplier", "Ghent", "Lyon", "Brno", "Late", "Disputed"],
  ["Nordhavn Steel", 412, 168, 64, 14, 5],
  ["Altena Precision Castings and Forgings", 296, 190, 72, 9, 7],
  ["Kestrel Logistics", 248, 96, 118, 17, 2],
  ["Okuda Electronics", 214, 122, 28, 6, 4],
  ["Brisa Polymers", 132, 74, 46, 11, 3],
];
/**
 * Spend ends in September and Forecast begins there. Both hold 2.7 for that month, so the two
 * lines meet instead of leaving a gap. Budget repeats 2.1, 2.3, 2.5 and 2.7, and On time has nine
 * values, so it is undefined from October on.
 */
const MONTHS: Sheet = [
  ["Month", "Spend", "Forecast", "Budget", "On time"],
  ...[1.8, 1.7, 2.2, 2, 2.3, 2.6, 2.2, 2.1, 2.7, 2.8, 3, 2.5].map((spend, month) => [
    new Date(2027, month, 1),
    month < 9 ? spend : null,
    month < 8 ? null : spend,
    2.1 + (month % 4) * 0.2,
    [93, 94.5, 92, 93.5, 95, 94, 96, 96.5, 95.5][month],
  ]),
];
/** Nobody ordered in August. */
const INCOMING: Sheet = [
  ["Month", "Plant", "Orders"],
  ...[0, 1, 2, 3, 4, 5, 6, 8, 9, 10, 11].flatMap((month) =>
    ["Ghent", "Lyon", "Brno"].map((plant, at) => [
      new Date(2027, month, 1),
      plant,
      Math.round((240 - 60 * at) * wave(month, at)),
    ]),
  ),
];
/**
 * Eight quarters over two years: at 5 gives 5 >> 2 = 1 and 5 % 4 = 1, so "2027" and "Q2", with a
 * plan of 76,000. The year is a string so that it counts as a dimension. Margin is rounded in
 * tenths, hence the division by 10 after the rounding.
 */
const QUARTERS: Sheet = [
  ["Year", "Quarter", "Direct", "Indirect", "Plan", "Margin"],
  ...Array.from({ length: 8 }, (_, at) => [
    `${2026 + (at >> 2)}`,
    `Q${(at % 4) + 1}`,
    Math.round(42_000 * wave(at) + at * 1500),
    Math.round(18_000 * wave(at, 2)),
    66_000 + at * 2000,
    Math.round(120 * wave(at, 4)) / 10,
  ]),
];
/**
 * Forty weeks of daily figures. The day number 3 + day runs far past the end of May, and Date
 * carries it over into the following months, up to February 2028.
 */
const DAYS: Sheet = [
  ["Day", "Pallets", "Trucks"],
  ...Array.from({ length: 280 }, (_, day) => {
    // The seven factors follow the weekdays from Monday, since 3 May 2027 is one; the low 0.3 and
    // 0.12 fall on the weekend. The base grows by a third of a pallet a day, from 215 to 308.
    const pallets = Math.round([1, 1.08, 1.16, 1.02, 0.84, 0.3, 0.12][day % 7] * (215 + day / 3) * wave(day));
    return [new Date(2027, 4, 3 + day), pallets, Math.round(20 * wave(day / 6) + day / 20)];
  }),
];
/**
 * The short tuples hold name, lead time, on time and spend; map() inserts Kind and Since after the
 * name to match the header. Positions 0, 3 and 6 become "Indirect", and the years run from 2018 to
 * 2025.
 */
const SUPPLIERS: Sheet = [
  ["Supplier", "Kind", "Since", "Lead time", "On time", "Spend"],
  ...(
    [
      ["Nordhavn", 12, 96, 3.4],
      ["Altena", 21, 92.5, 2.6],
      ["Brisa", 7, 88.5, 1.2],
      ["Kestrel", 33, 86, 2.1],
      ["Okuda", 42, 95, 1.7],
      ["Lumen", 29, 97, 0.6],
      ["Tessaro", 17, 83.5, 0.8],
      ["Varga", 45, 89, 0.4],
    ] as const
  ).map(([name, ...values], at) => [name, at % 3 ? "Direct" : "Indirect", new Date(2018 + at, 0, 1), ...values]),
];
/**
 * One dimension and one measure, as the pie and the donut need for colour and size.
 */
const SHARES: Sheet = [
  ["Category", "M EUR"],
  ["Raw materials", 7.4],
  ["Components", 5.1],
  ["Logistics", 3.3],
  ["Services", 2.3],
  ["Other", 1.5],
];
/**
 * Scales one daily curve by a factor per weekday: Monday at 6:00 is 0.86 * 24 = 20.64, so 21.
 * Saturday, row 5, keeps only eight hours and ends with 13:00, which leaves blank cells in the
 * heatmap. The hours are strings and thus a dimension.
 */
const DOCKS: Sheet = [
  ["Day", "Hour", "Use"],
  ...["Mon", "Tue", "Wed", "Thu", "Fri", "Sat"].flatMap((day, row) =>
    [24, 52, 84, 92, 74, 48, 27, 50, 68, 55, 31, 13]
      .slice(0, row === 5 ? 8 : 12)
      .map((use, hour) => [day, `${hour + 6}:00`, Math.round([0.86, 0.98, 1.04, 0.9, 0.7, 0.36][row] * use)]),
  ),
];
/**
 * The figures per plant fall on both sides of their targets, so that the bullet charts show plants
 * that met them and plants that didn't.
 */
const SAVINGS: Sheet = [
  ["Plant", "Saved", "Forecast", "Target"],
  ["Ghent", 468, 590, 440],
  ["Lyon", 352, 455, 380],
  ["Brno", 196, 270, 340],
  ["Porto", 284, 350, 260],
  ["Turin", 205, 262, 220],
];
/**
 * The five changes add up to 90, which leads from 420 to 510. The closing total is null and takes
 * no figure from the table; as null counts as 0 in chart(), Margin is still a measure.
 */
const MARGIN: Sheet = [
  ["Cause", "Type", "Margin"],
  ["Second quarter", "total", 420],
  ["Prices", "", 180],
  ["Volume", "", 95],
  ["Freight", "", -140],
  ["Energy", "", -85],
  ["Less scrap", "", 40],
  ["Third quarter", "total", null],
];

/**
 * The feeds below are shared between charts. A chart that needs another axis spreads one of them
 * and overrides the key, which works because the later key wins.
 */
const byGroup = { categoryAxis: "Material group", valueAxis: "2027,2026" };
const bySupplier = { categoryAxis: "Supplier", valueAxis: "Ghent,Lyon,Brno" };
const bySupplierTwice = { ...bySupplier, valueAxis2: "Late,Disputed" };
const bySupplierAndLate = { ...bySupplier, valueAxis2: "Late" };
/**
 * A quarter name occurs in both years, so it takes Year and Quarter together to identify a row.
 */
const byQuarter = { categoryAxis: "Year,Quarter", valueAxis: "Direct,Indirect" };
const bullet = { categoryAxis: "Plant", actualValues: "Saved", forecastValues: "Forecast", targetValues: "Target" };
/**
 * The plants are sorted into the rules by hand from SAVINGS: Ghent with 468 of 440 has met its
 * target, Lyon with 352 of 380 is close, Brno with 196 of 340 is far behind. When those figures
 * change, these lists must follow.
 */
const bulletRules = rules(
  state("Good", "Met", { Plant: ["Ghent", "Porto"], measureNames: "Saved" }),
  state("Critical", "Close", { Plant: ["Lyon", "Turin"], measureNames: "Saved" }),
  state("Bad", "Far behind", { Plant: "Brno", measureNames: "Saved" }),
);
/**
 * Applies to the measure named Forecast, so it has an effect only in a chart that feeds that
 * column. Dots and stripes set it apart from actual spend by more than colour.
 */
const forecastRule = rules({
  dataContext: { MeasureNamesDimension: "Forecast" },
  displayName: "Forecast",
  properties: {
    color: "vekUiChartPaletteSequentialHue1Light1",
    lineColor: "vekUiChartPaletteSequentialHue1Light1",
    lineType: "dotted",
    pattern: "diagonalLightStripe",
  },
});
/**
 * Type tells totals from changes: rows with "total" are the first and last bar, rows with an empty
 * type are the steps between.
 */
const waterfall = { categoryAxis: "Cause", waterfallType: "Type", valueAxis: "Margin" };
const spread = { valueAxis: "Lead time", valueAxis2: "On time" };

/**
 * Selects the points that match the patterns and returns the frame, so that the call can stand
 * directly among a sample's charts. In a pattern, a list names several values of one column.
 */
function selected(frame: VizFrame, ...patterns: Record<string, unknown>[]): VizFrame {
  frame.vizSelection(patterns.map((data) => ({ data })));
  return frame;
}

/**
 * Puts the frames on a grid of twelve columns: a span of 6 gives two charts in a row on large
 * screens, and 12 gives one on medium and small ones.
 */
const sample = (title: string, ...content: VizFrame[]): Sample => ({
  title,
  layout: "column",
  controls: [new Grid({ content, defaultSpan: "XL6 L6 M12 S12", hSpacing: 2, vSpacing: 2 })],
});

/**
 * Builds new frames at each call. In the last sample, zero is the border between the gain and loss
 * colours, the bars by day and hour make 68 categories, and the table with a header but no rows
 * gives the chart without data.
 */
export default (): Sample[] => [
  sample(
    "Bars and columns",
    selected(chart("column", GROUPS, byGroup), {
      "Material group": ["Electronic components", "Freight and warehousing"],
      2027: "*",
    }),
    chart("bar", GROUPS, byGroup),
    chart("stacked_column", QUARTERS, byQuarter),
    chart("stacked_bar", INVOICES, bySupplier),
    chart("100_stacked_column", QUARTERS, byQuarter),
    chart("100_stacked_bar", INVOICES, bySupplier),
  ),
  sample(
    "Parts, points and cells",
    chart("pie", SHARES, { color: "Category", size: "M EUR" }),
    chart("donut", SHARES, { color: "Category", size: "M EUR" }),
    chart("scatter", SUPPLIERS, { ...spread, color: "Kind", shape: "Kind" }),
    chart("bubble", SUPPLIERS, { ...spread, shape: "Supplier", bubbleWidth: "Spend" }),
    chart("heatmap", DOCKS, { categoryAxis: "Hour", categoryAxis2: "Day", color: "Use" }),
    chart("line", QUARTERS, byQuarter),
  ),
  sample(
    "Targets and changes",
    chart("bullet", SAVINGS, bullet, bulletRules),
    chart("vertical_bullet", SAVINGS, bullet),
    chart("waterfall", MARGIN, waterfall),
    chart("horizontal_waterfall", MARGIN, waterfall),
  ),
  sample(
    "Time",
    chart("timeseries_column", DAYS, { timeAxis: "Day", valueAxis: "Pallets" }),
    chart("timeseries_stacked_column", INCOMING, { timeAxis: "Month", color: "Plant", valueAxis: "Orders" }),
    chart("timeseries_line", MONTHS, { timeAxis: "Month", valueAxis: "Spend,Forecast" }, forecastRule),
    chart("timeseries_combination", MONTHS, { timeAxis: "Month", valueAxis: "Spend,Budget" }),
    chart("dual_timeseries_combination", DAYS, { timeAxis: "Day", valueAxis: "Pallets", valueAxis2: "Trucks" }),
    chart("timeseries_scatter", DAYS, { timeAxis: "Day", valueAxis: "Trucks" }),
    chart("timeseries_bubble", SUPPLIERS, {
      timeAxis: "Since",
      color: "Kind",
      valueAxis: "On time",
      bubbleWidth: "Spend",
    }),
  ),
  sample(
    "Bars with lines",
    chart("combination", QUARTERS, { ...byQuarter, valueAxis: "Direct,Plan" }),
    chart("stacked_combination", QUARTERS, { ...byQuarter, valueAxis: "Direct,Indirect,Plan" }),
    chart("horizontal_stacked_combination", INVOICES, bySupplier),
    chart("dual_combination", QUARTERS, { ...byQuarter, valueAxis: "Direct", valueAxis2: "Margin" }),
    chart("dual_horizontal_combination", INVOICES, { ...bySupplierAndLate, valueAxis: "Ghent" }),
    chart("dual_stacked_combination", QUARTERS, { ...byQuarter, valueAxis2: "Margin" }),
    chart("dual_horizontal_stacked_combination", INVOICES, bySupplierAndLate),
    chart("dual_line", QUARTERS, { ...byQuarter, valueAxis: "Direct", valueAxis2: "Margin" }),
  ),
  sample(
    "Two axes",
    chart("dual_column", INVOICES, { ...bySupplierAndLate, valueAxis: "Ghent" }),
    chart("dual_bar", INVOICES, { ...bySupplierAndLate, valueAxis: "Ghent" }),
    chart("dual_stacked_column", INVOICES, bySupplierTwice),
    chart("dual_stacked_bar", INVOICES, bySupplierTwice),
    chart("100_dual_stacked_column", INVOICES, bySupplierTwice),
    chart("100_dual_stacked_bar", INVOICES, bySupplierTwice),
  ),
  sample(
    "Losses, many names, no input, no data",
    chart(
      "column",
      MARGIN,
      { categoryAxis: "Cause", valueAxis: "Margin" },
      {
        "interaction.noninteractiveMode": true,
        ...rules(state("Good", "Gain", { Margin: { min: 0 } }), state("Bad", "Loss", { Margin: { max: 0 } })),
      },
    ),
    chart("bar", DOCKS, { categoryAxis: "Day,Hour", valueAxis: "Use" }, { "interaction.noninteractiveMode": true }),
    chart("stacked_column", DOCKS, { categoryAxis: "Day", color: "Hour", valueAxis: "Use" }),
    chart("column", [["Plant", "Saved"]], { categoryAxis: "Plant", valueAxis: "Saved" }),
  ),
];
