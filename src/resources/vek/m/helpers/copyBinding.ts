import bindingInfo from "vek/ui/base/bindingInfo";
import type ManagedObject from "vek/ui/base/ManagedObject";

/** Binds a property the way that another object's is bound. @returns Whether that one is bound. */
export default function copyBinding(from: ManagedObject, name: string, to: ManagedObject, targetName = name): boolean {
  const info = from.getBindingInfo(name);
  if (info) to.bindProperty(targetName, { ...bindingInfo.copy(info), parts: info.parts?.map((part) => ({ ...part })) });
  return Boolean(info);
}
