/*
 * Spreads messages over the data states of the bindings their targets lead to. Each call of
 * `setMessages` replaces the processor's whole set: it swaps the record in `mMessages`, then
 * visits the targets of the former and the new record alike. A target that leads to no binding is
 * passed over, though its messages stay in the record.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Binding from "vek/ui/model/Binding";
import MessageProcessor, { type MessagesByTarget } from "./MessageProcessor";

interface ControlMessageProcessor extends Declared<typeof ControlMessageProcessor> {
  mMessages: MessagesByTarget;
}

/** Brings messages whose target is a control's id, "/" and a property's name to that property's binding. */
const ControlMessageProcessor = defineClass("vek.ui.core.message.ControlMessageProcessor").extends(
  MessageProcessor,
  {},
  {
    constructor: function (this: ControlMessageProcessor) {
      MessageProcessor.call(this);
      this.mMessages = {};
    },

    setMessages(messages?: MessagesByTarget | null): void {
      const before = this.mMessages;
      this.mMessages = messages ?? {};
      // The former targets are needed for clearing: going from "a/value" to "b/value" leaves the
      // first without messages of this processor.
      for (const target of Object.keys({ ...before, ...messages })) {
        const binding = bindingAt(target);
        if (!binding) continue;
        // Other processors may have messages for the same property.
        const dataState = binding.getDataState();
        const foreign = dataState.getControlMessages().filter(({ processor }) => processor !== this);
        dataState.setControlMessages([...foreign, ...(this.mMessages[target] ?? [])]);
        binding.checkDataState();
      }
    },
  },
);

function bindingAt(target: string): Binding | undefined {
  // The last slash divides, so an id may contain slashes itself: "x/y/value" gives "x/y" and
  // "value".
  const slash = target.lastIndexOf("/");
  return vek.ui
    .getCore()
    .byId(target.slice(0, slash))
    ?.getBinding(target.slice(slash + 1));
}

declare global {
  interface VekTypes {
    "vek.ui.core.message.ControlMessageProcessor": ControlMessageProcessor;
  }
}

export default ControlMessageProcessor;
