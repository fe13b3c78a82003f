/*
 * Lets a number between min and max be chosen by pointer, by keys or by calls from the app.
 * Pointer positions become values in _dragTo, while keys run through `key` and mostly `reported`;
 * both ways end in setValue, which snaps, rounds and bounds the number and updates the drawn
 * handle in place. setValue fires no change events itself: its callers do, once choices.confirm
 * says there is news. A value set before the first drawing stays unchecked until
 * onBeforeRendering. The values at entry and at the start of a drag are remembered separately, for
 * Escape and for the end of the drag.
 */
import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import forwardsTo from "vek/ui/base/forwardsTo";
import heldValues from "vek/ui/base/heldValues";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import decimalsOf from "./helpers/decimalsOf";
import touch from "./helpers/touch";
import type Input from "./Input";
import "./library";
import HandleDrag from "./slider/HandleDrag";
import keyHandlers from "./slider/keyHandlers";
import sliderTooltips from "./slider/sliderTooltips";

interface Slider extends Declared<typeof sliderClass> {
  /**
   * True until the first setValue or the first drawing, whichever comes first.
   */
  _bSetValueFirstCall: boolean;
  _bRTL: boolean;
  _iLongestRangeTextWidth: number;
  /** The value's place on the track, such as "40%". */
  _sProgressValue: string;
  /** What Escape returns to. */
  _fInitialFocusValue: number;
  /** Whether the user has entered the slider and not left it yet. */
  _bEntered: boolean;
  /** The value when the drag began. */
  _fInitialValue: number;
  _oDrag: HandleDrag;
  _oInputTooltip?: { tooltip: Input; label: Control };
}

const toDrag = forwardsTo<HandleDrag>("_oDrag");

type Move = (slider: Slider) => void;

/** The handler of a key that moves the handle. */
const key = (move: Move) =>
  function (this: Slider, event: ControlEvent): void {
    // Keys pressed in a tooltip's input field belong to that field and must not move the handle.
    if (this._isInTooltipField(event)) return;
    // Done for a disabled slider as well; there only the move is held back.
    event.setMarked();
    if (event.type !== "vekplus" && event.type !== "vekminus") event.preventDefault();
    if (this.getEnabled()) move(this);
  };

const reported =
  (move: Move): Move =>
  (slider) => {
    // The move runs inside choices.confirm, which answers whether it brought news. The events then
    // carry the value as stored, after rounding and bounding, not the one asked for.
    const isNews = choices.confirm(slider, "value", () => move(slider));
    if (isNews) slider._fireChangeAndLiveChange({ value: slider.getValue() });
  };

type Handler = (this: Slider, event: ControlEvent) => void;

const up: Handler = key(reported((slider) => slider.stepUp(1)));
const down: Handler = key(reported((slider) => slider.stepDown(1)));
/**
 * The long steps are not wrapped in `reported`, since _increaseValueBy already does that; a second
 * wrapper would nest one report in another.
 */
const farUp: Handler = key((slider) => slider._increaseValueBy(slider._getLongStep()));
const farDown: Handler = key((slider) => slider._decreaseValueBy(slider._getLongStep()));
const toMin: Handler = key(reported((slider) => slider.setValue(slider.getMin())));
/**
 * Snapping could miss a maximum beside the grid: with min 0, max 10 and step 3 it would give 9.
 */
const toMax: Handler = key(reported((slider) => slider.setValue(slider.getMax(), { snapValue: false })));

