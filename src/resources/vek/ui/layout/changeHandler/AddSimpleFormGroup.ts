import Base, { type ChangeHandler } from "vek/ui/fl/changeHandler/Base";
import FlatContent from "./FlatContent";

/** Begins an empty group in a simple form. The new control is the group's title. */
export default {
  applyChange(change, form, bag): void {
    const { titleSelector, groupIndex } = change.getContent();
    const text = Base.getTextOfChange(change, "groupLabel");
    const title = bag.modifier.createControl("vek.ui.core.Title", bag.appComponent, titleSelector);
    bag.modifier.setProperty(title, "text", text);
    const list = new FlatContent(form, bag);
    // Hidden rows that belong to no group join it, since a row can't be moved out of a group without a heading.
    list.insert(title, list.isEmptied() ? 0 : list.positionOfGroup(groupIndex));
  },

  completeChangeContent(change, { newControlId, index, labels }, { modifier, appComponent }): void {
    if (!newControlId) throw new Error("oSpecificChangeInfo.newControlId attribute required");
    const titleSelector = modifier.getSelector(newControlId, appComponent);
    Object.assign(change.getContent(), { titleSelector, groupIndex: index });
    Base.setTextInChange(change.getDefinition(), "groupLabel", labels?.[0] ?? "", "XFLD");
  },
} satisfies ChangeHandler;
