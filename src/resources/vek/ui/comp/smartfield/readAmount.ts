import mayBeThousands from "vek/ui/core/format/mayBeThousands";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import withoutUnit from "vek/ui/core/format/withoutUnit";
import type SimpleType from "vek/ui/model/SimpleType";
import conversion from "vek/ui/model/type/conversion";
import type { Value } from "vek/ui/model/types";

interface Surroundings {
  /** Stands beside the field. */
  unit: string;
  /** What the field showed before. */
  shown: string;
}

/** An amount is often pasted with its unit, and then as others write it: their "12,500 €" can be thousands. */
export default function readAmount(text: string, type: SimpleType, { unit, shown }: Surroundings): Value {
  const number = withoutUnit(text, unit) ?? conversion.refuseValue("TYPE_UNIT_OTHER", unit);
  const value = type.parseValue(number, "string");
  if (number === text || number === shown) return value;
  // Weights do have three decimals.
  const isMoney = Intl.supportedValuesOf("currency").includes(unit);
  const { decimals = 0 } = isMoney ? NumberFormat.getCurrencyInstance().getDigitLimits(unit) : {};
  if (isMoney && decimals < 3 && mayBeThousands(number, String(value))) {
    const meanings = [value, Number(value) * 1000].map((meant) => type.formatValue(meant, "string"));
    conversion.refuseValue("TYPE_CHOICE_INVALID", ...meanings);
  }
  return value;
}
