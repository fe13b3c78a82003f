/*
 * Fills an entity store with six suppliers. One is written out in full and also serves as the
 * pattern for the others, whose short rows replace just what tells them apart.
 */
import { EntityStore } from "../../EntityStore.js";

const NORDHAVN = {
  ID: "S-10482",
  Name: "Nordhavn Steel",
  Country: "Denmark",
  City: "Aarhus",
  TaxNumber: "DK 2841 7730",
  Contact: "Freja Holm",
  Phone: "+45 55 01 23 45",
  Email: "freja@nordhavn.example",
  Language: "English",
  Website: "nordhavn.example",
  Terms: "30 days net",
  Currency: "EUR",
  Bank: "Kattegat Bank",
  CreditLimit: 250000,
  Since: new Date("2019-03-11"),
  Incoterm: "DAP, Ghent works",
  Carrier: "Baltic Freight",
  LeadTime: "12 working days",
  Dock: "Gate 3",
  Hours: "Mon to Fri, 7:00 to 15:30",
  Packaging: "Returnable racks",
  Risk: "Low. A second source for cold-rolled sheet is qualified; the last audit found no deviations.",
  SyncToken: "a41f",
};

/** @type {[string, string, string, string, string][]} */
const OTHERS = [
  ["S-10490", "Altena Castings", "Belgium", "Ghent", "Jan De Smet"],
  ["S-10497", "Brisa Polymers", "Portugal", "Porto", "Rita Moreira"],
  ["S-10503", "Kestrel Logistics", "United Kingdom", "Leeds", "Owen Pryce"],
  ["S-10511", "Okuda Electronics", "Germany", "Düsseldorf", "Emi Okuda"],
  ["S-10526", "Varga Tooling", "Hungary", "Győr", "Dóra Varga"],
];

/** The master data of a supplier: more than its page shows, so that a key user has something to add. */
export default class Suppliers extends EntityStore {
  constructor(root, metadata) {
    // The copy keeps later changes to the record away from the constant, which fromRow reads again
    // for each new store.
    super(root, metadata, { Suppliers: [{ ...NORDHAVN }, ...OTHERS.map(fromRow)] });
  }
}

function fromRow([ID, Name, Country, City, Contact]) {
  const host = `${Name.split(" ")[0].toLowerCase()}.example`;
  const Email = `${Contact.split(" ")[0].normalize("NFD").replace(/\W/g, "").toLowerCase()}@${host}`;
  return { ...NORDHAVN, ID, Name, Country, City, Contact, Email, Website: host, TaxNumber: "", Bank: "" };
}
