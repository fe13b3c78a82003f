import CalendarPattern from "../drawer/CalendarPattern";
import ExpandedBackground from "../drawer/ExpandedBackground";
import NowLine from "../drawer/NowLine";
import VerticalLine from "../drawer/VerticalLine";
import type { StatusSet } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import Utility from "../misc/Utility";
import BarNames from "./BarNames";
import Cursor from "./Cursor";
import measured from "./measured";
import ShapeLayers from "./ShapeLayers";
import TimeHeader from "./TimeHeader";

/** How often a chart that nobody touches is drawn, in milliseconds, so that its now line does not fall behind. */
const NOW_INTERVAL = 60_000;

/** The way from a change to a chart's SVG. All that is asked for before the next paint gives one drawing. */
export default class Drawing {
  readonly layers: ShapeLayers;
  /** The density around the chart at the last drawing. */
  sizeClass?: string;
  private readonly header: TimeHeader;
  private readonly names: BarNames;
  private readonly calendars = new CalendarPattern();
  private readonly backgrounds = new ExpandedBackground();
  /** What header, calendars and lines were drawn for. Scrolling up and down leaves them as they are. */
  private scale?: { band: StatusSet; layout: string };
  /** False while a move of the window waits for a drawing. */
  private isPlaced = true;

  constructor(private readonly chart: GanttChart) {
    this.layers = new ShapeLayers(chart);
    this.header = new TimeHeader(chart);
    this.names = new BarNames(chart);
  }

  get isPending(): boolean {
    return this.chart.lifetime.isPending("draw");
  }

  /** For changes of zoom, width and horizontal position: draws only if the drawn band does not cover the window. */
  update(): void {
    const { _oTimeZoom: zoom, _oViewport: viewport } = this.chart;
    const width = viewport.width;
    if (!(width > 0) || width > document.body.clientWidth) return;
    zoom.measure(width);
    const target = zoom.takeJump(width);
    if (zoom.apply()) viewport.dropBand();
    if (!(zoom.fullWidth > 2)) return;
    if (target) viewport.show(target);
    if (viewport.prepareBand()) this.schedule();
    else if (this.isPending) this.isPlaced = false;
    else this.place();
    zoom.announce();
  }

  /** For all other changes. */
  request(): void {
    if (!this.chart._oStatusSet) this.update();
    if (this.chart._oStatusSet) this.schedule();
  }

  /** For where no frame comes before the picture is needed. */
  drawNow(): void {
    this.request();
    if (this.isPending) this.run();
  }

  drawSelection(): void {
    const body = this.chart.getDomRef("svg");
    if (body && this.scale && !this.isPending) this.layers.drawSelected(body);
  }

  /** The frame keeps the shapes in step with the table's rows; the timer serves pages that are not painted. */
  private schedule(): void {
    const { lifetime } = this.chart;
    if (this.isPending) return;
    lifetime.start("draw", 0, () => this.run());
    lifetime.frame("drawInFrame", () => this.run());
  }

  private run(): void {
    const { lifetime } = this.chart;
    lifetime.cancel("draw");
    lifetime.cancel("drawInFrame");
    measured("GanttChart _drawSvg", "function", () => this.draw());
  }

  /** When only the rows have changed, nothing is measured here: that would cost a layout in each frame of a scroll. */
  private draw(): void {
    const { chart } = this;
    const [body, header, band] = [chart.getDomRef("svg"), chart.getDomRef("header-svg"), chart._oStatusSet];
    if (!body || !header || !band) return;
    const rows = chart._oRows;
    this.sizeClass = Utility.findVekUiSizeClass(chart);
    rows.update();
    const now = chart.getEnableNowLine() && chart.getAxisTime().getNowLabel()[0].value;
    if (now !== false) chart.lifetime.start("now", NOW_INTERVAL, () => this.request());
    const layout = String([rows.height, now, chart.getEnableVerticalLine()]);
    const isNewScale = this.scale?.band !== band || this.scale.layout !== layout;
    this.scale = { band, layout };
    if (isNewScale) {
      body.style.minHeight = `${rows.height}px`;
      chart._oViewport.fitToBand(band);
      this.calendars.drawSvg(body, chart.getId(), chart.getCalendarDef(), band, chart.getBaseRowHeight());
      this.header.draw(header, band.nWidth);
    }
    if (isNewScale || !this.isPlaced) this.place();
    chart._oSelection.requestRows();
    this.layers.drawShapes(body);
    this.names.place();
    this.layers.drawSelected(body);
    if (isNewScale) this.drawLines(body, header);
    this.backgrounds.drawSvg(body, rows.drawn, chart._oSchemes.backgroundClasses());
    chart._oKeyFocus.draw();
    chart._oViewport.followRows();
    chart.fireEvent("_shapesUpdated", { aSvg: body });
  }

  /** After the shapes: the grid has to know of row backgrounds, and no calendar is to hide the present. */
  private drawLines(body: Element, header: Element): void {
    const { chart } = this;
    const [grid, now] = [new VerticalLine(chart.getAxisTime()), new NowLine(chart.getAxisTime())];
    if (chart.getEnableVerticalLine()) grid.drawSvg(body);
    else grid.destroySvg(body);
    if (chart.getEnableNowLine()) now.drawSvg(body, header);
    else now.destroySvg(body, header);
  }

  private place(): void {
    this.isPlaced = true;
    const band = this.chart._oStatusSet;
    if (!band) return;
    this.header.follow(this.chart._oViewport.scrollToWindow(band));
    this.names.follow();
    Cursor.follow();
    this.chart._oKeyFocus.draw();
  }
}
