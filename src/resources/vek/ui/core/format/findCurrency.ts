import isIsoCurrency from "./isIsoCurrency";
import tidyNumber from "./tidyNumber";

export interface Surroundings {
  languageTag: string;
  /** Of the record whose amount is typed. */
  usual?: string | null;
  /** Whether the user is shown symbols, and so types them for what they stand for there. */
  showsSymbols?: boolean;
}

/** Thousands and more, as many languages shorten them. They are no codes, though "5 MIO" looks like it. */
const MULTIPLES = /^(BIO|BLN|MIA|MIL|MIO|MLD|MLN|MRD|TIS|TSD|TYS)$/;

const symbols = new Map<string, Map<string, string>>();

/** The code of the currency that the user has named by its code or symbol. Nothing if that may be one of several. */
export default function findCurrency(
  name: string,
  { languageTag, usual, showsSymbols }: Surroundings,
): string | undefined {
  const wanted = tidyName(name);
  if (usual && tidyName(usual) === wanted) return usual;
  const code = wanted.toUpperCase();
  if (MULTIPLES.test(wanted)) return undefined;
  if (/^[A-Z]{3}$/.test(wanted) || Intl.supportedValuesOf("currency").includes(code)) return code;
  const known = symbolsOf(languageTag).get(wanted);
  // Every dollar can be called "$" where only its own kind is meant.
  const isUsual =
    isIsoCurrency(usual) && [languageTag, "en"].some((tag) => symbolOf(usual, tag, "narrowSymbol") === wanted);
  if (!isUsual || showsSymbols) return known;
  return known === undefined || known === usual ? usual : undefined;
}

function symbolsOf(languageTag: string): Map<string, string> {
  let known = symbols.get(languageTag);
  if (!known) {
    known = new Map(Intl.supportedValuesOf("currency").map((code) => [symbolOf(code, languageTag, "symbol"), code]));
    symbols.set(languageTag, known);
  }
  return known;
}

function symbolOf(currency: string, languageTag: string, currencyDisplay: "symbol" | "narrowSymbol"): string {
  const parts = new Intl.NumberFormat(languageTag, { style: "currency", currency, currencyDisplay }).formatToParts(1);
  return tidyName(parts.find((part) => part.type === "currency")?.value ?? currency);
}

/** Japanese keyboards have a wide yen sign. */
const tidyName = (name: string) => tidyNumber(name).normalize("NFKC");
