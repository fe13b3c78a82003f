// What the sample apps work on. Changes last until the page is left.
vek.ui.define([], () => {
  const records = (fields, ...rows) => rows.map((row) => Object.fromEntries(fields.map((name, i) => [name, row[i]])));

  return {
    approvals: records(
      ["title", "from", "amount", "icon", "reason"],
      ["Two pallet trucks", "Rita Okafor", 3912.5, "truck", "The old ones have failed their safety check."],
      ["Trade fair in Lyon", "Lars Brandt", 1480, "briefcase", "Stand, train and two nights for two people."],
      ["Packaging for spring", "Mei Sato", 12480, "package", "Ordering before March saves eight per cent."],
      ["Camera for inspections", "Tomás Reyes", 764.2, "camera", "To document damage when goods arrive."],
    ),
    tasks: records(
      ["title", "done"],
      ["Call Halvorsen Freight about the delay", false],
      ["Check the quarter's stock count", false],
      ["Prepare Thursday's supplier review", false],
      ["Sign the new safety rules", true],
      ["Welcome the two apprentices", true],
    ),
    leave: { days: 30, requests: [{ kind: "Holiday", days: 12, status: "Approved", state: "Success" }] },
    deliveries: records(
      ["supplier", "order", "status", "state"],
      ["Orchard & Pine GmbH", "PO-20394 · Berlin", "On time", "Success"],
      ["Halvorsen Freight", "PO-20388 · Bergen", "Delayed", "Warning"],
      ["Northwind Power", "PO-20377 · Leeds", "On time", "Success"],
      ["Sato Components", "PO-20369 · Osaka", "At customs", "Error"],
      ["Ribeira Textiles", "PO-20362 · Porto", "On time", "Success"],
      ["Kestrel Tools", "PO-20358 · Graz", "On time", "Success"],
      ["Dune Glassworks", "PO-20351 · Ghent", "On time", "Success"],
    ),
    people: records(
      ["name", "role", "place"],
      ["Ines Kovač", "Field service", "Zagreb"],
      ["Lars Brandt", "Sales", "Hamburg"],
      ["Mei Sato", "Purchasing", "Osaka"],
      ["Noor Haddad", "Finance", "Amsterdam"],
      ["Rita Okafor", "Warehouse", "Leeds"],
      ["Tomás Reyes", "Quality", "Porto"],
    ),
  };
});
