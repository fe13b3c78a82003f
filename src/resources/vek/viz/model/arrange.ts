/*
 * Turns the rows of a table into categories, series and points. The chart type first decides which
 * measures are plotted and in which shape; dimension values and units are then numbered, so that
 * plain integer codes tell categories and series apart. One pass over the ordered rows opens both
 * on demand and puts the points into their categories. Only afterwards, once the series have their
 * final order, are the points handed to the series, because that order also sorts the points
 * within a category.
 */
import type { ChartType } from "../chartTypes";
import type { Options } from "../vizProperties";
import columns from "./columns";
import type { Category, Dimension, Feeds, Measure, Model, Paint, Point, Series, Shape, Table, Wording } from "./types";

/** A measure that gives each record a point. */
interface Plotted {
  measure: Measure;
  /**
   * Scatter and bubble charts can have several here; a null in any of them leaves the record
   * without a point.
   */
  measures: Measure[];
  axis: 0 | 1;
  shape: Shape;
}

/**
 * One object shared by all new series and points, so a paint has to be replaced, not changed in
 * place.
 */
const UNPAINTED: Paint = { tone: "", marker: 0 };

/**
 * Sorts the records' values into categories and series. Nothing is added up: a record whose place is taken opens
 * another category of the same name. A heat map's series are its rows; pies and scatter charts have a category a record.
 */
