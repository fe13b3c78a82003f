/*
 * Lets the user type or pick a first and a second date, and keeps `value`, `dateValue` and
 * `secondDateValue` in step. Text becomes dates through `_parseValue` and `_readRange`, and
 * `_isValidRange` decides whether they are accepted. Dates become text through `_formatValue` for
 * the field and `_formatStored` for `value`. Dates that were set but refused wait in two fields
 * until `_applyWantedDate` can store them. Events and setters inherited from DatePicker lead into
 * the methods that are overridden here.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import heldValues from "vek/ui/base/heldValues";
import type ManagedObject from "vek/ui/base/ManagedObject";
import showing from "vek/ui/base/showing";
import latinDigits from "vek/ui/core/format/latinDigits";
import LocaleData from "vek/ui/core/LocaleData";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import DatePicker from "./DatePicker";
import type { Bound } from "./picker/dateBounds";
import dates from "./picker/dates";
import daysOfMonth from "./picker/daysOfMonth";
import fixedRange from "./picker/fixedRange";
import pickerText from "./picker/pickerText";

/**
 * A single date is `[date, null]`. `[null, null]` comes from an empty text and from one that
 * cannot be read, so callers have to look at the text to tell them apart.
 */
type Range = [first: Date | null, second: Date | null];

interface DateRangeSelection extends Declared<typeof DateRangeSelection> {
  /**
   * Undefined while no second date waits. Null means that the waiting text has a first date only.
   */
  _oWantedSecondDate?: Date | null;
  _sLocaleDelimiter?: string;
}

/**
 * Global, so that `match` returns every dash and they can be counted.
 */
const DASHES = /[-\u2010-\u2015\u2212\uff5e~]/g;
/** Never refused: without the dash that parts them, the days of "1–5 Jan" would be the 15th. */
const SIGN = /[\p{P}\p{S}\p{Z}]/u;
const DATE = { type: "object" as Holding<Date | null>, defaultValue: null } as const;

const RIGHT_TO_LEFT_MARK = "\u200f";

/**
 * Swaps the dates only if both are there and the first is later. A lone date keeps its place.
 */
const inOrder = ([first, second]: Range): Range =>
  first && second && first > second ? [second, first] : [first, second];

