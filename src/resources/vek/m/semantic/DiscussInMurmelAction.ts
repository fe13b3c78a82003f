/*
 * Defines a SemanticButton with nothing of its own but the class name; DetailPage lists it in the
 * share menu, after sendEmailAction and before shareInMurmelAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface DiscussInMurmelAction extends Declared<typeof DiscussInMurmelAction> {}

/** Opens the discussion of the object in Murmel. */
const DiscussInMurmelAction = defineClass("vek.m.semantic.DiscussInMurmelAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.DiscussInMurmelAction": DiscussInMurmelAction;
  }
}

export default DiscussInMurmelAction;
