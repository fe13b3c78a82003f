import type Context from "vek/ui/model/Context";
import bindingFaults from "../bindingFaults";
import type { Factory, StoredBindingInfo } from "../bindingInfo";
import type ManagedObject from "../ManagedObject";

/** Has a binding's factory make the row for an entry. @returns Nothing where it fails, which is told. */
export default function buildRow(
  owner: ManagedObject,
  aggregation: string,
  info: StoredBindingInfo,
  context: Context,
  id: string,
): ManagedObject | undefined {
  return bindingFaults.attempt(owner, aggregation, () => {
    const row = (info.factory as Factory)(id, context);
    row.setBindingContext(context, info.model);
    return row;
  });
}
