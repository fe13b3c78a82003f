/*
 * Defines a SemanticButton with nothing of its own but the class name; DetailPage shows it last of
 * the text actions, before customFooterContent.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface OpenInAction extends Declared<typeof OpenInAction> {}

/** Opens the object in another app. */
const OpenInAction = defineClass("vek.m.semantic.OpenInAction").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.OpenInAction": OpenInAction;
  }
}

export default OpenInAction;
