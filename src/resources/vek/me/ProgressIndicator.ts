import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import duration from "./duration";
import "./library";

interface ProgressIndicator extends Declared<typeof ProgressIndicator> {
  oBar: JQuery;
  /** Marks 100 percent when the bar goes beyond. */
  oEnd: JQuery;
  /** Stands for 100 percent. */
  oBox: JQuery;
}

const MILLISECONDS_PER_POINT = 20;

const timeBetween = (from: number, to: number) => duration(Math.abs(to - from) * MILLISECONDS_PER_POINT);

/**
 * A progress bar that can go beyond 100 percent.
 * @deprecated Drawn only below compatibility version 1.16; use `vek.m.ProgressIndicator`.
 */
const ProgressIndicator = defineClass("vek.me.ProgressIndicator").extends(
  Control,
  {
    library: "vek.me",
    deprecated: true,
    properties: {
      enabled: { type: "boolean", group: "Behavior", defaultValue: true },
      barColor: { type: "vek.ui.core.BarColor", group: "Appearance", defaultValue: "NEUTRAL" },
      displayValue: { type: "string", group: "Appearance", defaultValue: "0%" },
      percentValue: { type: "int", group: "Data", defaultValue: 0 },
      showValue: { type: "boolean", group: "Appearance", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
    },
  },
  {
    setPercentValue(percent?: number | null): ProgressIndicator {
      const old = this.getPercentValue();
      this.setProperty("percentValue", percent && Math.max(percent, 0), true);
      const value = this.getPercentValue();
      this._stopMoving();
      if (this.oBar.length === 0) return this;
      this.$().attr({ "aria-valuenow": value, "aria-valuemax": Math.max(value, 100) });
      if (old > 100 === value > 100) this._moveFrom(old, value);
      else {
        const goOn = () => (value > 100 ? this.setEndBar() : this.setEndBarGoesBack());
        this.oBar.animate({ width: "100%" }, timeBetween(old, 100), "linear", goOn);
      }
      return this;
    },

    /** The second half of a way across 100, upwards. */
    setEndBar(): void {
      this._moveFrom(100, this.getPercentValue());
    },

    /** The second half of a way across 100, downwards. */
    setEndBarGoesBack(value = 0): void {
      this._moveFrom(100, value);
    },

    /** @param scale The value that the box and the marker are laid out for. */
    _moveFrom(from: number, scale: number): void {
      const value = this.getPercentValue();
      const time = timeBetween(from, value);
      const boxWidth = this._getBoxWidth(scale);
      this.oBox.css("width", boxWidth);
      this.oEnd.attr("class", this._getEndClass(scale)).animate({ [this._getStartSide()]: boxWidth }, time, "linear");
      this.oBar.animate({ width: `${value}%` }, time, "linear");
    },

    /** Above 100 the box shrinks, so that the bar just fills the control. */
    _getBoxWidth: (value: number): string => `${value > 100 ? 10000 / value : 100}%`,
    _getEndClass: (value: number): string => (value > 100 ? "vekUIMeProgIndEnd" : "vekUIMeProgIndEndHidden"),
    _getStartSide: (): string => (Configuration.current.getRTL() ? "right" : "left"),

    _stopMoving(): void {
      this.oBar = this.$("bar").stop(true);
      this.oEnd = this.$("end").stop(true);
      this.oBox = this.$("box");
    },

    onBeforeRendering() {
      this._stopMoving();
    },

    exit() {
      this._stopMoving();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.me.ProgressIndicator": ProgressIndicator;
  }
}

export default ProgressIndicator;
