/*
 * Holds what a legend explains: the items added from outside, and standard ones that init makes
 * for each legend. The standard items sit in a hidden aggregation of their own, so getItems does
 * not return them.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import CalendarLegendItem from "./CalendarLegendItem";
import getText from "./getText";

interface CalendarLegend extends Declared<typeof CalendarLegend> {}

/**
 * Each name ends an item's id, and each value is the key of its text. The renderer makes a CSS
 * class from the end of the id, so a changed name changes the class too.
 */
const STANDARD_ITEMS = {
  Today: "LEGEND_TODAY",
  Selected: "LEGEND_SELECTED",
  NormalDay: "LEGEND_NORMAL_DAY",
  NonWorkingDay: "LEGEND_NON_WORKING_DAY",
};

/** Explains the colours of a calendar. */
const CalendarLegend = defineClass("vek.ui.unified.CalendarLegend").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: { columnWidth: { type: "vek.ui.core.CSSSize", group: "Misc", defaultValue: "120px" } },
    aggregations: {
      items: { type: "vek.ui.unified.CalendarLegendItem" },
      standardItems: { type: "vek.ui.unified.CalendarLegendItem", visibility: "hidden" },
    },
  },
  {
    init() {
      for (const [name, key] of Object.entries(STANDARD_ITEMS)) {
        this.addAggregation("standardItems", new CalendarLegendItem(`${this.getId()}-${name}`).setText(getText(key)));
      }
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.CalendarLegend": CalendarLegend;
  }
}

export default CalendarLegend;
