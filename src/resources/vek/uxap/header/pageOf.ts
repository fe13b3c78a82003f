import type Control from "vek/ui/core/Control";
import type ObjectPageLayout from "../ObjectPageLayout";

/** The object page whose own child the control is. */
export default function pageOf(control: Control): ObjectPageLayout | undefined {
  const parent = control.getParent();
  return parent?.getMetadata().isKindOf("vek.uxap.ObjectPageLayout") ? (parent as ObjectPageLayout) : undefined;
}
