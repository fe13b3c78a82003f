import type Binding from "../../Binding";
import type Context from "./Context";
import type ODataModel from "./ODataModel";

/** Why the record of a relative binding, once it is there, has nothing at the binding's path. */
export default function findUnread(binding: Binding): string | undefined {
  const { oMetaModel: metaModel } = binding.oModel as ODataModel;
  const { oContext, sPath: path } = binding;
  const context = oContext as Context | null | undefined;
  const entity = binding.isRelative() && context?._getRecord();
  if (!context || !entity) return undefined;
  const type = metaModel.getObject(`${metaModel.getMetaContext(context.getPath()).getPath()}/@vekui.name`);
  if (!metaModel._findProperty(context.getPath(path)).property) return `There is no "${path}" of "${type}"`;
  return entity[path.split("/")[0]] === undefined
    ? `No "$expand" or "$select" asks for "${path}" of "${type}"`
    : undefined;
}
