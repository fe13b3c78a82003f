import script from "vek.util.script";
import type { Value } from "../types";
import edmValues from "./client/edmValues";
import ODataUtils from "./ODataUtils";

/** Whether the service means the same by both. It may write a number with more digits than it was sent. Nothing is no zero. */
export default function isSameValue(type: string | undefined, one: Value, other: Value): boolean {
  const [a, b] = [one, other].map((value) => (typeof value === "string" ? edmValues.read(value, type) : value));
  if (script.equal(a, b)) return true;
  if (!type || type === "Edm.String" || [a, b].some((value) => value === undefined || value === null || value === ""))
    return false;
  const compare = ODataUtils.getValueComparator(type);
  return compare ? compare(a, b) === 0 : Number(a) === Number(b);
}
