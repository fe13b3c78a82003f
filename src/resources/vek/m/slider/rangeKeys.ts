import type { ControlEvent } from "vek.util.events";
import type RangeSlider from "../RangeSlider";

/** Whether an amount is a distance, or the place to go to. */
type Way = "by" | "to";
type Handler = (event: ControlEvent) => void;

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

/** The keyboard of a range slider. On a handle the keys move that end, on the bar between them the whole range. */
const rangeKeys = {
  onvekincrease: up,
  onvekplus: up,
  onvekdecrease: down,
  onvekminus: down,
  onvekincreasemodifiers: farUp,
  onvekpageup: farUp,
  onvekdecreasemodifiers: farDown,
  onvekpagedown: farDown,
  onvekhome: toMin,
  onvekend: toMax,

  _updateSliderValues(this: RangeSlider, amount: number, target: HTMLElement, way: Way = "by"): void {
    const range = this.getRange();
    const index = this._getHandles().indexOf(target);
    if (index >= 0) {
      this._moveHandle(index, way === "to" ? amount : range[index] + amount);
      return;
    }
    const wanted = way === "to" ? amount - range[0] : amount;
    const shift = Math.min(Math.max(wanted, this.getMin() - range[0]), this.getMax() - range[1]);
    this.setRange(range.map((value) => value + shift));
  },

  /** With nothing to take back, the key also reaches the dialog around. */
  onvekescape(event: ControlEvent): void {
    const slider = this as unknown as RangeSlider;
    if (event.isMarked()) return;
    if (String(slider.getRange()) !== String(slider._aInitialFocusRange)) event.setMarked();
    slider.setRange(slider._aInitialFocusRange)._fireChangeAndLiveChange({ range: slider.getRange() });
  },
};

export default rangeKeys;
