import log from "vek.util.log";
import type DatePicker from "../DatePicker";
import dates from "./dates";

export type Bound = "minDate" | "maxDate";

/** Keeps a date picker's date between `minDate` and `maxDate`. */
const dateBounds = {
  setMinDate<This>(this: This, date?: Date | null): This {
    (this as DatePicker)._setBound("minDate", date);
    return this;
  },

  setMaxDate<This>(this: This, date?: Date | null): This {
    (this as DatePicker)._setBound("maxDate", date);
    return this;
  },

  _setBound(this: DatePicker, name: Bound, given?: Date | null): void {
    const date = dates.check(given, this);
    if (dates.same(date, this.getProperty(name))) return;
    if (date && (date.getFullYear() < 1 || date.getFullYear() > 9999)) {
      throw new Error(`Date must be between 0001-01-01 and 9999-12-31; ${this}`);
    }
    this.setProperty(name, date)._readBounds();
    if (date)
      this._moveIntoBound(name, (other) => Boolean(other && (name === "minDate" ? other < date : other > date)));
  },

  _moveIntoBound(this: DatePicker, name: Bound, isBeyond: (date: Date | null) => boolean): void {
    if (!isBeyond(this.getDateValue())) return;
    log.warning(`DateValue not in valid date -> changed to ${name}`, String(this));
    this.setDateValue(dates.copy(this.getProperty(name)));
  },

  _readBounds(this: DatePicker): void {
    this._oMinDate = new Date(this.getMinDate() ?? "0001-01-01T00:00:00.000");
    this._oMaxDate = new Date(this.getMaxDate() ?? "9999-12-31T23:59:59.099");
    this._oCalendar?.setMinDate(this.getMinDate()).setMaxDate(this.getMaxDate());
  },

  /** Runs when all settings are made, since apps set dates and bounds in any order. */
  _checkMinMaxDate(this: DatePicker): void {
    if (this._oMinDate > this._oMaxDate) {
      log.warning("minDate > MaxDate -> dates switched", String(this));
      this.setProperty("minDate", this._oMaxDate, true).setProperty("maxDate", this._oMinDate, true)._readBounds();
    }
    this._applyWantedDate();
  },

  _applyWantedDate(this: DatePicker): void {
    if (this._oWantedDate && this._fits(this._oWantedDate)) this.setDateValue(this._oWantedDate);
  },

  /** No date fits any bounds. */
  _fits(this: DatePicker, date?: Date | null): boolean {
    return !date || (date >= this._oMinDate && date <= this._oMaxDate);
  },

  /** A bound with a time of day may cut into the day that was typed, which is not beyond it for that. */
  _admitDay(this: DatePicker, date: Date | null): Date | null {
    const nearest = date && this._bOnlyCalendar ? this._clamp(date) : null;
    return nearest?.toDateString() === date?.toDateString() ? nearest : date;
  },

  /** Why a date does not fit: the bound that it is beyond, and the key of the message. */
  _findBrokenBound(this: DatePicker, date: Date | null): [key: string, bound: Date] | undefined {
    if (!date || this._fits(date)) return undefined;
    return date < this._oMinDate ? ["TYPE_DATE_MINIMUM", this._oMinDate] : ["TYPE_DATE_MAXIMUM", this._oMaxDate];
  },

  /** Always a new object. */
  _clamp(this: DatePicker, date: Date): Date {
    return new Date(Math.min(Math.max(Number(date), Number(this._oMinDate)), Number(this._oMaxDate)));
  },
};

export default dateBounds;
