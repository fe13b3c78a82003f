import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ListItemBase from "./ListItemBase";

interface FacetFilterItem extends Declared<typeof FacetFilterItem> {}

/** One value of a facet. */
const FacetFilterItem = defineClass("vek.m.FacetFilterItem").extends(ListItemBase, {
  library: "vek.m",
  properties: {
    /** Without a key, the text stands for the value. */
    key: { type: "string", group: "Data" },
    text: { type: "string" },
  },
});

declare global {
  interface VekTypes {
    "vek.m.FacetFilterItem": FacetFilterItem;
  }
}

export default FacetFilterItem;
