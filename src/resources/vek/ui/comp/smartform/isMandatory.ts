import type Element from "vek/ui/core/Element";
import SmartField from "../smartfield/SmartField";
import Group from "./Group";
import GroupElement from "./GroupElement";

/** Whether a row or a group holds a field that has to be filled in. */
export default function isMandatory(part: Element): boolean {
  if (part instanceof Group) return part.getFormElements().some(isMandatory);
  const fields = part instanceof GroupElement ? part.getFields() : [];
  return fields.some((field) => field instanceof SmartField && field.getMandatory());
}
