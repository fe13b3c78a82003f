import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type TreeTable from "vek/ui/table/TreeTable";
import type { DraggingData } from "./chart/ShapeDrag";
import type { Id, SelectedShape } from "./chart/ShapeSelection";
import type ChartScheme from "./config/ChartScheme";
import type Hierarchy from "./config/Hierarchy";
import type Mode from "./config/Mode";
import type ObjectType from "./config/ObjectType";
import type Shape from "./config/Shape";
import type ToolbarScheme from "./config/ToolbarScheme";
import "./def/SvgDefs";
import "./def/cal/CalendarDefs";
import type { Datum, RowInfo, ZoomInfo } from "./drawingRecords";
import type GanttChart from "./GanttChart";
import library from "./library";

interface GanttChartBase extends Declared<typeof GanttChartBase> {
  /** The control that draws: the chart itself, or the one beside the table. */
  _oGanttChart: GanttChart;
  /** The table that the rows are bound to. */
  _oTT: TreeTable;
}

const { config } = library;
const listOf = <Item>(defaultValue: Item[] = []) => ({ type: "any[]" as Holding<Item[]>, defaultValue });
const holding = <Value>() => ({ type: "object" as Holding<Value> });

/** Stands for all levels; a service has to be given a number. */
const DEEPEST_LEVEL = 99;

const withOrigin = { parameters: { originEvent: holding<object>() } };
const pointerEvent = {
  parameters: {
    /** The row under the pointer, or the line of an expanded chart. */
    objectInfo: holding<RowInfo>(),
    /** The row that this belongs to. */
    leadingRowInfo: holding<RowInfo>(),
    /** In milliseconds since 1970. */
    timestamp: { type: "float" },
    svgId: { type: "string" },
    svgCoordinate: holding<{ x: number; y: number }>(),
    effectingMode: { type: "string" },
    originEvent: holding<MouseEvent | KeyboardEvent>(),
  },
} as const;

