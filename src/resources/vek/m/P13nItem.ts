import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface P13nItem extends Declared<typeof P13nItem> {}

/** A column or field that a personalization panel offers. */
const P13nItem = defineClass("vek.m.P13nItem").extends(Element, {
  library: "vek.m",
  properties: {
    columnKey: { type: "string" },
    text: { type: "string", bindable: "bindable" },
    /** Whether the column is shown while the user has not decided otherwise. */
    visible: { type: "boolean", defaultValue: false },
    width: { type: "string" },
    /** In a chart: "Dimension" or "Measure". */
    aggregationRole: { type: "string" },
  },
});

declare global {
  interface VekTypes {
    "vek.m.P13nItem": P13nItem;
  }
}

export default P13nItem;
