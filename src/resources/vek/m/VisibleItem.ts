import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";
import "./library";

interface VisibleItem extends Declared<typeof VisibleItem> {}

/** An entry that can be left out. */
const VisibleItem = defineClass("vek.m.VisibleItem").extends(Item, {
  library: "vek.m",
  properties: { visible: { type: "boolean", defaultValue: true } },
});

declare global {
  interface VekTypes {
    "vek.m.VisibleItem": VisibleItem;
  }
}

export default VisibleItem;
