/*
 * Shows progress as a filled bar and keeps it up to date without drawing it anew.
 * setPercentValue() checks and stores the value, then _moveFill() changes classes, ARIA values and
 * width on the existing nodes and animates the fill. setDisplayValue() likewise writes straight to
 * the nodes. The helpers for class and texts are shared with the renderer, so that a bar that was
 * updated and one that was drawn look the same.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import log from "vek.util.log";
import getText from "./helpers/getText";
import stateText from "./helpers/stateText";

interface ProgressIndicator extends Declared<typeof ProgressIndicator> {
  /**
   * The last animation of the fill, running or finished; it is undefined until the value first
   * changes on a rendered bar.
   */
  _oAnimation?: Animation;
}

/**
 * A constant speed: from 20 to 70 percent takes 50 * 20 = 1000 milliseconds.
 */
const MILLISECONDS_PER_PERCENT = 20;

/** A bar that is filled as far as a task has come. */
const ProgressIndicator = defineClass("vek.m.ProgressIndicator").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      enabled: { type: "boolean", defaultValue: true },
      state: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      displayValue: { type: "string" },
      /** From 0 to 100; anything else counts as 0. */
      percentValue: { type: "float", group: "Data", defaultValue: 0 },
      showValue: { type: "boolean", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      height: { type: "vek.ui.core.CSSSize" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
    },
  },
  {
    setPercentValue<This>(this: This, given?: number | null): This {
      const indicator = this as ProgressIndicator;
      // Null, NaN and numbers out of range fail here: 150 logs a warning and is stored as 0, not
      // as 100.
      const isValid = typeof given === "number" && given >= 0 && given <= 100;
      if (!isValid) log.warning(`${this}: percentValue (${given}) is not correct! Setting the default percentValue:0.`);
      const [former, percent] = [indicator.getPercentValue(), isValid ? given : 0];
      // The former value is read before the new one is stored, as the animation starts from it. An
      // unchanged value starts no animation.
      if (percent !== former) indicator.setProperty("percentValue", percent, true)._moveFill(former);
      return this;
    },

    _moveFill(former: number): void {
      const bar = this.getDomRef("bar");
      // Not rendered yet; the renderer will write the stored value.
      if (!bar) return;
      const percent = this.getPercentValue();
      const root = this.$()
        .removeClass("vekMPIValueMax vekMPIValueMin vekMPIValueNormal vekMPIValueGreaterHalf")
        .addClass(`${this._getCSSClassByPercentValue(percent)} vekMPIAnimate`)
        .attr({ "aria-valuenow": Math.round(percent), "aria-valuetext": this._getAriaValueText() });
      // A fill that is under way goes on from where it is.
      const start = this._oAnimation?.playState === "running" ? getComputedStyle(bar).width : `${former}%`;
      // With animations turned off the duration is 0, but the animation still runs, so that its
      // end removes the class as usual.
      const duration = Configuration.current.getAnimation() ? Math.abs(percent - former) * MILLISECONDS_PER_PERCENT : 0;
      // Detached before finish(), or the end of the old animation would take away the class that
      // the new one has just been given. The starting width above has to be read before this too,
      // because finishing jumps to the end.
      if (this._oAnimation) this._oAnimation.onfinish = null;
      this._oAnimation?.finish();
      // The lasting width. The animation only lies over it and leaves it in force when it ends.
      bar.style.width = `${percent}%`;
      this._oAnimation = bar.animate({ width: [start, `${percent}%`] }, duration);
      this._oAnimation.onfinish = () => root.removeClass("vekMPIAnimate");
    },

    setDisplayValue<This>(this: This, text?: string | null): This {
      const indicator = (this as ProgressIndicator).setProperty("displayValue", text, true);
      // Changes both copies of the text, the one in the fill and the one in the rest of the bar.
      indicator
        .$()
        .attr("aria-valuetext", indicator._getAriaValueText())
        .find(".vekMPIText")
        .text(indicator._getShownText());
      return this;
    },

    _getShownText(): string {
      // Hides the visible text only; the ARIA text still contains the display value.
      return this.getShowValue() ? this.getDisplayValue() : "";
    },

    // 0 gives the minimum class, 50 still the normal one alone, 50.5 the normal one with the mark
    // for more than half, and 100 the maximum with that mark.
    _getCSSClassByPercentValue(percent: number): string {
      if (percent === 0) return "vekMPIValueMin";
      if (percent <= 50) return "vekMPIValueNormal";
      return `${percent === 100 ? "vekMPIValueMax" : "vekMPIValueNormal"} vekMPIValueGreaterHalf`;
    },

    _getAriaValueText(given: { sText?: string; fPercent?: number; sStateText?: string } = {}): string {
      // Without a display value, 45.6 is read as "46%". An empty sText falls through to the next
      // choice, whereas an fPercent of 0 is kept.
      const text = given.sText || this.getDisplayValue() || `${Math.round(given.fPercent ?? this.getPercentValue())}%`;
      // An empty state text is dropped, so no blank trails behind.
      return [text, given.sStateText || this._getStateText()].filter(Boolean).join(" ");
    },

    _getStateText(): string {
      return stateText(this.getState());
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return {
        role: "progressbar",
        type: getText("ACC_CTR_TYPE_PROGRESS"),
        description: getText("ACC_CTR_STATE_PROGRESS", [Math.round(this.getPercentValue())]),
        focusable: this.getEnabled(),
        enabled: this.getEnabled(),
      };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ProgressIndicator": ProgressIndicator;
  }
}

export default ProgressIndicator;
