/*
 * Declares the control that shows a row of hours, twelve by default. Like the row of months it
 * takes its behaviour from DateCells and rowMembers, and adds the unit and the number of cells.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import DateCells from "./DateCells";
import rowMembers, { type RowState } from "./rowMembers";
import units from "./units";

interface TimesRow extends Declared<typeof TimesRow>, RowState {}

/** Hours side by side. */
const TimesRow = defineClass("vek.ui.unified.calendar.TimesRow").extends(
  DateCells,
  {
    library: "vek.ui.unified",
    properties: {
      startDate: { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null },
      items: { type: "int", group: "Appearance", defaultValue: 12 },
    },
  },
  {
    ...rowMembers,
    _oUnit: units.Hour,

    // The shared row code and the renderer read the number of cells here; the renderer divides the
    // row's width by it.
    _getCount(): number {
      return this.getItems();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.TimesRow": TimesRow;
  }
}

export default TimesRow;
