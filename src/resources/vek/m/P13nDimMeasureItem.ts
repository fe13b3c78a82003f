import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";

interface P13nDimMeasureItem extends Declared<typeof P13nDimMeasureItem> {}

/** Whether, where and in which role a chart uses one dimension or measure. */
const P13nDimMeasureItem = defineClass("vek.m.P13nDimMeasureItem").extends(Item, {
  library: "vek.m",
  properties: {
    columnKey: { type: "string" },
    index: { type: "int", defaultValue: -1 },
    visible: { type: "boolean", defaultValue: false },
    role: { type: "string" },
  },
});

declare global {
  interface VekTypes {
    "vek.m.P13nDimMeasureItem": P13nDimMeasureItem;
  }
}

export default P13nDimMeasureItem;
