import svg from "../drawer/svg";
import type GanttChart from "../GanttChart";
import Format from "../misc/Format";
import isRTL from "../misc/isRTL";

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
  }

  /** @param edge Where time enters the chart, in the coordinates of the band. */
  follow(edge: number): void {
    const axis = this.chart.getAxisTime();
    const interval = axis.getZoomStrategy()[axis.getCurrentTickTimeIntervalKey() ?? ""]?.largeInterval;
    if (!this.current?.isConnected || !interval) return;
    const time = Format._convertUTCToLocalTime(
      Format.dateToKetraTimestamp(axis.viewToTime(edge)),
      this.chart.getLocale(),
    );
    const label = Format.creatTimeLabel(interval, time);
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
