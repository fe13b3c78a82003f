/*
 * A `StandardListItem` reduced to plain content: its renderer puts out a `div` without tab index
 * or accessibility state, and its touch and tap handlers do nothing. It keeps its planning
 * calendar row as an association, and the resolved element in `_oRow`.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type RenderManager from "vek/ui/core/RenderManager";
import type PlanningCalendarRow from "../PlanningCalendarRow";
import StandardListItem from "../StandardListItem";

interface CalenderRowHeader extends Declared<typeof CalenderRowHeader> {
  _oRow?: PlanningCalendarRow;
}

/** Names a row of a planning calendar. It looks like a list item, but is only the content of a cell. */
const CalenderRowHeader = defineClass("CalenderRowHeader").extends(
  StandardListItem,
  { associations: { parentRow: { type: "vek.m.PlanningCalendarRow" } } },
  {
    renderer: {
      openItemTag: (output: RenderManager) => output.openStart("div"),
      closeItemTag: (output: RenderManager) => output.close("div"),
      renderTabIndex(): void {},
      getAccessibilityState: () => ({}),
    },

    // The association gives back an id, which is looked up once, here. A row that gets registered
    // under that id only later does not find its way into `_oRow` until this is called again.
    setParentRow<This>(this: This, row?: PlanningCalendarRow | string | null): This {
      const header = (this as CalenderRowHeader).setAssociation("parentRow", row, true);
      header._oRow = ElementRegistry.byId(header.getParentRow()) as PlanningCalendarRow | undefined;
      return this;
    },

    /** Presses are the table row's. */
    ontouchstart(): void {},
    ontap(): void {},
  },
);

declare global {
  interface VekTypes {
    CalenderRowHeader: CalenderRowHeader;
  }
}

export default CalenderRowHeader;
