import type DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import getText from "../getText";

/** Users read "MMM d, y" as no date. The day of the example cannot be taken for a month. */
export default function showExample(picker: DatePicker): void {
  const year = new Date().getFullYear();
  const [first, last] = [new Date(year, 11, 1), new Date(year, 11, 31, 17, 30)];
  const text = picker instanceof DateRangeSelection ? picker._formatValue(first, last) : picker._formatValue(last);
  picker.setPlaceholder(getText("FOR_EXAMPLE", [text]));
}
