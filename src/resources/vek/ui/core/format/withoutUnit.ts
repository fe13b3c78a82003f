import LocaleData from "../LocaleData";
import findCurrency from "./findCurrency";
import splitNumber from "./splitNumber";
import tidyNumber from "./tidyNumber";

/** The number alone, for a field that shows its unit apart. Nothing if the text names another unit. */
export default function withoutUnit(text: string, unit: string): string | undefined {
  const { number, before, after } = splitNumber(text, unit);
  const name = `${before} ${after}`.trim();
  if (!name) return text;
  if (name.toLowerCase() === tidyNumber(unit).toLowerCase()) return number;
  const { sLanguageTag: languageTag } = LocaleData.getInstance();
  return findCurrency(name, { languageTag, usual: unit }) === unit ? number : undefined;
}
