import type { StyleRule } from "../vizProperties";
import columns from "./columns";
import dataContext from "./dataContext";
import paints from "./paints";
import ticks from "./ticks";
import type { LegendEntry, Model, Paint, Point, Series, Wording } from "./types";

/** The colour that each series has, by `hueKey`. */
export type Hues = ReadonlyMap<string, number>;

const NEUTRAL: Paint = { tone: "vekVizNeutral", marker: 0 };
const HEAT_STEPS = 5;

const hueKey = (context: unknown, axis: number) => `${axis}${JSON.stringify(context)}`;

/** Gives every point its paint, and the model the legend that explains them. */
function paintModel(model: Model, kept: Hues, wording: Wording): void {
  const { type } = model;
  paintSeries(model, kept);
  const markers = type.look === "scatter" ? paintMarkers(model, wording) : [];
  let entries = seriesEntries(model, wording);
  if (type.look === "waterfall") entries = paintChanges(model, wording);
  if (type.look === "heatmap") entries = paintHeat(model, wording);

  const [ruleEntries, ruled] = applyRules(model);
  if (type.look === "bullet") paintForecasts(model, ruled);
  const unruled = ruled.size ? entries.flatMap((entry) => withoutRuled(entry, ruled, type.look === "bullet")) : entries;
  const legend = [...ruleEntries, ...unruled];
  // Rules that stand for whole series take their places.
  const rankOf = ({ points }: LegendEntry) => model.series.indexOf(points[0]?.series);
  const isWhole = ({ points }: LegendEntry) => points.length === points[0]?.series.points.length;
  if (ruled.size && legend.every(isWhole)) legend.sort((a, b) => rankOf(a) - rankOf(b));
  // The only series needs no name, nor do measures that the axis names.
  const { dimensions, hasMeasuresAsCategories } = model.feeds;
  const isObvious =
    !dimensions.color?.length &&
    model.series.every(({ unit }) => !unit) &&
    (hasMeasuresAsCategories || (legend.length === 1 && legend[0].isSeries));
  model.legend = [...(isObvious ? ruleEntries : legend), ...markers];
}

function paintSeries({ series }: Model, kept: Hues): void {
  const used = new Set(kept.values());
  const bars = new Map<number, Series>();
  let next = 0;
  // Beside bars the first line takes the first marker; among lines alone, the marker stays with the colour.
  const firstLine = Math.max(
    0,
    series.findIndex(({ shape }) => shape === "line"),
  );
  for (const one of series) {
    const actual = one.shape === "forecast" || one.shape === "target" ? bars.get(one.group) : undefined;
    let hue = actual?.hue ?? (kept.size ? kept.get(hueKey(one.dataContext, one.axis)) : undefined);
    while (hue === undefined) hue = used.has(next++) ? undefined : next - 1;
    if (one.shape === "bar") bars.set(one.group, one);
    one.hue = hue;
    one.paint = { ...paints.ofHue(hue), marker: Math.max(0, hue - firstLine) };
    if (one.shape === "forecast") one.paint.isStriped = true;
    setPaint(one.points, one.paint);
  }
}

function setPaint(points: Point[], paint: Paint): void {
  for (const point of points) point.paint = point.linePaint = paint;
}

function seriesEntries({ series, type }: Model, wording: Wording): LegendEntry[] {
  return series.map(({ name, paint, shape, points }) => {
    const entry: LegendEntry = { name, paint, shape, points, isSeries: true };
    if (type.look !== "donut") return entry;
    const isShown = points.some(({ share }) => share);
    const share = points.reduce((sum, point) => sum + (point.share ?? 0), 0);
    return { ...entry, detail: isShown ? wording.percent(share, 1) : "–" };
  });
}

function paintMarkers({ feeds, table, points, series, isUtc }: Model, wording: Wording): LegendEntry[] {
  const { shape = [], color = [] } = feeds.dimensions;
  // Each series has its own marker as it is.
  if (shape.every((dimension) => color.includes(dimension))) return [];
  const codes = columns.enumerate(shape, table.length);
  const entries = new Map<number, LegendEntry>();
  for (const point of points) {
    const marker = codes[point.row];
    const entry = entries.get(marker) ?? {
      name: shape.map((dimension) => columns.textOf(dimension, point.row, wording, isUtc)).join(" / "),
      paint: { ...(series.length > 1 ? NEUTRAL : point.paint), marker },
      shape: "point",
      points: [],
      isSeries: true,
    };
    entries.set(marker, entry);
    entry.points.push(point);
    point.paint = { ...point.paint, marker };
  }
  for (const one of series) one.paint.marker = 0;
  return [...entries.values()];
}

