/*
 * Defines a SemanticButton that adds nothing but its class name; DetailPage takes at most one,
 * between editAction and positiveAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface SaveAction extends Declared<typeof SaveAction> {}

/** Saves the changes. */
const SaveAction = defineClass("vek.m.semantic.SaveAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.SaveAction": SaveAction;
  }
}

export default SaveAction;
