import type GanttChartWithTable from "vek/gantt/GanttChartWithTable";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type UIComponent from "vek/ui/core/UIComponent";
import { datumOf, nodes, outlined, part, scrollBar } from "../../vek/gantt/plan";
import user from "../user";
import { type Place, toDay } from "./Workshop";

/** A job as the planner sees it. */
export interface Seen {
  place: Place;
  isSelected: boolean;
  /** None if the plan is scrolled away from it: only the selected ones are known of then. */
  box?: DOMRect;
}

type Point = [x: number, y: number];

const days = new Intl.DateTimeFormat("en", { dateStyle: "medium", timeZone: "UTC" });

/** The sample's plan in the page: what is seen there, and what a hand can do. */
export default class PlanPage {
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly container: ComponentContainer;
  private readonly former = new Set(Object.values(ElementRegistry.mElements));

  constructor() {
    this.host.style.cssText = "position: fixed; inset: 0";
    const component = vek.ui.component({ name: "launchpad.apps.plan" }) as UIComponent;
    this.container = new ComponentContainer({ component, height: "100%" }).placeAt(this.host);
  }

  // biome-ignore lint/suspicious/noExplicitAny: the component is plain JavaScript.
  private get component(): any {
    return this.container.getComponentInstance();
  }

  get chart(): GanttChartWithTable {
    return this.component.getRootControl().getGanttCharts()[0];
  }

  get body(): HTMLElement {
    return part(this.chart, "svg-ctn");
  }

  look(): Map<string, Seen> {
    const chart = this.chart._oGanttChart;
    const selected = outlined(this.chart).split(" ");
    const left = part(this.chart, "svg").getBoundingClientRect().left;
    const dayAt = (x: number) => toDay(chart.getAxisTime().viewToTime(x - left));
    const away = this.chart.getSelectedShapes().map(({ shapeData, objectInfoRef }): [string, Seen] => {
      const { id, startTime, endTime } = shapeData;
      const place = { machine: String(objectInfoRef.id), start: toDay(startTime), end: toDay(endTime) };
      return [id, { place, isSelected: true }];
    });
    return new Map([
      ...away,
      ...nodes(this.chart, "job").map((node): [string, Seen] => {
        const { id } = datumOf(node);
        const box = node.getBoundingClientRect();
        const [start, end] = [box.left, box.right]
          .map(dayAt)
          .map(Math.round)
          .sort((a, b) => a - b);
        const machine = this.rowAt(box.top + box.height / 2) ?? "";
        return [id, { box, isSelected: selected.includes(id), place: { machine, start, end } }];
      }),
    ]);
  }

  /** What the line above the plan says of a job, unless that is there in the plan, too. */
  misread(): string | undefined {
    const line: string = this.component.job.getText();
    const [id] = line.split(" · ");
    const place = this.look().get(id)?.place;
    if (!place) return undefined;
    const machine = this.chart.getModel()?.getProperty(`/Resources('${place.machine}')/name`);
    const [start, end] = [place.start, place.end].map((day) => Date.UTC(2027, 0, day));
    const now = `${id} · ${machine} · ${days.formatRange(start, end - 1)} · `;
    return line.startsWith(now) ? undefined : `the line above the plan says "${line}", and the plan "${now}"`;
  }

  /** The id of the machine or shop. */
  rowAt(y: number): string | undefined {
    const top = part(this.chart, "svg").getBoundingClientRect().top;
    return this.chart._oGanttChart._oRows.at(y - top).record?.data.id;
  }

  /** Whether a job there would be drawn: its machine's shop is open, and the plan isn't scrolled away from its days. */
  draws({ machine, start, end }: Place): boolean {
    const chart = this.chart._oGanttChart;
    const [from, to] = (chart._oStatusSet?.aTimeBoundary ?? []).map(toDay).sort((a, b) => a - b);
    return start < to && end > from && chart._oRows.drawn.some(({ data }) => data.id === machine);
  }

