/*
 * Turns touches, mouse drags, the mouse wheel and keys into movement of a picker's column. A press
 * opens a drag session, moves feed it, and the release either hands the measured speed to
 * _animateScroll or counts as a tap. Wheel turns and arrow keys go through _offsetSlider, typed
 * characters through _scrollerSnapped. The functions share their state on the slider they are
 * called on: the session, the drag flags, and the interval and queue of the mouse wheel.
 */
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import type TimePickerSlider from "../TimePickerSlider";

export interface DragSession {
  pageY: number;
  startTop: number;
  offsetY: number;
  positions: { pageY: number; timeStamp: number }[];
}

/** The browser's event, or one that wraps it. */
export type WheelTurn = Pick<Event, "preventDefault" | "stopPropagation"> & {
  wheelDelta?: number;
  detail?: number;
  originalEvent?: WheelTurn;
};
type Press = MouseEvent | TouchEvent;

const DRAG_THRESHOLD = 5;
const MOST_SAMPLES = 20;
/** The speed of a flick is that of its last milliseconds. */
const FLICK_TIME = 100;
const WHEEL_PERIOD = 150;
const TYPING_PAUSE = 1000;
const PAGE = 5;

/**
 * A touchend no longer lists the lifted finger in touches, but does in changedTouches, so that
 * list serves all touch events.
 */
const pageYOf = (event: Press) => ("changedTouches" in event ? event.changedTouches[0] : event).pageY;

