/*
 * Defines a SemanticButton with nothing of its own but the class name; DetailPage lists it in the
 * share menu, between discussInMurmelAction and sendMessageAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface ShareInMurmelAction extends Declared<typeof ShareInMurmelAction> {}

/** Shares the object in Murmel. */
const ShareInMurmelAction = defineClass("vek.m.semantic.ShareInMurmelAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.ShareInMurmelAction": ShareInMurmelAction;
  }
}

export default ShareInMurmelAction;
