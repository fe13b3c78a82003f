import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider, { type AttachArguments, type DetachArguments } from "vek/ui/base/EventProvider";
import script from "vek.util.script";
import type Message from "./Message";

export type MessagesByTarget = Record<string, Message[]>;
export type Messages = Message | Message[] | MessagesByTarget | null | undefined;

export interface MessageChange {
  oldMessages?: Messages;
  newMessages?: Messages;
}

interface MessageProcessor extends Declared<typeof MessageProcessor> {
  id: string;
  /** Gets all of this processor's messages whenever they change. */
  setMessages(messages?: MessagesByTarget | null): void;
}

/** Whoever brings messages to their targets: a model, or the processor for controls. */
const MessageProcessor = Object.assign(
  defineClass("vek.ui.core.message.MessageProcessor").extends(
    EventProvider,
    { abstract: true },
    {
      constructor: function (this: MessageProcessor) {
        EventProvider.call(this);
        this.id = script.uid();
      },

      getId(): string {
        return this.id;
      },

      attachMessageChange<This extends EventProvider>(this: This, ...args: AttachArguments): This {
        return this.attachEvent("messageChange", ...args);
      },

      detachMessageChange<This extends EventProvider>(this: This, ...args: DetachArguments): This {
        return this.detachEvent("messageChange", ...args);
      },

      /** Has the message manager exchange old messages for new ones. */
      fireMessageChange<This extends EventProvider>(this: This, change: MessageChange = {}): This {
        MessageProcessor.changes.fireEvent("messageChange", change);
        return this.fireEvent("messageChange", change);
      },
    },
  ),
  {
    /** Fires "messageChange" for every processor; the manager listens here and so keeps no model alive. */
    changes: new EventProvider(),
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.message.MessageProcessor": MessageProcessor;
  }
}

export default MessageProcessor;
