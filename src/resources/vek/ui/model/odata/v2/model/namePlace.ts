import type ODataModel from "../ODataModel";
import nameRecord from "./nameRecord";

/** Where users find a record that isn't on show: by its own name, or that of the order whose item has a mere id. */
export default function namePlace(model: ODataModel, key: string): string {
  const { owners } = model._oHelpers.store;
  for (const each of [key, ...owners.of(key)]) {
    const name = nameRecord(model, each);
    if (name) return name;
  }
  return "";
}
