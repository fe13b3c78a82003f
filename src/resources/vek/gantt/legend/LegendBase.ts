import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import log from "vek.util.log";
import type ShapeConfig from "../config/Shape";
import AxisTime from "../misc/AxisTime";
import Format from "../misc/Format";
import Utility from "../misc/Utility";
import Calendar from "../shape/cal/Calendar";
import createShape from "../shape/createShape";
import type Shape from "../shape/Shape";

interface LegendBase extends Declared<typeof LegendBase> {
  _aTimeRange: Date[];
  _aViewRange?: number[];
  _sUiSizeMode?: string;
  _oAxisTime?: AxisTime;
}

/** Draws shapes as symbols. To them it takes the place of the chart, with two days on an axis as wide as a symbol. */
const LegendBase = defineClass("vek.gantt.legend.LegendBase").extends(
  Control,
  {
    library: "vek.gantt",
    properties: {
      /** What the symbols refer to. */
      svgDefs: { type: "vek.gantt.def.SvgDefs", defaultValue: null },
      /** A symbol's size in pixels, in the compact density. */
      legendWidth: { type: "number", defaultValue: 32 },
      legendHeight: { type: "number", defaultValue: 32 },
      fontSize: { type: "number", defaultValue: 16 },
    },
    abstract: true,
  },
  {
    TIME_RANGE: Object.freeze(["20160101000000", "20160103000000"]),
    TIME: "20160102000000",

    init() {
      this._aTimeRange = this.TIME_RANGE.flatMap((time) => Format.readStrictly(time) ?? []);
    },

    onBeforeRendering() {
      this._sUiSizeMode = Utility.findVekUiSizeClass();
      this._aViewRange = [0, this.getScaledLegendWidth()];
      this._oAxisTime = new AxisTime(this._aTimeRange, this._aViewRange);
    },

    getAxisTime(): AxisTime | undefined {
      return this._oAxisTime;
    },

    getVekUiSizeClass(): string | undefined {
      return this._sUiSizeMode;
    },

    getScaledLegendWidth(): number {
      return Utility.scaleByVekUiSize(this._sUiSizeMode, this.getLegendWidth());
    },

    getScaledLegendHeight(): number {
      return Utility.scaleByVekUiSize(this._sUiSizeMode, this.getLegendHeight());
    },

    /** The shapes that can be shown. They replace those made before. */
    _instantShape(configs: ShapeConfig[]): Shape[] {
      const lifetime = this.lifetime.renew("shapes");
      return configs
        .flatMap(
          (config) => createShape.withChildren(config, this, undefined, (shape) => this._isProperShape(shape)) ?? [],
        )
        .map((shape) => lifetime.own(shape));
    },

    _isProperShape(shape: Shape): boolean {
      if (!(shape instanceof Calendar)) return shape.getTag() !== "clippath";
      log.warning("Calendar is not proper shape", `key '${shape.mShapeConfig.getKey()}'`, "ListLegend");
      return false;
    },

    _instantiateCustomerClass(className: string, _index: number, config: ShapeConfig): Shape {
      return createShape(className, config, this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.legend.LegendBase": LegendBase;
  }
}

export default LegendBase;
