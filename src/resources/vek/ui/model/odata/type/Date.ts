/*
 * Stores a day as text while DateTimeBase does the formatting, parsing and validation on a Date;
 * the overrides here convert between the two.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { DateFormatKind } from "vek/ui/core/format/DateFormat";
import type { Value } from "../../types";
import DateTimeBase from "./DateTimeBase";
import isoText from "./isoText";

interface DateType extends Declared<typeof DateType> {}

/** Edm.Date of OData V4: a text such as "2026-01-31". */
const DateType = defineClass("vek.ui.model.odata.type.Date").extends(
  DateTimeBase,
  {},
  {
    _getKind: (): DateFormatKind => "date",

    // Adding midnight UTC turns "2026-01-31" into "2026-01-31T00:00Z", the form in which the base
    // handles days.
    _fromModel: (value: Value) => isoText.read(`${value}T00:00Z`),

    _toModel: (date: Date): Value => isoText.writeDay(date),
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Date": DateType;
  }
}

export default DateType;
