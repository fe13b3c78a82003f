/*
 * Turns the marks of a band chart into its value labels. `draw` first picks a mode from the look,
 * the stacking and the app's setting, then gathers wishes: texts with places in order of
 * preference and a weight. Wishes from bars and from markers go through `labels.place` in a single
 * call, so that they compete for the same room. Lying bullets with enough pitch skip this and
 * write a column at fixed places, for which `marginOf` works out the room. Number texts go through
 * `textOf`, so that the measured room and the drawn label use the same format.
 */
import type { Model, Point, Series, Wording } from "../model/types";
import type { Bands } from "./bandMarks";
import dots from "./dots";
import labels, { type Wish } from "./labels";
import type { Box, Label, Mark, Sheet } from "./types";

const CLASSES = "vekVizValue vekVizHalo";
/**
 * Below this pitch bars get no labels unasked, whichever way they lie.
 */
const LEAST_PITCH = 13;
/**
 * A percent sign or a currency symbol.
 */
const UNIT = /[%\p{Sc}]/u;

/** The data labels of a chart of bands. Unless the app asks for them, bars have theirs only where all of them fit. */
const bandLabels = {
  // `visible` has three states: false turns labels off, true asks for them even where some may not
  // fit, and unset leaves the choice to the rules below.
  draw(bands: Bands, marks: Mark[], bounds: Box): Label[] {
    const { model, sheet, pitch } = bands;
    const { look, isHorizontal, stacking } = model.type;
    const { visible } = model.options.plotArea.dataLabel;
    if (visible === false) return [];
    if (look === "bubble" || look === "scatter") return visible ? dots.names(model, marks, bounds, sheet) : [];
    if (bandLabels.hasColumn(model) && pitch >= 32) return achievements(bands, bounds.x + bounds.width);

    const ofShape = (shape: string) => marks.filter(({ point }) => point.series.shape === shape);
    const markers = ofShape("line");
    // Lines would run through the labels of the bars.
    const bars = visible || (pitch >= LEAST_PITCH && !markers.length) ? ofShape("bar") : [];
    // The end of a full-share stack is the same for each category, so only the shares inside the
    // segments are worth a label there.
    let wishes = stacking === "share" ? [] : endLabels(bands, bars, marks);
    // Only upright bars are tested, since the labels of lying ones run along the bar and not into
    // the next. One text that is too wide drops those of all bars, so that no bar seems to lack a
    // value.
    const fits = ({ places }: Wish) => isHorizontal || labels.widthOf(places[0], sheet.measure) <= pitch + 2;
    if (!visible && !wishes.every(fits)) wishes = [];
    if (stacking === "share" && visible) wishes = bars.flatMap((mark) => shareLabel(bands, mark));

    // Over a bar of the other axis, the label would pass for that one's.
    const isAlone = ({ axis }: Series) => bands.model.series.every((one) => one.shape !== "bar" || one.axis === axis);
    // Unasked, a line labels only the points with a state and its last one.
    const labelled = markers.filter(
      ({ point: { paint, series }, point }) =>
        visible || paint.state || (point === series.points.at(-1) && isAlone(series)),
    );
    // Passing null differs from passing nothing: the default format of `textOf` replaces only
    // undefined, so null reaches the wording.
    const textsIn = (format?: null) =>
      labelled.map(({ point }) => textOf(model, point, point.value, sheet.wording, format));
    const given = textsIn();
    // As on the axis, a format with too few digits would put "0.4M" at two heights. But without it, 96% would be 0.96.
    const isExact = new Set(given).size === new Set(labelled.map(({ point }) => point.value)).size;
    const texts = visible || isExact || given.some((text) => UNIT.test(text)) ? given : textsIn(null);
    // Quiet markers do not count as obstacles. Unasked, bars are obstacles too, but only once a
    // marker has a label.
    const obstacles = (visible ? markers : labelled.length ? marks : []).filter(({ isQuiet }) => !isQuiet);
    const all = [...wishes, ...labelled.map((mark, index) => markerLabel(bands, mark, texts[index]))];
    return labels.place(
      all,
      bounds,
      obstacles.map(({ box }) => box),
      sheet.measure,
    );
  },

  /** Lying bullets tell in a column of their own how far each has come. */
  hasColumn: ({ type, feeds }: Model): boolean => Boolean(type.isHorizontal && feeds.measures.targetValues?.length),

  /** The room that the labels of a lying chart need behind the plot. */
  marginOf(model: Model, greatest: number, { wording, measure }: Sheet): number {
    // Shares stand inside their segments and need no margin. The first point only lends its
    // measure and axis for the format; the plus sign leaves room for the changes of a waterfall.
    const { visible } = model.options.plotArea.dataLabel;
    const [point] = model.points;
    if (visible === false || model.type.stacking === "share" || !point) return 0;
    if (!bandLabels.hasColumn(model))
      return labels.widthOf({ ...point, text: `+${textOf(model, point, greatest, wording)}` }, measure) + 12;
    // Measuring stops after 200 categories, which bounds the work on long charts. The column is at
    // least 56 + 12 = 68 wide.
    const texts = model.categories.slice(0, 200).flatMap(({ points }) => achievementOf(model, points, wording) ?? []);
    return Math.max(56, labels.widest(texts.flat(), measure)) + 12;
  },

  /** The series' names over the first stacked bar; nothing unless each has its segment there, and room. */
  seriesNames({ model, sheet }: Bands, marks: Mark[]): Label[] | undefined {
    const first = marks.filter(({ point }) => point.category.index === 0 && point.value > 0);
    const names = first.map(({ point, box }, index) => {
      // A name may run until 8 before the next segment: with segments at 40 and 100 the first has
      // 52. For the last, the added 8 cancels out, so it may reach the edge of the sheet.
      const room = (first[index + 1]?.box.x ?? sheet.width + 8) - box.x - 8;
      const label: Label = {
        x: box.x,
        y: box.y - 11,
        text: point.series.name,
        anchor: "start",
        className: "vekVizStrong vekVizHalo",
      };
      return sheet.measure(label.text) <= room ? [{ ...label, points: point.series.points }] : [];
    });
    // A series that is zero, negative or absent in the first category, or whose name is too wide,
    // makes the count differ, and then no name is shown.
    return names.flat().length === model.series.length ? names.flat() : undefined;
  },
};

