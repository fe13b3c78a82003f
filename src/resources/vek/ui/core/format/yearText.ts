import type { CalendarName } from "../date/calendars";
import UniversalDate from "../date/UniversalDate";

/** Two digits mean a year at most 30 ahead and less than 70 back. */
function inNearCentury(twoDigits: number, calendarType: CalendarName): number {
  const latest = UniversalDate.getInstance(new Date(), calendarType).getFullYear() + 30;
  return latest - ((latest - twoDigits) % 100);
}

/** Years as people write them, with two digits or four. Those of Japanese eras are small anyway, and stay as they are. */
const yearText = {
  /** Nothing for a year of one or three digits, which is half typed. The year 26 is "0026", and 9999 Thailand's 10542. */
  read(digits: string, calendarType: CalendarName): number | undefined {
    if (calendarType === "Japanese") return Number(digits);
    if (digits.length === 2) return inNearCentury(Number(digits), calendarType);
    return digits.length === 4 || (digits.length === 5 && calendarType === "Buddhist") ? Number(digits) : undefined;
  },

  /** A year that its two last digits would not be read as again is written in full. */
  write(year: number, count: number, calendarType: CalendarName): string {
    if (calendarType === "Japanese" || year < 0) return String(year).padStart(count, "0");
    const short = year % 100;
    if (count === 2 && inNearCentury(short, calendarType) === year) return String(short).padStart(2, "0");
    return String(year).padStart(Math.max(count, 4), "0");
  },
};

export default yearText;
