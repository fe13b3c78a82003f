import script from "vek.util.script";
import type { Value } from "../../../types";
import edmValues from "../../client/edmValues";

/** Whether the service has stored the value that it was sent. It may write a number with more digits. */
export default function isSameValue(sent: Value, stored: Value, type?: string): boolean {
  const [one, other] = [sent, stored].map((value) => (typeof value === "string" ? edmValues.read(value, type) : value));
  return script.equal(one, other) || (type !== "Edm.String" && Number(one) === Number(other));
}
