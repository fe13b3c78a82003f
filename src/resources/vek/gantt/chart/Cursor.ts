import CursorLine from "../drawer/CursorLine";
import type GanttChart from "../GanttChart";

/**
 * The line under the mouse, or under a finger that drags; in a container it runs through all charts. It stays there while
 * a plan scrolls under it.
 */
export default class Cursor {
  /** The mouse is over one chart only. */
  private static shown?: Cursor;
  private readonly line = new CursorLine();
  private mouse = { clientX: 0, clientY: 0 };

  constructor(private readonly chart: GanttChart) {}

  /** For any chart whose drawing has moved. */
  static follow(): void {
    Cursor.shown?.draw();
  }

  moveTo({ clientX, clientY }: Pick<MouseEvent, "clientX" | "clientY">): void {
    this.mouse = { clientX, clientY };
    Cursor.shown = this;
    this.draw();
  }

  hide(): void {
    if (Cursor.shown === this) Cursor.shown = undefined;
    this.line.destroySvg(...this.surfaces());
  }

  private draw(): void {
    const { chart, mouse } = this;
    const svgId = `${chart.getId()}-svg`;
    const box = document.getElementById(svgId)?.getBoundingClientRect();
    if (!box || !chart._oStatusSet || !chart.getEnableCursorLine()) return;
    const place = { svgId, x: mouse.clientX - box.left, y: mouse.clientY - box.top };
    this.line.drawSvg(...this.surfaces(), chart.getLocale(), place);
  }

  /** The bodies and the headers that the line runs through. */
  private surfaces(): [Element[], Element[]] {
    const root = this.chart.getDomRef();
    const scope = root?.closest(".vekGanttChartContainer") ?? root;
    const all = (className: string) => [...(scope?.getElementsByClassName(className) ?? [])];
    return [all("vekGanttChartSvg"), all("vekGanttChartHeaderSvg")];
  }
}
