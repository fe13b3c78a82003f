/*
 * Rebuilds the background group of a chart body from its rows. `drawSvg` picks the rows, binds
 * each to a `g` element, and `_drawExpandedBackground` reads the row back from there to add a
 * rectangle and a line. Undefined rows leave the old background standing, while an empty list
 * clears it.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { RowInfo } from "../drawingRecords";
import Drawer from "./Drawer";
import svg from "./svg";

interface ExpandedBackground extends Declared<typeof ExpandedBackground> {}

type ClassesByScheme = Record<string, string | undefined>;

const CLASS = "vekGanttChartRowBackground";

/** Draws what lies behind the rows of expanded charts, and behind rows whose chart scheme has a background. */
const ExpandedBackground = defineClass("vek.gantt.drawer.ExpandedBackground").extends(
  Drawer,
  {},
  {
    drawSvg(body: Element, rows: RowInfo[] | undefined, classes: ClassesByScheme = {}): void {
      if (!rows) return;
      // A row with index 0 is drawn only if its scheme has an entry in the classes.
      const shown = rows.filter((row) => row.index || Object.hasOwn(classes, row.chartScheme));
      const width = shown.length > 0 ? body.getBoundingClientRect().width : 0;
      svg.removeAll(body, CLASS);
      const top = svg.create("g", { class: CLASS });
      svg.join(top, "g", "expandedRow", shown);
      this._drawExpandedBackground(top, width, classes);
      // SVG paints in document order, so the first child lies behind the rest.
      body.prepend(top);
    },

    _drawExpandedBackground(top: Element, width: number, classes: ClassesByScheme): void {
      for (const group of top.children) {
        const { y, rowHeight, chartScheme } = svg.datumOf(group) as RowInfo;
        // An entry without a class name falls back to the default.
        const className = classes[chartScheme] || "vekGanttExpandChartCntBG";
        svg.append(group, "rect", { x: 0, y, height: rowHeight - 1, width: "100%", class: className });
        svg.append(group, "path", { class: "vekGanttExpandChartLine", d: `M0 ${y - 1} H${width - 1}` });
      }
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.drawer.ExpandedBackground": ExpandedBackground;
  }
}

export default ExpandedBackground;
