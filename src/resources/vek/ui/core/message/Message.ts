import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import script from "vek.util.script";
import type MessageProcessor from "./MessageProcessor";

export interface MessageInfo {
  id?: string;
  message?: string;
  description?: string;
  descriptionUrl?: string;
  additionalText?: string;
  /** A value of `vek.ui.core.MessageType`. */
  type?: string;
  code?: string;
  /** A path in the processor's model, or a control's id, "/" and a property's name. */
  target?: string;
  processor?: MessageProcessor;
  technical?: boolean;
  /** Whether the message stays until the application removes it. */
  persistent?: boolean;
  /** Whether it tells of refused input. */
  validation?: boolean;
}

type Fields = Required<MessageInfo>;
type Accessors = { [Name in keyof Fields as `get${Capitalize<Name>}`]: () => MessageInfo[Name] } & {
  [Name in keyof Fields as `set${Capitalize<Name>}`]: (value: Fields[Name]) => void;
};

interface Message extends Declared<typeof Message>, MessageInfo, Accessors {
  getMessageProcessor(): MessageProcessor | undefined;
}

const FIELDS = [
  ...["id", "message", "description", "descriptionUrl", "additionalText", "type", "code", "target", "processor"],
  ...["technical", "persistent", "validation"],
] as (keyof MessageInfo)[];

/** Something to tell the user. Its fields are plain, so that the message model can offer them to bindings. */
const Message = defineClass("vek.ui.core.message.Message").extends(
  BaseObject,
  {},
  {
    constructor: function (this: Message, info: MessageInfo = {}) {
      BaseObject.call(this);
      Object.assign(this, Object.fromEntries(FIELDS.map((name) => [name, info[name]])));
      this.id ||= script.uid();
      this.technical ??= false;
      this.persistent ??= false;
      this.validation ??= false;
    },

    getMessageProcessor(): MessageProcessor | undefined {
      return this.processor;
    },
  },
);

for (const name of FIELDS) {
  const capitalized = name[0].toUpperCase() + name.slice(1);
  Object.assign(Message.prototype, {
    [`get${capitalized}`](this: MessageInfo) {
      return this[name];
    },
    [`set${capitalized}`](this: MessageInfo, value: never) {
      this[name] = value;
    },
  });
}

declare global {
  interface VekTypes {
    "vek.ui.core.message.Message": Message;
  }
}

export default Message;
