/*
 * Defines a SemanticToggleButton with nothing of its own but the class name; DetailPage shows it
 * after favoriteAction and before sort.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticToggleButton from "./SemanticToggleButton";

interface FlagAction extends Declared<typeof FlagAction> {}

/** Flags the object for later. */
const FlagAction = defineClass("vek.m.semantic.FlagAction").extends(
  SemanticToggleButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.FlagAction": FlagAction;
  }
}

export default FlagAction;
