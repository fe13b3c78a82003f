import nameRecord from "../v2/model/nameRecord";
import type ODataModel from "../v2/ODataModel";

/** A message's text. It names the record, unless one of its fields is there to be marked, or the service has named it. */
export default function nameUnseen(model: ODataModel, target = "", text = ""): string {
  const [, key] = target.split("/");
  const name = key && model.getProperty(`/${key}`) ? nameRecord(model, key) : "";
  if (!name || text.includes(name)) return text;
  const isOfRecord = ({ sPath, oContext }: { sPath: string; oContext?: unknown }) =>
    model.resolve(sPath, oContext as null, true)?.startsWith(`/${key}/`);
  // The texts of a list, which may be on another page, aren't marked.
  const isMarked = model.aBindings.some(
    (binding) => binding.hasListeners("AggregatedDataStateChange") && isOfRecord(binding),
  );
  return isMarked ? text : `${name}: ${text}`;
}
