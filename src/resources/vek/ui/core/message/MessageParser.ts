import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type MessageProcessor from "./MessageProcessor";

interface MessageParser extends Declared<typeof MessageParser> {
  _processor?: MessageProcessor;
}

/** The base of what reads messages from a server's answers. A subclass's `parse` hands them to the processor. */
const MessageParser = defineClass("vek.ui.core.message.MessageParser").extends(
  BaseObject,
  { abstract: true, publicMethods: ["parse", "setProcessor"] },
  {
    setProcessor<This extends MessageParser>(this: This, processor: MessageProcessor): This {
      this._processor = processor;
      return this;
    },

    getProcessor(): MessageProcessor | undefined {
      return this._processor;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.message.MessageParser": MessageParser;
  }
}

export default MessageParser;
