import type { Selection } from "d3-selection";
import printing from "vek/ui/core/printing";
import d3Selection from "vek/ui/thirdparty/d3-selection";
import shapes from "../layout/shapes";
import type { Box, Figure, Label, Mark, Scene } from "../layout/types";
import type { Point } from "../model/types";
import painting from "./painting";

type Layer = Selection<SVGGElement, unknown, null, undefined>;

/** From back to front. */
const LAYERS = [
  "band",
  "grid",
  "marks",
  "hovered",
  "lines",
  "raised",
  "hoveredRaised",
  "labels",
  "focus",
  "lasso",
] as const;
const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}\u200f]/u;
const OTHER_SIDE = { start: "end", middle: "middle", end: "start" } as const;

/** The SVG of a chart. It keeps its nodes from one scene to the next. */
export default class Canvas {
  readonly node: SVGSVGElement;
  private readonly svg: Selection<SVGSVGElement, undefined, null, undefined>;
  private readonly bound: Selection<SVGRectElement, undefined, null, undefined>;
  private readonly layers = {} as Record<(typeof LAYERS)[number], Layer>;
  private isSelected: ((point: Point) => boolean) | undefined;

  /** @param stripesId A name for the pattern that no other node of the page has. */
  constructor(stripesId: string) {
    this.svg = d3Selection.create("svg").attr("class", "vekVizSvg").attr("aria-hidden", true);
    this.node = this.svg.node() as SVGSVGElement;
    this.svg
      .append("pattern")
      .attr("id", stripesId)
      .attr("width", 5)
      .attr("height", 5)
      .attr("patternUnits", "userSpaceOnUse")
      .attr("patternTransform", "rotate(45)")
      .append("path")
      .attr("class", "vekVizStripe")
      .attr("d", "M2.5 0v5");
    this.bound = this.svg.append("rect").attr("class", "v-plot-bound");
    for (const name of LAYERS) this.layers[name] = this.svg.append("g") as unknown as Layer;
  }

  /** On a sheet of other measures than those that it was drawn for, the drawing shrinks rather than leave its frame. */
  fitTo({ width, height }: { width: number; height: number }, scale: number): void {
    const isScaled = (printing.isOnPaper || scale !== 1) && width > 0 && height > 0;
    this.svg.attr("viewBox", isScaled ? `0 0 ${width} ${height}` : null);
    this.svg.attr("preserveAspectRatio", isScaled ? "xMinYMin" : null);
    this.node.style.fontSize = scale === 1 ? "" : `${1 / scale}em`;
  }

  /** @param isSelected Nothing while no point is selected. */
  draw(scene: Scene, isMirrored: boolean, isSelected?: (point: Point) => boolean): void {
    const { layers } = this;
    const { x, y, width, height } = scene.plot;
    this.isSelected = isSelected;
    this.svg.classed("vekVizMirrored", isMirrored).classed("vekVizChoosing", Boolean(isSelected));
    this.bound.attr("x", x).attr("y", y).attr("width", width).attr("height", height);
    const lower: Figure[] = [];
    const upper: Figure[] = [];
    for (const mark of scene.marks) {
      if (!mark.isQuiet || isSelected?.(mark.point)) this.addFigures(mark.isRaised ? upper : lower, mark);
    }
    painting.drawFigures(layers.grid, scene.grid);
    painting.drawFigures(layers.marks, lower);
    painting.drawFigures(layers.lines, scene.lines);
    painting.drawFigures(layers.raised, upper);
    this.drawLabels(scene.labels, isMirrored);
  }

  /** The mark moves towards the ink, its band is tinted, and the markers in that grow. */
  highlight(scene: Scene | undefined, mark: Mark | undefined): void {
    const isSpread = mark && (mark.point.series.shape === "point" || mark.point.series.shape === "bubble");
    const band = isSpread ? undefined : scene?.bands?.find(({ category }) => category === mark?.point.category);
    const grown = band
      ? (scene?.marks.filter(({ point, enlarged }) => enlarged && point.category === band.category) ?? [])
      : [];
    const lower: Figure[] = [];
    const upper: Figure[] = [];
    for (const own of new Set([...grown, ...(mark ? [mark] : [])])) {
      const className = own === mark ? `${own.className} vekVizHovered` : own.className;
      this.addFigures(own.isRaised ? upper : lower, { ...own, className, d: own.enlarged?.() ?? own.d });
    }
    this.drawOne("band", "vekVizBand", band && shapes.rectangle(shapes.grow(band.box, 0.5), 3));
    painting.drawFigures(this.layers.hovered, lower);
    painting.drawFigures(this.layers.hoveredRaised, upper);
    this.layers.labels
      .selectAll<SVGTextElement, Label>("text")
      .classed("vekVizPointedAt", ({ points }) => Boolean(mark && points?.includes(mark.point)));
  }

  showFocus(mark: Mark | undefined): void {
    this.drawOne("focus", "vekVizFocus", mark && (mark.ring?.() ?? shapes.rectangle(shapes.grow(mark.box, 3.5), 6)));
  }

  showLasso(area: Box | undefined): void {
    this.drawOne("lasso", "vekVizLasso", area && shapes.rectangle(area, 2));
  }

  private drawOne(layer: (typeof LAYERS)[number], className: string, d: string | undefined): void {
    painting.drawFigures(this.layers[layer], d ? [{ d, className }] : []);
  }

  private addFigures(figures: Figure[], mark: Mark): void {
    const state = this.isSelected && (this.isSelected(mark.point) ? "vekVizSelected" : "vekVizDimmed");
    figures.push(state ? { ...mark, className: `${mark.className} ${state}` } : mark);
    if (mark.paint?.isStriped && !mark.enlarged) figures.push({ ...mark, className: "vekVizStriped" });
  }

  /** A mirrored drawing turns each text back. */
  private drawLabels(labels: Label[], isMirrored: boolean): void {
    const { isSelected } = this;
    const stateOf = ({ points }: Label) =>
      isSelected && points && (points.some(isSelected) ? "vekVizChosen" : "vekVizPassed");
    this.layers.labels
      .selectAll<SVGTextElement, Label>("text")
      .data(labels)
      .join((enter) => enter.append("text").attr("dy", ".35em"))
      .attr("class", (label) =>
        [label.className, label.paint?.tone, label.isOnAxis && "vekVizOnAxis", stateOf(label)]
          .filter(Boolean)
          .join(" "),
      )
      .attr("text-anchor", ({ anchor }) => (isMirrored ? OTHER_SIDE[anchor] : anchor))
      .attr(
        "transform",
        ({ x, y, isTurned }) =>
          `translate(${shapes.round(x)} ${shapes.round(y)})${isTurned ? " rotate(-45)" : ""}${isMirrored ? " scale(-1 1)" : ""}`,
      )
      .each(function ({ text: plain, paint }) {
        // The drawing reads from left to right in every page; a text in another script is ordered as the page around.
        const text = RIGHT_TO_LEFT.test(plain) ? `${isMirrored ? "\u2067" : "\u2068"}${plain}\u2069` : plain;
        this.textContent = paint?.state ? ` ${text}` : text;
        if (!paint?.state) return;
        const icon = d3Selection.select(this).insert("tspan", () => this.firstChild as Element);
        icon.attr("class", "vekVizGlyph").attr("baseline-shift", -2).text(painting.GLYPHS[paint.state]);
      });
  }
}
