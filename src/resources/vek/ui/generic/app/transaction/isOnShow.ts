import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import isWithinReach from "vek/ui/core/isWithinReach";
import type Binding from "vek/ui/model/Binding";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";

/** Whether users see a field with the value, which then carries the messages about it. A draft's stands for the saved one. */
export default function isOnShow(model: ODataModel, target: string): boolean {
  const address = (path?: string) => path && model.resolve(path, undefined, true)?.replace(/\bIsActiveEntity=\w+/, "");
  const wanted = address(target);
  const shows = (binding?: Binding & { aBindings?: Binding[] }): boolean =>
    binding?.aBindings?.some(shows) ??
    (binding?.getModel() === model && address(binding._getResolvedPath()) === wanted);
  return Object.values(ElementRegistry.mElements).some(
    (element: ManagedObject) =>
      "getVisible" in element &&
      Object.keys(element.mBindingInfos).some((name) => shows(element.getBinding(name))) &&
      isWithinReach(element as Control),
  );
}
