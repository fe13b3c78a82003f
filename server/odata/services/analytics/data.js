/**
 * With their region, and how often they come up in twenty customers.
 * @type {[code: string, name: string, region: string][]}
 */
const COUNTRIES = [
  ["DE", "Germany", "Central", 5],
  ["CZ", "Czechia", "Central", 2],
  ["FR", "France", "West", 3],
  ["GB", "United Kingdom", "West", 2],
  ["BE", "Belgium", "West", 1],
  ["IT", "Italy", "South", 3],
  ["PT", "Portugal", "South", 1],
  ["SE", "Sweden", "North", 2],
  ["NO", "Norway", "North", 1],
].flatMap((country) => Array(Number(country[3])).fill(country));

/**
 * With the price of a piece, the most pieces in an order, and the margin.
 * @type {[string, number, number, number][]}
 */
const CATEGORIES = [
  ["Pumps", 1450, 9, 0.24],
  ["Valves", 210, 44, 0.31],
  ["Drives", 880, 7, 0.18],
  ["Spare parts", 35, 130, 0.46],
  ["Service", 120, 21, 0.39],
];

// Thirty beginnings, five endings and ten trades name 1,500 customers.
const BEGINNINGS = `Al Bel Bran Cal Cor Dal El Fal Fer Gal Hal Is Jor Kes Lin
  Mar Nor Ol Pel Quin Ros Sel Tal Tor Ul Val Ver Wes Yar Zel`.split(/\s+/);
const ENDINGS = ["bach", "dora", "mont", "tena", "vik"];
const TRADES = "Castings Dairies Energy Foods Marine Mining Paper Polymers Steel Textiles".split(" ");

/** A year's orders, one a quarter from each customer. They are the same every time. */
export function createOrders() {
  let seed = 2026;
  const random = () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed / 2_147_483_647;
  };
  const below = (count) => Math.floor(random() * count);
  const names = BEGINNINGS.flatMap((start) =>
    ENDINGS.flatMap((end) => TRADES.map((trade) => `${start}${end} ${trade}`)),
  );

  return names.flatMap((CustomerName, index) => {
    const [Country, CountryName, Region] = COUNTRIES[below(COUNTRIES.length)];
    const Currency = Country === "GB" ? "GBP" : "EUR";
    const customer = { Customer: `C${10_001 + index}`, CustomerName, Country, CountryName, Region, Currency };
    const size = 0.5 + random();
    return [0.9, 1, 0.85, 1.2].map((season, quarter) => {
      const [Category, price, most, margin] = CATEGORIES[below(CATEGORIES.length)];
      const day = new Date(Date.UTC(2026, 3 * quarter + below(3), 1 + below(28)));
      const Quantity = Math.ceil(most * size * season * (0.3 + 0.7 * random()));
      const Revenue = Math.round(Quantity * price * (0.9 + 0.1 * random()));
      return {
        ...customer,
        Category,
        Quarter: `Q${quarter + 1}`,
        Month: new Date(Date.UTC(2026, day.getUTCMonth())),
        Day: day.toISOString().slice(0, 10).replaceAll("-", ""),
        Quantity,
        Revenue,
        Cost: Math.round(Quantity * price * (1 - margin)),
        Plan: Math.round((Revenue * (0.8 + 0.4 * random())) / season),
      };
    });
  });
}
