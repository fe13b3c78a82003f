import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type ShapeConfig from "../config/Shape";
import type DefBase from "../def/DefBase";
import type { DataSetEntry, Datum, ShapeOwner } from "../drawingRecords";
import library from "../library";
import Format from "../misc/Format";
import Utility from "../misc/Utility";
import attribute, { type Row } from "./attribute";
import bindingParts, { type BindingPart } from "./bindingParts";
import isNumeric from "./isNumeric";

export type Time = string | Date | null | undefined;
export type Anchors = Record<"startPoint" | "endPoint", { x: number; y: number; height: number }>;
export type Extent = Record<"left" | "right" | "y" | "height", number>;

const NUMBER_TYPES: unknown[] = ["int", "float", "number"];

interface Shape extends Declared<typeof Shape> {
  mShapeConfig: ShapeConfig;
  mChartInstance: ShapeOwner;
  /** What is to be drawn; the chart sets it before each drawing. */
  dataSet?: DataSetEntry[];
  /** The configured texts, taken apart. The chart drops it before each drawing. */
  _attributeNameBindingMap?: Record<string, BindingPart[]>;
  /** Where a shape has this, each row's data pass through it before they are drawn. */
  filterValidData?(data?: Datum[] | null): Datum[];
}

/**
 * Answers, for any datum and its row, the attributes of the SVG element that stands for it; the drawers write them.
 * What the configuration's `shapeProperties` say wins over what a shape computes, and that wins over its properties.
 */
