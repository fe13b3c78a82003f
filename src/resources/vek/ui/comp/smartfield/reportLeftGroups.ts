import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";

/** For a value that has come late: when the user left its field groups, nothing could follow from it yet. */
export default function reportLeftGroups(control: Control): void {
  const focused = ElementRegistry.closest(document.activeElement);
  const present = focused?._getFieldGroupIds() ?? [];
  const left = control._getFieldGroupIds().filter((id) => !present.includes(id));
  if (left.length > 0) control.triggerValidateFieldGroup(left);
}
