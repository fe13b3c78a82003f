/*
 * Lays a panel over the table for the rows that expanded charts add. `drawSvg` keeps the owner,
 * selects those rows and draws their backgrounds, which are reused from one drawing to the next,
 * and then their contents, which are built anew. A close button leads through `_close` to the
 * owner, which is told the chart scheme and the row's present index in the binding.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import IconPool from "vek/ui/core/IconPool";
import type { FlatTreeBinding } from "vek/ui/model/ClientTreeBindingAdapter";
import type { RowInfo } from "../drawingRecords";
import getText from "../getText";
import isRTL from "../misc/isRTL";
import Drawer from "./Drawer";
import svg from "./svg";

interface SelectionPanel extends Declared<typeof SelectionPanel> {
  /**
   * Set by `drawSvg` before a button exists and read when one is used, so a click reaches the
   * owner of the latest drawing.
   */
  _oGanttChartWithTable: PanelOwner;
}

export interface PanelOwner {
  _oTT: { getBinding(name: "rows"): unknown };
  handleExpandChartChange(isExpand: boolean, chartSchemeKeys: string[], rowIndices: number[]): unknown;
}

/** The width that a name is taken to have while it is not shown. */
const ASSUMED_NAME_WIDTH = 60;

/** Draws the rows of expanded charts over the table beside a chart, each chart with icon, name and close button. */
const SelectionPanel = defineClass("vek.gantt.drawer.SelectionPanel").extends(
  Drawer,
  {},
  {
    drawSvg(root: Element, rows: RowInfo[] | undefined, headerWidth: number, owner: PanelOwner): void {
      if (!rows) return;
      this._oGanttChartWithTable = owner;
      const { width } = root.getBoundingClientRect();
      const panel = svg.group(root, "vekGanttSelectionPanel");
      const extraRows = rows.filter((row) => row.index);
      this._drawExpandedBackground(panel, width, headerWidth, extraRows);
      this._drawExpandedContent(panel, width, headerWidth, extraRows);
    },

    _drawExpandedBackground(panel: Element, width: number, headerWidth: number, rows: RowInfo[]): void {
      const headers = svg.join(panel, "rect", "vekGanttExpandChartHeaderBG", rows);
      const contents = svg.join(panel, "rect", "vekGanttExpandChartCntBG", rows);
      const lines = svg.join(panel, "path", "vekGanttExpandChartLine", rows);
      for (const [index, { y, rowHeight }] of rows.entries()) {
        // The width stops at 0 because SVG allows no negative one, as a narrow panel would give.
        // The height leaves one unit of the row free.
        const box = (x: number, extent: number) => ({ x, y, width: Math.max(extent, 0), height: rowHeight - 1 });
        // With width 300 and header width 50, the header runs from 2 to 50 and the content from 51
        // to 298. Mirrored for right-to-left, the header runs from 251 to 299 and the content from
        // 2 to 249.
        svg.setAttributes(headers[index], box(isRTL() ? width - headerWidth + 1 : 2, headerWidth - 2));
        svg.setAttributes(contents[index], box(isRTL() ? 2 : headerWidth + 1, width - headerWidth - 3));
        svg.setAttributes(lines[index], { d: `M0 ${y - 1} H${width - 1}` });
      }
    },

    _drawExpandedContent(panel: Element, width: number, headerWidth: number, rows: RowInfo[]): void {
      // Building the contents anew keeps click listeners from piling up and ties each button to
      // the row of this drawing.
      svg.removeAll(panel, "vekGanttExpandChartContent");
      // Only the row with index 1 carries icon, name and button; rows with a higher index have
      // just the background.
      for (const row of rows.filter(({ index }) => index === 1)) {
        const group = svg.append(panel, "g", { class: "vekGanttExpandChartContent" });
        const start = this._getLevelIndentByShape(row) + headerWidth;
        // Takes one offset for each direction of writing. With width 300 and start 88, the image's
        // offsets 0 and 17 give x 88 from the left, or 300 - 88 - 17 = 195 when mirrored, as an
        // image is placed by its left edge.
        const at = (fromLeft: number, fromRight: number, down: number) => ({
          x: isRTL() ? width - start - fromRight : start + fromLeft,
          y: row.y + down,
        });
        if (IconPool.isIconURI(row.icon)) {
          appendGlyph(group, row.icon, {
            class: "vekGanttExpandChartIcon iconFont",
            ...at(0, 0, 19),
            "font-size": "16px",
          });
        } else {
          const image = { "xlink:href": row.icon || undefined, ...at(0, 17, 4.25), width: 16, height: 16 };
          svg.append(group, "image", { class: "vekGanttExpandChartIcon iconImage", ...image });
        }
        const look = { class: "vekGanttExpandChartText", "font-size": "0.75em", "text-anchor": "start" };
        const name = svg.append(group, "text", { ...look, ...at(27, 26, 16.5) }, row.name ?? "");
        // The name must already be in the document to be measured. A width of 0 is replaced by the
        // assumed 60, which puts the button 95 after the start.
        const nameWidth = name.getBBox().width || ASSUMED_NAME_WIDTH;
        this._drawCloseButton(group, row, at(nameWidth + 35, nameWidth + 37, 19));
      }
    },

    _drawCloseButton(group: Element, row: RowInfo, place: { x: number; y: number }): void {
      const look = { class: "vekGanttExpandChartCloseButton", "font-size": "14px", "font-weight": "bolder" };
      const role = { role: "button", tabindex: 0, "aria-label": getText("TLTP_CLOSE") };
      const button = appendGlyph(group, "decline", { ...look, ...place, ...role });
      svg.setTitle(button, getText("TLTP_CLOSE"));
      button.addEventListener("click", () => this._close(row));
      // An SVG text does not turn keys into clicks as an HTML button does, so Enter and Space are
      // handled here. Preventing the default keeps Space from scrolling the page.
      button.addEventListener("keydown", (event) => {
        if (event.key !== "Enter" && event.key !== " ") return;
        event.preventDefault();
        this._close(row);
      });
    },

    _close({ id, chartScheme }: RowInfo): void {
      const owner = this._oGanttChartWithTable;
      const binding = owner._oTT.getBinding("rows") as FlatTreeBinding | undefined;
      // The index is looked up at the time of the click, since rows may have moved since the
      // drawing. Without the check on `id`, an undefined id would match an index that has no
      // context.
      for (let index = 0; binding && id !== undefined && index < binding.getLength(); index++) {
        const context = binding.getContextByIndex(index);
        // A row's identity is its "id" property, or its binding path if it has none.
        if ((context?.getProperty("id") ?? context?.getPath()) !== id) continue;
        owner.handleExpandChartChange(false, [chartScheme], [index]);
      }
    },

    _getLevelIndentByShape({ bindingObj, rowIndex }: RowInfo): number {
      // Each tree level indents by 17: level 2 gives 17 * 2 + 38 = 72. Without a binding or a
      // node, the level counts as 0.
      return 17 * ((bindingObj as FlatTreeBinding | undefined)?.getNodeByIndex?.(rowIndex)?.level ?? 0) + 38;
    },
  },
);

function appendGlyph(group: Element, icon: RowInfo["icon"], attributes: object): SVGTextElement {
  const info = IconPool.getIconInfo(icon);
  return svg.append(group, "text", { ...attributes, "font-family": info?.fontFamily }, info?.content);
}

declare global {
  interface VekTypes {
    "vek.gantt.drawer.SelectionPanel": SelectionPanel;
  }
}

export default SelectionPanel;
