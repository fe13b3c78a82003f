import type ManagedObject from "vek/ui/base/ManagedObject";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import type PropertyBinding from "vek/ui/model/PropertyBinding";

/** The number types, some of which make their format on first use. */
interface Formatting {
  oOutputFormat?: unknown;
  _getFormat?(): unknown;
}

/** The format of the number type that a field's `value` is bound with. */
export default function numberFormatOf(field: ManagedObject): NumberFormat | undefined {
  const type = field.getBinding<PropertyBinding>("value")?.getType() as Formatting | null | undefined;
  const format = type?.oOutputFormat ?? type?._getFormat?.();
  return format instanceof NumberFormat ? format : undefined;
}
