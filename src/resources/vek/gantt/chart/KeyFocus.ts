import type Lifetime from "vek/ui/util/Lifetime";
import svg from "../drawer/svg";
import type { Datum, RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import Format from "../misc/Format";
import isRTL from "../misc/isRTL";
import type Shape from "../shape/Shape";
import applyClick from "./applyClick";
import type { SelectedShape } from "./ShapeSelection";

/** A shape that keys can reach. */
interface Stop {
  shape: Shape;
  datum: Datum;
  row: RowInfo;
  start: number;
}

const MARK_CLASS = "vekGanttFocus";
/** Between a shape and the mark around it, in pixels. */
const GAP = 3;

/**
 * The drawing is one stop of the Tab key. Within it the arrows go from shape to shape and from row to row; a screen
 * reader hears of each. The table under the drawing takes no focus of its own.
 */
export default class KeyFocus {
  private rowIndex = 0;
  /** Where the shape lies, or was looked for last. Moves to another row stay near it. */
  private time = Number.NEGATIVE_INFINITY;
  private uid?: string;
  /** Where the shape began before the user moved it: the application can take a while to change its data. */
  private formerStart?: number;
  private body?: HTMLElement;
  /** What has been told last. A reader hears only of an element that is new, and of the same one whether it is selected. */
  private subject?: string;
  private turn = 0;

  constructor(private readonly chart: GanttChart) {}

  attach(lifetime: Lifetime): void {
    const body = this.chart.getDomRef("svg-ctn");
    if (!body) return;
    this.body = body;
    lifetime.listen(body, "keydown", (event) => this.onKey(event));
    lifetime.listen(body, "focus", () => this.arrive());
    lifetime.listen(body, "blur", () => this.chart._hoverRow(-1));
  }

  /** For the markup of one drawing of the table. */
  takeOver(): void {
    for (const part of ["port", "after"]) this.chart._oTT.getDomRef(part)?.toggleAttribute("inert", true);
  }

  /** The user works with another row, or with one of its shapes. */
  set(rowIndex: number, datum?: Datum): void {
    this.rowIndex = rowIndex;
    this.uid = this.chart._oUids.of(datum);
    this.time = this.stop?.start ?? this.time;
  }

  draw(): void {
    const root = this.chart.getDomRef("svg");
    if (!root || document.activeElement !== this.body) return;
    const { stop, chart, formerStart } = this;
    if (stop && formerStart !== undefined && stop.start !== formerStart) {
      this.formerStart = undefined;
      this.time = stop.start;
      this.show();
      return;
    }
    const row = stop?.row ?? chart._oRecords.of(this.rowIndex)[0];
    const isInView = row && chart._oRows.drawn.includes(row);
    const [mark] = svg.join(svg.group(root, `${MARK_CLASS}Group`), "rect", MARK_CLASS, isInView ? [row] : []);
    if (!mark) return;
    const { left, right } = stop?.shape._getExtent(stop.datum, row) ?? chart._oViewport.edges;
    const gap = stop ? -GAP : GAP;
    const size = { width: right - left - 2 * gap, height: row.rowHeight - 2 * GAP };
    svg.setAttributes(mark, { x: left + gap, y: row.y + GAP, ...size });
  }

  private get stop(): Stop | undefined {
    const stops = this.stopsOf(this.rowIndex);
    return stops.find(({ datum }) => this.chart._oUids.of(datum) === this.uid);
  }

  private get rowCount(): number {
    return this.chart._oRecords.binding?.getLength() ?? 0;
  }

  private arrive(): void {
    if (!this.body?.matches(":focus-visible")) return;
    const [first, last] = this.chart._oRows.range;
    if (this.rowIndex < first || this.rowIndex > last) this.rowIndex = Math.max(first, 0);
    if (!this.stop) this.choose(nearest(this.stopsOf(this.rowIndex), +this.chart._oViewport.leadingTime));
    this.show();
  }

  private onKey(event: KeyboardEvent): void {
    if (event.altKey || event.defaultPrevented) return;
    const { key } = event;
    const step = isRTL() ? -1 : 1;
    const isMove = event.ctrlKey || event.metaKey;
    const stops = this.stopsOf(this.rowIndex);
    const actions: Record<string, () => void> = {
      ArrowRight: () => (isMove ? this.moveShape(step, event) : this.moveAlong(stops, step)),
      ArrowLeft: () => (isMove ? this.moveShape(-step as 1 | -1, event) : this.moveAlong(stops, -step)),
      ArrowDown: () => this.moveToRow(this.rowIndex + 1),
      ArrowUp: () => this.moveToRow(this.rowIndex - 1),
      Home: () => (event.ctrlKey ? this.moveToRow(0) : this.choose(stops[0])),
      End: () => (event.ctrlKey ? this.moveToRow(Number.POSITIVE_INFINITY) : this.choose(stops.at(-1))),
      PageDown: () => this.turnPage(step),
      PageUp: () => this.turnPage(-step),
      Enter: () => this.click(event),
      " ": () => this.click(event),
    };
    if (!Object.hasOwn(actions, key)) return;
    event.preventDefault();
    event.stopPropagation();
    this.formerStart = undefined;
    actions[key]();
    if (!key.startsWith("Page")) this.show();
  }

  private moveAlong(stops: Stop[], step: number): void {
    const { stop } = this;
    const index = stops.findIndex(({ datum }) => datum === stop?.datum);
    this.choose(stops[index < 0 ? (step > 0 ? 0 : stops.length - 1) : index + step]);
  }

  /** Asks the application to move what is selected. With nothing selected, that is the focused shape. */
  private moveShape(direction: 1 | -1, event: KeyboardEvent): void {
    const { _oSelection: selection, _oDrag: drag } = this.chart;
    const last = selection.list().at(-1);
    if (last && !(this.stop && selection.has(this.stop.datum))) this.goTo(last);
    const { stop } = this;
    if (!stop) return;
    this.formerStart = stop.start;
    drag.step(stop.shape, stop.datum, stop.row, direction, event);
  }

  private goTo({ shapeData, objectInfoRef }: SelectedShape): void {
    this.revealRow(objectInfoRef.rowIndex);
    this.set(this.rowIndex, shapeData);
  }

  private moveToRow(index: number): void {
    this.revealRow(index);
    const { time } = this;
    this.uid = undefined;
    this.choose(nearest(this.stopsOf(this.rowIndex), time));
    this.time = time;
  }

  private revealRow(index: number): void {
    const { _oTT: table } = this.chart;
    this.rowIndex = Math.max(Math.min(index, this.rowCount - 1), 0);
    const [first, count] = [table.getFirstVisibleRow(), Math.max(table.getVisibleRowCount() - 1, 1)];
    if (this.rowIndex < first) table.setFirstVisibleRow(this.rowIndex);
    else if (this.rowIndex >= first + count) table.setFirstVisibleRow(this.rowIndex - count + 1);
  }

  /** Without another shape the focus stays. */
  private choose(stop?: Stop): void {
    if (!stop) return;
    this.uid = this.chart._oUids.of(stop.datum);
    this.time = stop.start;
  }

  /** Earlier or later by what the chart shows. */
  private turnPage(step: number): void {
    const { _oViewport: viewport } = this.chart;
    viewport.moveBy(step * viewport.width * 0.9);
  }

  /** As with the mouse. */
  private click(event: KeyboardEvent): void {
    const { chart, stop } = this;
    const record = stop?.row ?? chart._oRecords.of(this.rowIndex)[0];
    if (!record) return;
    const { left, right } = stop?.shape._getExtent(stop.datum, record) ?? { left: 0, right: 0 };
    const place = { x: (left + right) / 2, y: record.y + record.rowHeight / 2, rowIndex: this.rowIndex, record };
    if (applyClick(chart, stop, place, event)) chart.fireChartClick(chart._oPointer.describe(event, place));
  }

  /** Brings the focused shape into view, marks it and tells of it. */
  private show(): void {
    const { chart, stop, body } = this;
    if (stop) {
      const { left, right } = stop.shape._getExtent(stop.datum, stop.row);
      chart._oViewport.reveal(left, right);
    }
    chart._hoverRow(this.rowIndex);
    this.draw();
    const list = chart.getDomRef("told");
    if (!body || !list) return;
    const name = [stop && this.describe(stop), chart._nameRow(this.rowIndex)].filter(Boolean).join(", ");
    const subject = [this.rowIndex, this.uid, name].join();
    if (subject !== this.subject || !list.firstElementChild) {
      this.subject = subject;
      const option = document.createElement("div");
      option.id = `${chart.getId()}-focus${this.turn++ % 2}`;
      option.role = "option";
      option.ariaLabel = name;
      option.ariaPosInSet = String(this.rowIndex + 1);
      option.ariaSetSize = String(this.rowCount);
      list.replaceChildren(option);
      body.setAttribute("aria-activedescendant", option.id);
    }
    const isSelected = stop ? chart._oSelection.has(stop.datum) : chart._oTT.isIndexSelected(this.rowIndex);
    (list.firstElementChild as Element).ariaSelected = String(isSelected);
  }

  private describe({ shape, datum, row }: Stop): string {
    const shapes = [shape, ...this.chart._oShapes.drawing(datum)];
    const titles = shapes.map((one) => one.getTitle(datum, row));
    const kinds = shapes.map((one) => one.getAriaLabel(datum, row));
    const texts = shapes.map((one) => ("getText" in one ? (one.getText as Shape["getTitle"])(datum, row) : undefined));
    const times = [shape.getTime(datum, row), shape.getIsDuration(datum, row) && shape.getEndTime(datum, row)];
    const labels = times.flatMap((time) => {
      const date = Format.ketraTimestampToDate(time);
      return date && !Number.isNaN(+date) ? Format.ketraTimestampToTimeLabel(date, this.chart.getLocale()) : [];
    });
    return [[...titles, ...texts, ...kinds].find(Boolean), labels.join(" – ")].filter(Boolean).join(", ");
  }

  /** The shapes of a row that can be selected, in the order of time. */
  private stopsOf(rowIndex: number): Stop[] {
    const { _oRecords: records, _oShapes: shapes } = this.chart;
    const stops = records.of(rowIndex).flatMap((row) =>
      records.dataOf(row).flatMap((datum) => {
        const canSelect = (one: Shape) => one.getEnableSelection(datum, row);
        const canMove = (one: Shape) => canSelect(one) && one.getEnableDnD(datum, row);
        const shape = shapes.main(datum, canMove) ?? shapes.main(datum, canSelect);
        const start = shape && Format.ketraTimestampToDate(shape.getTime(datum, row));
        return shape && start && !Number.isNaN(+start) ? { shape, datum, row, start: +start } : [];
      }),
    );
    return stops.sort((a, b) => a.start - b.start);
  }
}

function nearest(stops: Stop[], time: number): Stop | undefined {
  const distance = ({ start }: Stop) => Math.abs(start - time);
  return stops.reduce<Stop | undefined>(
    (best, one) => (best && distance(best) <= distance(one) ? best : one),
    undefined,
  );
}
