/*
 * Builds a JSON model of purchase orders from a compact table. Each call makes new objects, so
 * changes in one sample don't reach another.
 */
import JSONModel from "vek/ui/model/json/JSONModel";

/**
 * Columns are matched by position when the rows are taken apart. Amounts are formatted text, not
 * numbers to calculate with.
 */
const ROWS = [
  ["PO-20391", "Orchard & Pine GmbH", "Berlin", "Approved", "Success", "12,480.00", "package"],
  ["PO-20388", "Halvorsen Freight", "Bergen", "Delayed", "Warning", "3,912.50", "truck"],
  ["PO-20377", "Northwind Power", "Leeds", "Blocked", "Error", "48,000.00", "bolt"],
  ["PO-20369", "Sato Components", "Osaka", "Draft", "None", "764.20", "briefcase"],
  ["PO-20352", "Almeida Têxteis", "Porto", "Approved", "Success", "9,105.00", "package"],
];

/** The purchase orders that the samples of lists and tables show. */
export const orders = (): JSONModel =>
  new JSONModel(
    ROWS.map(([id, supplier, city, status, state, amount, icon]) => ({
      ...{ id, supplier, city, status, state, amount },
      icon: `vek-icon://${icon}`,
    })),
  );
