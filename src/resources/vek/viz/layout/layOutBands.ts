/*
 * Builds the scene of a band chart in two steps: a frame is worked out for lying or upright bars,
 * then marks and labels are drawn into it. The frame settles margins, scrolling and the place of
 * the value axes, and its order of calls matters, since margins decide the plot and the plot
 * decides the scales. The functions along and across then turn a point into a position on the
 * category axis and on its series' value axis. They are handed on with the bands to the drawing of
 * marks and labels.
 */
import ticks from "../model/ticks";
import type { Model, Point } from "../model/types";
import bandLabels from "./bandLabels";
import bandMarks, { type Bands } from "./bandMarks";
import CategoryAxis from "./CategoryAxis";
import Lanes from "./Lanes";
import labels from "./labels";
import shapes from "./shapes";
import type { Box, Figure, Label, Scene, Sheet } from "./types";
import ValueAxis from "./ValueAxis";

/** The axes of a chart of bands, once they are placed. */
interface Frame {
  plot: Box;
  categories: CategoryAxis;
  axes: ValueAxis[];
  grid: Figure[];
  /**
   * The base line of the first value axis; a narrow lying chart has it only where that axis goes
   * below zero.
   */
  lines: Figure[];
  labels: Label[];
  /**
   * Set in both frames, but used only if the categories scroll: at the bottom of upright charts,
   * at the right of lying ones.
   */
  scrollLane: Box;
  /** Where data labels may stand. */
  bounds: Box;
  /** The names stand above the bars. */
  isNarrow?: boolean;
}

/**
 * A band needs the larger of this and 8 px for each lane: one lane gets 15, three get 24.
 */
const LEAST_BAND = 15;
const LEAST_LANE = 8;
const SCROLL_LANE = 24;
const NARROW = 420;
const NAME_ABOVE = 16;
const NARROW_BAR = 16;
const TITLE = 18;

/** Bars, lines, bullets, waterfalls and all that stands on a time axis. */
export default function layOutBands(model: Model, sheet: Sheet): Scene {
  const lanes = new Lanes(model);
  const { isHorizontal } = model.type;
  const frame = (isHorizontal ? frameLying : frameUpright)(model, sheet, lanes);
  const { plot, categories, axes, isNarrow } = frame;
  const { band, shown } = categories;
  // Under a name, a band of 40 leaves 40 - 16 - 4 = 20 for the bars, and 26 is what the lanes are
  // asked to fit.
  const { width, pitch } = isNarrow ? lanes.fit((band - NAME_ABOVE - 4) * 1.3, NARROW_BAR) : lanes.fit(band);
  // Moves the bars 8 px down from the band's middle, which frees the upper part for the name.
  const shift = isNarrow ? NAME_ABOVE / 2 : 0;
  const bands: Bands = {
    model,
    sheet,
    plot,
    shown,
    band,
    barWidth: width,
    pitch: lanes.count > 1 ? pitch : band,
    along: (point) => categories.middleOf(point.category) + shift + lanes.offsetOf(point) * pitch,
    across: (point, value) => axes[point.series.axis].scale(value),
  };
  const { marks, lines } = bandMarks(bands);
  // Stays undefined while the categories scroll, and the scene then reports that it does not name
  // its series.
  const seriesNames =
    mayNameSeries(model, sheet) && !categories.isScrolled ? bandLabels.seriesNames(bands, marks) : undefined;
  // From the outer edge of the first bar to that of the last: two lanes with pitch 10 and width 8
  // take 18.
  const barsWidth = isNarrow ? (lanes.count - 1) * pitch + width : undefined;
  const names = isHorizontal ? categories.drawBeside(plot, barsWidth) : [];
  return {
    plot,
    grid: frame.grid,
    marks,
    lines: [...frame.lines, ...lines],
    labels: [...frame.labels, ...names, ...(seriesNames ?? []), ...bandLabels.draw(bands, marks, frame.bounds)],
    bands: shown.map((category) => {
      // The box spans the whole band and the full plot across it, not just the bars.
      const start = categories.middleOf(category) - band / 2;
      const box = isHorizontal ? { ...plot, y: start, height: band } : { ...plot, x: start, width: band };
      return { category, box };
    }),
    scroll: categories.isScrolled
      ? {
          box: frame.scrollLane,
          isVertical: Boolean(isHorizontal),
          band,
          bandOf: (point) => categories.slots.of(point.category),
        }
      : undefined,
    namesSeries: Boolean(seriesNames),
  };
}

/**
 * Needs a single stack of bars on the first axis and a legend with one entry for each series. The
 * least width of 420 also means that this never holds together with a narrow frame.
 */
