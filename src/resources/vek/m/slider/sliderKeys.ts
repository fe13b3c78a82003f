/*
 * Maps the keys of a slider to changes of its value. The key wrapper filters and marks the event
 * and stops at a disabled slider; the reported wrapper fires events only if the value really
 * changed. Escape goes back to the value that the tab handlers noted.
 */
import type { ControlEvent } from "vek.util.events";
import type Slider from "../Slider";

type Move = (slider: Slider) => void;

/** The handler of a key that moves the handle. */
const key = (move: Move) =>
  function (this: Slider, event: ControlEvent): void {
    if (this._isInTooltipField(event)) return;
    event.setMarked();
    // Plus and minus keep the browser's default action.
    if (event.type !== "vekplus" && event.type !== "vekminus") event.preventDefault();
    if (this.getEnabled()) move(this);
  };

const reported =
  (move: Move): Move =>
  (slider) => {
    const former = slider.getValue();
    move(slider);
    if (slider.getValue() !== former) slider._fireChangeAndLiveChange({ value: slider.getValue() });
  };

type Handler = (this: Slider, event: ControlEvent) => void;

const up: Handler = key(reported((slider) => slider.stepUp(1)));
const down: Handler = key(reported((slider) => slider.stepDown(1)));
/**
 * Not wrapped in reported, because _increaseValueBy reports by itself and the change would be
 * fired twice.
 */
const farUp: Handler = key((slider) => slider._increaseValueBy(slider._getLongStep()));
const farDown: Handler = key((slider) => slider._decreaseValueBy(slider._getLongStep()));
const toMin: Handler = key(reported((slider) => slider.setValue(slider.getMin())));
/**
 * The maximum need not lie on a step: from 0 in steps of 3, a maximum of 10 falls between 9 and
 * 12.
 */
const toMax: Handler = key(reported((slider) => slider.setValue(slider.getMax(), { snapValue: false })));

/** The keyboard of a slider. */
const sliderKeys = {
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

  onvektabnext(this: Slider): void {
    this._fInitialFocusValue = this.getValue();
  },

  onvektabprevious(this: Slider): void {
    this.onvektabnext();
  },

  onvekescape(this: Slider, event: ControlEvent): void {
    // With nothing to take back the event stays unmarked, for handlers further out.
    if (event.isMarked() || this.getValue() === this._fInitialFocusValue) return;
    event.setMarked();
    this.setValue(this._fInitialFocusValue, { snapValue: false });
  },

  /** A tenth of the track, in whole steps. */
  _getLongStep(this: Slider): number {
    // From 0 to 100 by 3 this is 3 steps, so 9; from 0 to 4 by 1 it rounds to 0 steps and is
    // raised to one.
    return Math.max(Math.round((this.getMax() - this.getMin()) / 10 / this.getStep()), 1) * this.getStep();
  },

  _increaseValueBy(this: Slider, amount: number): void {
    reported((slider) => slider.setValue(slider.getValue() + amount))(this);
  },

  _decreaseValueBy(this: Slider, amount: number): void {
    this._increaseValueBy(-amount);
  },
};

export default sliderKeys;
