/*
 * Defines a SemanticButton that adds nothing but its class name; DetailPage takes at most one and
 * shows it right after mainAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface EditAction extends Declared<typeof EditAction> {}

/** Begins to edit the object. */
const EditAction = defineClass("vek.m.semantic.EditAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.EditAction": EditAction;
  }
}

export default EditAction;
