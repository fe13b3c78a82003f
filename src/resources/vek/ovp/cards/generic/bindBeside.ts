import BindingParser from "vek/ui/base/BindingParser";
import type { BindingInfo } from "vek/ui/base/bindingInfo";
import type Context from "vek/ui/model/Context";
import type ListBinding from "vek/ui/model/ListBinding";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type Lifetime from "vek/ui/util/Lifetime";

/**
 * Reads a list that no control is bound to, and reads it again whenever its model does.
 * @param text The binding's, with its length.
 * @param take Gets the contexts each time they have come.
 */
export default function bindBeside(
  model: ODataModel,
  text: string,
  lifetime: Lifetime,
  take: (contexts: Context[]) => void,
): ListBinding {
  const { path = "", sorter, filters, parameters, length } = BindingParser.complexParser(text) as BindingInfo;
  const binding = model.bindList(path, undefined, sorter, filters, parameters);
  const update = () => {
    const contexts = binding.getContexts(0, length);
    if (!contexts.dataRequested) take(contexts);
  };
  binding.attachChange(update);
  binding.attachRefresh(update);
  lifetime.own(() => {
    binding.detachChange(update);
    binding.destroy();
  });
  binding.initialize();
  return binding;
}
