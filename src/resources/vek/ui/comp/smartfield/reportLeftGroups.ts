import ElementRegistry from "vek/ui/core/ElementRegistry";
import type SmartField from "./SmartField";

/**
 * For a value that has come while nobody was leaving its field groups: late, or by Enter or a choice, after which the
 * user looks at what follows from it. Who is typing the next value, or goes on in the same group, leaves it later.
 */
export default function reportLeftGroups(field: SmartField): void {
  const [control] = field.getInnerControls();
  const focused = ElementRegistry.closest(document.activeElement);
  const isDone = focused === control && !field._isTyping();
  const present = isDone ? [] : (focused?._getFieldGroupIds() ?? []);
  const left = control._getFieldGroupIds().filter((id) => !present.includes(id));
  if (left.length > 0) control.triggerValidateFieldGroup(left);
}
