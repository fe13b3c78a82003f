import ParseException from "vek/ui/model/ParseException";
import conversion from "vek/ui/model/type/conversion";
import ValidateException from "vek/ui/model/ValidateException";
import type InputBase from "../InputBase";
import ownRefusals from "../input/ownRefusals";

interface Picker extends InputBase {
  _formatValue(date: Date): string;
}

/** The text that a picker has taken over or refused, and its way to a bound model. */
const pickerText = {
  store(picker: Picker, text: string): void {
    ownRefusals.accept(picker, text);
    picker._lastValue = text;
    picker.setProperty("value", text, true);
  },

  /** Keeps what is no date, or one beyond a bound, in the field and out of the model. */
  refuse(picker: Picker, text: string, bound?: [key: string, date: Date]): void {
    const [key, example] = bound ?? ["TYPE_DATE_INVALID", new Date()];
    const Refusal = bound ? ValidateException : ParseException;
    ownRefusals.keep(picker, text, new Refusal(conversion.text(key, picker._formatValue(example))));
  },
};

export default pickerText;
