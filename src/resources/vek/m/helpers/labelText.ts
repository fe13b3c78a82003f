import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import LabelEnablement from "vek/ui/core/LabelEnablement";
import type Label from "../Label";

/** What a field is for, as its label tells. On a phone, the dialog with its choices hides that. */
export default (field: Control & { getAriaLabelledBy(): string[] }): string => {
  const [labelId] = [...LabelEnablement.getReferencingLabels(field), ...field.getAriaLabelledBy()];
  const label = ElementRegistry.byId(labelId) as Partial<Label> | undefined;
  return label?.getText?.() || field.getTooltip_AsString() || "";
};
