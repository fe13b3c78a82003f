/** By ISO 4217. Those of all others have two. */
const DIGITS = new Map(
  Object.entries({
    0: "BIF CLP DJF GNF ISK JPY KMF KRW PYG RWF UGX UYI VND VUV XAF XOF XPF",
    3: "BHD IQD JOD KWD LYD OMR TND",
    4: "CLF UYW",
  }).flatMap(([digits, currencies]) => currencies.split(" ").map((currency) => [currency, Number(digits)])),
);

const currencyDigits = {
  /** How many decimals an amount can have. */
  most: (currency: string): number => DIGITS.get(currency) ?? 2,

  /** Whether people write whole amounts only, though there are others: browsers know no decimals for forints and rupiahs. */
  areRare: (currency: string): boolean =>
    currencyDigits.most(currency) > 0 &&
    !new Intl.NumberFormat("en", { style: "currency", currency }).resolvedOptions().maximumFractionDigits,
};

export default currencyDigits;
