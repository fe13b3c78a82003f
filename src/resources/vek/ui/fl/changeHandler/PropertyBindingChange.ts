import Base, { type ChangeHandler } from "./Base";

/** Binds a property. A `newBinding` that spells no binding is taken as the value. */
export default {
  ...Base,

  applyChange(change, control, { modifier }): void {
    const { property, newBinding } = change.getContent();
    modifier.setPropertyBinding(control, property, newBinding);
  },
} satisfies ChangeHandler;
