import svg from "../drawer/svg";
import type GanttChart from "../GanttChart";
import Format from "../misc/Format";
import isRTL from "../misc/isRTL";
import timeUnits from "../misc/timeUnits";

/** Between a tick and its label, in pixels. */
const GAP = 5;

/** The time scale above a chart: large labels, small labels and their ticks. */
export default class TimeHeader {
  private large: { node: SVGTextElement; x: number }[] = [];
  /** Names the period at the chart's leading edge, whose own label has been scrolled away. */
  private current?: SVGTextElement;

  constructor(private readonly chart: GanttChart) {}

  draw(root: Element, bandWidth: number): void {
    const axis = this.chart.getAxisTime();
    const height = root.parentElement?.offsetHeight ?? 0;
    const [large, small] = axis.getTickTimeIntervalLabel(axis.getCurrentTickTimeIntervalKey(), null, [0, bandWidth]);
    const gap = isRTL() ? -GAP : GAP;
    const [upper, lower] = [(2 * height) / 5, (4 * height) / 5];
    const group = svg.create("g");
    const look = { class: "vekGanttTimeHeaderSvgText0", y: upper, dx: gap, "text-anchor": "start" };
    this.large = large.map(({ label, value: x }) => ({ node: svg.append(group, "text", { ...look, x }, label), x }));
    this.current = svg.append(group, "text", { ...look, class: "vekGanttTimeHeaderCurrent" });
    for (const { label, value } of small) {
      svg.append(group, "text", { class: "vekGanttTimeHeaderSvgText1", x: value + gap, y: lower }, label);
    }
    const ticks = small.map(({ value }) => ` M ${value - 0.5} ${lower} L ${value - 0.5} ${height}`);
    svg.append(group, "path", { class: "vekGanttTimeHeaderSvgPath", d: ticks.join("") });
    root.setAttribute("height", String(height));
    root.replaceChildren(group);

    const edge = isRTL() ? bandWidth : 0;
    const begun = this.nameBegun(edge);
    if (!begun) return;
    const node = svg.append(group, "text", { class: "vekGanttTimeHeaderSvgText1", x: edge + gap, y: lower }, begun);
    const room = Math.min(...small.map(({ value }) => Math.abs(value - edge)));
    if (room < node.getComputedTextLength() + 2 * GAP) node.remove();
  }

  /** The small label of what has begun before, such as a week. One that names only its first day says nothing of others. */
  private nameBegun(edge: number): string | undefined {
    const axis = this.chart.getAxisTime();
    const interval = axis.getZoomStrategy()[axis.getCurrentTickTimeIntervalKey()]?.smallInterval;
    if (!interval) return undefined;
    const time = this.clockAt(edge);
    const former = timeUnits.offset({ ...interval, span: -interval.span }, time);
    const begin = timeUnits.ticks(interval, [former, time]).at(-1);
    const label = Format.creatTimeLabel(interval, time);
    return begin && Format.creatTimeLabel(interval, begin) === label ? label : undefined;
  }

  /** What clocks show at a place in the band, in UTC fields. */
  private clockAt(x: number): Date {
    const time = Format.dateToKetraTimestamp(this.chart.getAxisTime().viewToTime(x));
    return Format._convertUTCToLocalTime(time, this.chart.getLocale());
  }

  /** @param edge Where time enters the chart, in the coordinates of the band. */
  follow(edge: number): void {
    const axis = this.chart.getAxisTime();
    const interval = axis.getZoomStrategy()[axis.getCurrentTickTimeIntervalKey() ?? ""]?.largeInterval;
    if (!this.current?.isConnected || !interval) return;
    const label = Format.creatTimeLabel(interval, this.clockAt(edge));
    if (this.current.textContent !== label) this.current.textContent = label;

    const direction = isRTL() ? -1 : 1;
    const ahead = this.large.map(({ x }) => (x - edge) * direction);
    const room = Math.min(...ahead.filter((distance) => distance >= 0));
    // The next label pushes it out.
    const shift = Math.min(room - this.current.getComputedTextLength() - 3 * GAP, 0);
    this.current.setAttribute("x", String(edge + shift * direction));
    for (const [index, { node }] of this.large.entries()) node.style.visibility = ahead[index] < 0 ? "hidden" : "";
  }
}
