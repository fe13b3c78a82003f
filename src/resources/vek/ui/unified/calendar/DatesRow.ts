/*
 * Narrows the month control down to one row of consecutive days, with as many cells as the days
 * property asks for. Column names count from the weekday of the start date instead of a fixed
 * first weekday. The row members are spread in first, so the methods written after them win over
 * any of the same name.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import RenderManager from "vek/ui/core/RenderManager";
import Month from "./Month";
import rowMembers, { type RowState } from "./rowMembers";

interface DatesRow extends Declared<typeof DatesRow>, RowState {}

/** Days side by side, from any weekday on. */
const DatesRow = defineClass("vek.ui.unified.calendar.DatesRow").extends(
  Month,
  {
    library: "vek.ui.unified",
    properties: {
      startDate: { type: "object" as Holding<Date | null>, group: "Data", defaultValue: null },
      days: { type: "int", group: "Appearance", defaultValue: 7 },
      /** Without that line the names stand in the cells. */
      showDayNamesLine: { type: "boolean", group: "Appearance", defaultValue: true },
    },
  },
  {
    ...rowMembers,

    init() {
      Month.prototype.init.call(this);
      // Month's init sets seven columns, so this has to come after it.
      this._iColumns = 1;
    },

    setFirstDayOfWeek<This>(this: This, day?: number | null): This {
      // Everything but -1 throws, null and a missing argument included, since the start date
      // decides the first column.
      if (day !== -1) throw new Error(`Property firstDayOfWeek not supported ${this}`);
      (this as DatesRow).setProperty("firstDayOfWeek", day);
      return this;
    },

    _getCount(): number {
      return this.getDays();
    },

    _renderHeader(): void {
      Month.prototype._renderHeader.call(this);
      const monthLine = this.getDomRef("Head");
      if (!monthLine) return;
      const output = new RenderManager();
      this.getRenderer().renderHeaderLine(output, this, this._getLocaleData(), this._getStartDate());
      output.flush(monthLine);
    },

    _getFirstWeekDay(): number {
      return this._getStartDate().getUTCDay();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.DatesRow": DatesRow;
  }
}

export default DatesRow;
