/*
 * Moves a slider's handle with a finger or the mouse. The press measures the track, notes the
 * pointer's offset and the starting value, and listens on the document, so the drag goes on
 * outside the slider. Each move turns the page position into a value and fires liveChange if that
 * differs. The release stops the listening and fires change if the value is no longer the starting
 * one.
 */
import jQuery from "vek/ui/thirdparty/jquery";
import type { ControlEvent } from "vek.util.events";
import touch from "../helpers/touch";
import type Slider from "../Slider";

const END = "touchend.vekMSlider touchcancel.vekMSlider mouseup.vekMSlider";

/** How finger and mouse move a slider. */
const sliderDrag = {
  ontouchstart(this: Slider, event: ControlEvent): void {
    event.setMarked();
    const isSecondFinger = touch.countContained(event.touches, this.getId()) > 1;
    if (this._isInTooltipField(event) || isSecondFinger || !this.getEnabled() || event.button) return;
    const { identifier, pageX } = event.targetTouches[0];
    // Later events are matched to this touch, so other fingers on the screen do not move the
    // handle.
    this._iActiveTouchId = identifier;
    this._followPointer(event);

    this._recalculateStyles();
    // Needs the fresh measurements from the line before. With the root's offset it adds up to the
    // left edge of the track.
    this._fDiffX = this._fSliderPaddingLeft;
    const handle = this.getClosestHandleDomRef(event);
    const isOnHandle = event.target === handle;
    if (!isOnHandle) this.lifetime.start("focus", 0, () => handle?.focus({ preventScroll: true }));
    this._enter();
    // Must come before _dragTo below, or a press on the bare track would count its new value as
    // the starting one and fire no change.
    this._beginDrag(handle);
    this.$("inner").addClass("vekMSliderPressed");
    // A handle that is taken off its middle does not jump.
    if (isOnHandle) this._fDiffX += pageX - (handle.getBoundingClientRect().left + scrollX) - this._fHandleWidth / 2;
    else this._dragTo(pageX);
  },

  _followPointer(this: Slider, start: ControlEvent): void {
    const isFinger = start.originalEvent?.type === "touchstart";
    const moves = `touchmove.vekMSlider${isFinger ? "" : " mousemove.vekMSlider"}`;
    const listeners = { [moves]: this._ontouchmove.bind(this), [END]: this._ontouchend.bind(this) } as never;
    // A press that never saw its release would otherwise leave its listeners behind.
    this._fnEndDrag?.();
    jQuery(document).on(listeners);
    // The same bound functions are handed back, so listeners of other sliders under this namespace
    // stay.
    this._fnEndDrag = () => jQuery(document).off(listeners);
  },

  _ontouchmove(this: Slider, event: ControlEvent): void {
    event.setMarked();
    event.preventDefault();
    const point = this._findPointer(event);
    if (point && this.getEnabled()) this._dragTo(point.pageX);
  },

  _ontouchend(this: Slider, event: ControlEvent): void {
    event.setMarked();
    if (!this._findPointer(event)) return;
    this._fnEndDrag?.();
    this.$("inner").removeClass("vekMSliderPressed");
    this._endDrag();
  },

  _beginDrag(this: Slider, _handle: HTMLElement | null): void {
    this._fInitialValue = this.getValue();
  },

  _endDrag(this: Slider): void {
    if (this.getValue() !== this._fInitialValue) this.fireChange({ value: this.getValue() });
  },

  ontap(event: ControlEvent): void {
    event.setMarked();
  },

  /** The finger or mouse that drags, if the event is about it. */
  _findPointer(this: Slider, event: ControlEvent): { pageX: number } | undefined {
    if (event.isMarked("delayedMouseEvent") || event.button) return undefined;
    return event.changedTouches ? touch.find(event.changedTouches, this._iActiveTouchId) : event;
  },

  _getValueAt(this: Slider, pageX: number): number {
    // Not limited to 0 to 1: a pointer beyond the track gives a share outside it.
    const share = (pageX - this._fDiffX - this._fSliderOffsetLeft) / this._fSliderWidth;
    // From 20 to 60, a share of 0.25 measures 30; from right to left that becomes 60 - 30 + 20 =
    // 50.
    const measured = share * (this.getMax() - this.getMin()) + this.getMin();
    return this._bRTL ? this._convertValueToRtlMode(measured) : measured;
  },

  _dragTo(this: Slider, pageX: number): void {
    const former = this.getValue();
    this.setValue(this._getValueAt(pageX));
    if (this.getValue() !== former) this.fireLiveChange({ value: this.getValue() });
  },

  _convertValueToRtlMode(this: Slider, value: number): number {
    return this.getMax() - value + this.getMin();
  },

  getClosestHandleDomRef(this: Slider, _event: ControlEvent): HTMLElement | null {
    return this.getDomRef("handle");
  },

  _recalculateStyles(this: Slider): void {
    const root = this.getDomRef()?.getBoundingClientRect();
    const track = this.getDomRef("inner")?.getBoundingClientRect();
    // Without a rendered slider the former measurements stay.
    if (!root || !track) return;
    this._fSliderWidth = track.width;
    this._fSliderPaddingLeft = track.left - root.left;
    this._fSliderOffsetLeft = root.left + scrollX;
    this._fHandleWidth = this.$().find(".vekMSliderHandle")[0]?.getBoundingClientRect().width ?? 0;
  },
};

export default sliderDrag;
