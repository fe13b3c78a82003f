/*
 * Paints a rectangle across the whole drawn band of a row, whatever times the datum has. A band
 * from 100 to 900 gives x 100 and width 800; before a band is known both are 0. Configured values
 * win over these.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Datum } from "../../drawingRecords";
import getText from "../../getText";
import acrossBand from "../acrossBand";
import attribute, { type Row } from "../attribute";
import Rectangle from "../Rectangle";

interface Calendar extends Declared<typeof Calendar> {}

/** Fills its row with the pattern of one of the chart's calendars. */
const Calendar = defineClass("vek.gantt.shape.cal.Calendar").extends(
  Rectangle,
  {
    library: "vek.gantt",
    properties: {
      isBulk: { type: "boolean", defaultValue: true },
      enableSelection: { type: "boolean", defaultValue: false },
      calendarName: { type: "string", defaultValue: "nwt" },
    },
  },
  {
    getCalendarName: attribute.plain<string>("calendarName"),
    getX: acrossBand.left("x"),
    getY: acrossBand.top(),
    getWidth: acrossBand.width(),
    getHeight: acrossBand.height(),

    // Sets only the property, so an `ariaLabel` in the configuration still wins.
    init() {
      this.setAriaLabel(getText("ARIA_CALENDAR"));
    },

    // A configured fill comes first, then the reference to the named calendar's definition. The
    // inherited lookup of `pattern` and `backgroundColor` is not used here.
    getFill(datum?: Datum | null, row?: Row): string {
      if (this._isConfigured("fill")) return this._configFirst("fill", datum);
      // Without a fill, SVG would paint the row black.
      return this.mChartInstance?.getCalendarDef?.()?.getRefString(this.getCalendarName(datum, row)) ?? "none";
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.cal.Calendar": Calendar;
  }
}

export default Calendar;
