import ParseException from "vek/ui/model/ParseException";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import conversion from "vek/ui/model/type/conversion";
import ValidateException from "vek/ui/model/ValidateException";
import type InputBase from "../InputBase";

interface Picker extends InputBase {
  _formatValue(date: Date): string;
}

/** The text that a picker has taken over or refused, and its way to a bound model. */
const pickerText = {
  store(picker: Picker, text: string): void {
    for (const [property, binding] of bindingsOf(picker)) {
      if (!binding.oDataState?.getInvalidValue()) continue;
      binding.oDataState.setInvalidValue(null);
      binding.checkDataState();
      picker.fireValidationSuccess({ element: picker, property, type: binding.getType(), newValue: text });
    }
    picker._lastValue = text;
    picker.setProperty("value", text, true);
  },

  /**
   * Keeps what is no date, or one beyond a bound, in the field and out of the model, and reports it as the refusal of a type
   * is reported.
   */
  refuse(picker: Picker, text: string, bound?: [key: string, date: Date]): void {
    const info = picker.mBindingInfos.value;
    const oldValue = picker.getValue();
    picker._lastValue = text;
    if (info) info.skipModelUpdate = true;
    picker.setProperty("value", text, true);
    if (info) info.skipModelUpdate = false;

    const [key, example] = bound ?? ["TYPE_DATE_INVALID", new Date()];
    const message = conversion.text(key, picker._formatValue(example));
    for (const [index, [property, binding]] of bindingsOf(picker).entries()) {
      // Another record's value will take the place of the text even if it is the same.
      binding.getDataState().setInvalidValue(text);
      binding.checkDataState();
      if (index > 0) continue;
      const refusal = { element: picker, property, type: binding.getType(), newValue: text, oldValue, message };
      if (bound) picker.fireValidationError({ ...refusal, exception: new ValidateException(message) });
      else picker.fireParseError({ ...refusal, exception: new ParseException(message) });
    }
  },
};

/** Those that bring what is typed into a model. */
function bindingsOf(picker: Picker): [property: string, binding: PropertyBinding][] {
  return ["value", "dateValue", "from"].flatMap((property) => {
    const binding = picker.getBinding<PropertyBinding>(property);
    const isWritten = binding && !binding.isSuspended() && binding.getBindingMode() === "TwoWay";
    return isWritten ? [[property, binding]] : [];
  });
}

export default pickerText;
