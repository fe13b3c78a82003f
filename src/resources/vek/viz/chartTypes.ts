/** A place where a chart type takes dimensions or measures; a feed with the same id fills it. */
export interface Binding {
  id: string;
  role: string;
  type: "Dimension" | "Measure";
  min: number;
  max: number;
  /** Whether the names of the measures may stand here in place of a dimension. */
  allowMND: boolean;
}

export interface ChartType {
  /** Bands along a category or time axis, points between two value axes, slices of a circle, or cells of a grid. */
  layout: "bands" | "points" | "slices" | "cells";
  look: "bar" | "line" | "combination" | "bullet" | "waterfall" | "scatter" | "bubble" | "pie" | "donut" | "heatmap";
  isHorizontal?: boolean;
  stacking?: "sum" | "share";
  bindings: readonly Binding[];
}

const MANY = Number.POSITIVE_INFINITY;

function dimension(id: string, role: string, min: number, max = MANY, allowMND = false): Binding {
  return { id, role, type: "Dimension", min, max, allowMND };
}

function measure(id: string, role: string, min: number, max = MANY): Binding {
  return { id, role, type: "Measure", min, max, allowMND: false };
}

const CATEGORY = dimension("categoryAxis", "layout.category", 1, MANY, true);
const NAMED_CATEGORY = dimension("categoryAxis", "layout.category", 1);
const TIME = dimension("timeAxis", "layout.time", 1, 1);
const SERIES = dimension("color", "mark.color", 0, MANY, true);
const COLOR = dimension("color", "mark.color", 0);
const SHAPE = dimension("shape", "mark.shape", 0);
const VALUES = measure("valueAxis", "layout.value", 1);
const VALUES2 = measure("valueAxis2", "layout.value", 1);
const VALUE = measure("valueAxis", "layout.value", 1, 1);
const VALUE2 = measure("valueAxis2", "layout.value", 1, 1);
const WIDTH = measure("bubbleWidth", "mark.size", 1, 1);

const ONE_AXIS = [CATEGORY, SERIES, VALUES];
const TWO_AXES = [CATEGORY, SERIES, VALUES, VALUES2];
const SLICES = [dimension("color", "mark.color", 1), measure("size", "mark.size", 1, 1)];
const BULLET = [
  NAMED_CATEGORY,
  COLOR,
  measure("actualValues", "layout.value", 1, 2),
  measure("targetValues", "layout.value", 0, 1),
  measure("forecastValues", "layout.value", 0, 1),
];
const WATERFALL = [NAMED_CATEGORY, dimension("waterfallType", "mark.type", 0, 1), VALUE];
const CELLS = [NAMED_CATEGORY, dimension("categoryAxis2", "layout.category", 0), measure("color", "mark.color", 1, 1)];

function upright(look: ChartType["look"], bindings: Binding[], stacking?: ChartType["stacking"]): ChartType {
  return { layout: "bands", look, bindings, stacking };
}

function lying(...args: Parameters<typeof upright>): ChartType {
  return { ...upright(...args), isHorizontal: true };
}

/**
 * All types of chart: what they are fed with, and how that is drawn. A new type of a known look needs no more than an
 * entry; a new look begins with its shapes in `model/arrange`, where the compiler asks for them.
 */
const types = {
  bar: lying("bar", ONE_AXIS),
  column: upright("bar", ONE_AXIS),
  line: upright("line", ONE_AXIS),
  combination: upright("combination", ONE_AXIS),
  pie: { layout: "slices", look: "pie", bindings: SLICES },
  donut: { layout: "slices", look: "donut", bindings: SLICES },
  scatter: { layout: "points", look: "scatter", bindings: [COLOR, SHAPE, VALUE, VALUE2] },
  bubble: { layout: "points", look: "bubble", bindings: [COLOR, SHAPE, VALUE, VALUE2, WIDTH] },
  heatmap: { layout: "cells", look: "heatmap", bindings: CELLS },
  bullet: lying("bullet", BULLET),
  vertical_bullet: upright("bullet", BULLET),
  stacked_bar: lying("bar", ONE_AXIS, "sum"),
  stacked_column: upright("bar", ONE_AXIS, "sum"),
  stacked_combination: upright("combination", ONE_AXIS, "sum"),
  horizontal_stacked_combination: lying("combination", ONE_AXIS, "sum"),
  dual_bar: lying("bar", TWO_AXES),
  dual_column: upright("bar", TWO_AXES),
  dual_line: upright("line", TWO_AXES),
  dual_stacked_bar: lying("bar", TWO_AXES, "sum"),
  dual_stacked_column: upright("bar", TWO_AXES, "sum"),
  dual_combination: upright("combination", TWO_AXES),
  dual_horizontal_combination: lying("combination", TWO_AXES),
  dual_stacked_combination: upright("combination", TWO_AXES, "sum"),
  dual_horizontal_stacked_combination: lying("combination", TWO_AXES, "sum"),
  "100_stacked_bar": lying("bar", ONE_AXIS, "share"),
  "100_stacked_column": upright("bar", ONE_AXIS, "share"),
  "100_dual_stacked_bar": lying("bar", TWO_AXES, "share"),
  "100_dual_stacked_column": upright("bar", TWO_AXES, "share"),
  waterfall: upright("waterfall", WATERFALL),
  horizontal_waterfall: lying("waterfall", WATERFALL),
  timeseries_line: upright("line", [TIME, SERIES, VALUES]),
  timeseries_column: upright("bar", [TIME, SERIES, VALUES]),
  timeseries_stacked_column: upright("bar", [TIME, SERIES, VALUES], "sum"),
  timeseries_bubble: upright("bubble", [TIME, COLOR, SHAPE, VALUE, WIDTH]),
  timeseries_scatter: upright("scatter", [TIME, COLOR, SHAPE, VALUE]),
  timeseries_combination: upright("combination", [TIME, SERIES, VALUES]),
  dual_timeseries_combination: upright("combination", [TIME, SERIES, VALUES, VALUES2]),
} satisfies Record<string, ChartType>;

export type ChartTypeName = keyof typeof types;

const chartTypes: Readonly<Record<string, ChartType | undefined>> = Object.assign(Object.create(null), types);

export default chartTypes;