const sliderClass = defineClass("vek.m.Slider").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      width: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      enabled: { type: "boolean", defaultValue: true },
      name: { type: "string", defaultValue: "" },
      min: { type: "float", defaultValue: 0 },
      max: { type: "float", defaultValue: 100 },
      /** Values lie on a grid of this width that begins at `min`. */
      step: { type: "float", defaultValue: 1 },
      value: { type: "float", group: "Data", defaultValue: 0 },
      progress: { type: "boolean", defaultValue: true },
      showHandleTooltip: { type: "boolean", defaultValue: true },
      showAdvancedTooltip: { type: "boolean", defaultValue: false },
      inputsAsTooltips: { type: "boolean", defaultValue: false },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: {
      change: { parameters: { value: { type: "float" } } },
      liveChange: { parameters: { value: { type: "float" } } },
    },
  },
  {
    aLimitSettings: ["min", "max", "step"] as readonly string[],
    aTextSettings: ["value"] as readonly string[],

    ...sliderTooltips,

    init() {
      this._oDrag = new HandleDrag(this);
      this._bSetValueFirstCall = true;
      this._bRTL = Configuration.current.getRTL();
      this._iLongestRangeTextWidth = 0;
      this._sProgressValue = "0%";
    },

    onBeforeRendering() {
      // From here on setValue checks what it is given, even if it was never called before.
      this._bSetValueFirstCall = false;
      if (!this._validateProperties()) {
        // Fits the value again on each drawing, because the bounds or the step may have changed
        // since. If they contradict each other, the value and the progress stay as they were.
        this.setValue(this.getValue());
        this._sProgressValue = `${Math.max(this._getPercentOfValue(this.getValue()), 0)}%`;
      }
      // A drawing while the handle has the focus must not replace the value that Escape returns
      // to.
      if (!this._hasFocus()) this._rememberEntry();
      this._prepareTooltips();
    },

    onAfterRendering() {
      if (!this.getShowAdvancedTooltip()) return;
      this._recalculateStyles();
      this._updateAdvancedTooltipDom(this.getValue());
    },

    /** @returns Whether there is a problem. */
    _validateProperties(): boolean {
      // Equal bounds count as a problem too: _getPercentOfValue divides by their difference. If
      // both checks fail, only the first is logged.
      const problem =
        (this.getMin() >= this.getMax() && "min must be less than max") ||
        (this.getStep() <= 0 && "step must be greater than 0");
      if (problem) log.warning(`Property ${problem}`, null, String(this));
      return Boolean(problem);
    },

    /** The first value is taken as it is, since the bounds may be set after it; the first drawing checks it. */
    setValue<This>(this: This, given?: number | null, options?: { snapValue?: boolean } | boolean): This {
      const slider = this as Slider;
      if (slider._bSetValueFirstCall) {
        slider._bSetValueFirstCall = false;
        slider.setProperty("value", given, true);
        return this;
      }
      // Null, undefined, NaN and the infinities are logged and leave the former value in place.
      if (typeof given !== "number" || !Number.isFinite(given)) {
        log.error("Error:", '"fNewValue" needs to be a finite number on ', String(slider));
        return this;
      }
      const former = slider.getValue();
      // Only an options object can turn snapping off, and it does so even when it lacks
      // `snapValue`. A bare boolean leaves snapping on, whichever it is.
      const snaps = typeof options !== "object" || options.snapValue;
      slider.setProperty("value", slider._fit(snaps ? slider._snap(given) : given), true);
      // Compares stored values: with min 0 and step 1, setting 4.3 on a slider at 4 stores 4 again
      // and leaves the DOM alone.
      if (slider.getValue() !== former) slider.setDomValue(slider.toFixed(slider.getValue()));
      return this;
    },

    /** Rounds a value and keeps it within the bounds, which may have more decimals than the grid. */
    _fit(given: number): number {
      // Applied twice, as rounding can lead out of the range again: with min 0, max 2.5 and step
      // 1, 2.5 is rounded to 3 and then brought back to 2.5.
      const bound = (value: number) => Math.max(Math.min(value, this.getMax()), this.getMin());
      return bound(Number(this.toFixed(bound(given))));
    },

    // Goes to the nearest grid point, and halves go up: with min 0 and step 5, 12 becomes 10 and
    // 12.5 becomes 15. A step of zero or less leaves the value as it is. The result may lie
    // outside the bounds, which _fit corrects.
    _snap(value: number): number {
      const step = this.getStep();
      const remainder = step > 0 ? Math.abs((value - this.getMin()) % step) : 0;
      return remainder && remainder * 2 >= step ? value + step - remainder : value - remainder;
    },

    stepUp<This>(this: This, count?: number): This {
      const slider = this as Slider;
      const steps = slider._validateStep(count);
      // Without snapping, a value beside the grid moves by exact steps from where it stands; the
      // bounds still hold.
      slider.setValue(slider._moveBy(slider.getValue(), steps * slider.getStep()), { snapValue: false });
      return this;
    },

    stepDown<This>(this: This, count?: number): This {
      const slider = this as Slider;
      // Validated before the sign is turned, so that a missing count means one step down and a
      // faulty one means none.
      slider.stepUp(-slider._validateStep(count));
      return this;
    },

    /** On the way down a maximum beside the grid stands for the point that would come next. */
    _moveBy(value: number, amount: number): number {
      const [min, step] = [this.getMin(), this.getStep()];
      const isDownFromMax = amount < 0 && value === this.getMax();
      // With min 0, max 10 and step 3, going down from 10 starts at 12 and lands on 9, not on 7.
      // toFixed(9) removes floating-point noise before ceil: from min 1 to max 1.1 in steps of 0.1
      // the quotient is slightly above 1 and would otherwise count as 2.
      return (isDownFromMax ? min + Math.ceil(Number(((value - min) / step).toFixed(9))) * step : value) + amount;
    },

    // A missing count is 1. Fractions, null and numeric strings give 0 with a warning, so the
    // value does not move.
    _validateStep(count: unknown = 1): number {
      if (Number.isInteger(count)) return count as number;
      log.warning("The number of steps must be a whole number", null, String(this));
      return 0;
    },

    /** @param decimals By default as many as the points of the grid have. */
    toFixed(value: number, decimals?: number): string {
      // The finer of step and min decides: step 0.25 with min 0.5 gives two decimals, enough for
      // each point of the grid.
      const ofGrid = () => Math.max(...[this.getStep(), this.getMin()].map(this.getDecimalPrecisionOfNumber));
      return value.toFixed(Math.min(decimals ?? ofGrid(), 20));
    },

    // toFixed passes this method to map as a bare function, so it must not use `this`.
    getDecimalPrecisionOfNumber(value: number): number {
      return decimalsOf(value);
    },

    // With min -50 and max 150 the value 0 lies at 25. The fallback turns the NaN of 0 / 0 into 0,
    // for equal bounds with the value on them.
    _getPercentOfValue(value: number): number {
      return ((value - this.getMin()) / (this.getMax() - this.getMin())) * 100 || 0;
    },

    // Keeps the drawn parts in step with the value without a new drawing. Before the first one
    // there is no handle, and nothing is done, not even to _sProgressValue, which
    // onBeforeRendering works out.
    setDomValue(text: string): void {
      const handle = this.getDomRef("handle");
      if (!handle) return;
      this._sProgressValue = `${Math.min(Math.max(this._getPercentOfValue(Number(text)), 0), 100)}%`;
      handle.style[this._bRTL ? "right" : "left"] = this._sProgressValue;
      handle.setAttribute("aria-valuenow", text);
      if (handle.hasAttribute("title")) handle.title = text;
      this.getDomRef("progress")?.style.setProperty("width", this._sProgressValue);
      this.getDomRef("input")?.setAttribute("value", text);
      if (this.getShowAdvancedTooltip()) this._updateAdvancedTooltipDom(Number(text));
    },

    // A key press is a finished choice, so it fires both events at once; a drag fires liveChange
    // on the way and change at its end.
    _fireChangeAndLiveChange(parameters: object): void {
      this.fireEvent("change", parameters);
      this.fireEvent("liveChange", parameters);
    },

    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef("handle");
    },

    _hasFocus(): boolean {
      return document.activeElement === this.getFocusDomRef();
    },

    // Further focus events during the same visit keep the value remembered at its start.
    _enter(): void {
      if (!this._bEntered) this._rememberEntry();
      this._bEntered = true;
    },

    _rememberEntry(): void {
      this._fInitialFocusValue = this.getValue();
    },

    /** Escape returns to what the model has said last, which may be another record's. */
    updateProperty(name: string): void {
      // Compared before and after, so an update that only echoes the user's own choice leaves the
      // value for Escape alone.
      const former = String(this.getProperty(name));
      Control.prototype.updateProperty.call(this, name);
      if (this.aTextSettings.includes(name) && String(this.getProperty(name)) !== former) this._rememberEntry();
    },

    onfocusin(_event: ControlEvent) {
      this.$("TooltipsContainer").addClass("vekMSliderHandleTooltipsShow");
      this._enter();
    },

    onfocusout(event: ControlEvent) {
      // Focus that moves on to another part of the slider does not count as leaving.
      if (dom.containsOrEquals(this.getDomRef(), event.relatedTarget)) return;
      this.$("TooltipsContainer").removeClass("vekMSliderHandleTooltipsShow");
      this._bEntered = false;
    },

    // Finger and mouse

    ontouchstart(event: ControlEvent): void {
      event.setMarked();
      const isSecondFinger = touch.countContained(event.touches, this.getId()) > 1;
      // A second finger and mouse buttons other than the main one, whose number is 0, start no
      // drag.
      if (this._isInTooltipField(event) || isSecondFinger || !this.getEnabled() || event.button) return;
      choices.begin(this);
      this._oDrag.begin(event);
    },

    _ontouchmove: toDrag("onMove"),
    _ontouchend: toDrag("onEnd"),
    _recalculateStyles: toDrag("measure"),

    getClosestHandleDomRef(_event: ControlEvent): HTMLElement | null {
      return this.getDomRef("handle");
    },

    _beginDrag(_handle: HTMLElement | null): void {
      this._fInitialValue = this.getValue();
    },

    _dragTo(pageX: number): void {
      const isNews = this._chooseByPointer(() => this.setValue(this._getValueAt(pageX)));
      if (isNews) this.fireLiveChange({ value: this.getValue() });
    },

    /** @returns Whether that is news. */
    _chooseByPointer(move?: () => void): boolean {
      // What stands for no value is none to come back to.
      if (heldValues.isMissing(this, "value")) this._fInitialValue = NaN;
      return choices.confirm(this, "value", move);
    },

    _getValueAt(pageX: number): number {
      // With min 20 and max 60 a share of 0.25 gives 30. From right to left the value is mirrored
      // between the bounds, giving 50.
      const measured = this._oDrag.shareAt(pageX) * (this.getMax() - this.getMin()) + this.getMin();
      return this._bRTL ? this._convertValueToRtlMode(measured) : measured;
    },

    _convertValueToRtlMode(value: number): number {
      return this.getMax() - value + this.getMin();
    },

    _takeBackDrag(): void {
      // NaN means that there was no value before the drag, so there is nothing to restore.
      // Snapping is off because the former value may lie beside the grid.
      if (!Number.isNaN(this._fInitialValue)) this.setValue(this._fInitialValue, { snapValue: false });
    },

    _leave: toDrag("end"),

    _endDrag(): void {
      // NaN differs from every number, so a drag that began without a value fires change wherever
      // it ends.
      if (this.getValue() !== this._fInitialValue) this.fireChange({ value: this.getValue() });
    },

    ontap(event: ControlEvent): void {
      event.setMarked();
    },

    // Keys

    ...keyHandlers({ up, down, farUp, farDown, toMin, toMax }),

    onvektabnext(): void {
      // Tabbing makes the present value the one that Escape returns to.
      this._rememberEntry();
    },

    onvektabprevious(): void {
      this.onvektabnext();
    },

    onvekescape(event: ControlEvent): void {
      // An Escape with nothing to take back stays unmarked, so that a surrounding control can
      // still act on it.
      if (event.isMarked() || this.getValue() === this._fInitialFocusValue) return;
      event.setMarked();
      // Apps have heard of each step, and would keep the last one.
      reported((slider) => slider.setValue(slider._fInitialFocusValue, { snapValue: false }))(this);
    },

    /** A tenth of the track, in whole steps. */
    _getLongStep(): number {
      // With min 0, max 100 and step 3 this is 9, three whole steps. A short track still moves by
      // one step: max 4 with step 1 gives 1.
      return Math.max(Math.round((this.getMax() - this.getMin()) / 10 / this.getStep()), 1) * this.getStep();
    },

    _increaseValueBy(amount: number): void {
      // Snaps, unlike stepUp, so a long step ends on the grid or at a bound even if it began
      // beside the grid.
      reported((slider) => slider.setValue(slider._moveBy(slider.getValue(), amount)))(this);
    },

    _decreaseValueBy(amount: number): void {
      this._increaseValueBy(-amount);
    },

    exit() {
      this._oInputTooltip?.tooltip.destroy();
      this._oInputTooltip?.label.destroy();
      this._oInputTooltip = undefined;
    },
  },
);

EnabledPropagator.call(sliderClass.prototype);

/** Picks a number by a handle on a track. */
const Slider = Object.assign(sliderClass, { _CONSTANTS: sliderTooltips._CONSTANTS });

declare global {
  interface VekTypes {
    "vek.m.Slider": Slider;
  }
}

export default Slider;
