/** The largest markets first. */
const REGIONS = {
  Belgium: "West",
  Germany: "Central",
  "United Kingdom": "West",
  Czechia: "Central",
  France: "West",
  Italy: "South",
  Portugal: "South",
};
/**
 * The order of the keys counts: a country's position picks its rate in COMPLAINT_RATES and lowers
 * its targets in figuresOf. Without a rate at the same position, its complaints become NaN.
 */
const COUNTRIES = Object.keys(REGIONS);
/**
 * With their share of the revenue and their margin.
 * @type {[string, number, number][]}
 */
const CATEGORIES = [
  ["Pumps", 0.38, 0.24],
  ["Valves", 0.26, 0.31],
  ["Drives", 0.17, 0.18],
  ["Spare parts", 0.12, 0.46],
  ["Service", 0.07, 0.39],
];
/** With their revenue and how much of it they pay on time. */
const CUSTOMERS = [
  ["Nordhavn Steel", "Germany", 3_412_000, 96],
  ["Altena Castings", "Belgium", 2_608_000, 92.5],
  ["Kestrel Logistics", "United Kingdom", 2_143_000, 78],
  ["Okuda Electronics", "Czechia", 1_705_000, 95],
  ["Brisa Polymers", "Portugal", 1_260_000, 61.5],
  ["Tessaro Packaging", "Italy", 1_118_000, 84],
  ["Lumen Energy", "France", 974_000, 88.5],
  ["Varga Tooling", "Czechia", 812_000, 72],
  ["Aubrac Dairies", "France", 655_000, 98],
  ["Ferrand Paper", "Belgium", 540_000, 91],
  ["Marrow Brewing", "United Kingdom", 386_000, 58],
  ["Solano Water", "Italy", 297_000, 86],
];
const PRODUCTS = ["Pump housing", "Seal kit", "Gate valve", "Drive belt", "Impeller"];
const SELLERS = [
  ["Amara Okafor", "Key accounts", "Belgium"],
  ["Jonas Lind", "Process industry", "Germany"],
  ["Inês Carvalho", "Water and energy", "Portugal"],
  ["Tomáš Havel", "Machine builders", "Czechia"],
  ["Chiara Belli", "Food and packaging", "Italy"],
  ["Maëlle Roux", "Service contracts", "France"],
  ["Owen Pryce", "Dealers", "United Kingdom"],
];
const DEPOTS = [
  ["Ghent", "Belgium", 51.05, 3.72],
  ["Lyon", "France", 45.76, 4.84],
  ["Brno", "Czechia", 49.2, 16.61],
  ["Porto", "Portugal", 41.15, -8.61],
  ["Turin", "Italy", 45.07, 7.69],
  ["Leeds", "United Kingdom", 53.8, -1.55],
  // Planned, and so without a place yet.
  ["Kassel", "Germany", null, null],
];
/** By country. */
const COMPLAINT_RATES = [1.2, 1.7, 2.7, 1.3, 1.9, 1.15, 1.6];
const DAYS_LATE = [9, 6, 4, 3, 2, 2, 2, 1, 1, 1, 1];
/**
 * Reason, status and criticality. Nine invoices go round these four, so positions 0, 4 and 8 are
 * "Disputed", and 1 and 5 "In review".
 */
const DISPUTES = [
  ["Price differs from order", "Disputed", 1],
  ["No proof of delivery", "In review", 2],
  ["Tax code corrected", "Cleared", 3],
  ["Settled by transfer", "Paid", 3],
];
const SUBJECTS = [
  "Slurry pumps, 6 units",
  "Ball valves, 120 units",
  "Gear drives, 14 units",
  "Seal kits, 400 sets",
  "Maintenance, 3 years",
];

const Currency = "EUR";
const count = (length, make) => Array.from({ length }, (_, index) => make(index));
const cycle = (list, index) => list[index % list.length];
const placeOf = (Country) => ({ Country, Region: REGIONS[Country] });
/** From 0 to 1; looks random, and is the same at every start. */
const scatter = (seed) => Math.abs(Math.sin(seed * 12.9898 + 1) * 43_758.5453) % 1;
/**
 * The square favours small amounts; the result is a multiple of 5, from about 5% of `most` up to
 * `most`. A scatter of 0.5 with 60,000 gives 0.2875 * 12,000 = 3450, times 5 is 17,250.
 */
const amount = (seed, most) => Math.round((0.05 + scatter(seed) ** 2 * 0.95) * (most / 5)) * 5;

