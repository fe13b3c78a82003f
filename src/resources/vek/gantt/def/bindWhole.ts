import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import ManagedObject from "vek/ui/base/ManagedObject";
import readLimit from "../misc/readLimit";

/** As `_bindAggregation`, for lists of which a chart needs every entry: a night that is missing would pass for working time. */
export default function bindWhole(this: ManagedObject, name: string, info: StoredBindingInfo): void {
  info.length ??= readLimit;
  ManagedObject.prototype._bindAggregation.call(this, name, info);
}
