import choices from "vek/ui/base/choices";
import heldValues from "vek/ui/base/heldValues";
import jQuery from "vek/ui/thirdparty/jquery";
import type Lifetime from "vek/ui/util/Lifetime";
import type { ControlEvent } from "vek.util.events";
import touch from "../helpers/touch";
import ValueTouch from "../helpers/ValueTouch";
import type Slider from "../Slider";

const END = "touchend.vekMSlider touchcancel.vekMSlider mouseup.vekMSlider";

/** How a finger or the mouse takes a slider's handle along, from the press to the release. */
export default class HandleDrag {
  readonly #slider: Slider;
  /** Until the release. */
  #press?: Lifetime;
  #touchId = -1;
  #touch?: ValueTouch;
  /** Takes hold of the handle. Nothing once that has happened. */
  #take?: () => void;
  /** Where the track lies in the page. */
  #track = { left: 0, width: 0 };
  /** How far from its middle the handle was taken, so that it does not jump. */
  #grip = 0;
  /** Whether the slider stood for no value when it was pressed. */
  #isFirstValue = false;

  constructor(slider: Slider) {
    this.#slider = slider;
  }

  measure(): void {
    const track = this.#slider.getDomRef("inner")?.getBoundingClientRect();
    if (track) this.#track = { left: track.left + scrollX, width: track.width };
  }

  /** The place on the track, from 0 at its left to 1. */
  shareAt(pageX: number): number {
    return (pageX - this.#grip - this.#track.left) / this.#track.width;
  }

  begin(event: ControlEvent): void {
    this.#touchId = event.targetTouches[0].identifier;
    this.#touch = new ValueTouch(event);
    this.#follow(event);
    this.#take = () => this.#takeHandle(event);
    if (!this.#touch.isFinger) this.#take();
  }

  #takeHandle(event: ControlEvent): void {
    const slider = this.#slider;
    const { pageX } = event.targetTouches[0];
    this.#take = undefined;
    slider._recalculateStyles();
    this.#grip = 0;
    const handle = slider.getClosestHandleDomRef(event);
    const isOnHandle = event.target === handle;
    if (!isOnHandle) slider.lifetime.start("focus", 0, () => handle?.focus({ preventScroll: true }));
    slider._enter();
    this.#isFirstValue = heldValues.isMissing(slider, "value");
    slider._beginDrag(handle);
    slider.$("inner").addClass("vekMSliderPressed");
    if (isOnHandle) this.#grip = pageX - middleOf(handle);
    else slider._dragTo(pageX);
  }

  #follow(start: ControlEvent): void {
    const slider = this.#slider;
    const isFinger = start.originalEvent?.type === "touchstart";
    const moves = `touchmove.vekMSlider${isFinger ? "" : " mousemove.vekMSlider"}`;
    const listeners = {
      [moves]: (event: ControlEvent) => slider._ontouchmove(event),
      [END]: (event: ControlEvent) => slider._ontouchend(event),
    } as never;
    this.#press = slider.lifetime.renew("press");
    jQuery(document).on(listeners);
    this.#press.own(() => jQuery(document).off(listeners));
  }

  onMove(event: ControlEvent): void {
    event.setMarked();
    const point = this.#findPointer(event);
    if (!point || !this.#slider.getEnabled() || !this.#touch?.follow(event)) return;
    this.#take?.();
    this.#slider._dragTo(point.pageX);
  }

  onEnd(event: ControlEvent): void {
    event.setMarked();
    if (!this.#findPointer(event)) return;
    const isChoice = this.#touch?.isChoice(event);
    if (isChoice) this.#take?.();
    else if (!this.#take) this.#slider._takeBackDrag();
    // A press on the handle chooses what it shows for want of a value. One that the app empties meanwhile stays empty.
    if (isChoice && this.#isFirstValue && heldValues.isMissing(this.#slider, "value")) this.#slider._chooseByPointer();
    this.end();
    if (!isChoice) choices.takeBack(this.#slider);
  }

  /** The finger or mouse that drags, if the event is about it. */
  #findPointer(event: ControlEvent): { pageX: number } | undefined {
    if (event.isMarked("delayedMouseEvent") || event.button) return undefined;
    return event.changedTouches ? touch.find(event.changedTouches, this.#touchId) : event;
  }

  /** The handle stays where it is. */
  end(): void {
    if (!this.#press) return;
    this.#press.end();
    this.#press = undefined;
    this.#slider.$("inner").removeClass("vekMSliderPressed");
    if (!this.#take) this.#slider._endDrag();
    this.#take = undefined;
  }
}

function middleOf(handle: HTMLElement): number {
  const { left, width } = handle.getBoundingClientRect();
  return left + scrollX + width / 2;
}
