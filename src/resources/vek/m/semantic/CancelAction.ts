/*
 * Defines a SemanticButton with no properties or methods of its own; DetailPage takes at most one
 * and shows it right after deleteAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface CancelAction extends Declared<typeof CancelAction> {}

/** Leaves without saving. */
const CancelAction = defineClass("vek.m.semantic.CancelAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.CancelAction": CancelAction;
  }
}

export default CancelAction;
