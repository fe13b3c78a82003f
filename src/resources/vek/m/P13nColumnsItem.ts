import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";

interface P13nColumnsItem extends Declared<typeof P13nColumnsItem> {}

/** What the user has decided about one column. A property that is not set leaves the column as it is. */
const P13nColumnsItem = defineClass("vek.m.P13nColumnsItem").extends(Item, {
  library: "vek.m",
  properties: {
    columnKey: { type: "string" },
    index: { type: "int" },
    visible: { type: "boolean" },
    width: { type: "string" },
  },
});

// Without this, what is not set would read as 0, false and "".
for (const name of ["index", "visible", "width"]) {
  Object.assign(P13nColumnsItem.getMetadata().getProperty(name) as object, { getDefaultValue: () => undefined });
}

declare global {
  interface VekTypes {
    "vek.m.P13nColumnsItem": P13nColumnsItem;
  }
}

export default P13nColumnsItem;
