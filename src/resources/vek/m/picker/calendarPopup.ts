/*
 * Creates a date picker's popup and calendar at the first opening, fills them at each one, and
 * takes over the date that the user picks. The methods run with the picker as their this, and
 * _open calls them in the order they need, from checking the bounds to showing the popup. A pick
 * goes through _getSelectedDate, which settles its time and keeps it within the bounds, to
 * _takeDate, and _finishPick then closes and reports. The setters also work before the calendar
 * exists, since creating it reads the picker's settings.
 */
import choices from "vek/ui/base/choices";
import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import Popup from "vek/ui/core/Popup";
import Device from "vek/ui/Device";
import type Calendar from "vek/ui/unified/Calendar";
import type CalendarLegend from "vek/ui/unified/CalendarLegend";
import type DateRange from "vek/ui/unified/DateRange";
import type DatePicker from "../DatePicker";
import dates from "./dates";
import pickerField from "./pickerField";

const DAY = 86_400_000;

const LIBRARY = "vek.ui.unified";

/**
 * Shared by all pickers and not reset, so the files are requested once, however many pickers ask.
 */
let isOnItsWay = false;

/** The calendars' library runs only when a picker needs it. */
function loadUnified<Class>(name: string): Class {
  vek.ui.getCore().loadLibrary(LIBRARY);
  return vek.ui.requireSync<Class>(`vek/ui/unified/${name}`);
}

