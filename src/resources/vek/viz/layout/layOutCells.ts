/*
 * Lays out a grid with categories as columns and series as rows. The column axis is arranged first
 * with a least width; if its columns fit but the rows are too low, it is arranged again beside a
 * vertical scroll lane. Cells, row names and scroll data are then worked out from the final axis,
 * plot and row height, so they must follow that choice. At most one direction scrolls.
 */
import type { Model, Series } from "../model/types";
import CategoryAxis from "./CategoryAxis";
import labels from "./labels";
import shapes from "./shapes";
import type { Box, Figure, Label, Mark, Scene, Scroll, Sheet } from "./types";

const LEAST_CELL = 15;
const SCROLL_LANE = 24;
const TITLE = 18;

/** Heat maps. Their columns scroll if they must; where those fit, their rows do. */
export default function layOutCells(model: Model, sheet: Sheet): Scene {
  const { series, options, feeds } = model;
  const { measure, height } = sheet;
  const rowAxis = options.categoryAxis2;
  const rowDimensions = feeds.dimensions.categoryAxis2 ?? [];
  const hasRowNames = rowAxis.visible && rowAxis.label.visible && rowDimensions.length > 0;
  // Row names take up to a third of the sheet; longer ones are cut below.
  const left = hasRowNames
    ? Math.min(
        labels.widest(
          series.map(({ name }) => name),
          measure,
        ) + 10,
        sheet.width / 3,
      )
    : 0;
  // A visible title without a text of its own falls back to the names of the row dimensions.
  const rowTitle = rowAxis.title.visible
    ? (rowAxis.title.text ?? rowDimensions.map(({ name }) => name).join(", "))
    : "";
  const top = rowTitle ? TITLE + 4 : 0;

  // Width, scroll lane and the height left for the rows depend on each other, so they are worked
  // out together and can be redone for another width.
  const arrange = (width: number, leastBand: number) => {
    const axis = new CategoryAxis(model, { ...sheet, width }, left, Math.max(1, width - left), leastBand);
    const lane = axis.isScrolled ? SCROLL_LANE + 4 : 0;
    const room = Math.max(1, height - top - lane - axis.arrangeBelow(height * 0.3) - (axis.title ? TITLE : 0));
    return { axis, lane, plot: { x: left, y: top, width: Math.max(1, width - left), height: room } };
  };
  let { axis, lane, plot } = arrange(sheet.width, LEAST_CELL);
  const scrollsRows = !axis.isScrolled && plot.height / series.length < LEAST_CELL && series.length > 1;
  // The lane takes 24 px from the columns, and they no longer have a least width.
  if (scrollsRows) ({ axis, lane, plot } = arrange(sheet.width - SCROLL_LANE, 0));
  // A plot 100 high shows 6 of the rows, which then stretch to 16.7 each.
  const count = scrollsRows
    ? Math.max(1, Math.min(series.length, Math.floor(plot.height / LEAST_CELL)))
    : series.length;
  const first = scrollsRows ? sheet.scrollTo(series.length, count) : 0;
  const rows = series.slice(first, first + count);
  const rowHeight = plot.height / count;

  const cells = drawCells(model, sheet, axis, rows, plot);
  const names = axis.drawBelow(plot.y + plot.height);
  // Rows 8 high get a name on every second one; from 12.9 on, each has its own.
  const step = Math.ceil(12.9 / rowHeight);
  const allNames = series.map(({ name }) => name);
  const rowNames = (hasRowNames ? rows : []).flatMap(({ name, points }, index): Label[] => {
    const y = top + (index + 0.5) * rowHeight;
    // Compared with the names of rows out of view too, so a cut name does not change while
    // scrolling.
    const text = labels.cut(name, left - 8, measure, allNames);
    return index % step ? [] : [{ x: 0, y, text, anchor: "start", points, isOnAxis: true }];
  });
  const rowScroll: Scroll = {
    box: { ...plot, x: sheet.width - SCROLL_LANE, width: SCROLL_LANE },
    isVertical: true,
    band: rowHeight,
    // Counts among all series, not among the rows in view.
    bandOf: (point) => series.indexOf(point.series),
  };
  const columnScroll: Scroll = {
    box: { ...plot, y: height - SCROLL_LANE, height: SCROLL_LANE },
    isVertical: false,
    band: axis.band,
    bandOf: (point) => point.category.index,
  };
  return {
    plot,
    grid: [...cells.gaps, ...names.lines],
    marks: cells.marks,
    lines: [],
    labels: [
      ...names.labels,
      ...rowNames,
      ...cells.labels,
      { x: 0, y: 8, text: labels.cut(rowTitle, sheet.width, measure), anchor: "start" },
      {
        x: plot.x + plot.width,
        y: height - lane - 8,
        text: labels.cut(axis.title, plot.width, measure),
        anchor: "end",
      },
    ],
    scroll: scrollsRows ? rowScroll : axis.isScrolled ? columnScroll : undefined,
  };
}

function drawCells({ options }: Model, { wording, measure }: Sheet, axis: CategoryAxis, rows: Series[], plot: Box) {
  const { visible, formatString } = options.plotArea.dataLabel;
  const [width, height] = [axis.band, plot.height / rows.length];
  // Small cells get a smaller gap: 0.5 on each side at a width of 4, and 1 from 8 on.
  const gap = Math.min(1, width / 8, height / 8);
  const hasTexts = visible !== false && width >= 18 && height >= 15;
  const marks: Mark[] = [];
  const texts: Label[] = [];
  let gaps = "";
  for (const category of axis.shown) {
    // If a category has two points of one series, the later one is shown.
    const bySeries = new Map(category.points.map((point) => [point.series, point]));
    for (const [index, series] of rows.entries()) {
      const point = bySeries.get(series);
      const [x, y] = [axis.middleOf(category), plot.y + (index + 0.5) * height];
      const box = shapes.grow({ x: x - width / 2, y: y - height / 2, width, height }, -gap);
      if (point)
        marks.push({ point, box, paint: point.paint, d: shapes.rectangle(box, 4), className: "vekVizMark vekVizCell" });
      else if (height >= 8) gaps += shapes.rectangle(shapes.grow(box, -0.5), 4);
      if (!hasTexts) continue;
      const text =
        point && wording.number(point.value, "label", formatString ?? options.color.label.formatString, point.measure);
      // A cell without a point keeps a plain dash with neither paint nor points.
      const filled = point && { className: "vekVizValue vekVizInCell", paint: point.paint, points: [point] };
      texts.push({ x, y, text: text ?? "–", anchor: "middle", ...filled });
    }
  }
  // Texts switched on explicitly are shown wherever they fit. If the setting is left open, one
  // text that is too wide removes them all, so the grid is not labelled in patches.
  const fitting = texts.filter((label) => labels.widthOf(label, measure) <= width - 4);
  const empty: Figure[] = gaps ? [{ d: gaps, className: "vekVizNoValue" }] : [];
  return { marks, gaps: empty, labels: visible || fitting.length === texts.length ? fitting : [] };
}
