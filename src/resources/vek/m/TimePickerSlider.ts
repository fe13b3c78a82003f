/*
 * Turns a list of items into a scrolling wheel whose framed item is the selected value. The
 * control keeps the value and its marking, while three helpers made in init measure the column,
 * move it and follow the pointer. Taps and typed characters end in setSelectedValue, which stores
 * the key and brings a matching entry into the frame. Around a drawing the handlers are detached
 * first and attached again afterwards, and the layout then restores the scroll position from the
 * stored value.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import forwardsTo from "vek/ui/base/forwardsTo";
import Control from "vek/ui/core/Control";
import setAttribute from "vek/ui/core/util/setAttribute";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import Button from "./Button";
import getText from "./helpers/getText";
import type VisibleItem from "./VisibleItem";
import WheelColumn from "./wheel/WheelColumn";
import WheelDrag from "./wheel/WheelDrag";
import WheelMotion from "./wheel/WheelMotion";

/** What apps can read of a wheel's motion. */
interface WheelState {
  readonly _selectionOffset: number;
  readonly _dragSession: WheelDrag["session"];
  readonly _mousedown: boolean;
  readonly _bIsDrag: boolean;
  /** While the column runs on after a drag. */
  readonly _animating: boolean;
  readonly _animatingSnap: boolean;
  readonly _iSelectedIndex: number;
  readonly _bWheelScrolling: boolean;
}

interface TimePickerSlider extends Declared<typeof TimePickerSlider>, WheelState {
  _oColumn: WheelColumn;
  _oMotion: WheelMotion;
  _oDrag: WheelDrag;
  /** The selected entry, counted through all repetitions. */
  _iSelectedItemIndex: number;
  /** The next value that is set is reached by a motion. */
  _bOneTimeValueSelectionAnimation: boolean;
  /**
   * Set on desktop systems alone, hence the optional call in onkeydown.
   */
  _fnHandleTypeValues?: (character: string) => void;
}

/** The browser's event, or one that wraps it. */
export type WheelTurn = Pick<Event, "preventDefault" | "stopPropagation"> & {
  wheelDelta?: number;
  detail?: number;
  originalEvent?: WheelTurn;
};

const TYPING_PAUSE = 1000;
const PAGE = 5;

/**
 * The helpers are looked up by field name, so renaming such a field means changing the string here
 * too. They exist from init onwards.
 */
const toColumn = forwardsTo<WheelColumn>("_oColumn");
const toMotion = forwardsTo<WheelMotion>("_oMotion");
const toDrag = forwardsTo<WheelDrag>("_oDrag");

const ARROW = { type: "vek.m.Button", multiple: false, visibility: "hidden" } as const;
const SELECTED = "vekMTimePickerItemSelected";

