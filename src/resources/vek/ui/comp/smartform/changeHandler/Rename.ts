/*
 * Stores the new caption as a text of the change, and on applying writes it to whichever control
 * and setting `captionOf` finds.
 */
import Base, { type ChangeHandler } from "vek/ui/fl/changeHandler/Base";
import captionOf from "./captionOf";

/** Gives a smart form, a group or a row another caption. */
export default {
  applyChange(change, part, { modifier }): void {
    modifier.setProperty(...captionOf(part), Base.getTextOfChange(change, "caption"));
  },

  completeChangeContent(change, { value, fieldLabel, groupLabel }): void {
    // An empty string counts as given: `value` "" wins over a `fieldLabel` "City" and clears the
    // caption.
    const text = value ?? fieldLabel ?? groupLabel;
    if (typeof text !== "string") throw new Error("oSpecificChangeInfo.value attribute required");
    Base.setTextInChange(change.getDefinition(), "caption", text, "XFLD");
  },
} satisfies ChangeHandler;
