/*
 * Holds a calendar and time sliders in one control and, on a phone, a switch that decides which of
 * them is in view. The switch is created only there, and its absence tells showPart and the
 * renderer that both parts are shown. A press on the switch and a call of showPart both end in
 * _show, which keeps the part for the next rendering and marks it in the page at once.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Device from "vek/ui/Device";
import getText from "../helpers/getText";
import SegmentedButton from "../SegmentedButton";
import SegmentedButtonItem from "../SegmentedButtonItem";

type Part = "date" | "time";

interface DateTimeContent extends Declared<typeof DateTimeContent> {
  _sPart: Part;
}

/** The calendar and the wheels of a date-time picker: side by side, and on a phone one at a time. */
const DateTimeContent = defineClass("vek.m.picker.DateTimeContent").extends(
  Control,
  {
    library: "vek.m",
    aggregations: {
      calendar: { type: "vek.ui.core.Control", multiple: false },
      timeSliders: { type: "vek.m.TimePickerSliders", multiple: false },
      _switch: { type: "vek.m.SegmentedButton", multiple: false, visibility: "hidden" },
    },
  },
  {
    init() {
      this._sPart = "date";
      if (!Device.system.phone) return;
      const items = [
        new SegmentedButtonItem({ key: "date" }).setText(getText("DATETIMEPICKER_DATE")),
        new SegmentedButtonItem({ key: "time" }).setText(getText("DATETIMEPICKER_TIME")),
      ];
      const choice = new SegmentedButton(`${this.getId()}-Switch`, { items, width: "100%" });
      this.setAggregation(
        "_switch",
        choice.attachSelect(() => this._show(choice.getSelectedKey() as Part)),
      );
    },

    _getSwitch(): SegmentedButton | null {
      return this.getAggregation<SegmentedButton | null>("_switch");
    },

    /** Does nothing where both are shown. */
    showPart(part: Part): void {
      // Without a switch the chain gives undefined, so neither the part nor the focus changes.
      if (!this._getSwitch()?.setSelectedKey(part)) return;
      this._show(part);
      if (part === "time") this.getTimeSliders()?._initFocus();
    },

    _show(part: Part): void {
      this._sPart = part;
      // The attribute changes in place, without a new rendering. Before the first one there is no
      // element, and the renderer reads _sPart instead.
      this.getDomRef()?.setAttribute("data-part", part);
      this.getTimeSliders()?.updateSlidersValues();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.picker.DateTimeContent": DateTimeContent;
  }
}

export default DateTimeContent;
