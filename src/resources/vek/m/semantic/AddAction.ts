/*
 * Defines a SemanticButton with no properties or methods of its own; DetailPage takes at most one,
 * first among its icon actions.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface AddAction extends Declared<typeof AddAction> {}

/** Creates an object. */
const AddAction = defineClass("vek.m.semantic.AddAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.AddAction": AddAction;
  }
}

export default AddAction;
