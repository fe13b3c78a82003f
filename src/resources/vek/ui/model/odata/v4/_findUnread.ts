import type Binding from "../../Binding";
import type Context from "./Context";
import type ODataModel from "./ODataModel";

/** Why the record of a relative binding, once it is there, has nothing at the binding's path. */
export default function findUnread(binding: Binding, isUnknown: boolean): string | undefined {
  const { oModel, sPath: path } = binding;
  const context = binding.oContext as Context | null | undefined;
  if (!context || !binding.isRelative()) return undefined;
  const entity = context._getRecord();
  if (!entity) return undefined;
  const { oMetaModel: metaModel } = oModel as ODataModel;
  const type = metaModel.getObject(`${metaModel.getMetaContext(context.getPath()).getPath()}/@vekui.name`);
  if (isUnknown) return `There is no "${path}" of "${type}"`;
  return entity[path.split("/")[0]] === undefined
    ? `No "$expand" or "$select" asks for "${path}" of "${type}"`
    : undefined;
}
