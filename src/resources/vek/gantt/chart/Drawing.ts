import CalendarPattern from "../drawer/CalendarPattern";
import ExpandedBackground from "../drawer/ExpandedBackground";
import NowLine from "../drawer/NowLine";
import VerticalLine from "../drawer/VerticalLine";
import type { StatusSet } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import Utility from "../misc/Utility";
import measured from "./measured";
import ShapeLayers from "./ShapeLayers";
import TimeHeader from "./TimeHeader";

/** The way from a change to a chart's SVG. All that is asked for before the next paint gives one drawing. */
export default class Drawing {
  readonly layers: ShapeLayers;
  /** The density around the chart at the last drawing. */
  sizeClass?: string;
  private readonly header: TimeHeader;
  private readonly calendars = new CalendarPattern();
  private readonly backgrounds = new ExpandedBackground();
  /** What header, calendars and grid were drawn for. Scrolling up and down leaves them as they are. */
  private scale?: { band: StatusSet; layout: string };

  constructor(private readonly chart: GanttChart) {
    this.layers = new ShapeLayers(chart);
    this.header = new TimeHeader(chart);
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
    else if (!this.isPending) this.place();
    zoom.announce();
  }

  /** For all other changes. */
  request(): void {
    this.update();
    if (this.chart._oStatusSet) this.schedule();
  }

  drawSelection(): void {
    const body = this.chart.getDomRef("svg");
    if (body && this.scale && !this.isPending) this.layers.drawSelected(body);
  }

  /** The frame keeps the shapes in step with the table's rows; the timer serves pages that are not painted. */
  private schedule(): void {
    const { lifetime } = this.chart;
    if (this.isPending) return;
    const run = () => {
      lifetime.cancel("draw");
      lifetime.cancel("drawInFrame");
      measured("GanttChart _drawSvg", "function", () => this.draw());
    };
    lifetime.start("draw", 0, run);
    lifetime.frame("drawInFrame", run);
  }

  private draw(): void {
    const { chart } = this;
    const [body, header, band] = [chart.getDomRef("svg"), chart.getDomRef("header-svg"), chart._oStatusSet];
    if (!body || !header || !band || !(chart._oViewport.width > 0)) return;
    const rows = chart._oRows;
    this.sizeClass = Utility.findVekUiSizeClass(chart);
    rows.update();
    body.style.minHeight = `${rows.height}px`;
    chart._oViewport.fitToBand(band);

    const layout = String([
      body.clientHeight,
      header.parentElement?.offsetHeight,
      rows.drawn.length,
      chart.getEnableVerticalLine(),
    ]);
    const isNewScale = this.scale?.band !== band || this.scale.layout !== layout;
    this.scale = { band, layout };
    if (isNewScale) {
      this.calendars.drawSvg(body, chart.getId(), chart.getCalendarDef(), band, chart.getBaseRowHeight());
      this.header.draw(header, band.nWidth);
    }
    this.place();
    const now = new NowLine(chart.getAxisTime());
    if (chart.getEnableNowLine()) now.drawSvg(body, header);
    else now.destroySvg(body, header);
    this.backgrounds.drawSvg(body, rows.drawn, chart._oSchemes.backgroundClasses());
    this.layers.drawShapes(body);
    this.layers.drawSelected(body);
    if (isNewScale) this.drawGrid(body);
    this.restack(body);
    chart._oViewport.followRows();
    chart.fireEvent("_shapesUpdated", { aSvg: body });
  }

  private drawGrid(body: Element): void {
    const grid = new VerticalLine(this.chart.getAxisTime());
    if (this.chart.getEnableVerticalLine()) grid.drawSvg(body);
    else grid.destroySvg(body);
  }

  /** Backgrounds lie below the grid, and the present is never hidden by a calendar. */
  private restack(body: Element): void {
    body.prepend(...body.querySelectorAll(":scope > .vekGanttChartRowBackground"));
    body.append(...body.querySelectorAll(":scope > .vekGanttNowLineBodySvgLine"));
  }

  private place(): void {
    const band = this.chart._oStatusSet;
    if (band) this.header.follow(this.chart._oViewport.scrollToWindow(band));
  }
}
