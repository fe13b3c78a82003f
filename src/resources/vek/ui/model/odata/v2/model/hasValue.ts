import script from "vek.util.script";
import type { Value } from "../../../types";
import edmValues from "../../client/edmValues";
import type ODataMetadata from "../../ODataMetadata";
import ODataUtils from "../../ODataUtils";
import EntityStore from "./EntityStore";
import type { Entity } from "./records";

/** Whether an entity, as the service has it, has that value. The service may write a number with more digits than it was sent. */
export default function hasValue(metadata: ODataMetadata, entity: Entity, name: string, value: Value): boolean {
  if (script.equal(value, entity[name])) return true;
  const entityType = metadata._getEntityTypeByPath(`/${EntityStore.keyOf(entity)}`);
  const isSame = (path: string, one: Value, other: Value): boolean => {
    if (!script.isPlainObject(one) || !script.isPlainObject(other) || edmValues.isTime(one))
      return areSame(one, other, metadata._getPropertyMetadata(entityType, path)?.type);
    const names = new Set([one, other].flatMap((each) => Object.keys(each)));
    return [...names].every((each) => isSame(`${path}/${each}`, one[each], other[each]));
  };
  return isSame(name, value, entity[name]);
}

function areSame(one: Value, other: Value, type?: string): boolean {
  const [a, b] = [one, other].map((value) => (typeof value === "string" ? edmValues.read(value, type) : value));
  if (script.equal(a, b)) return true;
  // Nothing is no zero.
  if (!type || type === "Edm.String" || [a, b].some((value) => value === undefined || value === null || value === ""))
    return false;
  const compare = ODataUtils.getValueComparator(type);
  return compare ? compare(a, b) === 0 : Number(a) === Number(b);
}
