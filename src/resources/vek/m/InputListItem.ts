/*
 * Defines a form row with a label text and a list of controls, and keeps the controls'
 * `ariaLabelledBy` associations in step with that text. The link is an id made from the row's id
 * plus "-label", which InputListItemRenderer gives to the label element, so both places must build
 * it alike.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ListItemBase from "./ListItemBase";

interface InputListItem extends Declared<typeof InputListItem> {}

/** A row of a form: a label and its fields. */
const InputListItem = defineClass("vek.m.InputListItem").extends(
  ListItemBase,
  {
    library: "vek.m",
    designTime: true,
    properties: {
      label: { type: "string", group: "Misc" },
      labelTextDirection: { type: "vek.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    },
    defaultAggregation: "content",
    aggregations: { content: { type: "vek.ui.core.Control", singularName: "content", bindable: "bindable" } },
  },
  {
    _bFormRow: true,

    onBeforeRendering(): void {
      const labelId = `${this.getId()}-label`;
      for (const control of this.getContent()) {
        // Controls whose class does not know this association cannot be linked and are passed
        // over.
        if (!control.getMetadata().getAssociation("ariaLabelledBy")) continue;
        const isLabelled = (control.getAssociation("ariaLabelledBy") ?? []).includes(labelId);
        // Acts only on a difference, so repeated rendering adds no duplicates. Once the label is
        // emptied, the id is taken out again, because the renderer then writes no element that
        // bears it.
        if (this.getLabel() && !isLabelled) control.addAssociation("ariaLabelledBy", labelId, true);
        else if (!this.getLabel() && isLabelled) control.removeAssociation("ariaLabelledBy", labelId, true);
      }
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.InputListItem": InputListItem;
  }
}

export default InputListItem;