export default function arrange(
  type: ChartType,
  options: Options,
  table: Table,
  feeds: Feeds,
  wording: Wording,
): Model {
  const { categoryAxis, categoryAxis2, timeAxis, color = [] } = feeds.dimensions;
  const along = timeAxis ?? categoryAxis ?? [];
  const across = categoryAxis2 ?? color;
  const isUtc = columns.isUtc([...table.dimensions, ...(timeAxis ?? [])]);
  const textsOf = (dimensions: Dimension[], row: number) =>
    dimensions.map((dimension) => columns.textOf(dimension, row, wording, isUtc));
  const plotted = plottedOf(type, feeds);
  // Without a dimension to tell the series apart, only the measure can name them.
  const namesMeasures = !across.length || (plotted.length > 1 && !feeds.hasMeasuresAsCategories);
  const units = columns.unitsOf([...new Set(plotted.flatMap(({ measures }) => measures))], table.length);
  const told = unitPlaceOf(type, plotted, along, across, units);
  const withUnit = (name: string, row: number) => {
    const unit = String(units?.values[row] ?? "");
    return name && unit ? `${name} (${unit})` : name || unit;
  };
  // Units count as one more dimension here, so records that differ only in their unit get separate
  // series.
  const seriesCodes = columns.enumerate(units && told.inSeries ? [...across, units] : across, table.length);
  const seriesByCode = new Map<number, Series>();

  const seriesOf = (row: number, index: number): Series => {
    const { measure, axis, shape } = plotted[index];
    const alike = plotted.findIndex((other) => other.axis === axis && other.shape === shape);
    // The index is below the number of plotted measures, so codes cannot collide: with 3 measures,
    // series code 2 and index 1 give 7. Where measures are categories, those of the same axis and
    // shape use the first one's index and thus share a series.
    const code = seriesCodes[row] * plotted.length + (feeds.hasMeasuresAsCategories ? alike : index);
    let series = seriesByCode.get(code);
    if (!series) {
      const unit = told.inSeries ? String(units?.values[row] ?? "") : "";
      // A dot shows two measures or three.
      const isDot = unit && type.layout === "points" && !across.length;
      const texts = [...textsOf(across, row), ...(namesMeasures && !isDot ? [measure.name] : [])].join(" / ");
      const name = told.inSeriesName ? withUnit(texts, row) : texts;
      const dataContext = Object.fromEntries(across.map(({ id, values }) => [id, values[row]]));
      if (told.inSeriesName) dataContext.unit = unit;
      if (!feeds.hasMeasuresAsCategories && type.layout === "bands") dataContext.measureNames = measure.id;
      const look = { shape, hue: 0, paint: UNPAINTED };
      series = { name, dataContext, group: seriesCodes[row], axis, unit, ...look, points: [] };
      seriesByCode.set(code, series);
    }
    return series;
  };

  const categories: Category[] = [];
  const open = (row: number, measure?: Measure): Category => {
    const texts = timeAxis ? [] : [...textsOf(along, row), ...(measure ? [measure.name] : [])];
    const time = timeAxis ? Number(timeAxis[0].values[row]) : 0;
    // The innermost text is the name and the outer ones form the group: "2024", "Q1" gives the
    // name "Q1" in group "2024". A measure comes last, so it becomes the name.
    const name = texts.pop() ?? "";
    const category = {
      name: told.inCategoryName ? withUnit(name, row) : name,
      group: texts.join(" / "),
      index: categories.length,
      time,
      points: [],
    };
    categories.push(category);
    return category;
  };

  const categoryCodes = columns.enumerate(units && told.inCategoryName ? [...along, units] : along, table.length);
  const hasCategories = type.layout === "bands" || type.layout === "cells";
  // For each category code, the categories of the same name, in the order they were opened.
  const twins = new Map<number, Category[]>();
  const taken = new Map<number, number>();
  // Series whose latest record had no value; their next point follows a gap.
  const interrupted = new Set<Series>();
  for (const row of orderOf(
    along,
    table.length,
    timeAxis ? "time" : options.general.groupData ? "groups" : "records",
  )) {
    const place = categoryCodes[row] * table.length + seriesCodes[row];
    // Counts the earlier records at the same category and series. The second one gets turn 1 and
    // so a twin category. Layouts without shared categories use the row in the code, so they need
    // no turns.
    const turn = hasCategories ? (taken.get(place) ?? 0) : 0;
    taken.set(place, turn + 1);
    plotted.forEach(({ measure, measures }, index) => {
      const series = seriesOf(row, index);
      const own = feeds.hasMeasuresAsCategories ? index : 0;
      const code = (hasCategories ? categoryCodes[row] : row) * plotted.length + own;
      const alike = twins.get(code) ?? [];
      twins.set(code, alike);
      // This comes before the check for null, so a record without a value still has its category
      // on the axis.
      alike[turn] ??= open(row, feeds.hasMeasuresAsCategories ? measure : undefined);
      const category = alike[turn];
      const isTotal = /total/i.test(String(feeds.dimensions.waterfallType?.[0]?.values[row]));
      // A total may come without a value. NaN takes it past the null check below, so it still gets
      // a point.
      const value = measure.values[row] ?? (isTotal ? Number.NaN : null);
      if (value === null || (measures.length > 1 && measures.some(({ values }) => values[row] === null))) {
        interrupted.add(series);
        return;
      }
      // Deleting returns whether the series was marked, so the gap is read and cleared at once.
      const followsGap = interrupted.delete(series);
      const paints = { paint: UNPAINTED, linePaint: UNPAINTED };
      category.points.push({
        row,
        measure,
        measures,
        value,
        from: 0,
        to: value,
        isTotal,
        followsGap,
        series,
        category,
        ...paints,
      });
    });
  }

  // Codes follow the table's own order, not the order of the loop. The second sort is stable, so
  // it moves the second axis to the end and keeps this order within each axis.
  const sorted = [...seriesByCode].sort(([a], [b]) => a - b).map(([, one]) => one);
  const series = sorted.toSorted((a, b) => a.axis - b.axis);
  return {
    type,
    options,
    table,
    feeds,
    categories,
    series,
    points: link(categories, series, !timeAxis),
    legend: [],
    units: units?.values,
    isUtc,
  };
}

/**
 * Where a chart says which unit a value has, if they differ. A line must not lead from one unit to another, so there the
 * series are told apart, and otherwise the categories, unless a dimension names the units already.
 */
function unitPlaceOf(type: ChartType, plotted: Plotted[], along: Dimension[], across: Dimension[], units?: Dimension) {
  // A dimension names the units if its value equals the unit in every record.
  const names = ({ values }: Dimension) => units?.values.every((unit, row) => unit === values[row]);
  const isNamedAcross = Boolean(units && across.some(names));
  const isNamed = !units || isNamedAcross || along.some(names);
  const hasNamedCategories = type.bindings.some(({ id }) => id === "categoryAxis");
  const needsSeries = !hasNamedCategories || plotted.some(({ shape }) => shape === "line");
  const inSeriesName = !isNamed && needsSeries;
  // If a series dimension already names the units, the series still carry theirs, but the names do
  // not repeat it.
  return { inSeriesName, inCategoryName: !isNamed && !needsSeries, inSeries: inSeriesName || isNamedAcross };
}

