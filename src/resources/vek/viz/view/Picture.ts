import layOut from "../layout/layOut";
import shapes from "../layout/shapes";
import type { Box, Mark, Scene } from "../layout/types";
import describe from "../model/describe";
import type ScrollState from "../model/ScrollState";
import type Selection from "../model/Selection";
import type { Model, Point, Wording } from "../model/types";
import Canvas from "./Canvas";
import createNode from "./createNode";
import Legend from "./Legend";
import ScrollLane from "./ScrollLane";
import TextRuler from "./TextRuler";
import Tooltip from "./Tooltip";

const MOST_NAMED_SERIES = 40;
/** The least room for the list beside a donut, with the gap before it, and the least donut. */
const DONUT_LIST = 172;
const LEAST_DONUT = 96;
/** The most height that a legend above the plot takes. */
const LEGEND_ABOVE = 70;

/** A model in the page: legend, drawing, scroll bar and tooltip. */
export default class Picture {
  readonly node: HTMLElement;
  readonly plot: HTMLElement;
  readonly canvas: Canvas;
  readonly legend = new Legend();
  readonly scrollLane = new ScrollLane();
  readonly ruler = new TextRuler();
  model: Model | undefined;
  scene: Scene | undefined;
  wording!: Wording;
  hovered: Mark | undefined;
  private readonly tooltip = new Tooltip();
  /** The drawing's measures, and how many times larger it is shown: it grows with the user's letters. */
  private size = { width: 0, height: 0 };
  private scale = 1;
  private mayNameSeries = false;

  constructor(
    id: string,
    private readonly selection: Selection,
    private readonly scroll: ScrollState,
  ) {
    this.canvas = new Canvas(`${id}-stripes`);
    this.plot = Object.assign(createNode("div", "vekVizPlot"), { id: `${id}-plot` });
    this.plot.append(this.canvas.node);
    const area = createNode("div", "vekVizArea", this.plot, this.scrollLane.node, this.tooltip.node);
    this.node = createNode("div", "vekVizPicture", this.legend.node, area);
    this.node.style.setProperty("--vekVizStripes", `url("#${id}-stripes")`);
    this.scrollLane.node.setAttribute("aria-controls", this.plot.id);
  }

  get isMirrored(): boolean {
    return vek.ui.getCore().getConfiguration().getRTL() && !this.scene?.keepsSides;
  }

  /** Draws the model at the size that the node has. Series are named in the drawing if it can, else in the legend. */
  draw(model: Model, wording: Wording): void {
    Object.assign(this, { model, wording });
    const { clientWidth: width, clientHeight: height } = this.node;
    if (width < 1 || height < 1) {
      this.scene = undefined;
      return;
    }
    this.scale = this.ruler.useFontOf(this.node);
    const { look, layout, stacking, isHorizontal } = model.type;
    // The list reads better beside the ring, unless the ring would be half as large again below it.
    const leastRing = Math.max(LEAST_DONUT, Math.min(width, height - LEGEND_ABOVE) / 1.5);
    const isBeside = look === "donut" && model.options.legend.visible && width - DONUT_LIST >= leastRing;
    this.node.classList.toggle("vekVizBeside", isBeside);
    this.node.style.setProperty("--vekVizRing", `${Math.min(height - 8, width - DONUT_LIST)}px`);

    const entries = Legend.entriesOf(model, wording);
    const series = entries.filter(({ isSeries }) => isSeries).length;
    const couldName = look === "pie" || layout === "points" || (stacking && isHorizontal);
    const attempts =
      couldName && series <= MOST_NAMED_SERIES && (series > 0 || look === "pie") ? [true, false] : [false];
    for (const mayName of attempts) {
      this.mayNameSeries = mayName;
      this.legend.draw(mayName ? entries.filter(({ isSeries }) => !isSeries) : entries, model, wording);
      this.size = { width: this.plot.clientWidth / this.scale, height: this.plot.clientHeight / this.scale };
      this.layOut();
      if (this.scene?.namesSeries || series === 0) break;
    }
    this.canvas.fitTo(this.size, this.scale);
    this.paint();
  }

  /** Draws the bands that have come into view. */
  drawScrolled(): void {
    if (!this.scene) return;
    this.layOut();
    this.paint();
  }

  /** Draws the scene as it is, with the selection of the moment. */
  paint(): void {
    const { scene, selection } = this;
    if (!scene) return;
    const isSelected = selection.isEmpty ? undefined : (point: Point) => selection.has(point);
    this.canvas.draw(scene, this.isMirrored, isSelected);
    this.legend.showSelection(isSelected);
    this.scrollLane.draw(scene.scroll, this.scroll);
    this.scrollLane.node.style.zoom = `${this.scale}`;
    if (this.hovered) this.hover(scene.marks.includes(this.hovered) ? this.hovered : undefined);
  }

  hover(mark: Mark | undefined): void {
    const { model, scene } = this;
    this.hovered = mark;
    this.canvas.highlight(scene, mark);
    if (!mark || !model?.options.tooltip.visible) {
      this.tooltip.hide();
      return;
    }
    const isSpread = mark.point.measures.length > 1;
    const band = isSpread ? undefined : scene?.bands?.find(({ category }) => category === mark.point.category)?.box;
    const ofBand =
      band && (model.type.isHorizontal ? { y: band.y, height: band.height } : { x: band.x, width: band.width });
    const aim = { ...shapes.grow(mark.box, 2), ...ofBand };
    const [plot, all] = [this.plot.getBoundingClientRect(), this.node.getBoundingClientRect()];
    const room = { x: all.left - plot.left, y: all.top - plot.top, width: all.width, height: all.height };
    this.tooltip.show(
      describe.tooltip(model, mark.point, this.wording),
      this.toPage(aim),
      room,
      model.type.isHorizontal ? "above" : "beside",
    );
  }

  markOf(point: Point | undefined): Mark | undefined {
    return point && this.scene?.marks.find((mark) => mark.point === point);
  }

  /** The place of a pointer in the scene. */
  locate({ clientX, clientY }: { clientX: number; clientY: number }): [x: number, y: number] {
    const { left, right, top, width } = this.plot.getBoundingClientRect();
    const scale = this.size.width / width || 1;
    return [(this.isMirrored ? right - clientX : clientX - left) * scale, (clientY - top) * scale];
  }

  private toPage({ x, y, width, height }: Box): Box {
    const { scale } = this;
    const left = this.isMirrored ? this.size.width - x - width : x;
    return { x: left * scale, y: y * scale, width: width * scale, height: height * scale };
  }

  private layOut(): void {
    if (!this.model) return;
    const scrollTo = (bands: number, visibleBands: number) => {
      this.scroll.fit(bands, visibleBands);
      return this.scroll.first;
    };
    const { wording, mayNameSeries } = this;
    this.scene = layOut(this.model, { ...this.size, measure: this.ruler.measure, wording, scrollTo, mayNameSeries });
  }
}