/** The calendar that a date picker opens. */
const calendarPopup = {
  /** At the first press it could be too late: a policy may forbid such loading, and an update have replaced the files. */
  _fetchCalendar(): void {
    if (isOnItsWay) return;
    isOnItsWay = true;
    void vek.ui.getCore().loadLibraries([LIBRARY], { preloadOnly: true });
  },

  setLegend<This>(this: This, legend?: Control | string | null): This {
    const picker = (this as DatePicker).setAssociation("legend", legend, true);
    const control = ElementRegistry.byId(picker.getLegend());
    // An id whose control does not exist yet passes unchecked.
    if (control && !(control instanceof loadUnified<typeof CalendarLegend>("CalendarLegend"))) {
      throw new Error(`${control} is not a vek.ui.unified.CalendarLegend. ${picker}`);
    }
    picker._oCalendar?.setLegend(picker.getLegend());
    return this;
  },

  setSecondaryCalendarType<This>(this: This, type?: VekTypes["vek.ui.core.CalendarType"] | null): This {
    const picker = (this as DatePicker).setProperty("secondaryCalendarType", type, true);
    // Remembers that the app has made a choice; without it _createPopupContent leaves the
    // calendar's own setting alone.
    picker._bSecondaryCalendarTypeSet = true;
    picker._oCalendar?.setSecondaryCalendarType(type);
    return this;
  },

  _isOpen(this: DatePicker): boolean {
    return Boolean(this._oPopup?.isOpen());
  },

  _togglePopup(this: DatePicker): void {
    if (this._isOpen()) this._closePopup();
    else this._open();
  },

  // The popup must exist before its content, which is put into it. The date is filled in after
  // onChange, so that the calendar starts from the date that the picker has by then.
  _open(this: DatePicker): void {
    this._checkMinMaxDate();
    this._createPopup();
    this._createPopupContent();
    // Set at each opening, since the calendar is kept while the picker's format may have changed.
    this._oCalendar?.setPrimaryCalendarType(this._getCalendarType());
    this.onChange();
    // A handler of the change may have ended the picker.
    if (!this.getDomRef()) return;
    this._fillDateRange();
    choices.begin(this);
    this._openPopup();
  },

  _createPopup(this: DatePicker): void {
    this._oPopup ??= new Popup(null, false, true, true)
      .setDurations(0, 0)
      .attachOpened(() => this._onPopupOpened())
      .attachClosed(() => this._onPopupClosed());
  },

  _createPopupContent(this: DatePicker): void {
    if (this._oCalendar) return;
    const calendar = new (loadUnified<typeof Calendar>("Calendar"))(`${this.getId()}-cal`, {
      intervalSelection: this._bIntervalSelection,
    });
    this._oCalendar = calendar;
    // Needs _oCalendar to be set already, because _readBounds hands the bounds on to it.
    this._readBounds();
    this._oDateRange = new (loadUnified<typeof DateRange>("DateRange"))();
    calendar.setLegend(this.getLegend()).addSelectedDate(this._oDateRange);
    if (this.getDomRef()?.closest(".vekUiSizeCompact")) calendar.addStyleClass("vekUiSizeCompact");
    if (this._bSecondaryCalendarTypeSet) calendar.setSecondaryCalendarType(this.getSecondaryCalendarType());
    // Where _bOnlyCalendar is not set, the calendar gets no handlers here and is not put into the
    // popup.
    if (!this._bOnlyCalendar) return;

    const popup = this._oPopup as Popup;
    calendar.attachSelect(() => this._selectDate()).attachCancel(() => this._closePopup());
    // A month with one more week must still fit the window.
    calendar.attachEvent("_renderMonth", () => this.lifetime.start("place", 0, () => popup.setPosition()));
    calendar.setPopupMode(true).addStyleClass("vekMDPCalendar").setParent(this, null, true);
    popup.setContent(calendar);
  },

  _fillDateRange(this: DatePicker): void {
    const date = this.getDateValue();
    const today = new Date();
    // The spare day keeps a bound at midnight open for its whole day: with 10 May 0:00 as the
    // latest, today is over only after 11 May 0:00. Then minDate, if there is one, gets the focus
    // instead of today.
    const isOver = Number(today) > Number(this._oMaxDate) + DAY;
    this._oDateRange?.setStartDate(dates.copy(date));
    this._oCalendar?.focusDate(this._clamp(date ?? ((isOver && this.getMinDate()) || today)));
  },

  _openPopup(this: DatePicker): void {
    const side = Device.system.phone ? "center" : this.getTextAlign() === "End" ? "end" : "begin";
    const popup = (this._oPopup as Popup | undefined)?.setAutoCloseAreas([this.getDomRef() as HTMLElement]);
    // On a phone the calendar is nearly as wide as the screen, and stands in its middle.
    const { left = 0, width = 0 } = this.getDomRef()?.getBoundingClientRect() ?? {};
    // The way from the field's middle to the window's: in a window of 400, a field 300 wide that
    // starts at 20 gives 50 - 20 = 30 to the right.
    const shift = Math.round((innerWidth - width) / 2 - left);
    popup?.open(0, `${side} top`, `${side} bottom+4`, this, side === "center" ? `${shift} 0` : null, "fit", true);
  },

  _onPopupOpened(this: DatePicker): void {
    pickerField.showExpanded(this, this._oCalendar);
    this._oCalendar?.focus();
  },

  _onPopupClosed(this: DatePicker): void {
    pickerField.showExpanded(this, undefined);
  },

  _closeChoices(this: DatePicker): boolean {
    const wasOpen = this._isOpen();
    if (wasOpen) this._closePopup();
    return wasOpen;
  },

  _closePopup(this: DatePicker): void {
    this._oPopup?.close();
  },

  /** A bound with a time of day may cut into the day that was picked. */
  _getSelectedDate(this: DatePicker): Date | null {
    const date = dates.copy(this._oCalendar?.getSelectedDates()[0]?.getStartDate());
    return date ? this._clamp(this._atFormerTime(date) as Date) : null;
  },

  _selectDate(this: DatePicker): void {
    const date = this._getSelectedDate();
    // Picking the date that the picker already has only closes the popup and reports no change,
    // unless _bValid is false.
    if (date && !(this._bValid && dates.same(date, this.getDateValue()))) {
      this._takeDate(date);
      this._finishPick();
    } else this._closePopup();
  },

  /** Closes first, so that a dialog which the app opens on the change keeps the focus. */
  _finishPick(this: DatePicker): void {
    this._closePopup();
    this._reportChange();
    if (Device.support.touch || vek.util.simulateMobileOnDesktop) return;
    // Both ends of the selection are the text's length, which puts the cursor behind the text.
    this._curpos = this._getInput()?.value.length ?? 0;
    this.selectText(this._curpos, this._curpos);
  },
};

export default calendarPopup;
