/*
 * Defines a SemanticButton that declares the IGroup interface, which DetailPage's group
 * aggregation asks for; that place is the last of the icon actions.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface GroupAction extends Declared<typeof GroupAction> {}

/** Opens the choice of groupings. */
const GroupAction = defineClass("vek.m.semantic.GroupAction").extends(
  SemanticButton,
  { library: "vek.m", interfaces: ["vek.m.semantic.IGroup"] },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.GroupAction": GroupAction;
  }
}

export default GroupAction;