function paintChanges({ points }: Model, wording: Wording): LegendEntry[] {
  const kinds: [string, string, (point: Point) => unknown][] = [
    ["TOTAL", "vekVizNeutral", ({ isTotal }) => isTotal],
    ["INCREASE", "vekVizGood", ({ isTotal, value }) => !isTotal && value >= 0],
    ["DECREASE", "vekVizBad", ({ isTotal, value }) => !isTotal && value < 0],
  ];
  return kinds.flatMap(([key, tone, belongs]) => {
    const entry = {
      name: wording.text(key),
      paint: { tone, marker: 0 },
      shape: "bar" as const,
      points: points.filter(belongs),
    };
    setPaint(entry.points, entry.paint);
    return entry.points.length ? entry : [];
  });
}

function paintHeat({ points, options }: Model, wording: Wording): LegendEntry[] {
  if (!points.length) return [];
  const extent = ticks.extentOf([...points.map(({ value }) => value), ...(points[0].measure.range ?? [])], false);
  const limits = ticks.divide(extent, HEAT_STEPS);
  const formatString = options.legend.formatString ?? options.color.label.formatString;
  const texts = limits.map((limit) => wording.number(limit, "axis", formatString));
  const entries = limits.slice(1).map((_, step): LegendEntry => {
    const name = wording.text(limits[step] < 0 ? "RANGE_IN_WORDS" : "RANGE", texts.slice(step, step + 2));
    return { name, paint: { tone: `vekVizHeat${step + 1}`, marker: 0 }, shape: "cell", points: [] };
  });
  for (const point of points) {
    const entry = entries.findLast((_, step) => point.value >= limits[step]) ?? entries[0];
    entry.points.push(point);
    point.paint = entry.paint;
  }
  return entries;
}

/** The first rule that takes a point styles it. */
function applyRules({ options, table, points, series }: Model): [LegendEntry[], Map<Point, StyleRule>] {
  const ruled = new Map<Point, StyleRule>();
  const entries = options.plotArea.dataPointStyle.rules.flatMap((rule) => {
    const { callback, displayName: name, properties } = rule;
    const tests = [rule.dataContext ?? []].flat().map((pattern) => dataContext.matcher(pattern, table));
    const takes = (point: Point) =>
      callback ? callback(dataContext.withMeasureName(point, table)) : tests.some((test) => test(point));
    const taken = points.filter((point) => !ruled.has(point) && point.series.shape !== "target" && takes(point));
    const styles = new Map<Paint, [Paint, Paint]>();
    for (const point of taken) {
      const style = styles.get(point.paint) ?? paints.restyle(point.paint, properties);
      styles.set(point.paint, style);
      [point.paint, point.linePaint] = style;
      ruled.set(point, rule);
    }
    const { shape, paint } = taken[0]?.series ?? series[0] ?? { shape: "bar", paint: NEUTRAL };
    return name ? { name, paint: taken[0]?.paint ?? paints.restyle(paint, properties)[0], shape, points: taken } : [];
  });
  return [entries, ruled];
}

/** A forecast goes on from its actual value, in that one's colour. */
function paintForecasts({ points }: Model, ruled: Map<Point, StyleRule>): void {
  for (const point of points) {
    if (point.series.shape !== "forecast" || ruled.has(point)) continue;
    const actual = point.category.points.find(({ row, series }) => row === point.row && series.shape === "bar");
    if (actual) point.paint = { ...actual.paint, isStriped: true };
  }
}

/** An entry goes where named rules explain all its points; it takes their paint where a nameless rule does. */
function withoutRuled(entry: LegendEntry, ruled: Map<Point, StyleRule>, isBullet: boolean): LegendEntry[] {
  const points = entry.points.filter((point) => !ruled.get(point)?.displayName);
  if (entry.detail !== undefined) return [{ ...entry, paint: entry.points[0]?.paint ?? entry.paint }];
  if (!points.length) return entry.points.length ? [] : [entry];
  const keepsPaint = points.some((point) => point.paint.tone === entry.paint.tone && !ruled.has(point));
  const isUniform = points.every(
    ({ paint }) => paint.tone === points[0].paint.tone && paint.color === points[0].paint.color,
  );
  const mixed = isBullet || entry.shape !== "line" ? { ...NEUTRAL, isStriped: entry.paint.isStriped } : entry.paint;
  return [{ ...entry, points, paint: keepsPaint ? entry.paint : isUniform ? points[0].paint : mixed }];
}

export default Object.assign(paintModel, { hueKey });
