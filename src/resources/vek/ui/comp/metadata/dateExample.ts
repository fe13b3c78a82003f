import type DatePicker from "vek/m/DatePicker";
import getText from "vek/m/helpers/getText";
import conversion from "vek/ui/model/type/conversion";

const dateExample = {
  /** Whatever the format: in these fields an example stands in place of it. */
  show(picker: DatePicker): void {
    const onLocalizationChanged = () => picker.setPlaceholder(getText("FOR_EXAMPLE", [picker._getExample()]));
    picker.addEventDelegate({ onLocalizationChanged });
    onLocalizationChanged();
  },

  /** What to tell of a text that is no date. */
  explain: (picker: DatePicker): string => conversion.text("TYPE_DATE_INVALID", picker._getExample()),
};

export default dateExample;
