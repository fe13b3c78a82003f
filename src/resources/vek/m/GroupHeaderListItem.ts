/*
 * Defines a heading row that works in lists and tables alike; getTable tells which of the two it
 * is in, and the renderer chooses its tags by that answer.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ListItemBase from "./ListItemBase";
import tableOf from "./list/tableOf";

interface GroupHeaderListItem extends Declared<typeof GroupHeaderListItem> {}

/** The heading of the rows that follow it, in a list or a table. */
const GroupHeaderListItem = defineClass("vek.m.GroupHeaderListItem").extends(
  ListItemBase,
  {
    library: "vek.m",
    properties: {
      title: { type: "string", group: "Data" },
      count: { type: "string", group: "Data" },
      upperCase: { type: "boolean", group: "Appearance", defaultValue: false },
      titleTextDirection: { type: "vek.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    },
  },
  {
    _bGroupHeader: true,

    // Holds for the heading whatever mode its list has.
    getMode: (): VekTypes["vek.m.ListMode"] => "None",
    shouldClearLastValue: (): boolean => true,

    getTable(): VekTypes["vek.m.Table"] | undefined {
      return tableOf(this);
    },

    // Makes the columns forget their last values, so that nothing from the rows above is carried
    // past the heading. In a list there are no columns and nothing happens.
    onBeforeRendering(): void {
      for (const column of this.getTable()?.getColumns() ?? []) column.clearLastValue();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.GroupHeaderListItem": GroupHeaderListItem;
  }
}

export default GroupHeaderListItem;
