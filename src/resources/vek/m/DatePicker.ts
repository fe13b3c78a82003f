import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import showing from "vek/ui/base/showing";
import typedText from "vek/ui/base/typedText";
import type { AccessibilityInfo } from "vek/ui/core/Control";
import type Popup from "vek/ui/core/Popup";
import type Calendar from "vek/ui/unified/Calendar";
import type DateRange from "vek/ui/unified/DateRange";
import type { ControlEvent } from "vek.util.events";
import getText from "./helpers/getText";
import InputBase from "./InputBase";
import keepCellsApart from "./input/keepCellsApart";
import writeUndoably from "./input/writeUndoably";
import CachedFormat from "./picker/CachedFormat";
import calendarPopup from "./picker/calendarPopup";
import dateBounds from "./picker/dateBounds";
import dateFormats from "./picker/dateFormats";
import dates, { type StepUnit } from "./picker/dates";
import pickerField from "./picker/pickerField";
import pickerText from "./picker/pickerText";
import type ResponsivePopover from "./ResponsivePopover";

interface DatePicker extends Declared<typeof DatePicker> {
  _oPopup?: Popup | ResponsivePopover;
  _oCalendar?: Calendar;
  /** The calendar's selection. */
  _oDateRange?: DateRange;
  /** Whether the text stands for a date within the bounds, or for none. */
  _bValid: boolean;
  /** Was set while it lay outside the bounds, and waits for them to change. */
  _oWantedDate?: Date | null;
  /** Whether `value` was written from `dateValue`, so that another format has to write it anew, not read it. */
  _bFollowsDate?: boolean;
  _oMinDate: Date;
  _oMaxDate: Date;
  _oDisplayFormat: CachedFormat;
  _oValueFormat: CachedFormat;
  _bIntervalSelection: boolean;
  /** Whether the calendar is all that the popup shows, so that picking a day ends the choice. */
  _bOnlyCalendar: boolean;
  _bSecondaryCalendarTypeSet?: boolean;
  /** Replaces typing by picking. Off even on phones, since typing is the only way to empty the field. */
  _bMobile: boolean;
}

const DATE = { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null } as const;

