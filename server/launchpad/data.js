// What the sample apps show.
vek.ui.define([], () => {
  const records = (fields, ...rows) => rows.map((row) => Object.fromEntries(fields.map((name, i) => [name, row[i]])));

  return {
    // They come from the server: see `Work`.
    approvals: null,
    tasks: null,
    leave: null,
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
