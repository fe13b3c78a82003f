/*
 * Sets the control's `visible` to false through the modifier, so a recording modifier can take it
 * back.
 */
import Base, { type ChangeHandler } from "./Base";

export default {
  ...Base,
  applyChange: (_change, control, { modifier }) => modifier.setVisible(control, false),
} satisfies ChangeHandler;