function mayNameSeries({ type, series, legend }: Model, sheet: Sheet): boolean {
  const isOneStack = type.stacking && series.every(({ shape, axis }) => shape === "bar" && axis === 0);
  const isPlain = legend.length === series.length && legend.every(({ isSeries }) => isSeries);
  return Boolean(sheet.mayNameSeries && type.isHorizontal && isOneStack && isPlain && sheet.width >= NARROW);
}

/**
 * One axis for each fed list of measures, so the index in the result is the axis number that a
 * series carries.
 */
function valueAxesOf(model: Model, sheet: Sheet, mostSteps: number): ValueAxis[] {
  const { feeds, options, series, type } = model;
  const { valueAxis, valueAxis2, actualValues = [] } = feeds.measures;
  const fed = [valueAxis ?? actualValues, ...(valueAxis2 ? [valueAxis2] : [])];
  // Takes in the ranges of the measures and the end of each point, not its own value. An extent
  // from -20 to 80 is widened by 8 % of 100, so it starts at -28.
  const extents = fed.map((measures, axis) => {
    const own = series.filter((one) => one.axis === axis);
    const values = measures.flatMap(({ range = [] }) => range);
    for (const { points } of own) for (const point of points) values.push(point.to);
    const extent = ticks.extentOf(
      values,
      own.some(({ shape }) => shape === "bar"),
    );
    // The label of a loss must end before the names of the categories.
    return extent.min < 0 ? { ...extent, min: extent.min - (extent.max - extent.min) * 0.08 } : extent;
  });
  const hasLosses = model.points.some(({ to }) => to < 0);
  // Shares have fixed steps. In lying charts mostSteps matters only here, as their other ticks are
  // fitted to 5.
  const shares = hasLosses ? [-1, -0.5, 0, 0.5, 1] : mostSteps < 5 ? [0, 0.5, 1] : [0, 0.2, 0.4, 0.6, 0.8, 1];
  // Level texts that do not fit are thinned, so few of them need no longer axis.
  const chosen =
    type.stacking === "share" ? fed.map(() => shares) : ticks.fit(extents, type.isHorizontal ? 5 : mostSteps);
  return chosen.map((steps, axis) => {
    const settings = axis ? options.valueAxis2 : options.valueAxis;
    // The legend names several measures already.
    const isNamed = fed.length === 1 && fed[0].length > 1 && settings.title.text === null;
    // A title with a text of its own stays, even with several measures.
    const title = isNamed ? { visible: false, text: null } : settings.title;
    return new ValueAxis(steps, fed[axis], { ...settings, title }, sheet, type.stacking);
  });
}

/**
 * The value axes come first because their margins set the plot's width. The category axis then
 * tells how much height it needs below, and only after that can the plot be fixed and the value
 * axes placed.
 */
function frameUpright(model: Model, sheet: Sheet, lanes: Lanes): Frame {
  const { width, height } = sheet;
  const axes = valueAxesOf(model, sheet, height < 190 ? (height < 130 ? 3 : 4) : 5);
  const [first, second] = axes;
  const top = axes.some(({ title }) => title) ? 37 : 19;
  const plotWidth = Math.max(1, width - first.margin - (second?.margin ?? 0));
  const isContinuous = model.feeds.dimensions.timeAxis && lanes.count === 0;
  // On a time axis without lanes the bands may become as thin as they must.
  const leastBand = isContinuous ? 0 : Math.max(LEAST_BAND, lanes.count * LEAST_LANE);
  const categories = new CategoryAxis(model, sheet, first.margin, plotWidth, leastBand);
  const lane = categories.isScrolled ? SCROLL_LANE + 4 : 0;
  const below = categories.arrangeBelow(height * 0.36) + (categories.title ? TITLE : 0) + lane;
  const plot = { x: first.margin, y: top, width: plotWidth, height: Math.max(1, height - top - below) };
  for (const axis of axes) axis.placeUpright(plot);

  const [grid, base] = first.linesAcross(plot);
  const names = categories.drawBelow(plot.y + plot.height);
  // Two titles share the row: with a width of 400 each gets 194, which leaves 12 between them.
  const titleRoom = second?.title ? width / 2 - 6 : width;
  const title = labels.cut(categories.title, width, sheet.measure);
  return {
    plot,
    categories,
    axes,
    grid: [grid, ...names.lines],
    lines: [base],
    labels: [
      ...first.uprightLabels(plot.x - 8),
      ...first.titleLabels("start", 8, titleRoom),
      ...(second ? [...second.uprightLabels(width), ...second.titleLabels("end", 8, titleRoom)] : []),
      ...names.labels,
      { x: width, y: height - lane - 8, text: title, anchor: "end" },
    ],
    scrollLane: { x: plot.x, y: height - SCROLL_LANE, width: plot.width, height: SCROLL_LANE },
    bounds: { x: plot.x - 4, y: top - 20, width: plot.width + 8, height: plot.height + 22 },
  };
}

