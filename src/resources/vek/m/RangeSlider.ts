/*
 * Extends the slider to a pair of values, with `value` kept equal to the lower one. Keys,
 * dragging, the tooltip fields and Escape each work out a wanted range and hand it to `setRange`.
 * That method checks it, has `_storeRange` put it in order and store it, and has `_showRange`
 * write it into the existing nodes. Events are fired by the callers, not by `setRange`, so setting
 * a range by code stays silent. A drag begins with `_beginDrag`, which remembers the range that
 * `_dragTo`, `_endDrag` and `_takeBackDrag` refer to.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import InvisibleText from "vek/ui/core/InvisibleText";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import getText from "./helpers/getText";
import type Input from "./Input";
import Slider from "./Slider";
import keyHandlers from "./slider/keyHandlers";

interface HandleParts {
  label: InvisibleText;
  tooltip?: Input;
}

interface RangeSlider extends Declared<typeof RangeSlider> {
  _mHandleTooltip: { start: HandleParts; end: HandleParts };
  _oRangeLabel: InvisibleText;
  /** What Escape returns to. */
  _aInitialFocusRange: number[];
  /**
   * What a drag started from: `_takeBackDrag` restores it, and `_endDrag` compares with it.
   */
  _aRangeBeforeDrag: number[];
  /** 0 for the start, 1 for the end. */
  _iDraggedHandle: number;
}

const base = Slider.prototype;
const RANGE = { parameters: { range: { type: "float[]" } } } as const;

/** Whether an amount is a distance, or the place to go to. */
type Way = "by" | "to";
type Handler = (event: ControlEvent) => void;

/**
 * Builds a key handler. The amount is asked for at each key press, so a changed step or bound
 * counts at once. Keys typed in a tooltip field are left to that field, while a disabled slider
 * still consumes the key without moving.
 */
const key = (way: Way, amountOf: (slider: RangeSlider) => number): Handler =>
  function (this: RangeSlider, event) {
    if (this._isInTooltipField(event)) return;
    event.preventDefault();
    event.setMarked();
    if (!this.getEnabled()) return;
    this._updateSliderValues(amountOf(this), event.target, way);
    this._fireChangeAndLiveChange({ range: this.getRange() });
  };

const up = key("by", (slider) => slider.getStep());
const down = key("by", (slider) => -slider.getStep());
const farUp = key("by", (slider) => slider._getLongStep());
const farDown = key("by", (slider) => -slider._getLongStep());
const toMin: Handler = key("to", (slider) => slider.getMin());
const toMax: Handler = key("to", (slider) => slider.getMax());

