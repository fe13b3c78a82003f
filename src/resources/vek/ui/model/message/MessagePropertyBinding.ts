/*
 * Lets a control's entry write a message's value back through the model, while reading and
 * checking stay with `ClientPropertyBinding`.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import script from "vek.util.script";
import type ClientModel from "../ClientModel";
import ClientPropertyBinding from "../ClientPropertyBinding";
import type { Value } from "../types";

interface MessagePropertyBinding extends Declared<typeof MessagePropertyBinding> {}

/** Binds one value of the message model. */
const MessagePropertyBinding = defineClass("vek.ui.model.message.MessagePropertyBinding").extends(
  ClientPropertyBinding,
  {},
  {
    setValue(value: Value): void {
      // A value equal to the one read last ends here, so it doesn't make the model write the
      // message and check its bindings.
      if (!script.equal(this.oValue, value)) (this.oModel as ClientModel).setProperty(this.sPath, value, this.oContext);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.message.MessagePropertyBinding": MessagePropertyBinding;
  }
}

export default MessagePropertyBinding;
