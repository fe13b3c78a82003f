import describeEntries from "../v2/model/describeEntries";
import type ODataModel from "../v2/ODataModel";

/** Who a message is about, such as 'Order "42"', unless one of its record's fields is there to be marked. */
export default function nameRecord(model: ODataModel, target: string): string | undefined {
  const [, key] = target.split("/");
  const entity = key ? model.getProperty(`/${key}`) : undefined;
  const names = model.oMetadata._getEntityTypeByPath(`/${key}`)?.key?.propertyRef.map(({ name }) => name);
  if (!entity || !names) return undefined;
  const isOfRecord = ({ sPath, oContext }: { sPath: string; oContext?: unknown }) =>
    model.resolve(sPath, oContext as null, true)?.startsWith(`/${key}/`);
  if (model.aBindings.some((binding) => "getExternalValue" in binding && isOfRecord(binding))) return undefined;
  const known = names.filter((name) => entity[name] !== undefined).map((name) => [name, entity[name]]);
  return describeEntries(model, key, Object.fromEntries(known)) || undefined;
}
