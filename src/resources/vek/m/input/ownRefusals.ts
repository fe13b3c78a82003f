import type Control from "vek/ui/core/Control";
import ParseException from "vek/ui/model/ParseException";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type ValidateException from "vek/ui/model/ValidateException";
import type InputBase from "../InputBase";
import entryProperties from "./entryProperties";

/** What a field itself refuses or accepts is reported as if a bound type had done so. */
const ownRefusals = {
  /** Whether there is a binding that can keep an entry out of its model. */
  isHeard: (field: Control): boolean => bindingsOf(field).length > 0,

  /** Keeps the text in the field, and out of a bound model. */
  keep(field: InputBase, text: string, exception: ParseException | ValidateException): void {
    const info = field.mBindingInfos.value;
    const oldValue = field.getValue();
    field._lastValue = text;
    if (info) info.skipModelUpdate = true;
    field.setProperty("value", text, true);
    if (info) info.skipModelUpdate = false;
    ownRefusals.refuse(field, text, oldValue, exception);
  },

  refuse(field: Control, text: string, oldValue: unknown, exception: ParseException | ValidateException): void {
    const info = field.getBindingInfo("value");
    if (info?.binding?.getBindingMode() === "OneWay") info.isOverridden = true;
    for (const [index, [property, binding]] of bindingsOf(field).entries()) {
      // Another record's value will take the place of the text even if it is the same.
      binding._refuse(text, field);
      if (index > 0) continue;
      const { message } = exception;
      const refusal = {
        element: field,
        property,
        type: binding.getType(),
        newValue: text,
        oldValue,
        message,
        exception,
      };
      if (exception instanceof ParseException) field.fireParseError(refusal);
      else field.fireValidationError(refusal);
    }
  },

  accept(field: Control, text: string): void {
    for (const [property, binding] of bindingsOf(field)) {
      if (!binding._isRefusing()) continue;
      binding._forgetRefused();
      binding.checkDataState();
      field.fireValidationSuccess({ element: field, property, type: binding.getType(), newValue: text });
    }
  },
};

/** Those that bring what is typed into a model. */
function bindingsOf(field: Control): [property: string, binding: PropertyBinding][] {
  return entryProperties.flatMap((property) => {
    const binding = field.getBinding<PropertyBinding>(property);
    const isWritten = binding && !binding.isSuspended() && binding.getBindingMode() === "TwoWay";
    return isWritten ? [[property, binding]] : [];
  });
}

export default ownRefusals;
