/*
 * Defines a SemanticButton that adds nothing but its class name; DetailPage takes at most one,
 * between positiveAction and cancelAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface DeleteAction extends Declared<typeof DeleteAction> {}

/** Deletes the object. */
const DeleteAction = defineClass("vek.m.semantic.DeleteAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.DeleteAction": DeleteAction;
  }
}

export default DeleteAction;
