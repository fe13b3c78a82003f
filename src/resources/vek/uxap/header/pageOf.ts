import type Control from "vek/ui/core/Control";
import isOfClass from "../isOfClass";
import type ObjectPageLayout from "../ObjectPageLayout";

/** The object page whose own child the control is. */
export default function pageOf(control: Control): ObjectPageLayout | undefined {
  const parent = control.getParent();
  return isOfClass(parent, "vek.uxap.ObjectPageLayout") ? (parent as ObjectPageLayout) : undefined;
}
