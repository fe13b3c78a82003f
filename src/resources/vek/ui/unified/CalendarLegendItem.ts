import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface CalendarLegendItem extends Declared<typeof CalendarLegendItem> {}

/** Says what a day type means. Without a type it takes the next colour that no other item has. */
const CalendarLegendItem = defineClass("vek.ui.unified.CalendarLegendItem").extends(Element, {
  library: "vek.ui.unified",
  properties: {
    text: { type: "string", group: "Misc", defaultValue: null },
    type: { type: "vek.ui.unified.CalendarDayType", group: "Appearance", defaultValue: "None" },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.unified.CalendarLegendItem": CalendarLegendItem;
  }
}

export default CalendarLegendItem;
