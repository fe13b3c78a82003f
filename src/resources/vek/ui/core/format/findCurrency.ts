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

/** Tells all dollars apart: "US$", "CA$". */
const WORLD = "en-001";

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
  const symbol = fold(wanted);
  const known = symbolsOf(languageTag).get(symbol);
  if (known !== undefined && known === usual) return known;
  // Every dollar can be called "$" where only its own kind is meant.
  const isUsual = isIsoCurrency(usual) && [languageTag, "en"].some((tag) => namesOf(usual, tag).includes(symbol));
  if (!isUsual) return known ?? symbolsOf(WORLD).get(symbol);
  return known === undefined ? usual : showsSymbols ? known : undefined;
}

function symbolsOf(languageTag: string): Map<string, string> {
  let known = symbols.get(languageTag);
  if (!known) {
    known = new Map(Intl.supportedValuesOf("currency").map((code) => [symbolOf(code, languageTag, "symbol"), code]));
    symbols.set(languageTag, known);
  }
  return known;
}

/** What people may call a currency whose amounts they always enter: "12 Euro", "12 kr". */
function namesOf(currency: string, languageTag: string): string[] {
  // "1 euro", "2 euros"; other languages have more forms, up to "20 de euro".
  const amounts = [1, 1.5, 2, 3, 5, 10, 20].map((amount) => symbolOf(currency, languageTag, "name", amount));
  return [symbolOf(currency, languageTag, "narrowSymbol"), ...amounts];
}

function symbolOf(
  currency: string,
  languageTag: string,
  currencyDisplay: "symbol" | "narrowSymbol" | "name",
  amount = 1,
): string {
  const format = new Intl.NumberFormat(languageTag, {
    style: "currency",
    currency,
    currencyDisplay,
    minimumFractionDigits: 0,
  });
  const shown = format.formatToParts(amount).find((part) => part.type === "currency")?.value;
  return fold(tidyName(shown ?? currency));
}

/** Japanese keyboards have a wide yen sign. */
const tidyName = (name: string) => tidyNumber(name).normalize("NFKC");

/** Without capitals and the point of an abbreviation. */
const fold = (name: string) => name.toLowerCase().replace(/\.$/, "");
