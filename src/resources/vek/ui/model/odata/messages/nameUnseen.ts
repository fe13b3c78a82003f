import nameRecord from "../v2/model/nameRecord";
import type ODataModel from "../v2/ODataModel";

/** A message's text. It names the record, unless one of its fields is there to be marked, or the service has named it. */
export default function nameUnseen(model: ODataModel, target = "", text = ""): string {
  const [, key] = target.split("/");
  const name = key && model.getProperty(`/${key}`) ? nameRecord(model, key) : "";
  if (!name || text.includes(name)) return text;
  const isOfRecord = ({ sPath, oContext }: { sPath: string; oContext?: unknown }) =>
    model.resolve(sPath, oContext as null, true)?.startsWith(`/${key}/`);
  const isOnShow = model.aBindings.some((binding) => "getExternalValue" in binding && isOfRecord(binding));
  return isOnShow ? text : `${name}: ${text}`;
}
