/*
 * A change is first completed with the selector of the element to unhide; applying it later finds
 * that element in the form's flat content and makes its row visible.
 */
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Change from "vek/ui/fl/Change";
import type { PropertyBag } from "vek/ui/fl/changeHandler/Base";
import FlatContent from "./FlatContent";
import selectorOf from "./selectorOf";

/** Shows a hidden row of a simple form again. */
export default {
  applyChange(change: Change, form: Element, bag: PropertyBag): boolean {
    const { changeType, content } = change.getDefinition();
    const list = new FlatContent(form, bag);
    // Other change types do nothing here and still return true. Content without elementSelector
    // falls back to the plain id in sUnhideId.
    if (changeType === "unhideSimpleFormField")
      list.setRowVisible(list.find(content.elementSelector ?? content.sUnhideId), true);
    return true;
  },

  completeChangeContent(change: Change, info: { sUnhideId?: string }, bag?: Partial<PropertyBag>): void {
    if (!info.sUnhideId) throw new Error("oSpecificChangeInfo.sUnhideId attribute required");
    change.getDefinition().content.elementSelector = selectorOf(ElementRegistry.byId(info.sUnhideId), bag);
  },
};
