/*
 * Gives a time picker a popover with wheels for the time; each method runs with the picker as
 * `this`. A tap on the icon or a claimed key leads to `_openPicker`, which commits the typed text
 * first and builds the popover on first use. Confirming runs `_takePickedTime`, which reads the
 * wheels, closes the popover and hands on the date. The setters store their property in any case,
 * and reach the wheels only once these exist.
 */
import choices from "vek/ui/base/choices";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import MaskInput from "../MaskInput";
import type ResponsivePopover from "../ResponsivePopover";
import type TimePicker from "../TimePicker";
import TimePickerSliders from "../TimePickerSliders";
import createPickerPopover from "./createPickerPopover";
import dates from "./dates";
import pickerField from "./pickerField";

/** The wheels that a time picker opens. */
const wheelsPopup = {
  setMinutesStep<This>(this: This, step?: number | null): This {
    (this as TimePicker).setProperty("minutesStep", step, true)._updateSliders();
    return this;
  },

  setSecondsStep<This>(this: This, step?: number | null): This {
    (this as TimePicker).setProperty("secondsStep", step, true)._updateSliders();
    return this;
  },

  setTitle<This>(this: This, title?: string | null): This {
    (this as TimePicker).setProperty("title", title, true)._getSliders()?.setLabelText(title);
    return this;
  },

  _getPicker(this: TimePicker): ResponsivePopover | null {
    return this.getAggregation<ResponsivePopover | null>("_popup");
  },

  // The wheels are the popover's first content, and undefined until `_createPicker` has run.
  _getSliders(this: TimePicker): TimePickerSliders | undefined {
    return this._getPicker()?.getContent()[0] as TimePickerSliders | undefined;
  },

  _isOpen(this: TimePicker): boolean {
    return Boolean(this._getPicker()?.isOpen());
  },

  _createPicker(this: TimePicker): ResponsivePopover {
    const sliders = new TimePickerSliders(`${this.getId()}-sliders`).setLabelText(this.getTitle());
    const picker = createPickerPopover(this, sliders, "TIMEPICKER_SCREENREADER_TAG", () => this._takePickedTime());
    // This finds the wheels through the `_popup` aggregation, so it has to wait until the popover
    // holds them.
    this._updateSliders();
    return picker
      .addStyleClass("vekMTimePickerPopup")
      .attachBeforeOpen(() => this.onBeforeOpen())
      .attachAfterOpen(() => this.onAfterOpen())
      .attachAfterClose(() => this.onAfterClose());
  },

  /** Each setter builds the wheels anew; without a format there are none to build. */
  _updateSliders(this: TimePicker): void {
    const sliders = this._getSliders()?.setFormat("").setInvokedBy(this.getId());
    // The real format goes last, so that the wheels are built once with both steps known; the time
    // follows, as it needs wheels to land on.
    sliders?.setMinutesStep(this.getMinutesStep()).setSecondsStep(this.getSecondsStep()).setFormat(this._getFormat());
    sliders?.setTimeValues(this.getDateValue());
  },

  ontap(this: TimePicker, event: ControlEvent): void {
    MaskInput.prototype.ontap.call(this, event);
    if (!this._isChangeable() || !pickerField.isOnIcon(event)) return;
    // Read before `leaveIcon`, so that the choice below rests on the state at the tap, whatever
    // that call does to the popover.
    const wasOpen = this._isOpen();
    pickerField.leaveIcon(this);
    // The icon works as a toggle, except on a phone, where a tap leaves an open popover open.
    if (!wasOpen) this._openPicker();
    else if (!Device.system.phone) this._closePicker();
  },

  onfocusin(this: TimePicker, event: ControlEvent): void {
    MaskInput.prototype.onfocusin.call(this, event);
    // Focus on the icon is exempt: closing here would make the tap that follows find the popover
    // closed and open it again.
    if (this._isOpen() && !pickerField.isOnIcon(event)) this._closePicker();
  },

  onvekshow(this: TimePicker, event: ControlEvent): void {
    if (pickerField.claimKey(this, event)) this._openPicker();
  },

  onvekhide(this: TimePicker, event: ControlEvent): void {
    this.onvekshow(event);
  },

  _openPicker(this: TimePicker): void {
    this._commit();
    // A handler of the change may have ended the picker.
    if (!this.getDomRef()) return;
    choices.begin(this);
    (this._getPicker() ?? this._createPicker()).openBy(this);
  },

  // Tells the caller whether there was anything to close, which has to be read before closing.
  _closeChoices(this: TimePicker): boolean {
    const wasOpen = this._isOpen();
    this._closePicker();
    return wasOpen;
  },

  _closePicker(this: TimePicker): void {
    this._getPicker()?.close();
  },

  onBeforeOpen(this: TimePicker): void {
    // Set at each opening, so that wheels turned but not confirmed last time start from the
    // picker's value again.
    this._getSliders()?.setTimeValues(this.getDateValue());
    this._getSliders()?.collapseAll();
    this.$().addClass("vekMTPInputActive");
  },

  onAfterOpen(this: TimePicker): void {
    this._getSliders()?.updateSlidersValues();
    this._getSliders()?._initFocus();
    this._handleAriaOnExpandCollapse();
  },

  onAfterClose(this: TimePicker): void {
    this.$().removeClass("vekMTPInputActive");
    this._handleAriaOnExpandCollapse();
  },

  _handleAriaOnExpandCollapse(this: TimePicker): void {
    pickerField.showExpanded(this, this._isOpen() ? this._getSliders() : undefined);
  },

  /** The day of `dateValue` stays; a first time lies in 1970, as a typed one does. */
  _takePickedTime(this: TimePicker): void {
    // With a value of 5 March 08:00 and the wheels at 09:30, this becomes 5 March 09:30. It has to
    // be a copy, as writing into the picker's own date would leave the comparison below without a
    // difference.
    const date = dates.copy(this.getDateValue()) ?? new Date(1970, 0, 1);
    this._getSliders()?._writeTimeInto(date);
    this._closePicker();
    // An unchanged time fires no change. After a refused text even the same time is taken, since
    // it has to replace that text.
    if (this._bValid && dates.same(date, this.getDateValue())) return;
    this._takeDate(date);
    this.fireChangeEvent(this.getValue(), { valid: true });
  },

  _removePickerEvents(this: TimePicker): void {
    this._getPicker()?.removeEventDelegate(this._oPopoverKeydownEventDelegate);
  },
};

export default wheelsPopup;
