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
    const binding = picker.getBinding<PropertyBinding>("value");
    const wasRefused = Boolean(binding?.oDataState?.getInvalidValue());
    picker._lastValue = text;
    picker.setProperty("value", text, true);
    // With a type, the binding reports this by itself.
    if (wasRefused && !binding?.hasValidation() && !binding?.getDataState().getInvalidValue())
      picker.fireValidationSuccess({ element: picker, property: "value", newValue: text });
  },

  /**
   * Keeps what is no date, or one beyond a bound, in the field and out of the model, and reports it as the refusal of a type
   * is reported.
   */
  refuse(picker: Picker, text: string, bound?: [key: string, date: Date]): void {
    const info = picker.mBindingInfos.value;
    const binding = picker.getBinding<PropertyBinding>("value");
    const oldValue = picker.getValue();
    if (info) info.skipModelUpdate = true;
    pickerText.store(picker, text);
    if (info) info.skipModelUpdate = false;
    if (!binding || binding.isSuspended() || binding.getBindingMode() !== "TwoWay") return;

    const [key, example] = bound ?? ["TYPE_DATE_INVALID", new Date()];
    const message = conversion.text(key, picker._formatValue(example));
    const refusal = { element: picker, property: "value", type: binding.getType(), newValue: text, oldValue, message };
    binding.getDataState().setInvalidValue(text);
    binding.checkDataState();
    if (bound) picker.fireValidationError({ ...refusal, exception: new ValidateException(message) });
    else picker.fireParseError({ ...refusal, exception: new ParseException(message) });
  },
};

export default pickerText;
