/*
 * Lets the user rate by pointer or keyboard and shows the result as a filled share of a row of
 * stars. A press puts listeners on the document, moves only preview the rating under the pointer,
 * and the release stores it. Keys store a new rating directly. In both cases `choices` decides
 * whether the change counts, and the display is brought up to date through a CSS variable without
 * a new drawing. A set start value means that a touch is under way, so each way out of a touch has
 * to clear it.
 */
import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import jQuery from "vek/ui/thirdparty/jquery";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import getText from "./helpers/getText";
import ValueTouch from "./helpers/ValueTouch";
import "./library";

interface RatingIndicator extends Declared<typeof RatingIndicator> {
  /** The rating when the present touch began. */
  _fStartValue?: number;
  /**
   * Made anew when a touch begins. It tells a finger from a mouse, and a choice from a movement
   * that is not one.
   */
  _oTouch: ValueTouch;
  /**
   * Both proxies are kept for the life of the control, because `off` must get the same functions
   * that `on` got.
   */
  _touchEndProxy: (event: ControlEvent) => void;
  _touchMoveProxy: (event: ControlEvent) => void;
}

/**
 * The listeners sit on the document, so a release outside the stars still ends the touch. The
 * `.vekMRI` suffix is a jQuery namespace.
 */
const END = "touchend.vekMRI touchcancel.vekMRI mouseup.vekMRI";
const MOVE = "touchmove.vekMRI mousemove.vekMRI";
/** The share of the first star's width that still means none. */
const NO_STAR = 0.2;

function claim(event: ControlEvent): void {
  event.setMarked();
}

