/*
 * Shows one pointer position in several charts at once. `drawSvg` first measures the bodies and
 * headers and converts the pointer's x into each body's own coordinates. It then writes a vertical
 * line into each body and, where there is a header and a time axis, a time label into that header.
 * The label's text comes from the axis of the chart around the body, in the locale that `drawSvg`
 * keeps in `_oLocale`. Both drawings sit in groups that `destroySvg` finds by class name.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Locale from "../config/Locale";
import type AxisTime from "../misc/AxisTime";
import Format from "../misc/Format";
import Drawer from "./Drawer";
import svg from "./svg";

interface CursorLine extends Declared<typeof CursorLine> {
  _oLocale: Locale | undefined;
}

/** A place in the coordinates of a chart's body. */
export interface CursorPosition {
  svgId: string;
  x: number;
  y: number;
}

const LABEL_WIDTH = 64;

/** Draws a line under the pointer through the bodies of charts, and its time into their headers. */
const CursorLine = defineClass("vek.gantt.drawer.CursorLine").extends(
  Drawer,
  {},
  {
    /** The line stands at the same place of the page in all bodies. */
    drawSvg(bodies: Element[], headers: Element[], locale: Locale | undefined, cursor: CursorPosition): void {
      this._oLocale = locale;
      // Left edge of the body that the cursor's x belongs to. If that element is gone, 0 is used
      // and x counts from the window's left edge.
      const origin = document.getElementById(cursor.svgId)?.getBoundingClientRect().left ?? 0;
      const measured = bodies.map((body, index) => {
        const { left, height } = body.getBoundingClientRect();
        // With x 100 in a body whose left edge is at 300, a body starting at 250 gets 100 + 300 -
        // 250 = 150.
        const position = { svgId: body.id, x: cursor.x + origin - left, y: cursor.y };
        return { position, height, headerHeight: headers[index]?.getBoundingClientRect().height };
      });
      // Writing starts only after the last measurement. A rectangle read after a change to the
      // document could force a new layout for each chart.
      for (const [index, { position, height, headerHeight }] of measured.entries()) {
        const header = headers[index];
        if (header) this._drawHeaderLabel(onTop(header, "cursorline-header-top"), position, headerHeight);
        this._drawCursorLine(onTop(bodies[index], "cursorline-top"), position, height);
      }
    },

    destroySvg(bodies: Element[], headers: Element[]): void {
      for (const body of bodies) svg.removeAll(body, "cursorline-top");
      for (const header of headers) svg.removeAll(header, "cursorline-header-top");
    },

    _drawCursorLine(group: Element, { x }: CursorPosition, height: number): void {
      const [path] = svg.join(group, "path", "vekGanttCursorLineBody", [undefined]);
      // The step of one unit right and back gives the path's box a width; a purely vertical path
      // has none.
      svg.setAttributes(path, { d: `M${x},0v${height}h1h-1` });
    },

    _drawHeaderLabel(group: Element, { svgId, x }: CursorPosition, headerHeight: number): void {
      const axis = this._getAxisTime(svgId);
      if (!axis) return;
      const height = headerHeight > 80 ? 30 : 25;
      // The box ends 5 above the header's lower edge: a header 100 high gets a box of 30 at y 65,
      // with the text at y 80.
      const y = headerHeight - height - 5;
      const [box] = svg.join(group, "rect", "vekGanttCursorLineHeader", [undefined]);
      const [label] = svg.join(group, "text", "vekGanttCursorLineLabel", [undefined]);
      svg.setAttributes(box, { width: LABEL_WIDTH, height, x: x - LABEL_WIDTH / 2, y });
      svg.setAttributes(label, { x, y: y + height / 2 });
      label.textContent = this._getTimeLabel(Format.dateToKetraTimestamp(axis.viewToTime(x)), this._oLocale, axis);
    },

    _getAxisTime(svgId: string): AxisTime | undefined {
      const chart = ElementRegistry.closest(document.getElementById(svgId)) as { getAxisTime?(): AxisTime } | undefined;
      return chart?.getAxisTime?.();
    },

    _getTimeLabel(timestamp: string, locale: Locale | undefined, axis: AxisTime): string {
      const interval = axis.getZoomStrategy()[axis.getCurrentTickTimeIntervalKey() ?? ""]?.smallInterval;
      return interval ? Format.creatTimeLabel(interval, Format._convertUTCToLocalTime(timestamp, locale)) : "";
    },
  },
);

/** The group stays above what has been drawn since it was made. */
function onTop(root: Element, className: string): Element {
  const group = svg.group(root, className);
  // Appending a group that is already in place moves it, so this happens only when something
  // follows it.
  return group.nextSibling ? root.appendChild(group) : group;
}

declare global {
  interface VekTypes {
    "vek.gantt.drawer.CursorLine": CursorLine;
  }
}

export default CursorLine;
