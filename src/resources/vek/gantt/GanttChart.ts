/*
 * Joins a hidden tree table and helpers for records, layout, zoom, drawing and selection into one
 * control. The table supplies rows and scrolling, and its events make the chart forget records or
 * ask `_oDrawing` for a redraw. For the properties in `EFFECTS`, `setProperty` suppresses
 * rendering and runs their entry, which may redraw, drop the viewport's band or lay the rows out
 * anew. The helpers live in fields that `init` fills, so the other methods rely on it having run.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import handOverAggregation from "vek/ui/core/util/handOverAggregation";
import Column from "vek/ui/table/Column";
import TreeTable from "vek/ui/table/TreeTable";
import type { SelectionChange } from "./chart/applyClick";
import Drawing from "./chart/Drawing";
import KeyFocus from "./chart/KeyFocus";
import measured from "./chart/measured";
import PaperPlan from "./chart/PaperPlan";
import Pointer from "./chart/Pointer";
import RelationshipSelection from "./chart/RelationshipSelection";
import Relationships from "./chart/Relationships";
import RowLayout from "./chart/RowLayout";
import RowRecords from "./chart/RowRecords";
import RowSelection from "./chart/RowSelection";
import Schemes from "./chart/Schemes";
import ShapeDrag from "./chart/ShapeDrag";
import ShapeInstances from "./chart/ShapeInstances";
import ShapeSelection from "./chart/ShapeSelection";
import TimeZoom from "./chart/TimeZoom";
import Uids from "./chart/Uids";
import Viewport from "./chart/Viewport";
import type { StatusSet } from "./drawingRecords";
import GanttChartBase from "./GanttChartBase";
import type AxisTime from "./misc/AxisTime";

interface GanttChart extends Declared<typeof GanttChart> {
  /** Lies under the drawing, and gives it rows, scroll bars and the selection of rows. */
  _oTT: TreeTable;
  /**
   * In this class only the schemes are replaced after `init`, so read `_oSchemes` from the chart
   * instead of keeping a reference.
   */
  _oSchemes: Schemes;
  _oShapes: ShapeInstances;
  _oUids: Uids;
  _oRecords: RowRecords;
  _oRows: RowLayout;
  _oRelationships: Relationships;
  _oTimeZoom: TimeZoom;
  _oViewport: Viewport;
  _oDrawing: Drawing;
  _oSelection: ShapeSelection;
  _oRelationshipSelection: RelationshipSelection;
  _oRowSelection: RowSelection;
  _oPointer: Pointer;
  _oKeyFocus: KeyFocus;
  _oDrag: ShapeDrag;
  /** The drawn band, which shapes and calendars read. */
  readonly _oStatusSet: StatusSet | null;
}

/**
 * The table does not tell the two multiple modes apart. `MultiToggle` is also what `_createTable`
 * starts with, which matches the default `MultiWithKeyboard` before any effect has run.
 */
const TABLE_MODES = {
  MultiWithKeyboard: "MultiToggle",
  Multiple: "MultiToggle",
  Single: "Single",
  None: "None",
} as const;

const redraw = (chart: GanttChart) => chart._oDrawing.request();

/** With the time scale, the calendars and the place of the scroll bar. */
function redrawAll(chart: GanttChart): void {
  chart._oViewport.dropBand();
  redraw(chart);
}

function reconfigure(chart: GanttChart): void {
  chart._oSchemes = new Schemes(chart);
  chart._layOutAnew();
}

/** What follows when a property has been set. These are applied to the drawing, without rendering the control again. */
const EFFECTS: Record<string, (chart: GanttChart) => void> = {
  enableCursorLine: (chart) => chart._oPointer.hideCursorLine(),
  enableNowLine: redraw,
  enableVerticalLine: redraw,
  selectionMode: (chart) => chart._oTT.setSelectionMode(TABLE_MODES[chart.getSelectionMode()]),
  mode: reconfigure,
  objectTypes: reconfigure,
  chartSchemes: reconfigure,
  shapeDataNames: reconfigure,

  shapes(chart) {
    // The layers of the old shapes are taken out before the new instances are built. The closing
    // `reconfigure` brings new schemes, row heights and the redraw.
    chart._oDrawing.layers.remove(chart.getDomRef("svg"));
    chart._oShapes.build(chart.getShapes());
    chart._oViewport.dropBand();
    reconfigure(chart);
  },

  baseRowHeight(chart) {
    // Reads the bare property, since `getBaseRowHeight` falls back to the inferred height and
    // would fix that in the table once the property is cleared.
    chart._oTT.setRowHeight(chart.getProperty("baseRowHeight"));
  },

  timeAxis(chart) {
    chart._oTimeZoom.configure();
    redrawAll(chart);
  },

  locale(chart) {
    chart.getAxisTime().setLocale(chart.getLocale());
    redrawAll(chart);
  },
};

