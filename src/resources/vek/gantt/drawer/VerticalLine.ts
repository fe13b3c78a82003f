import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type AxisTime from "../misc/AxisTime";
import Drawer from "./Drawer";
import svg from "./svg";

interface VerticalLine extends Declared<typeof VerticalLine> {
  oAxisTime: AxisTime;
}

const CLASS = "vekGanttChartVerticalLine";

/** Draws the grid: a line at each small tick of the time axis. */
const VerticalLine = defineClass("vek.gantt.drawer.VerticalLine").extends(
  Drawer,
  {},
  {
    constructor: function (this: VerticalLine, axisTime: AxisTime) {
      Drawer.call(this);
      this.oAxisTime = axisTime;
    },

    drawSvg(body: Element): void {
      const { width, height } = body.getBoundingClientRect();
      const axis = this.oAxisTime;
      const [, ticks] = axis.getTickTimeIntervalLabel(axis.getCurrentTickTimeIntervalKey(), null, [0, width]);
      this.destroySvg(body);
      if (ticks.length === 0) return;
      const grid = svg.create("g", { class: CLASS });
      svg.append(grid, "path", {
        d: ticks.map(({ value }) => ` M ${value - 0.5} 0 L ${value - 0.5} ${height}`).join(""),
      });
      const backgrounds = findRowBackgrounds(body);
      if (backgrounds) backgrounds.append(grid);
      else body.prepend(grid);
    },

    destroySvg(body?: Element | null): void {
      if (body) svg.removeAll(body, CLASS);
    },
  },
);

/** The group of the lowest shape, if that fills whole rows and would hide the grid. */
function findRowBackgrounds(body: Element): Element | null | undefined {
  const rect = body.querySelector(":scope > [class$='-top'] rect");
  const className = ElementRegistry.byId(rect?.classList[0])?.getMetadata().getName();
  return className === "vek.gantt.shape.ext.RowBackgroundRectangle" ? rect?.closest("[class$='-top']") : undefined;
}

declare global {
  interface VekTypes {
    "vek.gantt.drawer.VerticalLine": VerticalLine;
  }
}

export default VerticalLine;
