/*
 * Marks the current time in one chart. `drawSvg` measures, removes the previous mark, asks the
 * axis given to the constructor for the position, and draws the triangle and the line at the same
 * x.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type AxisTime from "../misc/AxisTime";
import Drawer from "./Drawer";
import svg from "./svg";

interface NowLine extends Declared<typeof NowLine> {
  oAxisTime: AxisTime;
}

const HEADER_CLASS = "vekGanttNowLineHeaderSvgPath";
const BODY_CLASS = "vekGanttNowLineBodySvgLine";
const TRIANGLE_SIDE = 8;

/** Draws a dashed line at the current time, with a triangle above it in the header. */
const NowLine = defineClass("vek.gantt.drawer.NowLine").extends(
  Drawer,
  {},
  {
    constructor: function (this: NowLine, axisTime: AxisTime) {
      Drawer.call(this);
      this.oAxisTime = axisTime;
    },

    drawSvg(body: Element, header: Element): void {
      const [{ width }, { height }] = [body.getBoundingClientRect(), header.getBoundingClientRect()];
      this.destroySvg(body, header);
      const x = this.oAxisTime.getNowLabel()[0].value;
      // Written as a negation so that NaN is turned away too. The old mark has been removed by
      // now, so none is left when the time lies beyond the right edge.
      if (!(x <= width)) return;
      this._drawHeaderTriangle({ x, y: height }, header);
      this._drawBodyStaightLine({ x, y: height }, body);
    },

    destroySvg(body?: Element | null, header?: Element | null): void {
      // Needs both elements; with one missing, nothing is removed.
      if (!body || !header) return;
      svg.removeAll(body, BODY_CLASS);
      svg.removeAll(header, HEADER_CLASS);
    },

    _drawHeaderTriangle({ x, y }: { x: number; y: number }, header: Element): void {
      const half = TRIANGLE_SIDE / 2;
      // Height of an equilateral triangle: a side of 8 gives about 6.93. In a header 50 high the
      // upper edge is at 43.07 and the tip touches the lower edge at 50.
      const top = y - Math.sqrt(TRIANGLE_SIDE ** 2 - half ** 2);
      const d = `M${x},${y}L${x - half},${top}L${x + half},${top}L${x},${y}`;
      svg.append(svg.group(header, HEADER_CLASS), "path", { d });
    },

    _drawBodyStaightLine({ x, y }: { x: number; y: number }, body: Element): void {
      // A chart in a scrolling page can be taller than the window.
      const y2 = Math.max(y + window.innerHeight, body.clientHeight);
      svg.append(svg.group(body, BODY_CLASS), "line", { x1: x, x2: x, y1: 0, y2 });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.drawer.NowLine": NowLine;
  }
}

export default NowLine;
