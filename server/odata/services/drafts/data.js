/**
 * Builds the sets with which the purchasing service starts: suppliers, code lists, active orders
 * with their items, and two entries for colleagues' drafts. Delivery dates are offsets from the
 * present day, so they lie ahead whenever the data is created. Each call makes new records, so
 * changing them leaves the constants as they are.
 */
const DAY = 86_400_000;

/** Midnight UTC of a day counted from today. */
export const dayIn = (days) => new Date((Math.floor(Date.now() / DAY) + days) * DAY);

const SUPPLIERS = [
  ["S-1010", "Nordhavn Steel", "Copenhagen", "DKK"],
  ["S-1020", "Altena Castings", "Altena", "EUR"],
  ["S-1030", "Kestrel Logistics", "Leeds", "GBP"],
  ["S-1040", "Okuda Electronics", "Düsseldorf", "EUR"],
  ["S-1050", "Brisa Polymers", "Porto", "EUR"],
  ["S-1060", "Varga Tooling", "Győr", "EUR"],
];

/** @type {[string, string, string, string, number, string, [string, number, number][]][]} */
// biome-ignore format: one order a line; its items are product, quantity and price.
const ORDERS = [
  ["PO-20391", "Steel coils for line 2", "S-1010", "GENT", 12, "Open", [["Cold-rolled coil, 1.5 mm", 24, 8_450], ["Galvanised sheet, 2 mm", 180, 412]]],
  ["PO-20417", "Drive controllers", "S-1040", "BRNO", 5, "Open", [["Servo controller SC-40", 20, 585], ["Encoder cable, 5 m", 40, 31]]],
  ["PO-20452", "Hydraulic seals", "S-1050", "GENT", 21, "Approved", [["Seal set HS-12", 400, 24.65]]],
  ["PO-20466", "Pump housings", "S-1020", "LYON", 30, "Open", [["Housing GG-25, raw", 150, 96.4], ["Cover plate", 150, 18.9]]],
  ["PO-20470", "Milling cutters", "S-1060", "TURI", 9, "Open", [["End mill, 12 mm", 35, 41.85]]],
  ["PO-20488", "Pallet transport, spring", "S-1030", "LEED", 45, "Approved", [["Full load Leeds to Ghent", 12, 1_180]]],
];

/**
 * Turns `{ BRNO: "Brno" }` into `[{ Code: "BRNO", Name: "Brno" }]`.
 */
const named = (entries) => Object.entries(entries).map(([Code, Name]) => ({ Code, Name }));

/** The active documents, without what the service computes, and two drafts of colleagues. */
export function createData() {
  // `HasDraftEntity` is a mere start value here: the store's constructor sets it from `Drafts`.
  const flags = { IsActiveEntity: true, HasActiveEntity: false, HasDraftEntity: false };
  // Only a locked entry names a user in process. The one of 4 minutes ago locks PO-20466; the one
  // of 1,500 minutes, or 25 hours, leaves PO-20470 free.
  const draftOf = (OrderID, LastChangedBy, minutesAgo, isLocked) => ({
    OrderID,
    LastChangedBy,
    LastChangedAt: new Date(Date.now() - minutesAgo * 60_000),
    HasChanges: true,
    InProcessByUser: isLocked ? LastChangedBy : "",
    DraftIsCreatedByMe: false,
  });
  // An order due in less than 7 days is urgent, as PO-20417 with 5. Positions go up in tens, so an
  // order's second item has 20.
  return {
    Suppliers: SUPPLIERS.map(([SupplierID, Name, City, Currency]) => ({ SupplierID, Name, City, Currency })),
    Plants: named({ BRNO: "Brno", GENT: "Ghent", LEED: "Leeds", LYON: "Lyon", PORT: "Porto", TURI: "Turin" }),
    Statuses: named({ Open: "Waiting for approval", Approved: "Approved" }),
    Orders: ORDERS.map(([OrderID, Title, SupplierID, Plant, days, Status]) => ({
      ...{ OrderID, Title, SupplierID, Plant, Status, DeliveryDate: dayIn(days), IsUrgent: days < 7, Note: "" },
      ...flags,
    })),
    Items: ORDERS.flatMap((order) =>
      order[6].map(([Product, Quantity, Price], index) => ({
        ...{ OrderID: order[0], Position: 10 * (index + 1), Product, Quantity, Price },
        ...flags,
      })),
    ),
    Drafts: [draftOf("PO-20466", "Jonas Lind", 4, true), draftOf("PO-20470", "Mara Okafor", 1_500, false)],
  };
}
