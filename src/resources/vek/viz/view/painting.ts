/*
 * Writes figures as SVG paths, both into a parent that the caller selects and into small keys that
 * it creates itself. For a key, keyOf turns paint and shape into a width and a list of figures,
 * and drawFigures then puts them into a new svg element. Colour travels as the CSS variable --c,
 * while tone, dashes and stripes travel as classes, so the style sheet has the last word on looks.
 */
import type { BaseType, Selection } from "d3-selection";
import setAttribute from "vek/ui/core/util/setAttribute";
import d3Selection from "vek/ui/thirdparty/d3-selection";
import shapes from "../layout/shapes";
import type { Figure } from "../layout/types";
import type { Paint, Shape } from "../model/types";

const SQUARE = shapes.rectangle({ x: 0, y: 0, width: 10, height: 10 }, 2);
const LINE_CLASSES = { dotted: " vekVizDotted", dashed: " vekVizDashed" };

/** Turns figures into nodes, for the drawing and for the small keys of legend and tooltip. */
const painting = {
  GLYPHS: { Good: "\ue200", Critical: "\ue219", Bad: "\ue216" },

  drawFigures<Parent extends BaseType, Datum>(
    parent: Selection<Parent, Datum, null, undefined>,
    figures: Figure[],
  ): void {
    // Children are matched to figures by position: missing paths are added and surplus ones
    // removed. The parent should therefore hold nothing but these paths, in drawing order.
    parent
      .selectChildren<SVGPathElement, Figure>()
      .data(figures)
      .join("path")
      .each(function ({ d, at, className, paint }) {
        const dashes = paint?.lineType && className === "vekVizLine" ? LINE_CLASSES[paint.lineType] : "";
        this.setAttribute("d", d);
        setAttribute(this, "transform", at && `translate(${shapes.round(at[0])} ${shapes.round(at[1])})`);
        this.setAttribute("class", paint ? `${className} ${paint.tone}${dashes}` : className);
        if (paint?.color) this.style.setProperty("--c", paint.color);
        else this.removeAttribute("style");
      });
  },

  createKey(paint: Paint, shape: Shape): SVGSVGElement {
    const [width, figures] = keyOf(paint, shape);
    const key = d3Selection.create("svg").attr("class", "vekVizKey").attr("aria-hidden", true);
    painting.drawFigures(key.attr("width", width).attr("height", 10), figures);
    return key.node() as SVGSVGElement;
  },
};

function keyOf(paint: Paint, shape: Shape): [width: number, figures: Figure[]] {
  const figure = (d: string, className: string) => ({ d, className, paint });
  const markerClass = paint.isStriped || paint.lineType ? "vekVizPoint vekVizHollow" : "vekVizMark";
  switch (shape) {
    case "line": {
      // A dotted line gets no marker in its key; others carry one at the middle, 9 of 18 across.
      const marker = paint.lineType === "dotted" ? [] : [figure(shapes.marker(paint.marker, 9, 5, 3.5), markerClass)];
      return [18, [figure("M1 5H17", "vekVizLine"), ...marker]];
    }
    case "point":
      return [10, [figure(shapes.marker(paint.marker, 5, 5, 4), markerClass)]];
    case "bubble":
      return [12, [figure(shapes.marker(0, 6, 5, 5.5), "vekVizMark vekVizBubble")]];
    case "target":
      // Reaches from -2 to 12, past both ends of the key, which is 10 high.
      return [4, [figure(shapes.rectangle({ x: 0.5, y: -2, width: 3, height: 14 }, 1), "vekVizTarget")]];
    default: {
      const area = figure(SQUARE, shape === "cell" ? "vekVizMark vekVizCell" : "vekVizMark");
      // The stripes come second because later paths are painted over earlier ones.
      return [10, paint.isStriped ? [area, figure(SQUARE, "vekVizStriped")] : [area]];
    }
  }
}

export default painting;
