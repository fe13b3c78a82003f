import DateFormat from "vek/ui/core/format/DateFormat";
import type DateTimeBase from "vek/ui/model/odata/type/DateTimeBase";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import DateType from "vek/ui/model/type/Date";
import type InputBase from "../InputBase";

/** The format of the date or time type that a field's `value` is bound with. */
export default function boundFormatOf(field: InputBase): DateFormat["oFormatOptions"] | undefined {
  const type = field.getBinding<PropertyBinding>("value")?.getType();
  // Not known by its class, so that an app without OData does not load the OData types.
  const format =
    type instanceof DateType ? type.oOutputFormat : (type as Partial<DateTimeBase> | undefined)?._getFormat?.();
  return format instanceof DateFormat ? format.oFormatOptions : undefined;
}
