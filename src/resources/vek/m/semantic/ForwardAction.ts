/*
 * Defines a SemanticButton with nothing of its own but the class name; DetailPage shows it between
 * cancelAction and openInAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface ForwardAction extends Declared<typeof ForwardAction> {}

/** Hands the object to someone else. */
const ForwardAction = defineClass("vek.m.semantic.ForwardAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.ForwardAction": ForwardAction;
  }
}

export default ForwardAction;