/** What all Gantt charts offer. Selecting by these methods fires no events; those are for what the user does. */
const GanttChartBase = defineClass("vek.gantt.GanttChartBase").extends(
  Control,
  {
    library: "vek.gantt",
    abstract: true,
    properties: {
      width: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      height: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      enableCursorLine: { type: "boolean", defaultValue: true },
      enableNowLine: { type: "boolean", defaultValue: true },
      enableVerticalLine: { type: "boolean", defaultValue: true },
      /** It is raised where the plan horizon would not fill the chart. */
      timeZoomRate: { type: "float", defaultValue: 1 },
      mode: { type: "string", defaultValue: config.DEFAULT_MODE_KEY },
      selectionMode: { type: "vek.gantt.SelectionMode", defaultValue: "MultiWithKeyboard" },
      selectionPanelSize: { type: "vek.ui.core.CSSSize", defaultValue: "30%" },
      hierarchyKey: { type: "string", defaultValue: config.DEFAULT_HIERARCHY_KEY },
      /** In pixels. Without it rows are as tall as the table makes them. */
      baseRowHeight: { type: "int", group: "Appearance", defaultValue: null },
      svgDefs: { type: "vek.gantt.def.SvgDefs", defaultValue: null },
      timeAxis: { type: "vek.gantt.config.TimeAxis", defaultValue: config.DEFAULT_TIME_AXIS },
      modes: listOf<Mode>(config.DEFAULT_MODES),
      toolbarSchemes: listOf<ToolbarScheme>(config.DEFAULT_GANTTCHART_TOOLBAR_SCHEMES),
      hierarchies: listOf<Hierarchy>(config.DEFAULT_HIERARCHYS),
      objectTypes: listOf<ObjectType>(config.DEFAULT_OBJECT_TYPES),
      chartSchemes: listOf<ChartScheme>(config.DEFAULT_CHART_SCHEMES),
      locale: { type: "vek.gantt.config.Locale", defaultValue: config.DEFAULT_LOCALE_CET },
      /** The members of a row's object that hold lists of shape data. */
      shapeDataNames: listOf<string>(),
      shapes: listOf<Shape>(),
    },
    aggregations: {
      /** Bound without a template, like `relationships`: the chart reads the bound objects itself. */
      rows: { singularName: "row", bindable: "bindable", _doesNotRequireFactory: true },
      relationships: { singularName: "relationship", bindable: "bindable", _doesNotRequireFactory: true },
      calendarDef: { type: "vek.gantt.def.cal.CalendarDefs", multiple: false, bindable: "bindable" },
    },
    events: {
      ganttChartSwitchRequested: { parameters: { hierarchyKey: { type: "string" } } },
      splitterResize: {
        parameters: {
          id: { type: "string" },
          oldSizes: { type: "int[]" as Holding<number[]> },
          newSizes: { type: "int[]" as Holding<number[]> },
          zoomInfo: holding<ZoomInfo | null>(),
        },
      },
      /** The position in pixels, and as a fraction of what can be scrolled; both from the left. */
      horizontalScroll: { parameters: { scrollSteps: { type: "int" }, leftOffsetRate: { type: "float" } } },
      /** The first visible row, and the position in pixels. */
      verticalScroll: { parameters: { scrollSteps: { type: "int" }, scrollPosition: { type: "float" } } },
      chartMouseOver: pointerEvent,
      chartClick: pointerEvent,
      chartDoubleClick: pointerEvent,
      chartRightClick: pointerEvent,
      chartDragEnter: withOrigin,
      chartDragLeave: { parameters: { ...withOrigin.parameters, draggingSource: holding<DraggingData>() } },
      rowSelectionChange: withOrigin,
      relationshipSelectionChange: withOrigin,
      shapeSelectionChange: withOrigin,
      /** The chart moves nothing: the application changes its data, or leaves them. */
      shapeDragEnd: {
        parameters: {
          ...withOrigin.parameters,
          sourceShapeData: { type: "object[]" as Holding<DraggingData["sourceShapeData"]> },
          sourceSvgId: { type: "string" },
          targetData: holding<NonNullable<DraggingData["targetData"]>>(),
          targetSvgId: { type: "string" },
        },
      },
      treeTableToggleEvent: {
        parameters: { rowIndex: { type: "int" }, rowContext: { type: "object" }, expanded: { type: "boolean" } },
      },
    },
  },
  {
    /** Opens or closes charts under rows; without indices, under the selected ones. */
    handleExpandChartChange(isExpand: boolean, chartSchemeKeys: string[], rowIndices?: number[] | null): void {
      this._oGanttChart?._expandCharts(isExpand, chartSchemeKeys, rowIndices);
    },

    /** Opens or closes all rows. */
    _expandTree(isExpand: boolean): void {
      const table = this._oTT;
      if (isExpand) table.expandToLevel(DEEPEST_LEVEL);
      // Collapsing takes a table to its top; a chart beside it follows only a scroll.
      else table.setFirstVisibleRow(0).collapseAll();
    },

    notifySourceChange(): void {},

    _setLargeDataScrolling(_isLarge?: boolean): void {},

    /** Nothing while the chart has no width. */
    getZoomInfo(): ZoomInfo | null {
      const { _oViewport: viewport, _oTimeZoom: zoom } = this._oGanttChart;
      return viewport.width > 0 ? zoom.measure(viewport.width) : null;
    },

    /** Scrolls to the start. With an end the span is zoomed to fill the chart; without either, the initial horizon. */
    jumpTo(start?: Date | null, end?: Date | null): void {
      this._oGanttChart._oTimeZoom.jumpTo(start, end);
      this._oGanttChart._oDrawing.update();
    },

    /** For the user's zooming: what is in the middle of the chart stays there. */
    _zoomByHand(rate: number): void {
      const { _oViewport: viewport, _oTimeZoom: zoom } = this._oGanttChart;
      if (viewport.width > 0) zoom.zoomAround(viewport.middleTime);
      this.setTimeZoomRate(rate);
    },

    /** Takes over a drag that has begun in another chart. */
    setDraggingData(data?: DraggingData | null): void {
      this._oGanttChart._oDrag.take(data);
    },

    getSelectedShapes(): SelectedShape[] {
      return this._oGanttChart._oSelection.list();
    },

    getSelectedRows(): RowInfo[] {
      return this._oGanttChart._oRowSelection.list();
    },

    getSelectedRelationships(): Datum[] {
      return this._oGanttChart._oRelationshipSelection.list();
    },

    /** The records of all rows that the table has, in view or not. */
    getAllRowData(): RowInfo[] {
      return this._oGanttChart._oRecords.all().filter((record) => !record.index);
    },

    /** Without ids no shape stays selected. */
    selectShapes<This extends GanttChartBase>(this: This, ids?: Id[] | null, isExclusive?: boolean): This {
      const chart = this._oGanttChart;
      if (isExclusive || !ids?.length) chart._oSelection.clear();
      chart._oSelection.addByIds(ids ?? []);
      chart._oDrawing.drawSelection();
      return this;
    },

    /** Without ids, all. The same holds for rows and relationships. */
    deselectShapes<This extends GanttChartBase>(this: This, ids?: Id[] | null): This {
      const chart = this._oGanttChart;
      if (ids?.length) chart._oSelection.removeByIds(ids);
      else chart._oSelection.clear();
      chart._oDrawing.drawSelection();
      return this;
    },

    selectRows<This extends GanttChartBase>(this: This, ids?: Id[] | null, isExclusive?: boolean): This {
      if (isExclusive) this.deselectRows();
      this._oGanttChart._oRowSelection.setByIds(ids ?? [], true);
      return this;
    },

    deselectRows<This extends GanttChartBase>(this: This, ids?: Id[] | null): This {
      if (ids?.length) this._oGanttChart._oRowSelection.setByIds(ids, false);
      else this._oGanttChart._oRowSelection.clear();
      return this;
    },

    /** The rows with all their shapes, also those that the user could not select. */
    selectRowsAndShapes<This extends GanttChartBase>(this: This, ids?: Id[] | null, isExclusive?: boolean): This {
      const chart = this._oGanttChart;
      if (isExclusive || !ids?.length) this.deselectRows().deselectShapes();
      this.selectRows(ids);
      chart._oSelection.addAllOfRows(ids ?? []);
      chart._oDrawing.drawSelection();
      return this;
    },

    selectRelationships<This extends GanttChartBase>(this: This, ids?: Id[] | null, isExclusive?: boolean): This {
      const chart = this._oGanttChart;
      if (isExclusive || !ids?.length) chart._oRelationshipSelection.clear();
      chart._oRelationshipSelection.setByIds(ids ?? [], true);
      chart._oDrawing.drawSelection();
      return this;
    },

    deselectRelationships<This extends GanttChartBase>(this: This, ids?: Id[] | null): This {
      const chart = this._oGanttChart;
      if (ids?.length) chart._oRelationshipSelection.setByIds(ids, false);
      else chart._oRelationshipSelection.clear();
      chart._oDrawing.drawSelection();
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.GanttChartBase": GanttChartBase;
  }
}

export default GanttChartBase;
