import type DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import getText from "vek/m/helpers/getText";
import conversion from "vek/ui/model/type/conversion";

/** Whatever the format: in these fields an example stands in place of it. */
const dateExample = {
  show(picker: DatePicker): void {
    const onLocalizationChanged = () => picker.setPlaceholder(getText("FOR_EXAMPLE", [textFor(picker)]));
    picker.addEventDelegate({ onLocalizationChanged });
    onLocalizationChanged();
  },

  /** What to tell of a text that is no date. */
  explain: (picker: DatePicker): string => conversion.text("TYPE_DATE_INVALID", textFor(picker)),
};

/** Also for pickers of times. The day of the example cannot be taken for a month. */
function textFor(picker: DatePicker): string {
  const year = new Date().getFullYear();
  const [first, last] = [new Date(year, 11, 1), new Date(year, 11, 31, 17, 30)];
  return picker instanceof DateRangeSelection ? picker._formatValue(first, last) : picker._formatValue(last);
}

export default dateExample;
