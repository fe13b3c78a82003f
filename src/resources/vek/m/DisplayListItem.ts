/*
 * Declares a list row that adds a label, a value and the value's text direction to ListItemBase.
 * It has no methods of its own; the renderer reads the properties through their getters.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ListItemBase from "./ListItemBase";

interface DisplayListItem extends Declared<typeof DisplayListItem> {}

/** A row with a label and a value. */
const DisplayListItem = defineClass("vek.m.DisplayListItem").extends(ListItemBase, {
  library: "vek.m",
  properties: {
    label: { type: "string", group: "Misc" },
    value: { type: "string", group: "Data" },
    valueTextDirection: { type: "vek.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
});

declare global {
  interface VekTypes {
    "vek.m.DisplayListItem": DisplayListItem;
  }
}

export default DisplayListItem;