/**
 * The height is settled before the width: the category axis decides whether there is a scroll
 * lane, and that lane takes width from the value axes.
 */
function frameLying(model: Model, whole: Sheet, lanes: Lanes): Frame {
  const { height, measure } = whole;
  const { categoryAxis } = model.options;
  const hasNames = categoryAxis.visible && categoryAxis.label.visible;
  const isNarrow = whole.width < NARROW && hasNames;
  const widestName = labels.widest(model.categories.map(CategoryAxis.fullName), measure);
  // Names get their widest text plus 10, up to a quarter of the width or 164, whichever is more:
  // 200 of 800, but 164 of 500.
  const left = isNarrow || !hasNames ? 0 : Math.min(widestName + 10, Math.max(164, whole.width / 4));
  // One step for every 80 px, within 3 to 5: 500 wide with 164 for names leaves 336, so 4.
  const steps = Math.max(3, Math.min(5, Math.floor((whole.width - left) / 80)));
  // Built just to learn which titles and labels need room above and below; the axes that are drawn
  // are made again once the width is known.
  const probe = valueAxesOf(model, whole, steps);
  const hasUpperTitle = probe[1]?.title || (categoryAxis.visible && categoryAxis.title.visible);
  const top = (hasUpperTitle ? TITLE : 0) + (probe[1]?.width ? 20 : 0) + (mayNameSeries(model, whole) ? TITLE : 0);
  const below = (probe[0].width ? 22 : 1) + (probe[0].title ? TITLE : 0);
  const plotHeight = Math.max(1, height - top - below);
  const forBars = Math.max(LEAST_BAND, lanes.count * LEAST_LANE) + (isNarrow ? NAME_ABOVE + 3 : 0);
  const leastBand = Math.max(forBars, bandLabels.hasColumn(model) ? (isNarrow ? 42 : 32) : 0);
  const categories = new CategoryAxis(model, whole, top, plotHeight, leastBand);

  const width = whole.width - (categories.isScrolled ? SCROLL_LANE : 0);
  const axes = valueAxesOf(model, { ...whole, width }, steps);
  const [first, second] = axes;
  // Must run before the axes are placed, since it reads their scales as shares of the axis.
  const plotWidth = Math.max(1, width - left - marginBehind(model, axes, width - left, whole));
  const plot = { x: left, y: top, width: plotWidth, height: plotHeight };
  for (const axis of axes) axis.placeLevel(plot);

  // Where the series' names stand over the first bar, the lines begin at the bar.
  const isNamed = mayNameSeries(model, whole) && !categories.isScrolled;
  // A band of 40 with bars 20 wide lets the lines begin 6 px below the plot's top.
  const above = isNamed ? Math.max(0, (categories.band - lanes.fit(categories.band).width) / 2 - 4) : 0;
  const [grid, base] = first.lines((x) => shapes.down(x, plot.y + above, plot.y + plot.height));
  const hasLosses = first.scale.domain()[0] < 0;
  const titleRoom = second?.title && categories.title ? width / 2 - 6 : width;
  return {
    plot,
    categories,
    axes,
    grid: isNarrow ? [] : [grid],
    lines: isNarrow && !hasLosses ? [] : [base],
    labels: [
      ...first.levelLabels(plot.y + plot.height + 14),
      ...first.titleLabels("end", height - 8, width),
      ...(second ? [...second.levelLabels(plot.y - 12), ...second.titleLabels("end", 8, titleRoom)] : []),
      { x: 0, y: 8, text: labels.cut(categories.title, titleRoom, measure), anchor: "start" },
    ],
    scrollLane: { x: width, y: plot.y, width: SCROLL_LANE, height: plot.height },
    bounds: { ...plot, y: plot.y - 2, height: plot.height + 4, width: width - left },
    isNarrow,
  };
}

/** What the longest bar's label needs beyond the part of the axis that the bar leaves free. */
function marginBehind(model: Model, axes: ValueAxis[], room: number, sheet: Sheet): number {
  // A share of the axis from 0 to 1, which holds only while the axes are not yet placed.
  const reach = (point: Point) => axes[point.series.axis].scale(point.to);
  // Without points this is undefined, and the label then needs no room.
  const longest = model.points.reduce((best, point) => (reach(point) > reach(best) ? point : best), model.points[0]);
  const needed = longest ? bandLabels.marginOf(model, longest.to, sheet) : 0;
  // With 500 of room, 60 needed and a bar that reaches 0.9, the free part is 0.1 × 440 = 44, so 16
  // are still missing. Labels in a column of their own cannot use that free part.
  const free = longest && !bandLabels.hasColumn(model) ? (1 - reach(longest)) * (room - needed) : 0;
  return Math.min(room / 2, Math.max(axes[0].width / 2, needed - free));
}
