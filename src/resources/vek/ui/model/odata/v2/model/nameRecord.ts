import type ODataModel from "../ODataModel";
import describeEntries from "./describeEntries";
import type { Entity } from "./records";

/**
 * What the user knows a record by: "PO-20391, 10", or 'Order "42"' where numbers alone would say too little. Flags among its
 * keys tell versions apart, and ids mean nothing.
 * @param owners Of what isn't on show: by their names the user finds an item that has a mere id.
 */
export default function nameRecord(model: ODataModel, key: string, [owner, ...others]: readonly string[] = []): string {
  const type = model._oHelpers.store.typeOf(key);
  const annotated = model.oAnnotations.getData()[type?.entityType ?? ""];
  const semantic: { PropertyPath: string }[] = annotated?.["com.vek.vocabularies.Common.v1.SemanticKey"] ?? [];
  const names = semantic.map(({ PropertyPath }) => PropertyPath);
  if (!names.length) names.push(...(type?.key?.propertyRef ?? []).map(({ name }) => name));
  const isId = (name: string) => type?.property.some((one) => one.name === name && one.type === "Edm.Guid");
  const entity: Entity = model.getProperty(`/${key}`) ?? {};
  const isTelling = (name: string) => entity[name] != null && typeof entity[name] !== "boolean" && !isId(name);
  const telling = names.filter(isTelling);
  const isPlain = telling.some((name) => typeof entity[name] === "string");
  const name = isPlain
    ? telling.map((name) => entity[name]).join(", ")
    : describeEntries(model, key, Object.fromEntries(telling.map((name) => [name, entity[name]])));
  return name || !owner ? name : nameRecord(model, owner, others);
}
