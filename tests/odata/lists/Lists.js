// Orders whose values come from lists: of 3, 150 and 5,000 entries, with decimals, and some that depend on others.
import { EntityStore } from "../../../server/odata/EntityStore.js";

const many = (count, create) => Array.from({ length: count }, (_, index) => create(index + 1));

const REGIONS = [
  ["DE", "01", "Schleswig-Holstein"],
  ["DE", "02", "Hamburg"],
  ["DE", "11", "Berlin"],
  ["FR", "01", "Ain"],
  ["FR", "02", "Aisne"],
  ["FR", "75", "Paris"],
  ["IT", "01", "Agrigento"],
];

const createSets = () => ({
  Orders: many(3, (ID) => ({
    ID,
    Rate: 19,
    Factor: 1,
    Customer: "0000000001",
    Country: "DE",
    Region: "01",
    City: "7",
  })),
  Rates: [
    { Rate: 1.5, Name: "Low" },
    { Rate: 7.5, Name: "Reduced" },
    { Rate: 19, Name: "Standard" },
  ],
  Factors: many(150, (number) => ({ Factor: Number((1 + (number - 1) * 0.012).toFixed(3)), Name: `Class ${number}` })),
  Customers: many(5000, (number) => ({ Customer: String(number).padStart(10, "0"), Name: `Firm ${number}` })),
  Countries: [
    { Country: "DE", Name: "Germany" },
    { Country: "FR", Name: "France" },
    { Country: "IT", Name: "Italy" },
  ],
  Regions: REGIONS.map(([Country, Region, Name]) => ({ Country, Region, Name })),
  Cities: many(150, (number) => {
    const [Country, Region, Name] = REGIONS[number % REGIONS.length];
    return { City: String(number), Name: `${Name} ${number}`, Country, Region, IsClosed: number % 10 === 0 };
  }),
});

/** An answer has no more customers than this, and no link to the others. */
const MOST_CUSTOMERS = 100;

export class Lists extends EntityStore {
  constructor(root, metadata) {
    super(root, metadata, createSets());
  }

  carryOut(method, url, ...others) {
    const answer = super.carryOut(method, url, ...others);
    const { results } = answer.data ?? {};
    if (!results || !url.startsWith("Customers")) return answer;
    return { ...answer, data: { ...answer.data, results: results.slice(0, MOST_CUSTOMERS) } };
  }
}
