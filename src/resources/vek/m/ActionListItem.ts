/*
 * Defines a list item that is pressed as a whole. It is made active from the start, stays out of
 * the list's selection modes, and treats the space bar like Enter.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { ControlEvent } from "vek.util.events";
import ListItemBase from "./ListItemBase";

interface ActionListItem extends Declared<typeof ActionListItem> {}

/** A row that acts as a button. */
const ActionListItem = defineClass("vek.m.ActionListItem").extends(
  ListItemBase,
  { library: "vek.m", properties: { text: { type: "string", group: "Misc" } } },
  {
    init(): void {
      this.setType("Active");
      ListItemBase.prototype.init.call(this);
    },

    getMode: (): VekTypes["vek.m.ListMode"] => "None",

    onvekspace(event: ControlEvent): void {
      // Keeps the space bar from scrolling the page.
      event.preventDefault();
      this.onvekenter(event);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ActionListItem": ActionListItem;
  }
}

export default ActionListItem;