/** Hands the series their points. Between named categories a line also breaks where a record is missing. */
function link(categories: Category[], series: Series[], breaksAtMissing: boolean): Point[] {
  const ranks = new Map(series.map((one, index) => [one, index]));
  const all: Point[] = [];
  for (const { points, index } of categories) {
    if (points.length > 1) points.sort((a, b) => (ranks.get(a.series) ?? 0) - (ranks.get(b.series) ?? 0));
    for (const point of points) {
      // A series with points in categories 2 and 4 breaks at 4, since 2 is not 3. Its first point
      // counts as following a gap too. The point must be pushed after this, as the check reads the
      // previous one.
      if (breaksAtMissing) point.followsGap = point.series.points.at(-1)?.category.index !== index - 1;
      point.series.points.push(point);
      all.push(point);
    }
  }
  return all;
}

function orderOf(along: Dimension[], length: number, by: "time" | "groups" | "records"): number[] {
  const rows = Array.from({ length }, (_, row) => row);
  if (by === "time") {
    const { values } = along[0];
    // Records without a time are left out, so they open neither a category nor a series.
    return rows.filter((row) => values[row]).sort((a, b) => Number(values[a]) - Number(values[b]));
  }
  // From the innermost group outwards; sorting keeps the order of equals.
  for (let depth = by === "groups" ? along.length - 1 : 0; depth > 0; depth--) {
    // With year, quarter and month, rows are sorted by year and quarter, then by year. Groups
    // stand in the order of their first records, not by name.
    const codes = columns.enumerate(along.slice(0, depth), length);
    rows.sort((a, b) => codes[a] - codes[b]);
  }
  return rows;
}

/**
 * The order of the result matters: a measure's index goes into the series codes and so decides the
 * order of the series.
 */
function plottedOf(type: ChartType, { measures: fed }: Feeds): Plotted[] {
  const {
    valueAxis = [],
    valueAxis2 = [],
    bubbleWidth = [],
    actualValues = [],
    forecastValues = [],
    targetValues = [],
  } = fed;
  const alone = (measure: Measure, shape: Shape, axis: 0 | 1 = 0) => ({ measure, measures: [measure], axis, shape });
  switch (type.look) {
    case "pie":
    case "donut":
      return (fed.size ?? []).map((measure) => alone(measure, "slice"));
    case "heatmap":
      return (fed.color ?? []).map((measure) => alone(measure, "cell"));
    case "scatter":
    case "bubble": {
      const measures = [...valueAxis, ...valueAxis2, ...bubbleWidth];
      return [{ measure: valueAxis[0], measures, axis: 0, shape: type.look === "bubble" ? "bubble" : "point" }];
    }
    case "bullet":
      // The first measure is the bar even if it is a forecast, when there are no actual values.
      return [
        ...[...actualValues, ...forecastValues].map((measure, index) => alone(measure, index ? "forecast" : "bar")),
        ...targetValues.map((measure) => alone(measure, "target")),
      ];
    case "bar":
    case "line":
    case "combination":
    case "waterfall": {
      // A combination has one measure as bars, or a stack of all but the last; its second axis has lines.
      const stacked = valueAxis2.length ? valueAxis.length : Math.max(1, valueAxis.length - 1);
      // With three measures and stacking, two are bars and the last is a line; with a second axis
      // all three are bars. A combination without stacking has one bar.
      const bars =
        type.look === "line" ? 0 : type.look !== "combination" ? valueAxis.length : type.stacking ? stacked : 1;
      return [
        ...valueAxis.map((measure, index) => alone(measure, index < bars ? "bar" : "line")),
        ...valueAxis2.map((measure) => alone(measure, type.look === "bar" ? "bar" : "line", 1)),
      ];
    }
  }
}
