/*
 * Declares a list item that adds nothing to its base but a bindable aggregation of controls, which
 * is also the default one. It has no methods of its own.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ListItemBase from "./ListItemBase";

interface CustomListItem extends Declared<typeof CustomListItem> {}

/** A row of any controls. */
const CustomListItem = defineClass("vek.m.CustomListItem").extends(ListItemBase, {
  library: "vek.m",
  designTime: true,
  defaultAggregation: "content",
  aggregations: { content: { type: "vek.ui.core.Control", singularName: "content", bindable: "bindable" } },
});

declare global {
  interface VekTypes {
    "vek.m.CustomListItem": CustomListItem;
  }
}

export default CustomListItem;
