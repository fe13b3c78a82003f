import columns from "./columns";
import type { Measure, Model, Paint, Point, Shape, Wording } from "./types";

export interface Description {
  title: string;
  rows: { name: string; value: string; key?: { paint: Paint; shape: Shape } }[];
}

const MOST_ROWS = 8;
const MOST_POINTS_READ_OUT = 12;

/** Puts points into words, for tooltips and screen readers. */
const describe = {
  /** What tells the point from the others of its chart. */
  nameOf(model: Model, point: Point, wording: Wording): string {
    const { category, series, row } = point;
    const { timeAxis, shape = [], color = [], categoryAxis2 = [] } = model.feeds.dimensions;
    const ofPoints = series.shape === "point" || series.shape === "bubble" || series.shape === "slice";
    const texts = [...new Set(ofPoints ? [...shape, ...color] : categoryAxis2)].map((dimension) =>
      columns.textOf(dimension, row, wording, model.isUtc),
    );
    const time = timeAxis && columns.dateText(category.time, wording, model.isUtc);
    const name = [...texts, time, category.group, category.name].filter(Boolean).join(" / ");
    return ofPoints && series.unit && !name.includes(series.unit) ? `${name} (${series.unit})` : name;
  },

  /** The point, and with it the others of its band as far as they fit. */
  tooltip(model: Model, point: Point, wording: Wording): Description {
    const sharesBand = model.type.layout === "bands" && point.measures.length === 1 && point.series.shape !== "point";
    const band = sharesBand ? point.category.points : [point];
    const start = Math.max(0, Math.min(band.indexOf(point) - MOST_ROWS / 2, band.length - MOST_ROWS));
    const rows = band.slice(start, start + MOST_ROWS).flatMap((shown) => rowsOf(model, shown, wording));
    return { title: describe.nameOf(model, point, wording), rows: [...rows, ...contextOf(model, point, wording)] };
  },

  /** One point as a sentence, with what its colour says. */
  point(model: Model, point: Point, wording: Wording): string {
    const rows = [...rowsOf(model, point, wording), ...contextOf(model, point, wording)];
    const meaning = model.legend.find(({ isSeries, points }) => !isSeries && points.includes(point))?.name;
    const parts = [
      describe.nameOf(model, point, wording),
      ...rows.map(({ name, value }) => `${name}: ${value}`),
      meaning,
    ];
    return parts.filter(Boolean).join(", ");
  },

  chart({ type, feeds, options }: Model, wording: Wording): string {
    const names = (fed: Record<string, { name: string }[] | undefined>) =>
      [...new Set(Object.values(fed).flatMap((list) => list?.map(({ name }) => name) ?? []))].join(", ");
    const [measures, dimensions] = [names(feeds.measures), names(feeds.dimensions)];
    const content = dimensions ? wording.text("MEASURES_BY", [measures, dimensions]) : measures;
    const look = type.look === "bar" && !type.isHorizontal ? "column" : type.look;
    return [options.title.text, `${wording.text(`TYPE_${look.toUpperCase()}`)}: ${content}`].filter(Boolean).join(". ");
  },

  /** For a chart whose points cannot be visited one by one. */
  picture(model: Model, wording: Wording): string {
    const told = model.points.slice(0, MOST_POINTS_READ_OUT).map((point) => describe.point(model, point, wording));
    const rest = model.points.length - told.length;
    return [describe.chart(model, wording), ...told, ...(rest ? [wording.text("MORE", [rest])] : [])].join(". ");
  },
};

function rowsOf({ options, type, feeds }: Model, point: Point, wording: Wording): Description["rows"] {
  const { series, row, share, paint } = point;
  const textOf = (measure: Measure) => {
    const value = measure === point.measure ? point.value : (measure.values[row] ?? 0);
    const text = columns.withUnit(
      wording.number(value, "tooltip", options.tooltip.formatString, measure),
      measure,
      row,
    );
    return share === undefined ? text : `${text} (${wording.percent(share, 1)})`;
  };
  const isNamed = type.layout === "bands" && series.shape !== "point" && series.shape !== "bubble";
  const namesSeries = isNamed && (feeds.dimensions.color?.length || !feeds.hasMeasuresAsCategories);
  return point.measures.map((measure, index) => ({
    name: namesSeries ? series.name : measure.name,
    value: textOf(measure),
    key: index ? undefined : { paint, shape: series.shape },
  }));
}

function contextOf({ table, isUtc }: Model, { row }: Point, wording: Wording): Description["rows"] {
  return table.dimensions
    .filter(({ id }) => table.inTooltip?.includes(id))
    .map((dimension) => ({ name: dimension.name, value: columns.textOf(dimension, row, wording, isUtc) }));
}

export default describe;
