import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "./Item";

interface ListItem extends Declared<typeof ListItem> {}

/** An item with an icon and a second text. */
const ListItem = defineClass("vek.ui.core.ListItem").extends(Item, {
  library: "vek.ui.core",
  properties: {
    icon: { type: "string", group: "Appearance", defaultValue: null },
    additionalText: { type: "string", group: "Data", defaultValue: null },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.core.ListItem": ListItem;
  }
}

export default ListItem;
