import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type CalendarDefs from "../def/cal/CalendarDefs";
import type { StatusSet } from "../drawingRecords";
import Drawer from "./Drawer";
import svg from "./svg";

interface CalendarPattern extends Declared<typeof CalendarPattern> {
  _oStatusSet: StatusSet;
}

interface CalendarNode {
  id: string;
  timeIntervals: { x?: number; width?: number; fill?: string }[];
}

/** Defines a pattern for each calendar, as wide as the drawn band. Calendar shapes are filled with them. */
const CalendarPattern = defineClass("vek.gantt.drawer.CalendarPattern").extends(
  Drawer,
  {},
  {
    drawSvg(
      root: Element,
      idPrefix: string,
      calendars: CalendarDefs | null | undefined,
      band: StatusSet,
      height: number,
    ) {
      this._oStatusSet = band;
      const nodes = calendars?.getDefNode()?.defNodes as CalendarNode[] | undefined;
      if (!nodes) return;
      const defs = svg.create("defs", { id: `${idPrefix}-calendardefs` });
      document.getElementById(defs.id)?.remove();
      const frame = { x: 0, y: 0, width: Math.abs(band.aViewBoundary[1] - band.aViewBoundary[0]), height };
      for (const { id, timeIntervals } of nodes) {
        const pattern = svg.append(defs, "pattern", {
          class: "calendarPattern",
          id,
          patternUnits: "userSpaceOnUse",
          ...frame,
        });
        for (const { x, width = 0, fill } of timeIntervals) {
          svg.append(pattern, "rect", { x, y: 0, width: Math.max(width, 0), height, fill });
        }
      }
      root.prepend(defs);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.drawer.CalendarPattern": CalendarPattern;
  }
}

export default CalendarPattern;