/** How finger, mouse and keys turn a wheel. */
const wheelInput = {
  // Detaching first keeps a second call from doubling the listeners. They are not passive because
  // _onPress prevents the default, and the mouse's moves and releases are heard on the document,
  // as the pointer may leave the column.
  _attachEvents(this: TimePickerSlider): void {
    const container = this._getSliderContainerDomRef();
    const { combi, phone, tablet } = Device.system;
    this._detachEvents();
    this._oListeners = new AbortController();
    const options = { signal: this._oListeners.signal, passive: false };
    if (combi || phone || tablet) {
      container.addEventListener("touchstart", (event) => this._onPress(event), options);
      container.addEventListener("touchmove", (event) => this._onMove(event), options);
      document.addEventListener("touchend", (event) => this._onRelease(event), options);
      document.addEventListener("touchcancel", (event) => this._onRelease(event), options);
    }
    // Phones and tablets can have a mouse too.
    container.addEventListener("mousedown", (event) => this._onPress(event), options);
    document.addEventListener("mousemove", (event) => this._onMove(event), options);
    document.addEventListener("mouseup", (event) => this._onRelease(event), options);
  },

  _detachEvents(this: TimePickerSlider): void {
    this._oListeners?.abort();
    this._mousedown = false;
    this._bIsDrag = this._dragSession = null;
  },

  _onPress(this: TimePickerSlider, event: Press): void {
    if ("touches" in event ? event.targetTouches.length > 1 : event.button !== 0) return;
    // No mouse events follow a touch, and the focus does not expand the wheel under the pointer.
    event.preventDefault();
    // Completes a motion under way before scrollTop is read; it would otherwise go on moving the
    // column during the drag.
    this._stopAnimation();
    const startTop = this._getSliderContainerDomRef().scrollTop;
    this._mousedown = true;
    this._bIsDrag = false;
    this._dragSession = { pageY: pageYOf(event), startTop, offsetY: 0, positions: [] };
  },

  _onMove(this: TimePickerSlider, event: Press): void {
    const session = this._dragSession;
    if (!session) return;
    if (!this._bIsDrag && Math.abs(pageYOf(event) - session.pageY) > DRAG_THRESHOLD) {
      this.focus();
      if (!this.getIsExpanded()) this.setIsExpanded(true);
      this._updateDynamicLayout();
      // Expanding and the new layout can shift the column, so the drag counts from where it stands
      // now.
      session.startTop = this._getSliderContainerDomRef().scrollTop;
      this._bIsDrag = true;
    }
    this._doDrag(pageYOf(event), event.timeStamp);
  },

  _onRelease(this: TimePickerSlider, event: Press): void {
    if (!this._mousedown) return;
    const wasDrag = this._bIsDrag;
    this._mousedown = this._bIsDrag = false;
    if (wasDrag) this._endDrag(pageYOf(event), event.timeStamp);
    else if (event.type !== "touchcancel") this.fireTap(event);
    this._dragSession = null;
  },

  _doDrag(this: TimePickerSlider, pageY: number, timeStamp: number): void {
    const session = this._dragSession;
    if (!session) return;
    session.offsetY = pageY - session.pageY;
    if (session.positions.push({ pageY, timeStamp }) > MOST_SAMPLES) session.positions.splice(0, MOST_SAMPLES / 2);
    // A finger going down lowers scrollTop: pressed at 100 with a startTop of 400, it brings the
    // column to 370 when it reaches 130.
    if (this._bIsDrag) this._moveColumn(session.startTop - session.offsetY);
  },

  _endDrag(this: TimePickerSlider, pageY: number, timeStamp: number): void {
    if (!this._dragSession) return;
    const { positions } = this._dragSession;
    // Takes the newest sample older than FLICK_TIME, or else the oldest one. With samples 200, 150
    // and 80 ms before the release, the second counts, and 60 pixels since then give 0.4 pixels a
    // millisecond. A finger that rests before it lifts gives 0.
    const sample = positions.findLast((other) => timeStamp - other.timeStamp > FLICK_TIME) ?? positions[0];
    const elapsed = sample ? timeStamp - sample.timeStamp : 0;
    this._dragSession = null;
    this._animateScroll(elapsed > 0 ? (pageY - sample.pageY) / elapsed : 0);
  },

  fireTap(this: TimePickerSlider, event: { target: EventTarget | null }): void {
    const items = this._getVisibleItems();
    // Looked up before the wheel expands, so a tap on a collapsed wheel only opens it and selects
    // nothing.
    const entry = this.getIsExpanded() ? this._getEntries().indexOf(event.target as HTMLElement) : -1;
    if (!this.getIsExpanded() && !Device.system.desktop) this.setIsExpanded(true);
    this.focus();
    if (entry < 0) return;
    this._bOneTimeValueSelectionAnimation = true;
    // A cyclic column repeats its items: with 12 of them, entry 29 stands for item 5.
    this.setSelectedValue(items[entry % items.length].getKey());
  },

  /** A collapsed wheel's container is small; the rest of the column counts too. */
  ontap(this: TimePickerSlider, event: ControlEvent): void {
    if (!event.isMarked() && !this._getSliderContainerDomRef().contains(event.target)) this.fireTap(event);
  },

  onfocusin(this: TimePickerSlider): void {
    if (!this.getIsExpanded()) this.setIsExpanded(true);
  },

  _onmousewheel(this: TimePickerSlider, event: WheelTurn): false {
    event.preventDefault();
    event.stopPropagation();
    const { detail, wheelDelta = 0 } = event.originalEvent ?? event;
    const step = detail ? -detail / 3 : wheelDelta / 120;
    if (!step || !this.getIsExpanded()) return false;
    if (!this._bWheelScrolling) {
      this._stopAnimation();
      this._bWheelScrolling = true;
      // Each period performs the first turn collected and drops the rest; a period without turns
      // ends the interval. A fraction still moves a whole item: 0.25 becomes 1.
      this._intervalId = window.setInterval(() => {
        const [first] = this._aWheelDeltas.splice(0);
        if (first) this._offsetSlider(Math.sign(first) * Math.ceil(Math.abs(first)));
        else this._clearInterval();
      }, WHEEL_PERIOD);
    }
    this._aWheelDeltas.push(step);
    return false;
  },

  onkeydown(this: TimePickerSlider, event: ControlEvent): void {
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    const count = { ArrowUp: -1, ArrowDown: 1, PageUp: -PAGE, PageDown: PAGE }[event.key];
    if (count) this._offsetSlider(count);
    else if (/^\S$/.test(event.key)) this._fnHandleTypeValues?.(event.key);
    else return;
    event.preventDefault();
    event.setMarked();
  },

  /** Digits typed in quick succession make one number; a letter finds a text by its beginning. */
  _createTypingHandler(this: TimePickerSlider): (character: string) => void {
    let typed = "";
    const find = (text: string) =>
      this._getVisibleItems().find((item) =>
        /^\d+$/.test(text) ? item.getKey() === String(Number(text)) : item.getText().toLowerCase().startsWith(text),
      );
    return (character) => {
      // Within the pause, "1" and "2" make "12"; a third character starts anew.
      typed = (this.lifetime.isPending("typing") && typed.length < 2 ? typed : "") + character.toLowerCase();
      // The timer does nothing when it ends; only its being pending counts.
      this.lifetime.start("typing", TYPING_PAUSE, () => {});
      // If no item fits both characters, the last one is tried alone.
      const item = find(typed) ?? find(character.toLowerCase());
      if (item) this._scrollerSnapped(this._getVisibleItems().indexOf(item));
    };
  },
};

export default wheelInput;
