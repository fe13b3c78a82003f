import Label from "vek/m/Label";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Context from "vek/ui/model/Context";
import type Table from "vek/ui/table/Table";
import equal from "vek/ui/util/equal";
import type HierarchyColumn from "../config/HierarchyColumn";
import type GanttChartBase from "../GanttChartBase";
import "../library";
import cellText from "./cellText";

/** How an app fills the cells. Without it they are labels. */
export interface CellCallback {
  createCellContent?(column: HierarchyColumn | null): Control;
  updateCellContent?(
    content: Control,
    context: Context,
    attribute: string | null | undefined,
    objectType: string | undefined,
    column: HierarchyColumn | null,
  ): void;
}

interface Cell extends Declared<typeof Cell> {
  /** The record that the content was last filled from, and its values then. */
  _oShown?: { context: Context; values: object };
}

/** A cell of the table beside the chart. It makes its content once, and fills it for each row that it is given. */
const Cell = defineClass("vek.gantt.control.Cell").extends(
  Control,
  {
    library: "vek.gantt",
    properties: {
      cellCallback: { type: "object" as Holding<CellCallback | null> },
      columnConfig: { type: "object" as Holding<HierarchyColumn | null> },
    },
    aggregations: { _content: { multiple: false, visibility: "hidden" } },
  },
  {
    createCellContent(column: HierarchyColumn | null): Control {
      return this.getCellCallback()?.createCellContent?.(column) ?? new Label();
    },

    updateCellContent(...values: Parameters<Required<CellCallback>["updateCellContent"]>): void {
      const callback = this.getCellCallback();
      const [content, context, attribute] = values;
      if (callback?.updateCellContent) {
        callback.updateCellContent(...values);
        return;
      }
      const table = this.getParent()?.getParent() as Table | null | undefined;
      const locale = (table?.getParent() as Partial<GanttChartBase> | null | undefined)?.getLocale?.();
      (content as Partial<Label>).setText?.(attribute ? cellText(context, attribute, table, locale) : "");
    },

    /** The table calls this when the cell's row has got another record. */
    _updateTableCell(
      _cell: unknown,
      row?: Context | { context?: Context } | null,
      _node?: unknown,
      _index?: number,
    ): void {
      const context = row instanceof Context ? row : row?.context;
      if (!context) return;
      // A change to another record must not take away what the user is typing here.
      if (this.getDomRef()?.contains(document.activeElement) && this._shows(context)) return;
      this._oShown = { context, values: valuesOf(context) };
      const column = this.getColumnConfig();
      const content = this.getContentToRender() ?? this.createCellContent(column);
      this.setAggregation("_content", content, true);
      const type = context.getProperty("type");
      this.updateCellContent(content, context, attributeOf(column, type), type, column);

      // Rows are reused while the table scrolls: the old text must not be seen for a frame.
      const node = this.getDomRef();
      if (!node) return;
      const output = vek.ui.getCore().createRenderManager();
      output.renderControl(content).flush(node);
      output.destroy();
    },

    /** A service's binding does not tell the table when an entity is edited. */
    _followRecord(): void {
      const context = this._oShown?.context;
      if (context && !this._shows(context)) this._updateTableCell(this, context);
    },

    _shows(context: Context): boolean {
      return this._oShown?.context === context && equal(this._oShown.values, valuesOf(context));
    },

    getContentToRender(): Control | null {
      return this.getAggregation<Control | null>("_content");
    },

    getAccessibilityInfo(): unknown {
      return (
        (this.getContentToRender() as { getAccessibilityInfo?(): unknown } | null)?.getAccessibilityInfo?.() ?? null
      );
    },
  },
);

const valuesOf = (context: Context): object => ({ ...context.getObject() });

function attributeOf(column: HierarchyColumn | null, objectType: unknown): string | null | undefined {
  const attributes = column?.getAttributes() ?? [];
  if (!attributes.length) return column?.getAttribute();
  return attributes.findLast((entry) => entry.getObjectTypeKey() === String(objectType))?.getAttribute();
}

declare global {
  interface VekTypes {
    "vek.gantt.control.Cell": Cell;
  }
}

export default Cell;
