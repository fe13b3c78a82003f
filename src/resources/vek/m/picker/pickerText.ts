import type DateFormat from "vek/ui/core/format/DateFormat";
import ParseException from "vek/ui/model/ParseException";
import conversion from "vek/ui/model/type/conversion";
import ValidateException from "vek/ui/model/ValidateException";
import type InputBase from "../InputBase";
import ownRefusals from "../input/ownRefusals";
import boundFormatOf, { type TypeFormat } from "./boundFormatOf";

interface Picker extends InputBase {
  _formatValue(date: Date): string;
  _getFormatter(forDisplay: boolean, bound: TypeFormat | null): DateFormat;
}

/** The text that a picker has taken over or refused, and its way to a bound model. */
const pickerText = {
  store(picker: Picker, text: string): void {
    ownRefusals.accept(picker, text);
    picker._lastValue = text;
    picker.setProperty("value", text, true);
  },

  /** A type that has come later doesn't know the app's format, and could take the day for the month. */
  writeFor(picker: Picker, type: unknown, value: unknown): unknown {
    const format = boundFormatOf(picker, type);
    const date = format && typeof value === "string" && picker._getFormatter(false, null).parse(value);
    return date ? picker._getFormatter(false, format).format(date) : value;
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
