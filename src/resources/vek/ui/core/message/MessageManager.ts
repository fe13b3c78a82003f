/*
 * Holds one list of messages and passes on every change of it. Calls from the application,
 * "messageChange" events of processors and validation events of registered objects all end in
 * `exchange`. That function builds the new list, hands each processor concerned its full set
 * grouped by target, and then refreshes the model. Validation messages belong to the manager's own
 * control processor, whose `mMessages` also tells which ones a later event has to replace.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type EventProvider from "vek/ui/base/EventProvider";
import BaseObject from "vek/ui/base/Object";
import MessageModel from "vek/ui/model/message/MessageModel";
import ControlMessageProcessor from "./ControlMessageProcessor";
import Message from "./Message";
import MessageProcessor, { type MessageChange, type Messages, type MessagesByTarget } from "./MessageProcessor";

interface MessageManager extends Declared<typeof MessageManager> {
  /**
   * In order of adding and without duplicates; `exchange` replaces the array instead of changing
   * it.
   */
  aMessages: Message[];
  oMessageModel: MessageModel;
  oControlMessageProcessor: ControlMessageProcessor;
}

const VALIDATION_EVENTS = ["validationSuccess", "validationError", "parseError", "formatError"];

/** Keeps the page's messages: shows all of them in a model, and gives each processor its own. */
const MessageManager = defineClass("vek.ui.core.message.MessageManager").extends(
  BaseObject,
  { publicMethods: ["addMessages", "removeMessages", "removeAllMessages", "registerObject", "unregisterObject"] },
  {
    constructor: function (this: MessageManager) {
      BaseObject.call(this);
      this.aMessages = [];
      this.oMessageModel = new MessageModel();
      this.oControlMessageProcessor = new ControlMessageProcessor();
      MessageProcessor.changes.attachEvent("messageChange", onMessageChange, this);
    },

    getMessageModel(): MessageModel {
      return this.oMessageModel;
    },

    addMessages(messages: Messages): void {
      exchange(this, { newMessages: messages });
    },

    removeMessages(messages: Messages): void {
      exchange(this, { oldMessages: messages });
    },

    removeAllMessages(): void {
      this.removeMessages(this.aMessages);
    },

    /** With `handleValidation`, input that is refused in the object or below it becomes a message. */
    registerObject(object: EventProvider, handleValidation?: boolean): void {
      // Registering again therefore adds no second set of listeners, and registering without
      // `handleValidation` ends the listening.
      this.unregisterObject(object);
      if (handleValidation) for (const id of VALIDATION_EVENTS) object.attachEvent(id, onValidation, this);
    },

    unregisterObject(object: EventProvider): void {
      for (const id of VALIDATION_EVENTS) object.detachEvent(id, onValidation, this);
    },

    destroy(): void {
      MessageProcessor.changes.detachEvent("messageChange", onMessageChange, this);
      // Must precede the model's end, since the removal still writes to the model. The processors
      // get empty records and so clear their targets.
      this.removeAllMessages();
      this.oMessageModel.destroy();
    },
  },
);

function onMessageChange(this: MessageManager, event: VekEvent<MessageChange>): void {
  exchange(this, event.getParameters());
}

function onValidation(this: MessageManager, event: VekEvent): void {
  const { element, property, message } = event.getParameters();
  const target = `${element.getId()}/${property}`;
  const processor = this.oControlMessageProcessor;
  const isRefusal = event.getId() !== "validationSuccess";
  // Whatever the control processor has at this target goes first, so a second refusal replaces the
  // first one's message and a success just removes it.
  exchange(this, {
    oldMessages: processor.mMessages[target],
    newMessages: isRefusal ? new Message({ type: "Error", message, target, processor, validation: true }) : [],
  });
}

/**
 * With a and b in the list, old a and new b and c, the list becomes b, c, and the processors of
 * all three are told. A message both old and new moves to the end.
 */
function exchange(manager: MessageManager, { oldMessages, newMessages }: MessageChange): void {
  const removed = new Set(flatten(oldMessages));
  const added = flatten(newMessages);
  if (!removed.size && !added.length) return;
  manager.aMessages = [...new Set([...manager.aMessages.filter((message) => !removed.has(message)), ...added])];
  // Taking the removed messages' processors too lets one that has lost its last message receive an
  // empty record. Messages without a processor appear in the model only.
  for (const processor of new Set([...removed, ...added].map((message) => message.processor))) {
    processor?.setMessages(byTarget(manager.aMessages.filter((message) => message.processor === processor)));
  }
  manager.oMessageModel.setData([...manager.aMessages]);
}

function flatten(messages: Messages): Message[] {
  // A list and a record of lists both come out flat; null and undefined give an empty list.
  return messages instanceof Message ? [messages] : Object.values(messages ?? []).flat();
}

function byTarget(messages: Message[]): MessagesByTarget {
  // Without a prototype, a target such as "constructor" finds no inherited member in place of a
  // list.
  const groups: MessagesByTarget = Object.create(null);
  for (const message of messages) {
    groups[message.target ?? ""] ??= [];
    groups[message.target ?? ""].push(message);
  }
  return groups;
}

declare global {
  interface VekTypes {
    "vek.ui.core.message.MessageManager": MessageManager;
  }
}

export default MessageManager;
