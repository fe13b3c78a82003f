import type ManagedObject from "vek/ui/base/ManagedObject";
import type ListBinding from "vek/ui/model/ListBinding";
import PropertyBinding from "vek/ui/model/PropertyBinding";
import type SimpleType from "vek/ui/model/SimpleType";

/** The type with which a row shows the value that its list is grouped by. */
export default function typeInRow(row: ManagedObject | undefined, { aSorters: [sorter] }: ListBinding) {
  if (!row || sorter.vGroup !== true) return undefined;
  for (const part of [row, ...row.findAggregatedObjects(true)]) {
    for (const name of Object.keys(part.mBindingInfos)) {
      const binding = part.getBinding(name);
      const type = binding instanceof PropertyBinding && binding.getPath() === sorter.sPath && binding.getType();
      if (type) return type as SimpleType;
    }
  }
  return undefined;
}
