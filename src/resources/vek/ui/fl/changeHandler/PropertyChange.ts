/*
 * Sets the property to the change's `newValue`; the modifier releases an existing binding first.
 */
import Base, { type ChangeHandler } from "./Base";

export default {
  ...Base,

  applyChange(change, control, { modifier }): void {
    const { property, newValue } = change.getContent();
    modifier.setProperty(control, property, newValue);
  },
} satisfies ChangeHandler;