/** A field for a date, which is typed or picked from a calendar. `value` and `dateValue` follow each other. */
const DatePicker = defineClass("vek.m.DatePicker").extends(
  InputBase,
  {
    library: "vek.m",
    properties: {
      dateValue: DATE,
      /** The pattern or style of `value`. By default it is written as "2027-01-14", and read in the styles of the locale too. */
      valueFormat: { type: "string", group: "Data" },
      /** The pattern or style of the text in the field; by default "medium". */
      displayFormat: { type: "string", group: "Appearance" },
      /** The calendar type that the user sees; by default the configured one. */
      displayFormatType: { type: "string", group: "Appearance" },
      secondaryCalendarType: { type: "vek.ui.core.CalendarType", group: "Appearance", defaultValue: null },
      minDate: DATE,
      maxDate: DATE,
    },
    associations: { legend: { type: "vek.ui.core.Control", multiple: false } },
    events: { change: { parameters: { value: { type: "string" }, valid: { type: "boolean" } } } },
  },
  {
    aLimitSettings: ["minDate", "maxDate"] as readonly string[],
    aTextSettings: ["value", "dateValue"] as readonly string[],
    /** What `value` holds. */
    _sValueKind: "date" as "date" | "dateTime",

    ...dateFormats,
    ...dateBounds,
    ...calendarPopup,

    init() {
      InputBase.prototype.init.call(this);
      this._bValid = this._bOnlyCalendar = true;
      this._bIntervalSelection = this._bMobile = false;
      this._oDisplayFormat = new CachedFormat();
      this._oValueFormat = new CachedFormat();
      this._readBounds();
    },

    /** The calendar is not part of the field's markup. */
    invalidate(origin?: ManagedObject): void {
      if (!origin || origin !== this._oCalendar) InputBase.prototype.invalidate.call(this, origin);
    },

    /** The value keeps the language that it was written in. */
    onLocalizationChanged() {
      this._oDisplayFormat.clear();
    },

    onBeforeRendering() {
      this._fetchCalendar();
      this._checkMinMaxDate();
      InputBase.prototype.onBeforeRendering.call(this);
    },

    setValue<This>(this: This, value?: string | number | null): This {
      const picker = this as DatePicker;
      const text: string = picker.validateProperty("value", value);
      if (text === picker.getValue()) return this;
      picker._bFollowsDate = false;
      picker._storeValue(text);
      picker._readValue();
      return this;
    },

    setValueFormat<This>(this: This, format?: string | null): This {
      const picker = (this as DatePicker).setProperty("valueFormat", format, true);
      if (picker._bFollowsDate && picker._bValid) picker._takeDate(picker.getDateValue());
      else if (picker.getValue()) picker._readValue();
      return this;
    },

    _storeValue(text: string): void {
      pickerText.store(this, text);
    },

    /** Brings the date and the field in line with `value`. */
    _readValue(): void {
      const text = this.getValue();
      const date: Date | null = text ? this._admitDay(this._parseValue(text)) : null;
      this._bValid = !text || (date !== null && this._fits(date));
      this._oWantedDate = this._bValid ? undefined : date;
      if (this._bValid) this.setProperty("dateValue", date, true);
      else dates.warnOfValue(this);
      this._showText(date ? this._formatValue(date) : text);
    },

    setDateValue<This>(this: This, date?: Date | null): This {
      const picker = this as DatePicker;
      const checked = dates.check(date, picker);
      // The same date again takes the place of a text that was refused: the next record may have it too.
      const isRefused = picker._bFollowsDate && !picker._bValid;
      if (isRefused || picker._oWantedDate || !dates.same(checked, picker.getDateValue())) picker._takeDate(checked);
      return this;
    },

    _takeDate(date: Date | null): void {
      this._bFollowsDate = true;
      this._bValid = this._fits(date);
      this._oWantedDate = this._bValid ? undefined : date;
      if (this._bValid) this.setProperty("dateValue", date, true);
      this._storeValue(this._bValid ? this._formatValue(this.getDateValue(), true) : "");
      this._showText(this._getShownText());
    },

    /** What the field shows while nothing is being typed. */
    _getShownText(): string {
      return this._bValid ? this._formatValue(this.getDateValue()) : this.getValue();
    },

    _showText(text: string): void {
      this._setInputText(text);
      this._bCheckDomValue = false;
    },

    /** Shows the text, by default the typed one, in the form that the display format gives it. */
    updateDomValue<This>(this: This, text?: string | null): This {
      const picker = this as DatePicker;
      picker._setInputText(picker._normalize(text ?? picker._getInput()?.value ?? ""));
      return this;
    },

    _normalize(text: string): string {
      return this._formatValue(this._parseValue(text, true));
    },

    _dropText(): void {
      this._showText(this._getShownText());
    },

    _showsLastValue(): boolean {
      const text = this._getInput()?.value;
      const isWanted = this._oWantedDate && text === this._formatValue(this._oWantedDate);
      return text === undefined || text === this._getShownText() || Boolean(isWanted);
    },

    onpaste(event: ControlEvent) {
      keepCellsApart(event);
    },

    ontap(event: ControlEvent) {
      InputBase.prototype.ontap.call(this, event);
      if (!this._isChangeable() || !(this._bMobile || pickerField.isOnIcon(event))) return;
      pickerField.leaveIcon(this);
      this._togglePopup();
    },

    onvekshow(event: ControlEvent) {
      if (pickerField.claimKey(this, event)) this._togglePopup();
    },

    onvekhide(event: ControlEvent) {
      this.onvekshow(event);
    },

    onvekpageup(event: ControlEvent) {
      this._stepByKey(event, 1);
    },

    onvekpageupmodifiers(event: ControlEvent) {
      this._stepByKey(event, 1);
    },

    onvekpagedown(event: ControlEvent) {
      this._stepByKey(event, -1);
    },

    onvekpagedownmodifiers(event: ControlEvent) {
      this._stepByKey(event, -1);
    },

    /** By a day; with Shift by a month; with Ctrl or Alt by a year. */
    _stepByKey(event: ControlEvent, count: number): void {
      if (!pickerField.claimKey(this, event)) return;
      this.onChange(event);
      this._increaseDate(
        count,
        event.ctrlKey || event.metaKey || event.altKey ? "year" : event.shiftKey ? "month" : "day",
      );
    },

    _increaseDate(count: number, unit: StepUnit): void {
      const former = this.getDateValue();
      if (!former || !this._isChangeable()) return;
      const date = this._clamp(dates.step(former, count, unit, this._getCalendarType()));
      if (dates.same(date, former)) return;
      this.setDateValue(date);
      this._reportChange();
    },

    onvekescape(event: ControlEvent) {
      const isOpen = this._isOpen();
      const isNew = !isOpen && !this._showsLastValue();
      if (isNew) writeUndoably(this._getInput(), this._getShownText());
      if (isOpen) this._closePopup();
      else typedText.takeBack(this);
      if (isNew) this._dropText();
      if (isOpen || isNew) pickerField.claimKey(this, event);
    },

    /** Takes over the typed text. @returns Whether it was new. */
    onChange(_event?: ControlEvent): boolean {
      const take = () =>
        this._isChangeable() && !this._showsLastValue() && this._takeText(this._getInput()?.value ?? "");
      const isNew = typedText.commit(this, take);
      if (isNew && this._isOpen()) this._followText();
      if (isNew) this._reportChange();
      return isNew;
    },

    /** @returns Whether the text stands for something else than before. */
    _takeText(typed: string): boolean {
      const [wasValid, former] = [this._bValid, this._getShownText()];
      const parsed: Date | null = typed ? this._admitDay(this._atFormerTime(this._parseValue(typed, true))) : null;
      const date = this._fits(parsed) ? parsed : null;
      const shown = date ? this._formatValue(date) : typed;
      const value = date ? this._formatValue(date, true) : typed;
      this._oWantedDate = undefined;
      this._bValid = !typed || date !== null;
      this._showText(shown);
      // The value's format may lack what has changed, such as the year.
      if (value === this._lastValue && shown === former && wasValid === this._bValid) return false;
      this._bFollowsDate = true;
      if (this._bValid) this._storeValue(value);
      else pickerText.refuse(this, typed, this._findBrokenBound(parsed));
      // A model that has changed the value has set the date with it.
      if (this._bValid && this.getValue() === value) this.setProperty("dateValue", date, true);
      return true;
    },

    /** A field for the day of an appointment leaves its time alone. */
    _atFormerTime(day: Date | null): Date | null {
      const former = this._bOnlyCalendar && !this._bIntervalSelection ? this.getDateValue() : null;
      if (former) day?.setHours(former.getHours(), former.getMinutes(), former.getSeconds(), former.getMilliseconds());
      return day;
    },

    _followText(): void {
      if (this._bValid) this._fillDateRange();
      else this._oDateRange?.setStartDate(null).setEndDate(null);
    },

    _reportChange(): void {
      this.fireChangeEvent(this.getValue(), { valid: this._bValid });
    },

    _writeFor(type: unknown, value: unknown): unknown {
      return pickerText.writeFor(this, type, value);
    },

    _enterAgain(text: string): void {
      showing.aside(() => this._takeText(text));
    },

    getAccessibilityInfo(): AccessibilityInfo {
      const renderer = this.getRenderer();
      const texts = [renderer.getLabelledByAnnouncement(this), renderer.getDescribedByAnnouncement(this)];
      return {
        ...InputBase.prototype.getAccessibilityInfo.call(this),
        type: getText("ACC_CTR_TYPE_DATEINPUT"),
        description: [this._getShownText(), ...texts].filter(Boolean).join(" ").trim(),
      };
    },

    exit() {
      InputBase.prototype.exit.call(this);
      this._oPopup?.destroy();
      this._oCalendar?.destroy();
      this._oPopup = this._oCalendar = this._oDateRange = undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.DatePicker": DatePicker;
  }
}

export default DatePicker;