/** Draws the shapes of a tree's rows along a time axis. Only what is in view is drawn, so plans can be large. */
const GanttChart = defineClass("vek.gantt.GanttChart").extends(
  GanttChartBase,
  {
    library: "vek.gantt",
    aggregations: { _treeTable: { type: "vek.ui.table.TreeTable", multiple: false, visibility: "hidden" } },
  },
  {
    init() {
      measured("GanttChart init", "function", () => {
        // The base class works through this field, so its methods serve the chart itself just as
        // they serve a control that holds one.
        this._oGanttChart = this;
        this._createTable();
        this._oSchemes = new Schemes(this);
        this._oShapes = this.lifetime.own(new ShapeInstances(this));
        this._oUids = new Uids();
        this._oRecords = new RowRecords(this);
        this._oRows = new RowLayout(this);
        this._oRelationships = new Relationships(this);
        this._oTimeZoom = new TimeZoom(this);
        this._oViewport = new Viewport(this);
        this._oDrawing = new Drawing(this);
        this._oSelection = new ShapeSelection(this);
        this._oRelationshipSelection = new RelationshipSelection(this);
        this._oRowSelection = new RowSelection(this);
        this._oPointer = new Pointer(this);
        this._oKeyFocus = new KeyFocus(this);
        this._oDrag = new ShapeDrag(this);
        new PaperPlan(this);
      });
    },

    _createTable(): void {
      const table = new TreeTable(`${this.getId()}-table`, {
        visibleRowCountMode: "Auto",
        minAutoRowCount: 1,
        selectionBehavior: "RowOnly",
        selectionMode: "MultiToggle",
        columnHeaderVisible: false,
        columns: [new Column()],
      });
      this._oTT = table;
      this._shareRowHeights(table);
      table.onvscroll = () => {
        // Read before the rows change, after which it would cost a layout.
        const scrollPosition = table.getDomRef("vsb")?.scrollTop ?? 0;
        // The handler on the instance hides the inherited one, so that is called explicitly, and
        // first: `_onVSbScroll` reports the first visible row, which has to be the new one.
        TreeTable.prototype.onvscroll.call(table);
        this._onVSbScroll(scrollPosition);
      };
      table.attachEvent("_rowsChanged", () => {
        this._oRecords.forget();
        this._oRecords.watchModel();
      });
      table.attachEvent("_rowsUpdated", () => redraw(this));
      table.attachToggleOpenState((event) => this.fireTreeTableToggleEvent(event.getParameters()));
      table.addEventDelegate({
        onAfterRendering: () => {
          // The table can render without the chart, so its attachments have a lifetime of their
          // own, renewed at each of its renderings.
          this._oViewport.attach(this.lifetime.renew("table"));
          this._oKeyFocus.takeOver();
          redraw(this);
        },
      });
      this.setAggregation("_treeTable", table);
    },

    /** Makes a table's rows as tall as the chart draws them. */
    _shareRowHeights(table: TreeTable): void {
      // `_collectRowHeights` is replaced on this one table. Its own measurements are taken through
      // the prototype, as calling the instance's method would recurse, and `collectHeights` turns
      // them into the heights used.
      table._bVariableRowHeightEnabled = true;
      table._collectRowHeights = () =>
        this._oRows.collectHeights(TreeTable.prototype._collectRowHeights.call(table), table.getFirstVisibleRow());
    },

    setProperty<This>(this: This, name: string, value: unknown, suppress?: boolean): This {
      const chart = this as GanttChart;
      const before = chart.mProperties[name];
      // The stored value is compared after the base has set it, and by identity, so an array
      // altered in place does not count as changed. The time axis is the exception: setting the
      // same object again runs its effect, so changes inside it are taken up.
      GanttChartBase.prototype.setProperty.call(chart, name, value, suppress || name in EFFECTS);
      if (chart.mProperties[name] !== before || name === "timeAxis") EFFECTS[name]?.(chart);
      return this;
    },

    setTimeZoomRate<This>(this: This, rate?: number | null): This {
      const chart = this as GanttChart;
      // The rate is handed to `_oTimeZoom` instead of being stored here. The callback drops the
      // band only if `apply` returns true, but updates the drawing either way.
      chart._oTimeZoom.setRate(chart.validateProperty("timeZoomRate", rate), () => {
        if (chart._oTimeZoom.apply()) chart._oViewport.dropBand();
        chart._oDrawing.update();
      });
      return this;
    },

    /** The property, or else what the table has made of a row. */
    getBaseRowHeight(): number {
      return this.getProperty("baseRowHeight") || this._oRows.inferredHeight;
    },

    getAxisTime(): AxisTime {
      return this._oTimeZoom.axis;
    },

    getVekUiSizeClass(): string | undefined {
      return this._oDrawing.sizeClass;
    },

    /** Whether a row in view has a chart expanded under it. */
    isRowExpanded(): boolean {
      return this._oRows.drawn.some((record) => record.index > 0);
    },

    /** Takes a horizontal scroll position as the chart's own. @returns It as a fraction of what can be scrolled. */
    updateLeftOffsetRate(position: number, fullWidth?: number): number {
      // With a full width of 3000 and a viewport of 1000 there are 2000 pixels to scroll, so
      // position 500 is a quarter of the way.
      return this._oViewport.updateOffsetRate(
        position,
        (fullWidth ?? this._oTimeZoom.fullWidth) - this._oViewport.width,
      );
    },

    _getIdByShapeId(key: string): string | undefined {
      // `hasOwn` keeps a key such as `constructor` from finding an inherited member.
      return Object.hasOwn(this._oShapes.byKey, key) ? this._oShapes.byKey[key].getId() : undefined;
    },

    updateRelationships(): void {
      // The selection adopts what has just been read, so the reading comes first.
      this._oRelationships.read();
      this._oRelationshipSelection.adopt();
      redraw(this);
    },

    /** Unbinding ends in this. */
    destroyRelationships<This>(this: This): This {
      (this as GanttChart).updateRelationships();
      return this;
    },

    /** The relationships that are known stay until the service has answered. */
    refreshRelationships(): void {
      this._oRelationships.request();
    },

    _readAnew(): void {
      this._oRecords.forget();
      this.updateRelationships();
      this.fireEvent("_entitiesChanged");
    },

    _layOutAnew(): void {
      // Records go first, so that the table's new heights come from fresh ones; listeners are told
      // once the table has been updated.
      this._oRecords.forget();
      this._oTT._updateRowHeights();
      this.fireEvent("_rowHeightsChanged");
      redraw(this);
    },

    onAfterRendering() {
      const lifetime = this.lifetime.renew("rendering");
      this._oPointer.attach(lifetime);
      this._oKeyFocus.attach(lifetime);
      // A ResizeObserver also reports once when it starts observing, so a resize redraw follows
      // each rendering as well. The direct call below does not wait for it.
      const observer = lifetime.own(new ResizeObserver(() => lifetime.frame("resize", () => redrawAll(this))));
      observer.observe(this.getDomRef("svg-ctn") as Element);
      redrawAll(this);
    },

    onThemeChanged(): void {
      redrawAll(this);
    },

    _onVSbScroll(scrollPosition: number): void {
      if (!this._oDrawing.isPending) this._oViewport.followRows();
      this.fireVerticalScroll({ scrollSteps: this._oTT.getFirstVisibleRow(), scrollPosition });
    },

    /** @param rowIndex -1 for none. */
    _hoverRow(rowIndex: number): void {
      // The table counts slots from its first visible row: row 12 with row 10 on top is slot 2. No
      // row has to stay -1, not become -11.
      const slot = rowIndex < 0 ? -1 : rowIndex - this._oTT.getFirstVisibleRow();
      this._oTT._setHoveredRow(slot);
      this.fireEvent("_rowHovered", { slot });
    },

    /** What a screen reader calls a row. Only a table beside the chart names them. */
    _nameRow(_rowIndex: number): string {
      return "";
    },

    _reportSelection({ shapes, relationships }: SelectionChange, originEvent: Event): void {
      if (shapes || relationships) this._oDrawing.drawSelection();
      if (shapes) this.fireShapeSelectionChange({ originEvent });
      if (relationships) this.fireRelationshipSelectionChange({ originEvent });
    },

    _expandCharts(isExpand: boolean, schemeKeys: string[], rowIndices?: number[] | null): void {
      // An empty list means no rows; only null or undefined falls back to the selected ones.
      this._oRecords.expand(isExpand, schemeKeys, rowIndices ?? this._oTT.getSelectedIndices());
      this._layOutAnew();
    },

    exit() {
      this._oRecords.stopWatching();
    },
  },
);

Object.defineProperty(GanttChart.prototype, "_oStatusSet", {
  // Read from the viewport each time, so no outdated band is kept here. Without a setter,
  // assigning to it throws in a module.
  get(this: GanttChart) {
    return this._oViewport.band;
  },
});

// The chart's `rows` are passed on to its table, which is looked up per chart because this is set
// up once on the prototype.
handOverAggregation(GanttChart.prototype, "rows", (chart) => chart._oTT);

declare global {
  interface VekTypes {
    "vek.gantt.GanttChart": GanttChart;
  }
}

export default GanttChart;
