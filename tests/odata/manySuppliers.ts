import type { startService } from "./client";

const FIRST = 300;

/** Adds suppliers named "Firm 1" and so on, with the keys "F-301" and so on: more than a value list reads at once. */
export function addSuppliers(service: ReturnType<typeof startService>, count = 450) {
  const nameAndKey = (index: number) => ({ SupplierID: `F-${FIRST + index}`, Name: `Firm ${index}` });
  const records = Array.from({ length: count }, (_, index) => ({
    ...nameAndKey(index + 1),
    City: "",
    Currency: "EUR",
  }));
  return service.call("fill", "Suppliers", records);
}
