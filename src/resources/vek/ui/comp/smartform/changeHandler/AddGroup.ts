/*
 * Records the new group's selector, index and heading in the change, and builds the group from
 * these when the change is applied.
 */
import Base, { type ChangeHandler } from "vek/ui/fl/changeHandler/Base";

/** Adds an empty group to a smart form. */
export default {
  applyChange(change, form, { modifier, appComponent }): void {
    const { groupSelector, index } = change.getContent();
    const label = Base.getTextOfChange(change, "groupLabel");
    const group = modifier.createControl("vek.ui.comp.smartform.Group", appComponent, groupSelector);
    modifier.setProperty(group, "label", label);
    modifier.insertAggregation(form, "groups", group, index);
  },

  completeChangeContent(change, { newControlId, index, labels }, { modifier, appComponent }): void {
    if (!newControlId) throw new Error("oSpecificChangeInfo.newControlId attribute required");
    Object.assign(change.getContent(), { groupSelector: modifier.getSelector(newControlId, appComponent), index });
    // A missing label is stored as an empty text; with an empty `label` and no `title`, `getTitle`
    // of the group gives null.
    Base.setTextInChange(change.getDefinition(), "groupLabel", labels?.[0] ?? "", "XFLD");
  },
} satisfies ChangeHandler;