/** Shows a rating as a row of stars, and lets the user set it. */
const RatingIndicator = defineClass("vek.m.RatingIndicator").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      value: { type: "float", group: "Data", defaultValue: 0, bindable: "bindable" },
      /** The number of stars. */
      maxValue: { type: "int", defaultValue: 5 },
      visualMode: { type: "vek.m.RatingIndicatorVisualMode", defaultValue: "Full" },
      enabled: { type: "boolean", defaultValue: true },
    },
    associations: {
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
    },
    events: {
      change: { parameters: { value: { type: "float" } } },
      liveChange: { parameters: { value: { type: "float" } } },
    },
  },
  {
    aLimitSettings: ["maxValue"] as readonly string[],
    aTextSettings: ["value"] as readonly string[],

    init() {
      this._touchEndProxy = (event) => this._ontouchend(event);
      this._touchMoveProxy = (event) => this._ontouchmove(event);
    },

    onBeforeRendering() {
      // The renderer reads the value next, so it must be in range by now. `true` keeps this from
      // asking for another drawing.
      this.setProperty("value", this._clamp(this.getValue()), true);
    },

    /** A value out of range waits for the next drawing, since `maxValue` may be set after it. */
    setValue<This>(this: This, value?: number | null): This {
      const rating = (this as RatingIndicator).setProperty("value", value, true);
      // With five stars, 3 is shown at once, while 7 stays stored as 7 until `onBeforeRendering`
      // makes it 5. The value is read back because the argument may be null.
      if (rating._clamp(rating.getValue()) === rating.getValue()) rating._updateUI(rating.getValue(), false);
      else rating.invalidate();
      return this;
    },

    _clamp(value: number): number {
      // The lower bound is applied last, so even a negative `maxValue` gives 0.
      return Math.max(Math.min(value, this.getMaxValue()), 0);
    },

    _getStep(): number {
      return this.getVisualMode() === "Half" ? 0.5 : 1;
    },

    /** How much of the row is filled. */
    _getShare(value: number): string {
      // With five stars in "Half" mode, 3.3 becomes round(6.6) * 0.5 = 3.5 and fills 70%; in the
      // other modes it becomes 3 and fills 60%.
      const shown = Math.round(value / this._getStep()) * this._getStep();
      // The divisor is at least 1, so a row without stars does not divide by zero.
      return `${(100 * shown) / Math.max(this.getMaxValue(), 1)}%`;
    },

    _describe(value: number): string {
      return getText("ACC_CTR_STATE_RATING", [value, this.getMaxValue()]);
    },

    /** @param isHover Whether the value is only the one under the pointer. */
    _updateUI(value: number, isHover: boolean): void {
      const root = this.getDomRef();
      root?.style.setProperty("--vekMRIShare", this._getShare(value));
      root?.classList.toggle("vekMRIHovered", isHover);
      // A preview leaves the ARIA values alone, so they keep telling the stored rating.
      if (!isHover) this.$().attr({ "aria-valuenow": value, "aria-valuetext": this._describe(value) });
    },

    ontouchstart(event: ControlEvent) {
      if (!this.getEnabled() || event.button) return;
      event.setMarked();
      // A further press during a touch is marked but starts nothing, or the listeners would be
      // added twice.
      if (this._fStartValue !== undefined) return;
      this._fStartValue = this.getValue();
      choices.begin(this);
      this._oTouch = new ValueTouch(event);
      jQuery(document).on({ [END]: this._touchEndProxy, [MOVE]: this._touchMoveProxy } as never);
      // A mouse shows the preview at once; a finger shows none until it has moved in a way that
      // `follow` accepts.
      if (!this._oTouch.isFinger) this._updateUI(this._calculateSelectedValue(event), true);
    },

    _ontouchmove(event: ControlEvent): void {
      if (event.isMarked("delayedMouseEvent") || !this.getEnabled() || !this._oTouch.follow(event)) return;
      this._updateUI(this._calculateSelectedValue(event), true);
    },

    _ontouchend(event: ControlEvent): void {
      if (event.isMarked("delayedMouseEvent")) return;
      if (!this._oTouch.isChoice(event)) {
        this._leave();
        choices.takeBack(this);
        return;
      }
      // The touch ends before the choice is confirmed, so the listeners are gone by the time the
      // app hears of the change.
      this._endTouch();
      const take = () => this.setProperty("value", this._calculateSelectedValue(event), true);
      const isNews = this.getEnabled() && choices.confirm(this, "value", take);
      // This also takes the preview away when the choice was not accepted, and it runs before the
      // events, so handlers find the display up to date.
      this._updateUI(this.getValue(), false);
      if (isNews) this._reportChange();
    },

    /** Without a choice. */
    _leave(): void {
      if (this._fStartValue === undefined) return;
      this._endTouch();
      this._updateUI(this.getValue(), false);
    },

    // `exit` needs this too, since listeners on the document would otherwise outlive the control.
    _endTouch(): void {
      jQuery(document).off({ [END]: this._touchEndProxy, [MOVE]: this._touchMoveProxy } as never);
      this._fStartValue = undefined;
    },

    ontouchend: claim,
    ontouchcancel: claim,

    ontap(event: ControlEvent) {
      if (this.getEnabled()) claim(event);
    },

    // Five stars in a box 100 pixels wide, pointer 47 pixels in: 2.35 stars, which gives 3, or 2.5
    // in "Half" mode. At 3 pixels it is 0.15 stars, below `NO_STAR`, and gives 0.
    _calculateSelectedValue(event: ControlEvent): number {
      const box = this.getDomRef()?.getBoundingClientRect();
      if (!box?.width) return this.getValue();
      // When a touch ends, its finger is listed in `changedTouches`; a mouse event has its own
      // `pageX`. Subtracting `scrollX` gives viewport coordinates, like those of the box.
      const x = (event.changedTouches?.[0] ?? event).pageX - scrollX;
      const stars = ((Configuration.current.getRTL() ? box.right - x : x - box.left) / box.width) * this.getMaxValue();
      return stars < NO_STAR ? 0 : this._clamp(Math.ceil(stars / this._getStep()) * this._getStep());
    },

    onvekincrease(event: ControlEvent) {
      this._setByKey(event, this.getValue() + this._getStep());
    },

    onvekdecrease(event: ControlEvent) {
      this._setByKey(event, this.getValue() - this._getStep());
    },

    onvekhome(event: ControlEvent) {
      this._setByKey(event, 0);
    },

    onvekend(event: ControlEvent) {
      this._setByKey(event, this.getMaxValue());
    },

    onvekselect(event: ControlEvent) {
      // From the top rating the next step goes round to 0, so one key can reach all the steps.
      this._setByKey(event, this.getValue() === this.getMaxValue() ? 0 : this.getValue() + this._getStep());
    },

    _setByKey(event: ControlEvent, wanted: number): void {
      if (!this.getEnabled()) return;
      if (choices.confirm(this, "value", () => this.setValue(this._clamp(wanted)))) this._reportChange();
      // The key is used up even if the rating stays as it was, so the page does not scroll at
      // either end of the row.
      event.preventDefault();
      event.stopPropagation();
    },

    onkeydown(event: ControlEvent) {
      // Codes 52 and 100, the two keys for 4, both give 4. A letter such as A, code 65, gives 17
      // and is turned away below.
      const digit = event.which - (event.which >= KeyCodes.NUMPAD_0 ? KeyCodes.NUMPAD_0 : KeyCodes.DIGIT_0);
      const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
      if (!this.getEnabled() || isShortcut || !(digit >= 0 && digit <= 9)) return;
      choices.confirm(this, "value", () => this.setValue(this._clamp(digit)));
    },

    _reportChange(): void {
      const value = this.getValue();
      this.fireLiveChange({ value });
      this.fireChange({ value });
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return {
        role: "slider",
        type: getText("ACC_CTR_TYPE_RATING"),
        description: this._describe(this.getValue()),
        focusable: this.getEnabled(),
        enabled: this.getEnabled(),
      };
    },

    exit() {
      this._endTouch();
    },
  },
);

EnabledPropagator.call(RatingIndicator.prototype);

declare global {
  interface VekTypes {
    "vek.m.RatingIndicator": RatingIndicator;
  }
}

export default RatingIndicator;
