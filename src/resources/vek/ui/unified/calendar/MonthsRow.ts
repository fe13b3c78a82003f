/*
 * Declares the control that shows a row of months, twelve by default. Nearly all behaviour comes
 * from DateCells and the shared rowMembers; what is set here is the unit of a cell and the
 * property that gives their number.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import DateCells from "./DateCells";
import rowMembers, { type RowState } from "./rowMembers";
import units from "./units";

interface MonthsRow extends Declared<typeof MonthsRow>, RowState {}

/** Months side by side. */
const MonthsRow = defineClass("vek.ui.unified.calendar.MonthsRow").extends(
  DateCells,
  {
    library: "vek.ui.unified",
    properties: {
      startDate: { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null },
      months: { type: "int", group: "Appearance", defaultValue: 12 },
    },
  },
  {
    ...rowMembers,
    _oUnit: units.Month,

    // Lets the shared row code ask for the number of cells without knowing the property. It stands
    // after the spread, so it would win over a member of the same name there.
    _getCount(): number {
      return this.getMonths();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.MonthsRow": MonthsRow;
  }
}

export default MonthsRow;