/** @param format Null leaves it to the chart how many digits the value needs. */
function textOf(
  { options }: Model,
  { measure, series }: Point,
  value: number,
  wording: Wording,
  format = options.plotArea.dataLabel.formatString ??
    (series.axis ? options.valueAxis2 : options.valueAxis).label.formatString,
): string {
  return wording.number(value, "label", format, measure);
}

/** Behind each bar its value; behind a stack its sum. */
function endLabels({ model, sheet }: Bands, bars: Mark[], all: Mark[]): Wish[] {
  const { look, isHorizontal, stacking } = model.type;
  const groups = new Map<unknown, Mark[]>();
  for (const mark of bars) {
    const { category, series, value } = mark.point;
    // Positive and negative segments of a category stack apart, as do those of another axis or
    // unit, so each has its own sum. Unstacked, the mark itself is the key and stays alone in its
    // group.
    const key = stacking ? `${category.index} ${series.axis} ${series.unit} ${value < 0}` : mark;
    groups.set(key, [...(groups.get(key) ?? []), mark]);
  }
  return [...groups.values()].map((group) => {
    // The last segment has the outer end, so the marks must come in stacking order. With segments
    // from 0 to 30 and from 30 to 50, its `to` gives the sum 50.
    const { point, box } = group[group.length - 1];
    const value = stacking ? point.to : point.value;
    const isChange = look === "waterfall" && !point.isTotal;
    // A bullet's bar, forecast and target share a row. For other looks this stays empty, and the
    // text falls back to the plain value, as it does for a bullet without a target.
    const own = look === "bullet" ? point.category.points.filter(({ row }) => row === point.row) : [];
    const signed = (isChange && value > 0 ? "+" : "") + textOf(model, point, value, sheet.wording);
    const text = achievementOf(model, own, sheet.wording)?.[1] || signed;
    // The colour of a state holds for one segment, so a stack of several does not take it for its
    // sum.
    const paint = isChange || (group.length === 1 && point.paint.state) ? point.paint : undefined;
    const shared = { text, paint, className: CLASSES, points: group.map((mark) => mark.point) };

    // The label of a bullet has to clear its target and forecast too, not just the bar.
    const boxes = own.length ? all.flatMap((mark) => (own.includes(mark.point) ? mark.box : [])) : [box];
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
    const sides: Label[] = isHorizontal
      ? [
          { ...shared, x: Math.max(...boxes.map((one) => one.x + one.width)) + 6, y, anchor: "start" },
          { ...shared, x: Math.min(...boxes.map((one) => one.x)) - 6, y, anchor: "end" },
        ]
      : [
          { ...shared, x, y: Math.min(...boxes.map((one) => one.y)) - 10, anchor: "middle" },
          { ...shared, x, y: Math.max(...boxes.map((one) => one.y + one.height)) + 10, anchor: "middle" },
        ];
    // A negative bar prefers the side it points to and may fall back to the other. A negative
    // stack may not, as a positive one can stand there.
    const places = value >= 0 || isChange ? sides.slice(0, 1) : sides.toReversed().slice(0, stacking ? 1 : 2);
    return { places, weight: Math.abs(value) };
  });
}

