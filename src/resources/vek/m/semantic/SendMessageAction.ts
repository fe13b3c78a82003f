/*
 * Defines a SemanticButton with nothing of its own but the class name; DetailPage lists it in the
 * share menu, right before printAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface SendMessageAction extends Declared<typeof SendMessageAction> {}

/** Shares the object in a message. */
const SendMessageAction = defineClass("vek.m.semantic.SendMessageAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.SendMessageAction": SendMessageAction;
  }
}

export default SendMessageAction;
