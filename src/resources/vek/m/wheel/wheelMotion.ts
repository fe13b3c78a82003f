import Configuration from "vek/ui/core/Configuration";
import type TimePickerSlider from "../TimePickerSlider";

const SNAP_DURATION = 160;
const SNAP_FRAME = 16;
const INERTIA = { tick: 25, friction: 0.9, leastSpeed: 0.05 };
const CYCLE_MARGIN = 200;

/** How a wheel's column runs on, and snaps to an entry. */
const wheelMotion = {
  _isMoving(this: TimePickerSlider): boolean {
    return this._animating || this._animatingSnap || Boolean(this._bIsDrag);
  },

  /** @returns The position taken: a cyclic column wraps around, another stops at its ends. */
  _moveColumn(this: TimePickerSlider, wanted: number): number {
    const container = this._getSliderContainerDomRef();
    const [view, repeat] = [container.offsetHeight, this._getContentRepeat()];
    const list = this._getVisibleItems().length * repeat * this._getItemHeightInPx();
    const position = this.getIsCyclic()
      ? this._getUpdatedCycleScrollTop(view, list, wanted, view + CYCLE_MARGIN, repeat)
      : Math.min(Math.max(wanted, this._minScrollTop ?? 0), this._maxScrollTop ?? 0);
    container.scrollTop = position;
    return position;
  },

  /** @param initialSpeed In pixels a millisecond, downwards. */
  _animateScroll(this: TimePickerSlider, initialSpeed: number): void {
    let [speed, position] = [initialSpeed, this._getSliderContainerDomRef().scrollTop];
    this._haltMotion();
    this._clearInterval();
    this._animating = true;
    this._intervalId = window.setInterval(() => {
      if (!this.getDomRef()) {
        this._haltMotion();
        return;
      }
      const wanted = position - speed * INERTIA.tick;
      position = this._moveColumn(wanted);
      speed = this.getIsCyclic() || position === wanted ? speed * INERTIA.friction : 0;
      if (Math.abs(speed) < INERTIA.leastSpeed) this._snapTo(this._getEntryInFrame());
    }, INERTIA.tick);
  },

  _snapTo(this: TimePickerSlider, entry: number): void {
    const container = this._getSliderContainerDomRef();
    const [start, from] = [performance.now(), container.scrollTop];
    const distance = entry * this._getItemHeightInPx() - this._selectionOffset - from;
    const frame = () => {
      const share = Configuration.current.getAnimation() ? (performance.now() - start) / SNAP_DURATION : 1;
      if (share >= 1) this._finishMotion();
      else {
        container.scrollTop = from + distance * share;
        this.lifetime.start("snap", SNAP_FRAME, frame);
      }
    };
    this._haltMotion();
    this._iSelectedIndex = entry;
    this._animatingSnap = true;
    this.lifetime.start("snap", 0, frame);
  },

  /** Moves the selection by so many items; a step that is under way is completed first. */
  _offsetValue(this: TimePickerSlider, count: number): void {
    this._finishMotion();
    const entry = this._iSelectedItemIndex + count;
    const exists = this.getIsCyclic() || (entry >= 0 && entry < this._getVisibleItems().length);
    if (exists && this.getDomRef()) this._snapTo(entry);
  },

  /** As `_offsetValue`, but goes as far as it can. */
  _offsetSlider(this: TimePickerSlider, count: number): void {
    this._finishMotion();
    const [before, after] = [this._iSelectedItemIndex, this._getVisibleItems().length - 1 - this._iSelectedItemIndex];
    this._offsetValue(this.getIsCyclic() ? count : Math.min(Math.max(count, -before), after));
  },

  /** Selects at once what the column was heading for, or passing. */
  _finishMotion(this: TimePickerSlider): void {
    if (this._animating && this.getDomRef()) this._iSelectedIndex = this._getEntryInFrame();
    else if (!this._animatingSnap) return;
    this._haltMotion();
    this._scrollerSnapped(this._iSelectedIndex);
  },

  _stopAnimation(this: TimePickerSlider): void {
    this._finishMotion();
    this._clearInterval();
  },

  /** Leaves the column where it is, and the value as it was. */
  _haltMotion(this: TimePickerSlider): void {
    if (this._animating) this._clearInterval();
    this.lifetime.cancel("snap");
    this._animating = this._animatingSnap = false;
  },

  _clearInterval(this: TimePickerSlider): void {
    clearInterval(this._intervalId ?? undefined);
    this._intervalId = null;
    this._bWheelScrolling = false;
    this._aWheelDeltas = [];
  },
};

export default wheelMotion;
