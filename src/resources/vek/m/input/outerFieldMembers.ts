import type Control from "vek/ui/core/Control";
import type InputBase from "../InputBase";
import entryMembers from "./entryMembers";
import leaveFocus from "./leaveFocus";

interface OuterField {
  /** What users type into. Some kinds of it hold no text, and lack the members. */
  _getTextField(): Partial<InputBase> | undefined;
}

/** The same as `entryMembers`, and more, for a field whose text is in another one within it. */
const outerFieldMembers = {
  ...entryMembers,

  _isTyping(): boolean {
    return textFieldOf(this)?._isTyping?.() ?? false;
  },

  _isClosed(): boolean {
    return textFieldOf(this)?._isClosed?.() ?? false;
  },

  _leaveFocus(): void {
    textFieldOf(this)?._leaveFocus?.();
    // It may have gone no further than to the outer field.
    leaveFocus(this as unknown as Control);
  },
};

const textFieldOf = (field: unknown) => (field as OuterField)._getTextField();

export default outerFieldMembers;
