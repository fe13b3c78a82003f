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

  /** Keeps what is no date, or one beyond a bound, in the field and out of the model. @param example Of what it takes. */
  refuse(
    picker: Picker,
    text: string,
    bound?: [key: string, date: Date],
    example = picker._formatValue(new Date()),
  ): void {
    const refusal = bound
      ? new ValidateException(conversion.text(bound[0], picker._formatValue(bound[1])))
      : new ParseException(conversion.text("TYPE_DATE_INVALID", example));
    ownRefusals.keep(picker, text, refusal);
  },
};

export default pickerText;
