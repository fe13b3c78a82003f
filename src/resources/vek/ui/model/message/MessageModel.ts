import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Message from "vek/ui/core/message/Message";
import BindingMode from "../BindingMode";
import JSONModel from "../json/JSONModel";
import makes from "../makes";
import MessageListBinding from "./MessageListBinding";
import MessagePropertyBinding from "./MessagePropertyBinding";

interface MessageModel extends Declared<typeof MessageModel> {
  getData(): Message[];
}

/** Shows the message manager's messages as a list, in the order in which they were added. */
const MessageModel = defineClass("vek.ui.model.message.MessageModel").extends(
  JSONModel,
  {},
  {
    constructor: function (this: MessageModel) {
      JSONModel.call(this, []);
      this.sDefaultBindingMode = BindingMode.OneWay;
      this.mSupportedBindingModes = { OneWay: true, TwoWay: false, OneTime: false };
    },

    /** Does nothing: the messages belong to their processors, so even a forced refresh must leave them. */
    fireMessageChange<This>(this: This): This {
      return this;
    },

    bindProperty: makes(() => MessagePropertyBinding),
    bindList: makes(() => MessageListBinding),
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.message.MessageModel": MessageModel;
  }
}

export default MessageModel;
