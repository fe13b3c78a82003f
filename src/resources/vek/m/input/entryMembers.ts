import typedText from "vek/ui/base/typedText";
import Control from "vek/ui/core/Control";
import refusals, { type RefusingField } from "./refusals";

/** The members by which a field keeps half-typed and refused texts apart when it gets another record. */
const entryMembers = {
  /** The next record may have the same value, of which no binding would tell. */
  updateBindingContext(...args: Parameters<Control["updateBindingContext"]>): void {
    const field = this as unknown as RefusingField;
    Control.prototype.updateBindingContext.apply(field, args);
    typedText.dropStray(field);
    refusals.follow(field);
  },

  _onValueDelivered(name: string): void {
    const field = this as unknown as RefusingField;
    if (field.aTextSettings.includes(name) || field.aEntrySettings?.includes(name)) refusals.follow(field);
  },
};

export default entryMembers;
