import DateFormat from "vek/ui/core/format/DateFormat";
import type DateTimeBase from "vek/ui/model/odata/type/DateTimeBase";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import DateType from "vek/ui/model/type/Date";
import type InputBase from "../InputBase";

export type TypeFormat = DateFormat["oFormatOptions"];

/** The format of the date or time type that a field's `value` is bound with. */
export default function boundFormatOf(
  field: InputBase,
  type: unknown = field.getBinding<PropertyBinding>("value")?.getType(),
): TypeFormat | undefined {
  // Not known by its class, so that an app without OData does not load the OData types.
  const format =
    type instanceof DateType ? type.oOutputFormat : (type as Partial<DateTimeBase> | undefined)?._getFormat?.();
  return format instanceof DateFormat ? format.oFormatOptions : undefined;
}