function shareLabel({ sheet }: Bands, { point, box }: Mark): Wish[] {
  const text = sheet.wording.percent(point.share ?? 0);
  const label: Label = {
    x: box.x + box.width / 2,
    y: box.y + box.height / 2,
    text,
    anchor: "middle",
    className: CLASSES,
  };
  // A segment too small for its share goes without, even where the app asks for labels.
  const fits = box.height >= 14 && box.width >= sheet.measure(text);
  return fits ? [{ places: [{ ...label, points: [point] }], weight: point.share ?? 0 }] : [];
}

function markerLabel({ model, sheet }: Bands, { point, box }: Mark, text: string): Wish {
  const shared = { text, paint: point.paint.state && point.paint, className: CLASSES, points: [point] };
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  // Keeps the right half of the text on the sheet: with a width of 400 and a text of 60, a marker
  // at 390 has its label centred at 370.
  const inside = Math.min(x, sheet.width - labels.widthOf(shared, sheet.measure) / 2);
  const behind: Label = { ...shared, x: x + 10, y, anchor: "start" };
  const places: Label[] = [
    { ...shared, x: inside, y: y - 13, anchor: "middle" },
    { ...shared, x: inside, y: y + 14, anchor: "middle" },
  ];
  const { series, category, value } = point;
  // The label keeps off the line that leads to the point, and off one that goes on from it.
  if (series.points[series.points.indexOf(point) - 1]?.value > value && point.to !== 0) places.reverse();
  const goesOn = category.points.some((other) => other !== point && other.value === value);
  // Where a line stops before the last category and no other point there has the same value, the
  // place behind the marker is free of its line.
  const endsEarly = point === series.points.at(-1) && category !== model.categories.at(-1) && !goesOn;
  return { places: endsEarly || model.type.isHorizontal ? [behind, ...places] : places, weight: Math.abs(value) };
}

/**
 * For 80 of 100 this gives the percentage of 0.8 and a text with both values. Without a target, or
 * with one of 0, there is nothing to divide by, so the value itself takes the place of the share.
 */
function achievementOf(model: Model, points: Point[], wording: Wording): [share: string, values: string] | undefined {
  const actual = points.find(({ series }) => series.shape === "bar");
  const target = points.find(({ series }) => series.shape === "target");
  if (!actual) return undefined;
  const text = textOf(model, actual, actual.value, wording);
  if (!target?.value) return [text, ""];
  const values = wording.text("VALUE_OF_TARGET", [text, textOf(model, target, target.value, wording)]);
  return [wording.percent(actual.value / target.value), values];
}

function achievements({ model, sheet, shown, along }: Bands, x: number): Label[] {
  const actuals = shown.flatMap(({ points }) => points.filter(({ series }) => series.shape === "bar"));
  return actuals.flatMap((actual) => {
    // A category can hold several rows, so each bar looks for its target in its own.
    const points = actual.category.points.filter(({ row }) => row === actual.row);
    const [share, values] = achievementOf(model, points, sheet.wording) ?? ["", ""];
    const shared = { x, anchor: "end" } as const;
    // The two texts stand 7 above and 9 below the middle of the bar; a single one stands at the
    // middle.
    const upper = { ...shared, y: along(actual) - (values ? 7 : 0), text: share, className: "vekVizValue", points };
    return [
      { ...upper, paint: actual.paint.state && actual.paint },
      { ...shared, y: along(actual) + 9, text: values },
    ];
  });
}

export default bandLabels;
