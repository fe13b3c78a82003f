import nameRecord from "../v2/model/nameRecord";
import type ODataModel from "../v2/ODataModel";

/** Whom a message is about, unless one of the record's fields is there to be marked. */
export default function nameUnseen(model: ODataModel, target: string): string | undefined {
  const [, key] = target.split("/");
  if (!model.getProperty(`/${key}`)) return undefined;
  const isOfRecord = ({ sPath, oContext }: { sPath: string; oContext?: unknown }) =>
    model.resolve(sPath, oContext as null, true)?.startsWith(`/${key}/`);
  const isShown = model.aBindings.some((binding) => "getExternalValue" in binding && isOfRecord(binding));
  return isShown ? undefined : nameRecord(model, key);
}
