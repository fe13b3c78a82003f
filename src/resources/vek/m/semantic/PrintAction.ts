/*
 * Defines a SemanticButton that adds nothing but its class name; DetailPage lists it in the share
 * menu, just before customShareMenuContent.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface PrintAction extends Declared<typeof PrintAction> {}

/** Prints the object. */
const PrintAction = defineClass("vek.m.semantic.PrintAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.PrintAction": PrintAction;
  }
}

export default PrintAction;
