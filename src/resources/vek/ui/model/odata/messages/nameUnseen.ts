import nameRecord from "../v2/model/nameRecord";
import type ODataModel from "../v2/ODataModel";

/** A message's text. It names the record, unless one of its fields is there to be marked, or the service has named it. */
export default function nameUnseen(model: ODataModel, target = "", text = "", status?: unknown): string {
  const [, key] = target.split("/");
  const { owners } = model._oHelpers.store;
  const name = key && model.getProperty(`/${key}`) ? nameRecord(model, key, owners.of(key)) : "";
  if (!name || text.includes(name)) return text;
  // The texts of a list, which may be on another page, aren't marked.
  const fields = model.aBindings.filter((binding) => binding.hasListeners("AggregatedDataStateChange"));
  const paths = fields.map(({ sPath, oContext }) => model.resolve(sPath, oContext as null, true) ?? "");
  const isOfRecord = (path: string) => path.startsWith(`/${key}/`);
  // Somebody else's change marks no field: among a list's rows nobody could tell which one is meant.
  const isOfOther = (path: string) => path.startsWith(`/${key.split("(")[0]}(`) && !isOfRecord(path);
  const isClear = Number(status) !== 412 || !paths.some(isOfOther);
  return isClear && paths.some(isOfRecord) ? text : `${name}: ${text}`;
}