  /** What the pointer would hit. */
  jobAt([x, y]: Point): string | undefined {
    const hit = this.chart._oGanttChart._oShapes.hit(document.elementFromPoint(x, y));
    return hit?.row && hit.datum.id;
  }

  /** A point where nothing lies over the job. */
  gripOf(id: string): Point | undefined {
    const box = this.look().get(id)?.box;
    if (!box) return undefined;
    const points = [0.5, 0.2, 0.8, 0.05, 0.95].map(
      (share): Point => [box.left + share * box.width, box.top + box.height / 2],
    );
    return points.find((point) => this.isInside(point) && this.jobAt(point) === id);
  }

  isInside([x, y]: Point): boolean {
    const { left, right, top, bottom } = this.body.getBoundingClientRect();
    return x > left + 2 && x < right - 2 && y > top + 2 && y < bottom - 2;
  }

  /** 1 where time goes to the right, and -1 in pages that are read from the right. */
  get direction(): 1 | -1 {
    return vek.ui.getCore().getConfiguration().getRTL() ? -1 : 1;
  }

  /** How far the next day is, to the right. */
  get dayWidth(): number {
    return (this.direction * 86_400_000) / this.chart._oGanttChart.getAxisTime().pixelDuration;
  }

  get rowHeight(): number {
    return this.chart._oGanttChart.getBaseRowHeight();
  }

  send(type: string, [clientX, clientY]: Point, more: MouseEventInit = {}): void {
    const target = document.elementFromPoint(clientX, clientY) ?? document.body;
    const buttons = type === "mouseup" ? 0 : 1;
    const isFree = target.dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, buttons, clientX, clientY, ...more }),
    );
    if (type === "mousedown" && isFree) target.closest<HTMLElement>("[tabindex]")?.focus({ preventScroll: true });
  }

  click(point: Point, ctrlKey: boolean): void {
    for (const type of ["mousedown", "mouseup", "click"]) this.send(type, point, { ctrlKey });
  }

  /** The pointer leaves the chart, with the button down. */
  leave(): void {
    this.body.dispatchEvent(new MouseEvent("mouseleave", { buttons: 1 }));
  }

  press(key: string, ctrlKey = false): void {
    (document.activeElement ?? document.body).dispatchEvent(
      new KeyboardEvent("keydown", { key, ctrlKey, bubbles: true, cancelable: true }),
    );
  }

  /** The job that a screen reader has told of last. */
  get told(): string | undefined {
    const label = document.getElementById(this.body.getAttribute("aria-activedescendant") ?? "")?.ariaLabel;
    return label?.match(/J\d\d/)?.[0];
  }

  /** Without a place, it only tells of where the page itself has scrolled to. */
  scroll(share?: number): void {
    const bar = scrollBar(this.chart, "hsb");
    if (share !== undefined) bar.scrollLeft = this.direction * share * (bar.scrollWidth - bar.clientWidth);
    bar.dispatchEvent(new Event("scroll"));
  }

  /** Where the page takes the job to start, drawn or not. */
  startOf(id: string): number {
    return Number(this.chart.getModel()?.getProperty(`/Jobs('${id}')/startTime`));
  }

  /** Closes or opens a shop. */
  fold(row: number): void {
    const icon = this.host.querySelectorAll(".vekUiTableTreeIcon")[row];
    if (icon) user.click(icon);
  }

  /** Whether a message lies over the plan. */
  get isCovered(): boolean {
    return document.querySelector("[role=alertdialog]") !== null;
  }

  /** Closes a message. @returns Whether there was one. */
  answer(): boolean {
    const button = document.querySelector("[role=alertdialog] button");
    if (button) user.click(button);
    return button !== null;
  }

  destroy(): void {
    this.container.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    // A chart's settings are its app's.
    for (const element of Object.values(ElementRegistry.mElements)) if (!this.former.has(element)) element.destroy();
  }
}
