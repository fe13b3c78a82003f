import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";

interface P13nSortItem extends Declared<typeof P13nSortItem> {}

/** How one column is sorted. */
const P13nSortItem = defineClass("vek.m.P13nSortItem").extends(
  Item,
  {
    library: "vek.m",
    properties: {
      operation: { type: "string", group: "Misc" },
      columnKey: { type: "string", group: "Misc" },
    },
  },
  {
    setOperation<This>(this: This, operation?: string | null): This {
      (this as P13nSortItem).setProperty("operation", operation, true);
      return this;
    },

    setColumnKey<This>(this: This, key?: string | null): This {
      (this as P13nSortItem).setProperty("columnKey", key, true);
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.P13nSortItem": P13nSortItem;
  }
}

export default P13nSortItem;
