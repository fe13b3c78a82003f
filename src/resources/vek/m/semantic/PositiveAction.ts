/*
 * Defines a SemanticButton with a text property of its own, null until the app sets it; DetailPage
 * shows it between saveAction and deleteAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface PositiveAction extends Declared<typeof PositiveAction> {}

/** Agrees, such as by approving; the app names it. */
const PositiveAction = defineClass("vek.m.semantic.PositiveAction").extends(
  SemanticButton,
  { library: "vek.m", properties: { text: { type: "string", group: "Misc", defaultValue: null } } },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.PositiveAction": PositiveAction;
  }
}

export default PositiveAction;
