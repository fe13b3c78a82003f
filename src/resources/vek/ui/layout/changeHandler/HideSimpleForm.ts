import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Change from "vek/ui/fl/Change";
import type { PropertyBag } from "vek/ui/fl/changeHandler/Base";
import FlatContent from "./FlatContent";
import selectorOf from "./selectorOf";
import stableElement from "./stableElement";

/** Hides a row of a simple form, or removes a group. */
export default {
  applyChange(change: Change, form: Element, bag: PropertyBag): boolean {
    const { changeType, content } = change.getDefinition();
    const list = new FlatContent(form, bag);
    const index = list.find(content.elementSelector ?? content.sHideId);
    if (changeType === "hideSimpleFormField") list.setRowVisible(index, false);
    else if (changeType === "removeSimpleFormGroup" && index >= 0) {
      const [heading, ...members] = list.stretch(index, FlatContent.GROUP_ENDS);
      for (const member of members) bag.modifier.setVisible(member, false);
      // The hidden members join the next group, so that the form does not begin with an empty one.
      const nextHeading = index === 0 && list.entries[members.length + 1];
      if (nextHeading) {
        list.remove(nextHeading);
        list.insert(nextHeading, 0);
      }
      list.remove(heading);
      // It has to end with the form, or its id would still be taken when the view is made again.
      bag.modifier.insertAggregation(form, "dependents", heading, 0, bag.view);
    }
    return true;
  },

  completeChangeContent(change: Change, info: { removedElement?: { id?: string } }, bag?: Partial<PropertyBag>): void {
    const id = info.removedElement?.id;
    if (!id) throw new Error("oSpecificChangeInfo.removedElement.id attribute required");
    change.getDefinition().content.elementSelector = selectorOf(stableElement(ElementRegistry.byId(id)), bag);
  },

  buildStableChangeInfo: <Info>(info: Info): Info => info,

  _getStableElement: stableElement,
};
