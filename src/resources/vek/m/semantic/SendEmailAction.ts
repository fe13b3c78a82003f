/*
 * Defines a SemanticButton with nothing of its own but the class name; DetailPage takes at most
 * one, first in its share menu.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface SendEmailAction extends Declared<typeof SendEmailAction> {}

/** Shares the object by email. */
const SendEmailAction = defineClass("vek.m.semantic.SendEmailAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.SendEmailAction": SendEmailAction;
  }
}

export default SendEmailAction;
