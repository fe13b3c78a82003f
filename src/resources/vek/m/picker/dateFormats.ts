import Configuration from "vek/ui/core/Configuration";
import type { CalendarName } from "vek/ui/core/date/calendars";
import DateFormat, { type DateFormatOptions } from "vek/ui/core/format/DateFormat";
import LocaleData, { type PatternStyle } from "vek/ui/core/LocaleData";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import DateType from "vek/ui/model/type/Date";
import type DatePicker from "../DatePicker";
import getText from "../helpers/getText";
import boundFormatOf, { type TypeFormat } from "./boundFormatOf";
import fixedText from "./fixedText";
import isStyle from "./isStyle";

/** Of values that are written by hand. */
const USUAL_STYLES = { date: "short", dateTime: "short/medium" };

/** Months and weekdays as words, and years that have as many digits as they need. */
const FOR_EXPERTS = /[ML]{3}|E|(?<!y)y(?!y)/;

/** How a date picker turns dates into its two kinds of text, and back. */
const dateFormats = {
  /** A date type that `value` is bound with decides on the value's format. */
  _getBoundOptions(this: DatePicker): TypeFormat | undefined {
    return boundFormatOf(this);
  },

  /**
   * For what the field shows, a `vek.ui.model.type.Date` decides too. A service's type gives way to the app: it can come
   * while the user types, who still sees how the app wants a date.
   */
  _chooseForDisplay(this: DatePicker, own: string, ofType = ""): string {
    const isTypeFirst = this.getBinding<PropertyBinding>("value")?.getType() instanceof DateType;
    return isTypeFirst ? ofType || own : own || ofType;
  },

  _getDisplayPattern(this: DatePicker): string {
    return this._chooseForDisplay(this.getDisplayFormat(), this._getBoundOptions()?.pattern) || "medium";
  },

  _getCalendarType(this: DatePicker): CalendarName {
    const chosen = this._chooseForDisplay(this.getDisplayFormatType(), this._getBoundOptions()?.calendarType);
    return (chosen as CalendarName) || Configuration.current.getCalendarType();
  },

  /** @param bound Null for the value's format without a type. */
  _getFormatter(
    this: DatePicker,
    forDisplay?: boolean,
    bound: TypeFormat | null | undefined = this._getBoundOptions(),
  ): DateFormat {
    const [pattern, calendarType]: [string, CalendarName] = forDisplay
      ? [this._getDisplayPattern(), this._getCalendarType()]
      : [bound?.pattern || this.getValueFormat() || USUAL_STYLES[this._sValueKind], bound?.calendarType || "Gregorian"];
    return this[forDisplay ? "_oDisplayFormat" : "_oValueFormat"].get([pattern, calendarType], () => {
      const shape = this._checkStyle(pattern) ? { style: pattern } : { pattern };
      const options = { ...shape, strictParsing: true, relative: bound?.relative, calendarType };
      const formatter = this._getFormatInstance(options, forDisplay);
      if (forDisplay || bound || !("style" in shape)) return formatter;
      // What is stored must keep its century, however late it is read.
      const { pattern: short } = formatter.oFormatOptions;
      return this._getFormatInstance({ ...options, pattern: short.replace(/y+/, "yyyy") }, forDisplay);
    });
  },

  _getFormatInstance(options: DateFormatOptions, _forDisplay?: boolean): DateFormat {
    return DateFormat.getDateInstance(options);
  },

  _checkStyle(format: string): boolean {
    return isStyle(format);
  },

  // biome-ignore lint/suspicious/noExplicitAny: a date or null here, a pair of them in a range.
  _parseValue(this: DatePicker, text: string, isDisplayText?: boolean): any {
    return this._getFormatter(isDisplayText).parse(text);
  },

  /** @param asValue In a range, the second date. */
  _formatValue(this: DatePicker, date?: Date | null, asValue?: boolean | Date | null): string {
    if (!date) return "";
    const isFixed = asValue && !this.getValueFormat() && !this._getBoundOptions();
    return isFixed ? fixedText(date, this._sValueKind) : this._getFormatter(!asValue).format(date);
  },

  /** The format, or an example for one that most people wouldn't understand. */
  _getPlaceholder(this: DatePicker): string {
    if (this.getPlaceholder()) return this.getPlaceholder();
    const format = this._getDisplayPattern();
    const isStyle = this._checkStyle(format);
    const pattern = isStyle ? this._getPlaceholderPattern(LocaleData.getInstance(), format) : format;
    return FOR_EXPERTS.test(pattern) ? getText("FOR_EXAMPLE", [this._getExample()]) : this._forEachDate(pattern);
  },

  /** The day can't be taken for a month. */
  _getExample(this: DatePicker): string {
    return this._formatValue(new Date(new Date().getFullYear(), 11, 31, 17, 30));
  },

  /** A range has two. */
  _forEachDate: (pattern: string): string => pattern,

  _getPlaceholderPattern(this: DatePicker, localeData: LocaleData, style: string): string {
    return localeData.getDatePattern(style as PatternStyle, this._getCalendarType());
  },
};

export default dateFormats;
