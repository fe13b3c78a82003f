import DateFormat from "vek/ui/core/format/DateFormat";
import TimeUnitType from "../TimeUnitType";

const DateFormatUtil = {
  /** The format in which the values of a time unit are stored; null where they are dates already. */
  getInstance(unit?: string): DateFormat | null {
    if (unit !== TimeUnitType.yearmonthday) return null;
    // Services count in this calendar, whichever the user reads.
    return DateFormat.getDateInstance({ pattern: "yyyyMMdd", calendarType: "Gregorian" });
  },
};

export default DateFormatUtil;