/** A field for a first and a last date. Its `value` is the text that it shows, unless a record keeps it for other languages. */
const DateRangeSelection = defineClass("vek.m.DateRangeSelection").extends(
  DatePicker,
  {
    library: "vek.m",
    properties: {
      /** Stands between the dates; empty for that of the locale. */
      delimiter: { type: "string", group: "Misc", defaultValue: "-" },
      secondDateValue: { ...DATE, group: "Data" },
      /** @deprecated The same as `dateValue`. */
      from: { ...DATE, group: "Misc" },
      /** @deprecated The same as `secondDateValue`. */
      to: { ...DATE, group: "Misc" },
    },
    events: {
      change: {
        parameters: {
          value: { type: "string" },
          valid: { type: "boolean" },
          from: DATE,
          to: DATE,
        },
      },
    },
  },
  {
    init() {
      DatePicker.prototype.init.call(this);
      // Has to follow the inherited `init`, which sets this to false.
      this._bIntervalSelection = true;
    },

    aTextSettings: ["value", "dateValue", "secondDateValue", "from", "to"] as readonly string[],

    _getBoundOptions: (): undefined => undefined,

    _getDelimiter(): string {
      if (this.getDelimiter()) return this.getDelimiter();
      // A pattern such as "{0} – {1}" gives " – ", which is trimmed to "–". If there are only
      // blanks between the dates, they are kept, since they are all that parts them.
      const between = /\{0\}(.*)\{1\}/.exec(LocaleData.getInstance().getIntervalPattern())?.[1] ?? "";
      this._sLocaleDelimiter ??= between.trim() || between;
      return this._sLocaleDelimiter;
    },

    _join(first: string, second: string): string {
      // Without a second text, or without a delimiter, only the first text is left. Without a
      // first one the result is empty, even if there is a second.
      return first && second && this._getDelimiter() ? `${first} ${this._getDelimiter()} ${second}` : first;
    },

    _forEachDate(pattern: string): string {
      // Else the letters on both sides of the delimiter read as one text from left to right.
      const mark = pattern.includes(RIGHT_TO_LEFT_MARK) ? RIGHT_TO_LEFT_MARK : "";
      // With "-" as delimiter, "d.M.y" becomes "d.M.y - d.M.y". A mark, if there is one, ends up
      // on both sides of the delimiter.
      return this._join(pattern + mark, mark + pattern);
    },

    _getExample(): string {
      const year = new Date().getFullYear();
      // Months count from 0, so this is the first to the last day of December in the current year.
      return this._formatValue(new Date(year, 11, 1), new Date(year, 11, 31));
    },

    _formatValue(first?: Date | null, second?: Date | boolean | null): string {
      const format = (date?: Date | null) => (date ? this._getFormatter(true).format(date) : "");
      return this._join(format(first), format(second as Date | null));
    },

    /** What `value` gets. */
    _formatStored(first: Date | null, second: Date | null): string {
      // An unbound `value` is the shown text. A bound one stays so only if its pattern has no
      // names or eras, is no style and belongs to the Gregorian calendar: "dd.MM.y" can be read in
      // any language, but "d MMM y" holds a month's name. Otherwise `fixedRange` writes it, and
      // `_parseValue` tries that form first.
      const pattern = this._getDisplayPattern();
      const isForAll =
        !/MMM|LLL|E|G/.test(pattern) && !this._checkStyle(pattern) && this._getCalendarType() === "Gregorian";
      return this.isBound("value") && !isForAll ? fixedRange.write(first, second) : this._formatValue(first, second);
    },

    _parseValue(text: string): Range {
      // Tried before the formatter, since a stored value may be in the fixed form whatever the
      // display format is.
      const fixed = fixedRange.read(text);
      if (fixed) return fixed;
      const formatter = this._getFormatter(true);
      const delimiter = this._getDelimiter();
      // The dates themselves may hold the delimiter, or blanks. Keyboards have one dash only, and letters another.
      for (const separator of delimiter ? [delimiter, ` ${delimiter} `, " - ", "-", "–", "～", "~", " ", "\t"] : []) {
        // A separator counts only if it leaves exactly two parts that are both dates. With "-" as
        // delimiter, "1-3-2027 - 5-3-2027" falls into six parts and is passed over; " - " then
        // gives the two dates.
        const parts = text.split(separator);
        const [first, second] = parts.length === 2 ? parts.map((part) => formatter.parse(part.trim())) : [];
        if (first && second) return this._completeYears([first, second], parts);
      }
      const date = text ? formatter.parse(text) : null;
      // Only for a text that is not a date as a whole, and only if there is a delimiter, since a
      // field without one holds a single date.
      const days = date || !delimiter ? [] : daysOfMonth(latinDigits(text));
      const [first, second] = days.map((day) => formatter.parse(day));
      if (first && second) return [first, second];
      // "1/5-12" are some days in January, and none in 2012.
      const isUnclear = text.match(DASHES)?.length === 1 && this._formatValue(date) !== text;
      // A text with a dash is still accepted if the formatter writes the date in just the same
      // way. Otherwise the null makes `_isValidRange` refuse it.
      return [isUnclear ? null : date, null];
    },

    /** A day without a year is the next of its name after the first, or the last one before the second. */
    _completeYears([first, second]: [Date, Date], parts: string[]): Range {
      const [isFirstOpen, isSecondOpen] = parts.map((part) => this._lacksYear(part));
      // Without days in the pattern the years stay as they were parsed.
      if (!this._getFormatter(true).oFormatOptions.pattern.includes("d")) return [first, second];
      const move = (date: Date, years: number) => dates.step(date, years, "year", this._getCalendarType());
      const years = first.getFullYear() - second.getFullYear();
      // Also taken if both years are missing; the first date then keeps the year that it was
      // parsed with. With 24 Dec 2026 and a "3.1." that was read as 3 Jan 2028, `years` is -2.
      // That gives 3 Jan 2026, which lies before the first date, so the result is 3 Jan 2027.
      if (isSecondOpen) {
        const inSameYear = move(second, years);
        return [first, inSameYear < first ? move(inSameYear, 1) : inSameYear];
      }
      if (!isFirstOpen) return [first, second];
      // The same in the other direction: if "24.12." was read as 24 Dec 2027 and the second date
      // is 3 Jan 2027, the first one moves back to 24 Dec 2026.
      const inSameYear = move(first, -years);
      return [inSameYear > second ? move(inSameYear, -1) : inSameYear, second];
    },

    /** As in "24.12." and "24 Dec". */
    _lacksYear(text: string): boolean {
      // Where the short name of January has a digit in it, as in Japanese, months count as numbers
      // and not as names.
      const [january] = LocaleData.getInstance().getMonths("abbreviated", this._getCalendarType());
      // Thai months are shortened to single letters with points.
      const hasName = /\p{L}[\p{L}\p{M}.]/u.test(text) && !/\d/.test(latinDigits(january));
      const numbers = latinDigits(text).match(/\d+/g) ?? [];
      // "24.12." has two numbers and "24 Dec" has one, so both lack a year. "24.12.27" has a third
      // number, and the one in "Dec 2027" is too long for a day.
      return numbers.length === (hasName ? 1 : 2) && numbers.every((digits) => digits.length <= 2);
    },

    _normalize(text: string): string {
      // A text that cannot be read comes back empty, because both dates are null then.
      return this._formatValue(...this._parseValue(text));
    },

    _getInputValue(text?: string | null): string {
      return this._normalize(DatePicker.prototype._getInputValue.call(this, text));
    },

    _getShownText(): string {
      return this._bValid ? this._formatValue(this.getDateValue(), this.getSecondDateValue()) : this.getValue();
    },

    /** In order, and within bounds that have a time of day. */
    _readRange(text: string): Range {
      const [first, second] = inOrder(this._parseValue(text));
      return [this._admitDay(first), this._admitDay(second)];
    },

    _isValidRange([first, second]: Range): boolean {
      // A range needs a first date. Whether the second may be missing is left to `_fits`.
      return first !== null && this._fits(first) && this._fits(second);
    },

    _readValue(): void {
      const text = this.getValue();
      const range = this._readRange(text);
      if (!text || this._isValidRange(range)) this._storeDates(range);
      else {
        // The date properties keep their former dates. What was read waits until the bounds admit
        // it.
        this._bValid = false;
        [this._oWantedDate, this._oWantedSecondDate] = range;
        log.warning("Value can not be converted to a valid dates", String(this));
      }
      // Comes last, because the shown text depends on `_bValid` and on the dates stored above.
      this._showText(this._getShownText());
    },

    /** A record's dates come one after the other. With the first one the text is there again, and stands for both. */
    _enterAgain(text: string): void {
      DatePicker.prototype._enterAgain.call(this, text);
      if (this._bValid) showing.aside(() => ["secondDateValue", "to"].map((name) => heldValues.take(this, name)));
    },

    _storeDates([first, second]: Range): void {
      // Sets the dates and ends any waiting, but touches neither `value` nor the field. Callers
      // see to the text themselves.
      this._bValid = true;
      this._oWantedDate = this._oWantedSecondDate = undefined;
      this.setProperty("dateValue", first, true).setProperty("secondDateValue", second, true);
    },

    _writeValue(...range: Range): void {
      // The dates have to be stored before this is called: `value` is written from the arguments,
      // but the field from the properties.
      this._storeValue(this._formatStored(...range));
      this._showText(this._getShownText());
    },

    setValueFormat<This>(this: This, format?: string | null): This {
      // The property is kept, but the text is read and written in the display format alone.
      (this as DateRangeSelection).setProperty("valueFormat", format, true);
      log.warning("Property valueFormat is not supported in vek.m.DateRangeSelection control.", String(this));
      return this;
    },

    setDisplayFormat<This>(this: This, format?: string | null): This {
      (this as DateRangeSelection)._changeFormat("displayFormat", format);
      return this;
    },

    setDelimiter<This>(this: This, delimiter?: string | null): This {
      (this as DateRangeSelection)._changeFormat("delimiter", delimiter);
      return this;
    },

    /** A value that was not written in the former format may have been waiting for this one, and so may a bound one. */
    _changeFormat(name: "displayFormat" | "delimiter", value?: string | null): void {
      // Has to be worked out before the property changes, since `_getShownText` still has to use
      // the former format here.
      const mayWait = this.getValue() !== this._getShownText() || (this.isBound("value") && showing.covers(this));
      this.setProperty(name, value, true);
      const isReadable = this._isValidRange(this._readRange(this.getValue()));
      // Normally the dates stay and the text is written anew. If the value may have been waiting
      // and can be read now, or if it was refused before, the text is read again and the dates
      // follow it.
      if (this._bValid && !(mayWait && isReadable)) this._writeValue(this.getDateValue(), this.getSecondDateValue());
      else if (this.getValue()) this._readValue();
      this._refreshPlaceholder();
    },

    _takeDate(date: Date | null): void {
      this._bValid = this._fits(date);
      // A date outside the bounds waits here, and the text is written without it. An unbound
      // `value` is then empty, even if there is a second date.
      this._oWantedDate = this._bValid ? undefined : date;
      if (this._bValid) this.setProperty("dateValue", date, true);
      this._writeValue(this._bValid ? date : null, this.getSecondDateValue());
    },

    setSecondDateValue<This>(this: This, given?: Date | null): This {
      const field = this as DateRangeSelection;
      const date = dates.check(given, field);
      // While another date waits, even the date that is already stored has to go on, so that it
      // takes the waiting one's place.
      if (!field._oWantedSecondDate && dates.same(date, field.getSecondDateValue())) return this;
      field._bValid = field._fits(date);
      field._oWantedSecondDate = field._bValid ? undefined : date;
      if (field._bValid) field.setProperty("secondDateValue", date, true);
      field._writeValue(field.getDateValue(), field._bValid ? date : null);
      return this;
    },

    /** The older names are stored too, for their bindings. */
    setProperty<This extends ManagedObject>(this: This, name: string, value: unknown, suppress?: boolean): This {
      // The inner calls below end after one step, since "from" and "to" match neither name. They
      // read the property back, so both names hold what was really stored.
      DatePicker.prototype.setProperty.call(this, name, value, suppress);
      if (name === "dateValue") this.setProperty("from", this.getProperty(name), true);
      if (name === "secondDateValue") this.setProperty("to", this.getProperty(name), true);
      return this;
    },

    getFrom(): Date | null {
      return this.getDateValue();
    },

    setFrom<This>(this: This, date?: Date | null): This {
      // Takes the way of `dateValue`, so the bounds are checked, and `setProperty` then copies the
      // date to "from".
      (this as DateRangeSelection).setDateValue(date);
      return this;
    },

    getTo(): Date | null {
      return this.getSecondDateValue();
    },

    setTo<This>(this: This, date?: Date | null): This {
      (this as DateRangeSelection).setSecondDateValue(date);
      return this;
    },

    _moveIntoBound(name: Bound, isBeyond: (date: Date | null) => boolean): void {
      DatePicker.prototype._moveIntoBound.call(this, name, isBeyond);
      if (!isBeyond(this.getSecondDateValue())) return;
      log.warning(`SecondDateValue not in valid date -> changed to ${name}`, String(this));
      // A copy, so that a later change to one Date object cannot move both the bound and the end
      // of the range.
      this.setSecondDateValue(dates.copy(this.getProperty(name)));
    },

    /** Both or neither: half of a range that was set would be a range that nobody has asked for. */
    _applyWantedDate(): void {
      const { _oWantedDate: first, _oWantedSecondDate: second } = this;
      // Stops if nothing waits, or if either end still lies outside the bounds. If only the second
      // date waits, the current first date is joined with it below.
      if (!(first || second) || !this._fits(first) || !this._fits(second)) return;
      // Null is a second date that the text lacks.
      const range: Range = [first ?? this.getDateValue(), second === undefined ? this.getSecondDateValue() : second];
      this._storeDates(range);
      this._writeValue(...range);
    },

    onkeypress(event: ControlEvent & { charCode?: number }) {
      const allowed = this._getFormatter(true).sAllowedCharacters;
      // Keys without a character, Enter and shortcuts pass, and so does everything if the
      // formatter names no allowed characters.
      if (!event.charCode || event.key === "Enter" || event.metaKey || event.ctrlKey || !allowed) return;
      // Digits of other scripts are compared as Latin ones, so they pass where "0" to "9" do.
      const typed = latinDigits(String.fromCharCode(event.charCode));
      if (!SIGN.test(typed) && !`${allowed}${this._getDelimiter()}`.includes(typed)) event.preventDefault();
    },

    /** The page keys step no range. */
    _stepByKey(): void {},

    _takeText(typed: string): boolean {
      const range = this._readRange(typed);
      const isValid = !typed || this._isValidRange(range);
      const text = isValid ? this._formatStored(...range) : typed;
      this._showText(isValid ? this._formatValue(...range) : typed);
      // The tidied text is already in the field, but nothing else has changed. False keeps
      // `onChange` from reporting a change.
      if (text === this._lastValue && isValid === this._bValid) return false;
      this._bValid = isValid;
      this._bFollowsDate = true;
      this._oWantedDate = this._oWantedSecondDate = undefined;
      if (isValid) this._storeValue(text);
      else {
        // Names the bound that the first date breaks, or else the one that the second breaks. The
        // example for the message runs from today to the same weekday a week later.
        const bound = this._findBrokenBound(range[0]) ?? this._findBrokenBound(range[1]);
        const today = new Date();
        pickerText.refuse(this, text, bound, this._formatValue(today, dates.step(today, 7, "day", "Gregorian")));
      }
      // Storing may have made a binding change `value`. The typed dates no longer belong to it
      // then and must not replace its own.
      if (isValid && this.getValue() === text) this._storeDates(range);
      return true;
    },

    _fillDateRange(): void {
      DatePicker.prototype._fillDateRange.call(this);
      this._oDateRange?.setEndDate(dates.copy(this.getSecondDateValue()));
    },

    _selectDate(): void {
      // The calendar has no end date until the second day is picked, so the choice goes on until
      // then.
      const [start, end] = [this._getSelectedDate(), this._oCalendar?.getSelectedDates()[0]?.getEndDate()];
      if (!start || !end) return;
      const range: Range = [start, this._clamp(end)];
      // Picking the range that is already there only closes the popup, with no new text and no
      // change reported.
      if (this._bValid && dates.same(start, this.getDateValue()) && dates.same(range[1], this.getSecondDateValue())) {
        this._closePopup();
        return;
      }
      // The dates come first, because the text is made from them, and the pick is finished once
      // both agree.
      this._storeDates(range);
      this._writeValue(...range);
      this._finishPick();
    },

    _reportChange(): void {
      this.fireChangeEvent(this.getValue(), { from: this.getFrom(), to: this.getTo(), valid: this._bValid });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.DateRangeSelection": DateRangeSelection;
  }
}

export default DateRangeSelection;