/** Picks a range by two handles, neither of which passes the other. `value` is the start of the range. */
const RangeSlider = defineClass("vek.m.RangeSlider").extends(
  Slider,
  {
    library: "vek.m",
    properties: { range: { type: "float[]", group: "Data", defaultValue: [0, 100] } },
    events: { ...({ change: RANGE, liveChange: RANGE } as object) },
  },
  {
    aTextSettings: ["value", "range"] as readonly string[],

    init() {
      base.init.call(this);
      const label = (key: string) => new InvisibleText().setText(getText(key)).setParent(this, null, true);
      this._mHandleTooltip = {
        start: { label: label("RANGE_SLIDER_START_HANDLE") },
        end: { label: label("RANGE_SLIDER_END_HANDLE") },
      };
      this._oRangeLabel = label("RANGE_SLIDER_RANGE");
      this._aInitialFocusRange = this.getRange();
    },

    onBeforeRendering() {
      if (!this._validateProperties()) this._storeRange(this.getRange().map(this._fitToGrid, this));
      // As long as `_bEntered` isn't set, each drawing renews what Escape returns to, so a range
      // set by code meanwhile isn't undone by that key.
      if (!this._bEntered) this._rememberEntry();
      this._measureTooltips();
      if (!this.getInputsAsTooltips()) return;
      const { start, end } = this._mHandleTooltip;
      // The fields are created at the first drawing that needs them and then kept until `exit`.
      start.tooltip ??= this._createInputField("LeftTooltip", start.label);
      end.tooltip ??= this._createInputField("RightTooltip", end.label);
    },

    onAfterRendering() {
      this._showRange();
    },

    // Hands out a copy, so a caller that changes the array doesn't change the stored range behind
    // the property's back.
    getRange(): number[] {
      return [...this.getProperty("range")];
    },

    /** Until the first drawing the range is taken as it is, since the bounds may be set after it. */
    setRange<This>(this: This, given?: number[] | null): This {
      const slider = this as RangeSlider;
      const range: number[] = slider.validateProperty("range", given);
      // Anything but two finite numbers leaves the former range in place. A reversed pair is
      // accepted, as `_storeRange` sorts it.
      if (range.length !== 2 || !range.every(Number.isFinite)) {
        log.error("A range must be two finite numbers", null, String(slider));
        return this;
      }
      slider._storeRange(slider.bOutput ? range.map(slider._fitToGrid, slider) : range);
      slider._showRange();
      return this;
    },

    // Moves the start and pushes the end along if needed: on [20, 50], 30 gives [30, 50] and 70
    // gives [70, 70]. Without a value the start goes to the minimum.
    setValue<This>(this: This, value?: number | null): This {
      const slider = this as RangeSlider;
      const start = value ?? slider.getMin();
      slider.setRange([start, Math.max(start, slider.getRange()[1])]);
      return this;
    },

    /** The maximum can be reached even where it is off the grid. */
    _fitToGrid(value: number): number {
      return this._fit(value >= this.getMax() ? value : this._snap(value));
    },

    // Sorts the pair and keeps the width of the bar for `_showRange`: on a scale from 0 to 100,
    // [80, 20] is stored as [20, 80] with a width of 60%. The ranges are compared as strings,
    // because `getRange` returns a new array each time and two arrays would always differ by
    // identity.
    _storeRange(values: number[]): void {
      const range = [Math.min(...values), Math.max(...values)];
      const [start, end] = range.map((value) => this._getPercentOfValue(value));
      this._sProgressValue = `${end - start}%`;
      if (String(range) !== String(this.getRange())) this.setProperty("range", range, true);
      this.setProperty("value", range[0], true);
    },

    _getHandles(): (HTMLElement | null)[] {
      return [this.getDomRef("handle1"), this.getDomRef("handle2")];
    },

    _getRangeAnnouncement(): string {
      return getText("RANGE_SLIDER_RANGE_ANNOUNCEMENT", this.getRange());
    },

    // Brings handles, tooltips, bar and input up to date without a new drawing, and does nothing
    // before the first one. From right to left, places are measured from the right.
    _showRange(): void {
      if (!this.getDomRef("handle1")) return;
      const range = this.getRange();
      const places = range.map((value) => this._getPercentOfValue(value));
      const [near, far] = this._bRTL ? ["right", "left"] : ["left", "right"];
      const { start, end } = this._mHandleTooltip;
      [start, end].forEach(({ tooltip }, index) => {
        const text = this.toFixed(range[index]);
        const handle = this.$(`handle${index + 1}`).css(near, `${places[index]}%`);
        handle.attr("aria-valuenow", range[index]).filter("[title]").attr("title", text);
        // Writing the value also clears an error left by a rejected entry.
        if (this.getInputsAsTooltips()) tooltip?.setValue(text).setValueState("None");
        else this.$(index ? "RightTooltip" : "LeftTooltip").text(text);
      });
      this.$("progress")
        .css({ [near]: `${places[0]}%`, width: this._sProgressValue })
        .attr({ "aria-valuenow": range[0], "aria-valuetext": this._getRangeAnnouncement() });
      // The container spans the range: for places 20% and 70% it starts 20% from the near side and
      // ends 30% from the far one.
      this.$("TooltipsContainer").css({ [near]: `${places[0]}%`, [far]: `${100 - places[1]}%` });
      this.getDomRef("input")?.setAttribute("value", this.toFixed(range[0]));
    },

    /** @param index 0 for the start, 1 for the end. */
    _moveHandle(index: number, value: number): void {
      const [start, end] = this.getRange();
      this.setRange(index ? [start, Math.max(value, start)] : [Math.min(value, end), end]);
    },

    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef("handle1");
    },

    // Remembers which part has the focus, so that `applyFocusInfo` can return it to the same
    // handle after a new drawing. If that part no longer exists, the first handle gets it.
    getFocusInfo() {
      return { id: this.getId(), partId: document.activeElement?.id };
    },

    applyFocusInfo<This>(this: This, info?: object): This {
      const part = document.getElementById((info as { partId?: string } | undefined)?.partId ?? "");
      (part ?? (this as RangeSlider).getFocusDomRef())?.focus();
      return this;
    },

    _rememberEntry(): void {
      this._aInitialFocusRange = this.getRange();
    },

    getClosestHandleDomRef(event: ControlEvent): HTMLElement | null {
      const handles = this._getHandles();
      if (handles.includes(event.target)) return event.target;
      const [start, end] = this.getRange();
      // The middle of the range divides the two: on [20, 60], a touch at 45 takes the end, and one
      // at exactly 40 the start.
      return handles[this._getValueAt(event.targetTouches[0].pageX) > (start + end) / 2 ? 1 : 0];
    },

    _beginDrag(handle: HTMLElement | null): void {
      this._iDraggedHandle = this._getHandles().indexOf(handle);
      this._aRangeBeforeDrag = this.getRange();
    },

    _dragTo(pageX: number): void {
      const value = this._getValueAt(pageX);
      const former = this.getRange();
      const [start, end] = this._aRangeBeforeDrag;
      // Of two handles in one place, the direction tells which is meant.
      if (start === end && former[0] === former[1]) this._iDraggedHandle = value > end ? 1 : 0;
      this._moveHandle(this._iDraggedHandle, value);
      // Pointer moves that leave the range as it was stay silent.
      if (String(former) !== String(this.getRange())) this.fireEvent("liveChange", { range: this.getRange() });
    },

    _takeBackDrag(): void {
      this.setRange(this._aRangeBeforeDrag);
    },

    // `change` is fired once for the whole drag, and not at all if it ended where it began.
    _endDrag(): void {
      const range = this.getRange();
      if (String(range) !== String(this._aRangeBeforeDrag)) this.fireEvent("change", { range });
    },

    _handleInputChange(input: Input, event: VekEvent): void {
      const value = Number.parseFloat(event.getParameter("value"));
      const former = this.getRange();
      // The condition is negated so that text without a number fails too, as comparisons with NaN
      // are false. The range then stays, and the field shows the error.
      if (!(value >= this.getMin() && value <= this.getMax())) {
        input.setValueState("Error");
        return;
      }
      // What is typed holds: where it is beyond the other end, that comes along.
      const [start, end] = former;
      const isEnd = input === this._mHandleTooltip.end.tooltip;
      // On [20, 50], typing 70 as the start gives [70, 70], and typing 10 as the end gives [10,
      // 10]. A dragged handle would stop at the other instead.
      this.setRange(isEnd ? [Math.min(start, value), value] : [value, Math.max(end, value)]);
      if (String(former) !== String(this.getRange())) this._fireChangeAndLiveChange({ range: this.getRange() });
    },

    // On a handle the keys move that end, on the bar between them the whole range.

    ...keyHandlers({ up, down, farUp, farDown, toMin, toMax }),

    // For a handle, the amount changes that end alone. For any other target the whole range shifts
    // and keeps its width.
    _updateSliderValues(amount: number, target: HTMLElement, way: Way = "by"): void {
      const range = this.getRange();
      const index = this._getHandles().indexOf(target);
      if (index >= 0) {
        this._moveHandle(index, way === "to" ? amount : this._moveBy(range[index], amount));
        return;
      }
      const wanted = way === "to" ? amount - range[0] : amount;
      // The shift is cut off where either end meets its bound. With bounds 0 and 100, moving [20,
      // 50] to the maximum asks for 80 but gets 50, hence [70, 100]; moving it by -30 gets -20,
      // hence [0, 30].
      const shift = Math.min(Math.max(wanted, this.getMin() - range[0]), this.getMax() - range[1]);
      this.setRange(range.map((value) => value + shift));
    },

    /** With nothing to take back, the key also reaches the dialog around. */
    onvekescape(event: ControlEvent): void {
      if (event.isMarked() || String(this.getRange()) === String(this._aInitialFocusRange)) return;
      event.setMarked();
      this.setRange(this._aInitialFocusRange)._fireChangeAndLiveChange({ range: this.getRange() });
    },

    exit() {
      base.exit.call(this);
      const { start, end } = this._mHandleTooltip;
      // The tooltip fields are missing if they were never needed, so each part is destroyed only
      // if it exists.
      for (const part of [start.label, start.tooltip, end.label, end.tooltip, this._oRangeLabel]) part?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.RangeSlider": RangeSlider;
  }
}

export default RangeSlider;