/** One wheel of a time picker. It always comes to rest with one item in its frame. */
const TimePickerSlider = defineClass("vek.m.TimePickerSlider").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      /** The key of the item in the frame. */
      selectedValue: { type: "string" },
      /** A collapsed wheel shows its value alone. */
      isExpanded: { type: "boolean", defaultValue: false },
      isCyclic: { type: "boolean", defaultValue: true },
      label: { type: "string" },
    },
    aggregations: { items: { type: "vek.m.VisibleItem", singularName: "item" }, _arrowUp: ARROW, _arrowDown: ARROW },
    events: { expanded: { parameters: { ctrl: { type: "object" } } } },
  },
  {
    init() {
      this._iSelectedItemIndex = -1;
      this._bOneTimeValueSelectionAnimation = false;
      this._oColumn = new WheelColumn(this);
      this._oMotion = new WheelMotion(this, this._oColumn);
      // The order matters: the motion needs the column, and the drag needs both.
      this._oDrag = new WheelDrag(this, this._oColumn, this._oMotion);
      if (Device.system.desktop) this._fnHandleTypeValues = this._createTypingHandler();
      this._initArrows();
    },

    _getContentRepeat: toColumn("getRepeat"),
    _updateMargins: toColumn("setMargins"),

    _offsetValue: toMotion("step"),
    _stopAnimation: toMotion("stop"),

    _attachEvents: toDrag("attach"),
    _detachEvents: toDrag("detach"),

    _initArrows(): void {
      const arrows = [
        ["_arrowUp", "up", "TIMEPICKER_PREVIOUS", -1],
        ["_arrowDown", "down", "TIMEPICKER_NEXT", 1],
      ] as const;
      for (const [aggregation, direction, textKey, count] of arrows) {
        const arrow = new Button({ icon: `vek-icon://slim-arrow-${direction}`, type: "Transparent", width: "100%" });
        arrow._bExcludeFromTabChain = true;
        arrow.setTooltip(getText(textKey)).attachPress(() => {
          // Focus comes before the step. It expands a collapsed wheel through onfocusin, and later
          // keys reach the wheel instead of the arrow.
          this.focus();
          this._offsetValue(count);
        });
        this.setAggregation(aggregation, arrow);
      }
    },

    // The drawn elements are about to be replaced, so no motion may go on scrolling them and no
    // handler may stay on them.
    onBeforeRendering() {
      this._stopAnimation();
      this._detachEvents();
    },

    onAfterRendering() {
      this._attachEvents();
      this._updateDynamicLayout();
    },

    _getVisibleItems(): VisibleItem[] {
      return this.getItems().filter((item) => item.getVisible());
    },

    _getSelectedItem(): VisibleItem | undefined {
      return this.getItems().find((item) => item.getKey() === this.getSelectedValue());
    },

    /** A key that no visible item has changes nothing. */
    setSelectedValue<This>(this: This, key?: string | null): This {
      const wheel = this as TimePickerSlider;
      // The index counts visible items, because _scrollerSnapped and fireTap also divide entries
      // by the number of visible items.
      const index = wheel._getVisibleItems().findIndex((item) => item.getKey() === key);
      if (index < 0) return this;
      // Stored without a redraw. Before the first drawing this is all that happens;
      // _afterExpandCollapse later sets the same value again, and then the column scrolls to it.
      wheel.setProperty("selectedValue", key, true);
      if (wheel.getDomRef()) wheel._scrollToItem(index);
      return this;
    },

    _scrollToItem(index: number): void {
      const column = this._oColumn;
      const entry = column.getMiddleEntry(index);
      // An animated change goes to the closest copy of the item, which keeps the way short. A
      // plain change jumps to the middle copy, which leaves entries to scroll through on both
      // sides.
      const target = this._bOneTimeValueSelectionAnimation ? column.getNearestRepetition(entry) : entry;
      if (this._bOneTimeValueSelectionAnimation) this._oMotion.snapTo(target);
      else {
        // A motion still under way would overwrite the position set next.
        this._oMotion.halt();
        column.getContainer().scrollTop = column.positionOf(target);
      }
      // The flag serves a single change; the next one jumps again unless fireTap sets it anew.
      this._bOneTimeValueSelectionAnimation = false;
      this._markEntry(target);
    },

    // Expects the new selectedValue to be stored already, since both ARIA values are derived from
    // it. They are written by hand because the property changed without a redraw.
    _markEntry(entry: number): void {
      this._removeSelectionStyle();
      this._iSelectedItemIndex = entry;
      this._addSelectionStyle();
      setAttribute(this.getDomRef(), "aria-valuenow", String(this._getValueNumber()));
      setAttribute(this.getDomRef(), "aria-valuetext", this._getSelectedItem()?.getText());
    },

    /** Items that are no numbers count by their place. */
    _getValueNumber(): number {
      // The key "7" gives 7. The key "am" gives NaN, so its place in the list counts, which is 0
      // when it comes first.
      const number = Number(this.getSelectedValue());
      return Number.isNaN(number) ? this.getItems().indexOf(this._getSelectedItem() as VisibleItem) : number;
    },

    _addSelectionStyle(): void {
      // At the initial index of -1 there is no entry, and nothing is marked.
      this._oColumn.getEntries()[this._iSelectedItemIndex]?.classList.add(SELECTED);
    },

    _removeSelectionStyle(): void {
      // Searches by class, not by the remembered index, which may belong to another entry after a
      // redraw.
      this.$("content").children(`.${SELECTED}`).removeClass(SELECTED);
    },

    /** The column has come to rest on an entry. */
    _scrollerSnapped(entry: number): void {
      const items = this._getVisibleItems();
      // With 24 visible items, entry 50 is item 50 % 24 = 2. With none the remainder is NaN, no
      // item is found and the value stays.
      const item = items.at(entry % items.length);
      if (!item) return;
      this.setSelectedValue(item.getKey());
      // The live region is filled here and not in setSelectedValue, so a value set by code is not
      // read out.
      this.$("valDescription").text(item.getText());
    },

    /** Shows the multiples of the step, and the value even if it is none; selects the value. */
    _updateStepAndValue(value: number, step: number): void {
      this._stopAnimation();
      const former = this._getVisibleItems();
      for (const [position, item] of this.getItems().entries()) {
        // Relies on items standing at the position that equals their key. With value 7 and step
        // 15, positions 0, 7, 15, 30 and 45 are shown. A step of 0 counts as 1, as a remainder by
        // 0 would hide everything but the value.
        item.setProperty("visible", position === value || position % Math.max(step, 1) === 0, true);
      }
      const shown = this._getVisibleItems();
      // Compares the items themselves, so an unchanged selection of items costs no redraw.
      const isSame = shown.length === former.length && shown.every((item, index) => item === former[index]);
      this.setProperty("isCyclic", shown.length > 2, !isSame);
      // Drawn before the value is set, so that the scrolling below works on the new entries.
      if (!isSame && this.getDomRef()) this.rerender();
      this.setSelectedValue(String(value));
    },

    setIsExpanded<This>(this: This, expanded?: boolean | null, suppressEvent?: boolean): This {
      const wheel = this as TimePickerSlider;
      // A collapsing wheel must not run on; the layout below would otherwise find it moving and
      // skip bringing the value back into the frame.
      if (!expanded) wheel._stopAnimation();
      const root = wheel.setProperty("isExpanded", expanded, true).getDomRef();
      if (!root) return this;
      root.classList.toggle("vekMTPSliderExpanded", wheel.getIsExpanded());
      if (!expanded) wheel._updateMargins(false);
      // The event follows the layout, so the handler that collapses the other wheels runs once
      // this one is laid out. Collapsing fires nothing, which keeps wheels from answering each
      // other.
      wheel._deferOnPhone("expand", () => {
        wheel._updateDynamicLayout();
        if (expanded && !suppressEvent) wheel.fireExpanded({ ctrl: wheel });
      });
      return this;
    },

    _deferOnPhone(name: string, run: () => void): void {
      // On phones the work waits for a timer under a fixed name; elsewhere it is done before the
      // caller goes on.
      if (Device.system.phone) this.lifetime.start(name, 0, run);
      else run();
    },

    _updateScroll(): void {
      this._updateDynamicLayout();
    },

    _updateDynamicLayout(): void {
      this._updateMargins(this.getIsExpanded());
      this._updateSelectionFrameLayout();
    },

    _updateSelectionFrameLayout(): void {
      if (!this.getDomRef()) return;
      // The frame has to be in place before the column can be aligned with it.
      this._oColumn.placeFrame();
      this._afterExpandCollapse();
    },

    _afterExpandCollapse(): void {
      this._oColumn.alignWithFrame();
      // Setting the value again scrolls its entry into the frame after the layout changed. During
      // a motion or drag this is left out, since it would halt the movement.
      if (!this._isMoving()) this.setSelectedValue(this.getSelectedValue());
    },

    _isMoving(): boolean {
      return this._oMotion.state !== "resting" || this._bIsDrag;
    },

    fireTap(event: { target: EventTarget | null }): void {
      const items = this._getVisibleItems();
      // Looked up before anything expands, so a tap on a collapsed wheel gives -1 and merely opens
      // it. A target that is no entry gives -1 as well.
      const entry = this.getIsExpanded() ? this._oColumn.getEntries().indexOf(event.target as HTMLElement) : -1;
      // On desktop the focus below does the expanding, through onfocusin.
      if (!this.getIsExpanded() && !Device.system.desktop) this.setIsExpanded(true);
      this.focus();
      if (entry < 0) return;
      this._bOneTimeValueSelectionAnimation = true;
      this.setSelectedValue(items[entry % items.length].getKey());
    },

    /** A collapsed wheel's container is small; the rest of the column counts too. */
    ontap(event: ControlEvent): void {
      if (!event.isMarked() && !this._oColumn.getContainer().contains(event.target)) this.fireTap(event);
    },

    onfocusin(): void {
      if (!this.getIsExpanded()) this.setIsExpanded(true);
    },

    _onmousewheel(event: WheelTurn): false {
      // The event is consumed even by a collapsed wheel, so the page behind does not scroll.
      event.preventDefault();
      event.stopPropagation();
      const { detail, wheelDelta = 0 } = event.originalEvent ?? event;
      // The two sources have opposite signs and different units: a detail of 3 gives -1 notch, a
      // wheelDelta of 120 gives 1. Fractions are passed on as they are.
      const step = detail ? -detail / 3 : wheelDelta / 120;
      if (!step || !this.getIsExpanded()) return false;
      this._oMotion.addNotches(step);
      return false;
    },

    onkeydown(event: ControlEvent): void {
      if (event.altKey || event.ctrlKey || event.metaKey) return;
      const count = { ArrowUp: -1, ArrowDown: 1, PageUp: -PAGE, PageDown: PAGE }[event.key];
      if (count) this._oMotion.stepWithin(count);
      else if (/^\S$/.test(event.key)) this._fnHandleTypeValues?.(event.key);
      else return;
      event.preventDefault();
      event.setMarked();
    },

    /** Digits typed in quick succession make one number; a letter finds a text by its beginning. */
    _createTypingHandler(): (character: string) => void {
      let typed = "";
      const find = (text: string) =>
        this._getVisibleItems().find((item) =>
          /^\d+$/.test(text) ? item.getKey() === String(Number(text)) : item.getText().toLowerCase().startsWith(text),
        );
      return (character) => {
        // Within the pause, "1" and "2" make "12"; a third character starts afresh, as two are the
        // limit. "05" finds the key "5", because the text is turned into a number first.
        typed = (this.lifetime.isPending("typing") && typed.length < 2 ? typed : "") + character.toLowerCase();
        // The timer does nothing when it ends; it is there for isPending to tell whether the pause
        // is over.
        this.lifetime.start("typing", TYPING_PAUSE, () => {});
        // If "7" and "5" give "75" and no item has that key, the "5" is tried alone.
        const item = find(typed) ?? find(character.toLowerCase());
        if (item) this._scrollerSnapped(this._getVisibleItems().indexOf(item));
      };
    },

    // For apps' subclasses: the framework calls none of these

    _getSliderContainerDomRef: toColumn("getContainer"),
    _getItemHeightInPx: toColumn("getItemHeight"),
    _getSelectionFrameTopOffset: toColumn("getFrameTop"),
    _getUpdatedCycleScrollTop: toColumn("wrap"),
    _animateScroll: toMotion("run"),
    _offsetSlider: toMotion("stepWithin"),
    _doDrag: toDrag("follow"),
    _endDrag: toDrag("end"),
  },
);

// These values are computed from the helpers at each reading, so there is no second copy to keep
// in step.
defineGetters<TimePickerSlider>(TimePickerSlider.prototype, {
  _selectionOffset: (wheel) => wheel._oColumn.selectionOffset,
  _dragSession: (wheel) => wheel._oDrag.session,
  _mousedown: (wheel) => !!wheel._oDrag.session,
  _bIsDrag: (wheel) => !!wheel._oDrag.session?.isDrag,
  _animating: (wheel) => wheel._oMotion.state === "running",
  _animatingSnap: (wheel) => wheel._oMotion.state === "snapping",
  _iSelectedIndex: (wheel) => wheel._oMotion.goal,
  _bWheelScrolling: (wheel) => wheel._oMotion.isFollowingNotches(),
});

declare global {
  interface VekTypes {
    "vek.m.TimePickerSlider": TimePickerSlider;
  }
}

export default TimePickerSlider;
