import DateFormat from "vek/ui/core/format/DateFormat";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import ClientModel from "vek/ui/model/ClientModel";
import type Context from "vek/ui/model/Context";
import propertyTypeOf from "vek/ui/model/odata/propertyTypeOf";
import Time from "vek/ui/model/odata/type/Time";
import type Table from "vek/ui/table/Table";
import type Locale from "../config/Locale";
import Format from "../misc/Format";

/** By what a service calls them. Whole numbers are often names: order 1500 isn't order 1,500. */
const WRITERS: Record<string, ((value: unknown) => string) | undefined> = {
  Day: (value) => DateFormat.getDateInstance({ UTC: true }).format(value as Date),
  "Edm.Time": (value) => new Time().formatValue(value, "string"),
  "Edm.Decimal": writeNumber,
  "Edm.Double": writeNumber,
};

/** A row's value as people write it; a moment as the drawing does, in the time zone of the plan. */
export default function cellText(
  context: Context,
  attribute: string,
  table?: Table | null,
  locale?: Locale | null,
): string {
  const value: unknown = context.getProperty(attribute);
  const rows = table?.getBinding?.("rows");
  const type = rows && !(context.getModel() instanceof ClientModel) && propertyTypeOf(rows, attribute);
  const write = type && WRITERS[type];
  if (write && value !== null && value !== undefined) return write(value);
  return value instanceof Date ? Format.ketraTimestampToTimeLabel(value, locale) : String(value ?? "");
}

/** With all decimals that the service has sent. */
function writeNumber(value: unknown): string {
  const [, decimals] = /^-?\d+(?:\.(\d+))?$/.exec(String(value)) ?? [];
  const digits = decimals?.length ?? 0;
  return NumberFormat.getFloatInstance({ minFractionDigits: digits, maxFractionDigits: digits }).format(
    value as number,
  );
}
