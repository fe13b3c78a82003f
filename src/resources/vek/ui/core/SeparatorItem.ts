import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "./Item";

interface SeparatorItem extends Declared<typeof SeparatorItem> {}

/** A line between the items of a list. */
const SeparatorItem = defineClass("vek.ui.core.SeparatorItem").extends(Item, {
  library: "vek.ui.core",
});

declare global {
  interface VekTypes {
    "vek.ui.core.SeparatorItem": SeparatorItem;
  }
}

export default SeparatorItem;
