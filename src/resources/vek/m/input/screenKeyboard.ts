import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type Input from "../Input";
import numberFormatOf from "./numberFormatOf";

interface NumberType {
  oConstraints?: { minimum?: number | string };
  getRange?(): { minimum: number | string };
  oFormatOptions?: { showMeasure?: boolean };
}

/**
 * The keyboard that a screen offers for a bound number. It has no letters, and often no minus either, so a number that may
 * be negative, or stands beside its currency, gets the usual one.
 */
export default function screenKeyboard(field: Input): "decimal" | "numeric" | undefined {
  const format = numberFormatOf(field);
  if (!format) return undefined;
  const type = field.getBinding<PropertyBinding>("value")?.getType() as NumberType;
  const least = type.oConstraints?.minimum ?? type.getRange?.().minimum ?? -Infinity;
  const hasLetters = "bUseRawValues" in type && type.oFormatOptions?.showMeasure !== false;
  const { decimals } = format.getDigitLimits();
  // Without such a limit, the number is written like "5K".
  if (hasLetters || Number(least) < 0 || decimals === undefined) return undefined;
  return decimals === 0 ? "numeric" : "decimal";
}
