/*
 * Extends the date picker with a time of day: one popup holds a calendar and time sliders, and one
 * value comes out of both. The popup opens on the date part, and picking a day moves on to the
 * time part. _getSelectedDate then joins the day from the base class with the time from the
 * sliders. _createPopup has to run before _createPopupContent, or there is no content to receive
 * the calendar and the sliders.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import DateFormat, { type DateFormatOptions } from "vek/ui/core/format/DateFormat";
import LocaleData, { type PatternStyle } from "vek/ui/core/LocaleData";
import DatePicker from "./DatePicker";
import createPickerPopover from "./picker/createPickerPopover";
import DateTimeContent from "./picker/DateTimeContent";
import isStyle from "./picker/isStyle";
import type ResponsivePopover from "./ResponsivePopover";
import TimePickerSliders from "./TimePickerSliders";

interface DateTimePicker extends Declared<typeof DateTimePicker> {
  _oPopup?: ResponsivePopover;
  _oPopupContent?: DateTimeContent;
  _oSliders?: TimePickerSliders;
  _oPopoverKeydownEventDelegate?: object;
}

/** A field for a date with a time of day. A format may also be a pair of styles, such as "long/short". */
const DateTimePicker = defineClass("vek.m.DateTimePicker").extends(
  DatePicker,
  {
    library: "vek.m",
    aggregations: { _popup: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" } },
  },
  {
    _sValueKind: "dateTime" as const,

    init() {
      DatePicker.prototype.init.call(this);
      this._bOnlyCalendar = false;
    },

    getLocaleId(): string {
      return String(Configuration.current.getFormatSettings().getFormatLocale());
    },

    // One or two parts that are all styles count as a style format. "long/short" passes if isStyle
    // accepts both; "dd/MM/yyyy" has three parts and is therefore taken as a plain pattern.
    _checkStyle(format: string): boolean {
      const styles = format.split("/");
      return styles.length <= 2 && styles.every(isStyle);
    },

    _getFormatInstance(options: DateFormatOptions): DateFormat {
      return DateFormat.getDateTimeInstance(options);
    },

    _getPlaceholderPattern(localeData: LocaleData, style: string): string {
      // The date style stands in for a missing time style: "long/short" gives long and short,
      // "medium" gives medium twice.
      const [ofDate, ofTime = ofDate] = style.split("/") as PatternStyle[];
      return localeData.getCombinedDateTimePattern(ofDate, ofTime, this._getCalendarType());
    },

    // Only the last part of a style pair matters to the sliders, so "long/short" asks for the
    // short time pattern. A custom pattern goes to them whole.
    _getTimePattern(): string {
      const format = this._getDisplayPattern();
      if (!this._checkStyle(format)) return format;
      return LocaleData.getInstance().getTimePattern(format.split("/").pop() as PatternStyle);
    },

    _createPopup(): void {
      if (this._oPopup) return;
      const content = new DateTimeContent(`${this.getId()}-PC`);
      this._oPopupContent = content;
      this._oPopup = createPickerPopover(this, content, "DATETIMEPICKER_TYPE", () => this._selectDate())
        .addStyleClass("vekMDateTimePopup")
        .attachBeforeOpen(() => content.showPart("date"))
        .attachAfterOpen(() => this._onPopupOpened())
        .attachAfterClose(() => this._onPopupClosed());
    },

    _createPopupContent(): void {
      DatePicker.prototype._createPopupContent.call(this);
      // From the second call on the sliders exist, and only a changed format is passed to them.
      // Returning here also keeps the select handler from being attached twice.
      if (this._oSliders) {
        if (this._oSliders.getFormat() !== this._getTimePattern()) this._oSliders.setFormat(this._getTimePattern());
        return;
      }
      this._oCalendar?.attachSelect(() => this._onDaySelect());
      this._oSliders = new TimePickerSliders(`${this.getId()}-Sliders`, { invokedBy: this.getId() });
      this._oSliders.setFormat(this._getTimePattern());
      this._oPopupContent?.setCalendar(this._oCalendar).setTimeSliders(this._oSliders);
    },

    _fillDateRange(): void {
      DatePicker.prototype._fillDateRange.call(this);
      this._oSliders?.setTimeValues(this.getDateValue());
      this._allowConfirmation();
    },

    /** A time alone is no answer. */
    _allowConfirmation(): void {
      this._oPopup?.getBeginButton()?.setEnabled(Boolean(this._oDateRange?.getStartDate()));
    },

    _openPopup(): void {
      this._oPopup?.openBy(this);
    },

    _onPopupOpened(): void {
      DatePicker.prototype._onPopupOpened.call(this);
      // In a low window the last weeks are below the edge.
      document.activeElement?.scrollIntoView({ block: "nearest" });
      this._oSliders?.updateSlidersValues();
    },

    _onDaySelect(): void {
      this._allowConfirmation();
      this._oPopupContent?.showPart("time");
    },

    _getSelectedDate(): Date | null {
      const date = DatePicker.prototype._getSelectedDate.call(this);
      // The time is written into the date object itself, and before _clamp, so that _clamp gets
      // day and time together. Without a day the result stays null and the sliders are not asked.
      if (date) this._oSliders?._writeTimeInto(date);
      return date && this._clamp(date);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.DateTimePicker": DateTimePicker;
  }
}

export default DateTimePicker;
