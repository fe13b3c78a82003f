/*
 * Defines a SemanticButton with no members of its own: the class name, by which meaningOf finds
 * its look, and ISort set it apart.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface SortAction extends Declared<typeof SortAction> {}

/** Opens the choice of sort orders. */
const SortAction = defineClass("vek.m.semantic.SortAction").extends(
  SemanticButton,
  { library: "vek.m", interfaces: ["vek.m.semantic.ISort"] },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.SortAction": SortAction;
  }
}

export default SortAction;