const Shape = defineClass("vek.gantt.shape.Shape").extends(
  Element,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string" },
      category: { type: "string", defaultValue: library.shape.ShapeCategory.InRowShape },
      /** Whether a datum lasts until its end time, or is a point in time. */
      isDuration: { type: "boolean", defaultValue: false },
      /** Data outside the drawn band are drawn too. */
      isBulk: { type: "boolean", defaultValue: false },
      time: { type: "any" },
      endTime: { type: "any" },
      /** The centre line where there is no row. */
      rowYCenter: { type: "float", defaultValue: 7.5 },
      title: { type: "string", defaultValue: null },
      ariaLabel: { type: "string", defaultValue: null },
      legend: { type: "string", defaultValue: null },
      fill: { type: "string", defaultValue: "var(--vekChart1)" },
      fillOpacity: { type: "float", defaultValue: 1 },
      stroke: { type: "string", defaultValue: null },
      strokeWidth: { type: "float", defaultValue: 0 },
      strokeOpacity: { type: "float", defaultValue: 1 },
      strokeDasharray: { type: "string", defaultValue: null },
      filter: { type: "string", defaultValue: null },
      transform: { type: "string", defaultValue: null },
      clipPath: { type: "string", defaultValue: null },
      htmlClass: { type: "string", defaultValue: null },
      enableDnD: { type: "boolean", defaultValue: false },
      enableSelection: { type: "boolean", defaultValue: true },
      /** For bulk data: the names of a datum's list of periods, and of their starts and ends. */
      arrayAttribute: { type: "string", defaultValue: null },
      timeFilterAttribute: { type: "string", defaultValue: null },
      endTimeFilterAttribute: { type: "string", defaultValue: null },
    },
    abstract: true,
    aggregations: { selectedShape: { type: "vek.gantt.shape.Shape", multiple: false } },
  },
  {
    getTag: attribute.plain<string>("tag"),
    getIsDuration: attribute.plain<boolean>("isDuration"),
    getIsBulk: attribute.plain<boolean>("isBulk"),
    getTitle: attribute.plain<string | null>("title"),
    getAriaLabel: attribute.plain<string | null>("ariaLabel"),
    getLegend: attribute.plain<string | null>("legend"),
    getStroke: attribute.plain<string | null>("stroke"),
    getStrokeDasharray: attribute.plain<string | null>("strokeDasharray"),
    getFillOpacity: attribute.plain<number>("fillOpacity"),
    getStrokeOpacity: attribute.plain<number>("strokeOpacity"),
    getFilter: attribute.plain<string | null>("filter"),
    getTransform: attribute.plain<string | null>("transform"),
    getClipPath: attribute.plain<string | null>("clipPath"),
    getHtmlClass: attribute.plain<string | null>("htmlClass"),
    getEnableDnD: attribute.plain<boolean>("enableDnD"),
    getEnableSelection: attribute.plain<boolean>("enableSelection"),
    getArrayAttribute: attribute.plain<string | null>("arrayAttribute"),
    getTimeFilterAttribute: attribute.plain<string | null>("timeFilterAttribute"),
    getEndTimeFilterAttribute: attribute.plain<string | null>("endTimeFilterAttribute"),
    getStrokeWidth: attribute.plain<number>("strokeWidth"),

    getCategory(datum?: Datum | null, _timeAxis?: unknown, _rowAxis?: unknown): string {
      return this._configFirst("category", datum);
    },

    /** A timestamp or a date; by default the datum's `startTime`. */
    getTime(datum?: Datum | null, _row?: Row, ..._axes: unknown[]): Time {
      return this._isConfigured("time")
        ? this._configFirst("time", datum)
        : (datum?.startTime ?? this.getProperty("time"));
    },

    getEndTime(datum?: Datum | null, _row?: Row, ..._axes: unknown[]): Time {
      return this._isConfigured("endTime")
        ? this._configFirst("endTime", datum)
        : (datum?.endTime ?? this.getProperty("endTime"));
    },

    getFill(datum?: Datum | null, _row?: Row): string | null | undefined {
      return (this._isConfigured("fill") ? undefined : this._getPatternFill(datum)) ?? this._configFirst("fill", datum);
    },

    getRowYCenter(datum?: Datum | null, row?: Row): number {
      return row && !this._isConfigured("rowYCenter")
        ? row.y + row.rowHeight / 2
        : this._configFirst("rowYCenter", datum);
    },

    /** The point that a mark is centred on; empty where the datum has no time. */
    getRotationCenter(datum?: Datum | null, row?: Row): number[] {
      if (this._isConfigured("rotationCenter"))
        return this._configFirst<number[] | undefined>("rotationCenter", datum) ?? [];
      const center = this._getCenter(datum, row);
      return center.every(Number.isFinite) ? center : [];
    },

    /** Left and right of the band that the chart has drawn. */
    getShapeViewBoundary(): number[] | undefined {
      return this.mChartInstance?._oStatusSet?.aViewBoundary;
    },

    /** Where relationships meet the shape: at its left and its right end on the screen, whichever way time runs. */
    getRLSAnchors(datum?: Datum | null, row?: Row): Anchors | null | undefined {
      if (this._isConfigured("RLSAnchors")) return this._configFirst("RLSAnchors", datum);
      const { left, right, y, height } = this._getExtent(datum, row);
      return { startPoint: { x: left, y, height }, endPoint: { x: right, y, height } };
    },

    /** What the drawn shape covers, with the y of its middle. */
    _getExtent(datum?: Datum | null, row?: Row): Extent {
      const [start, y] = this._getCenter(datum, row);
      const [width, height] = this._getMarkSize(datum, row);
      if (!this.getIsDuration(datum, row)) return { left: start - width / 2, right: start + width / 2, y, height };
      const [end] = this._getCenter(datum, row, true);
      return { left: Math.min(start, end), right: Math.max(start, end), y, height };
    },

    /** Width and height; the width counts only for a point in time. */
    _getMarkSize(_datum?: Datum | null, _row?: Row): number[] {
      return [0, this._scale(15)];
    },

    /** The datum's start, or its end, on the row's centre line. */
    _getCenter(datum?: Datum | null, row?: Row, isEnd?: boolean): number[] {
      const time = isEnd ? this.getEndTime(datum, row) : this.getTime(datum, row);
      return [this._timeToView(time), this.getRowYCenter(datum, row)];
    },

    /** The row, or in a legend the symbol's height. */
    _getBand(row?: Row): { y: number; rowHeight: number } {
      return row ?? { y: 0, rowHeight: 2 * this.getRowYCenter() };
    },

    /** NaN for what is no time. */
    _timeToView(time: unknown): number {
      return this.mChartInstance?.getAxisTime()?.timeToView(Format.ketraTimestampToDate(time)) ?? Number.NaN;
    },

    _scale(size: number): number {
      return Utility.scaleByVekUiSize(this.mChartInstance?.getVekUiSizeClass(), size);
    },

    /** A configured pattern and colour name a definition by its id. */
    _getPatternFill(datum?: Datum | null): string | null | undefined {
      if (!this._isConfigured("pattern") || !this._isConfigured("backgroundColor")) return undefined;
      const color = String(this._configFirst("backgroundColor", datum)).replace(/^#/, "");
      const definition = ElementRegistry.byId(`pattern_${this._configFirst("pattern", datum)}_${color}`);
      return (definition as Partial<DefBase> | undefined)?.getRefString?.();
    },

    _isConfigured(name: string): boolean {
      return this.mShapeConfig?.hasShapeProperty(name) ?? false;
    },

    /** The configured value for the datum, or else the property. */
    _configFirst<Value = unknown>(name: string, datum?: Datum | null, isScaled?: boolean): Value {
      const value = this._isConfigured(name) ? this._resolve(name, datum) : this.getProperty(name);
      return isScaled && isNumeric(value) ? (this._scale(Number(value)) as Value) : value;
    },

    _resolve(name: string, datum?: Datum | null): unknown {
      const value = this.mShapeConfig.getShapeProperty(name);
      if (typeof value !== "string") return value;
      this._attributeNameBindingMap ??= {};
      const parts = this._attributeNameBindingMap;
      parts[name] ??= bindingParts(value, this.getMetadata().getProperty(name)?.type);
      return parts[name].length ? this._formatFromResolvedAttributeMap(datum, name) : value;
    },

    /** A lone reference keeps the type of its value. */
    _formatFromResolvedAttributeMap(datum: Datum | null | undefined, name: string): unknown {
      const values = (this._attributeNameBindingMap?.[name] ?? []).map(
        ({ leadingText, attributeName, attributeType }) => {
          if (!attributeName) return leadingText;
          const value = this._formatValue(
            attributeName.reduce((holder, field) => holder?.[field], datum),
            attributeType,
          );
          return leadingText ? `${leadingText}${value ?? ""}` : value;
        },
      );
      return values.length === 1 ? values[0] : values.join("");
    },

    /** Services send decimals as texts; a measure has to be a number. */
    _formatValue(value: unknown, type?: string): unknown {
      return NUMBER_TYPES.includes(type) && isNumeric(value) ? Number(value) : value;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Shape": Shape;
  }
}

export default Shape;