/** Dates lie around today, so that the sample never grows stale. */
export function createData(root) {
  const now = new Date();
  // Takes the local calendar day but sets it at midnight UTC. Date.UTC carries offsets over the
  // ends of months, so the 3rd with -5 falls in the month before.
  const day = (offset) => new Date(Date.UTC(now.getFullYear(), now.getMonth(), now.getDate() + offset));
  const Customers = CUSTOMERS.map(([Name, country, Revenue, OnTime], index) => ({
    ...{ CustomerID: `C${1001 + index}`, Name, Revenue, OnTime, Currency },
    ...placeOf(country),
  }));
  // Steps of 5 through twelve customers meet each of them once in twelve deals: positions 0, 5,
  // 10, 3 and so on. Invoices and contracts begin further along than orders and quotes.
  const dealOf = (index) => {
    const { CustomerID, Name, Country } = cycle(Customers, index * 5);
    return { CustomerID, Customer: Name, ...placeOf(Country), Category: cycle(CATEGORIES, index)[0], Currency };
  };
  const named = (names) => [...new Set(names)].sort().map((Name) => ({ Name }));

  return {
    Regions: named(Object.values(REGIONS)),
    Countries: named(COUNTRIES),
    Categories: named(CATEGORIES.map(([name]) => name)),
    Customers,
    Orders: count(48, (index) => {
      const DaysLate = DAYS_LATE[index] ?? 0;
      const Delay = ["On time", "1 day late"][DaysLate] ?? `${DaysLate} days late`;
      // Items work out the same number from half their index, two items to an order, so the start
      // and the step of 13 must agree in both.
      const order = { OrderID: `SO-${20391 + index * 13}`, Amount: amount(index, 60_000), DaysLate, Delay };
      // A late order was promised that many days ago. For the others -0 is falsy, so the index
      // counts: the order at index 11 is promised for 11 days from now.
      return { ...dealOf(index), ...order, Promised: day(-DaysLate || index) };
    }),
    Items: count(96, (index) => ({
      ...{ OrderID: `SO-${20391 + (index >> 1) * 13}`, Position: 1 + (index % 2) },
      ...{ Product: cycle(PRODUCTS, index), Quantity: 1 + (index % 5) },
    })),
    Invoices: count(9, (index) => {
      const [Reason, Status, Criticality] = cycle(DISPUTES, index);
      const invoice = { InvoiceID: `INV-${77120 + index * 41}`, Amount: 31_740 - index * 3415, Reason, Status };
      return { ...dealOf(index + 2), ...invoice, Criticality, Issued: day(index * 3 - 30) };
    }),
    Contracts: count(9, (index) => ({
      ...dealOf(index + 4),
      ...{ ContractID: `K-${410 + index * 7}`, Ends: day(8 + index * 9), Urgency: index < 2 ? 2 : 0 },
      ...{ Remaining: amount(index + 60, 5000) * 100, Owner: cycle(SELLERS, index)[0] },
    })),
    Quotes: count(34, (index) => ({
      ...dealOf(index),
      ...{ QuoteID: `Q-${8841 + index}`, Subject: cycle(SUBJECTS, index), Amount: amount(index + 90, 90_000) },
      ...{ Discount: 8 + Math.round(scatter(index) * 20) / 2, ValidUntil: day(3 + index) },
      ...{ Seller: cycle(SELLERS, index)[0], Status: "Open", Reason: "" },
    })),
    Depots: DEPOTS.map(([City, country, Latitude, Longitude]) => ({ City, Latitude, Longitude, ...placeOf(country) })),
    Sellers: SELLERS.map(([Name, Role, country], index) => ({
      ...{ SellerID: `S${index + 1}`, Name, Role, Department: `Sales ${REGIONS[country]}`, ...placeOf(country) },
      Phone: `+32 9 555 01 ${10 + index}`,
      Email: `${Name.normalize("NFD")
        .replace(/[^\w ]/g, "")
        .replace(" ", ".")
        .toLowerCase()}@meridian.example`,
    })),
    Stories: [
      ["Weekly sea route from Porto", "Four days less to Ghent", "ship"],
      ["New hall in Ghent", "Room for 6,000 more pallets", "hall"],
      ["Customs papers go digital", "For all shipments to Leeds", "ship"],
    ].map(([Title, Summary, picture], index) => ({
      ...{ StoryID: `N${index + 1}`, Title, Summary },
      ...{ Picture: `${root}pictures/${picture}.svg`, Published: day(-index * 6) },
    })),
    Figures: count(12, (index) => new Date(Date.UTC(now.getFullYear(), now.getMonth() - 12 + index))).flatMap(
      figuresOf,
    ),
  };
}

/**
 * flatMap passes the month's position as `age`, so 0 is the oldest month and 11 the one before the
 * current. Each month gives 7 * 5 = 35 records.
 */
function figuresOf(Month, age) {
  // The months were made in UTC; local getters could give the month before. May has the number 4,
  // and so floor(4 / 3) + 1 = 2.
  const Quarter = `${Month.getUTCFullYear()} Q${Math.floor(Month.getUTCMonth() / 3) + 1}`;
  return COUNTRIES.flatMap((country, place) =>
    CATEGORIES.map(([Category, share, margin], kind) => {
      // Belgium's pumps start at 290,000 * 0.38 = 110,200 and reach 110,200 * 1.275 = 140,505 at
      // age 11.
      const Target = Math.round((290_000 - place * 27_000) * share * (1 + age / 40));
      // scatter(age) is the same for the whole month, which makes it good or bad everywhere; the
      // other seed differs for each country and category. Together they give 72% to 138% of the
      // target.
      const Revenue = Math.round(Target * (0.72 + scatter(age) * 0.3 + scatter(age * 40 + place * 5 + kind) * 0.36));
      const Forecast = Math.round(Target * (0.96 + scatter(age + 20) * 0.14));
      const Complaints = Math.floor(scatter(age * 7 + place * 91 + kind * 13) * COMPLAINT_RATES[place] * (1 + share));
      // The divisor for Orders falls from 9000 for pumps to 9000 - 4 * 1900 = 1400 for service. A
      // sixth category would make it negative.
      return {
        ...{ Forecast, Complaints },
        ...{ ID: `${age}-${place}-${kind}`, Month, Quarter, Category, Currency, ...placeOf(country) },
        ...{ Target, Revenue, Margin: Math.round(Revenue * margin), Orders: Math.ceil(Revenue / (9000 - kind * 1900)) },
      };
    }),
  );
}
