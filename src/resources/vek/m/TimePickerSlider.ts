import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import setAttribute from "vek/ui/core/util/setAttribute";
import Device from "vek/ui/Device";
import Button from "./Button";
import getText from "./helpers/getText";
import type VisibleItem from "./VisibleItem";
import wheelInput, { type DragSession } from "./wheel/wheelInput";
import wheelLayout from "./wheel/wheelLayout";
import wheelMotion from "./wheel/wheelMotion";

interface TimePickerSlider extends Declared<typeof TimePickerSlider> {
  /** From the container's top to the selection frame, while the column is cyclic and expanded. */
  _selectionOffset: number;
  /** The selected entry, counted through all repetitions. */
  _iSelectedItemIndex: number;
  /** The entry that the last motion was to end on. */
  _iSelectedIndex: number;
  _minScrollTop: number | null;
  _maxScrollTop: number | null;
  _marginTop: number | null;
  _marginBottom: number | null;

  _mousedown: boolean;
  _bIsDrag: boolean | null;
  _dragSession: DragSession | null;
  /** While the column runs on after a drag. */
  _animating: boolean;
  _animatingSnap: boolean;
  /** Of the inertia run, or of the queue of mouse wheel steps. */
  _intervalId: number | null;
  _bOneTimeValueSelectionAnimation: boolean;
  _aWheelDeltas: number[];
  _bWheelScrolling: boolean;
  _fnHandleTypeValues?: (character: string) => void;
  _oListeners?: AbortController;
}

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
    ...wheelLayout,
    ...wheelMotion,
    ...wheelInput,

    init() {
      this._selectionOffset = 0;
      this._iSelectedItemIndex = this._iSelectedIndex = -1;
      this._minScrollTop = this._maxScrollTop = this._marginTop = this._marginBottom = null;
      this._bIsDrag = this._dragSession = this._intervalId = null;
      this._mousedown = this._animating = this._animatingSnap = false;
      this._bOneTimeValueSelectionAnimation = this._bWheelScrolling = false;
      this._aWheelDeltas = [];
      if (Device.system.desktop) this._fnHandleTypeValues = this._createTypingHandler();
      this._initArrows();
    },

    _initArrows(): void {
      const arrows = [
        ["_arrowUp", "up", "TIMEPICKER_PREVIOUS", -1],
        ["_arrowDown", "down", "TIMEPICKER_NEXT", 1],
      ] as const;
      for (const [aggregation, direction, textKey, count] of arrows) {
        const arrow = new Button({ icon: `vek-icon://slim-arrow-${direction}`, type: "Transparent", width: "100%" });
        arrow._bExcludeFromTabChain = true;
        arrow.setTooltip(getText(textKey)).attachPress(() => {
          this.focus();
          this._offsetValue(count);
        });
        this.setAggregation(aggregation, arrow);
      }
    },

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
      const index = wheel._getVisibleItems().findIndex((item) => item.getKey() === key);
      if (index < 0) return this;
      wheel.setProperty("selectedValue", key, true);
      if (wheel.getDomRef()) wheel._scrollToItem(index);
      return this;
    },

    _markEntry(entry: number): void {
      this._removeSelectionStyle();
      this._iSelectedItemIndex = entry;
      this._addSelectionStyle();
      setAttribute(this.getDomRef(), "aria-valuenow", String(this._getValueNumber()));
      setAttribute(this.getDomRef(), "aria-valuetext", this._getSelectedItem()?.getText());
    },

    /** Items that are no numbers count by their place. */
    _getValueNumber(): number {
      const number = Number(this.getSelectedValue());
      return Number.isNaN(number) ? this.getItems().indexOf(this._getSelectedItem() as VisibleItem) : number;
    },

    _addSelectionStyle(): void {
      this._getEntries()[this._iSelectedItemIndex]?.classList.add(SELECTED);
    },

    _removeSelectionStyle(): void {
      this.$("content").children(`.${SELECTED}`).removeClass(SELECTED);
    },

    /** The column has come to rest on an entry. */
    _scrollerSnapped(entry: number): void {
      const items = this._getVisibleItems();
      const item = items.at(entry % items.length);
      if (!item) return;
      this.setSelectedValue(item.getKey());
      this.$("valDescription").text(item.getText());
    },

    /** Shows the multiples of the step, and the value even if it is none; selects the value. */
    _updateStepAndValue(value: number, step: number): void {
      this._stopAnimation();
      const former = this._getVisibleItems();
      for (const [position, item] of this.getItems().entries()) {
        item.setProperty("visible", position === value || position % Math.max(step, 1) === 0, true);
      }
      const shown = this._getVisibleItems();
      const isSame = shown.length === former.length && shown.every((item, index) => item === former[index]);
      this.setProperty("isCyclic", shown.length > 2, !isSame);
      if (!isSame && this.getDomRef()) this.rerender();
      this.setSelectedValue(String(value));
    },

    setIsExpanded<This>(this: This, expanded?: boolean | null, suppressEvent?: boolean): This {
      const wheel = this as TimePickerSlider;
      if (!expanded) wheel._stopAnimation();
      const root = wheel.setProperty("isExpanded", expanded, true).getDomRef();
      if (!root) return this;
      root.classList.toggle("vekMTPSliderExpanded", wheel.getIsExpanded());
      if (!expanded) wheel._updateMargins(false);
      wheel._deferOnPhone("expand", () => {
        wheel._updateDynamicLayout();
        if (expanded && !suppressEvent) wheel.fireExpanded({ ctrl: wheel });
      });
      return this;
    },

    _deferOnPhone(name: string, run: () => void): void {
      if (Device.system.phone) this.lifetime.start(name, 0, run);
      else run();
    },

    exit() {
      this._detachEvents();
      this._clearInterval();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.TimePickerSlider": TimePickerSlider;
  }
}

export default TimePickerSlider;
