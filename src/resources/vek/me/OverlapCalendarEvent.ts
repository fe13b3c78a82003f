import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import "./library";

interface OverlapCalendarEvent extends Declared<typeof OverlapCalendarEvent> {}

/** Some days in one row of an overlap calendar, such as a person's leave. */
const OverlapCalendarEvent = defineClass("vek.me.OverlapCalendarEvent").extends(
  Element,
  {
    library: "vek.me",
    properties: {
      startDay: { type: "string", group: "Data", bindable: "bindable" },
      endDay: { type: "string", group: "Data", bindable: "bindable" },
      relevant: { type: "boolean", group: "Misc", bindable: "bindable" },
      /** The code that chooses the colour, such as "04". */
      type: { type: "string", group: "Data", bindable: "bindable" },
      /** The text on the event's days. */
      typeName: { type: "string", group: "Appearance", bindable: "bindable" },
      halfDay: { type: "boolean", group: "Data", defaultValue: false, bindable: "bindable" },
      /** Counted from 0. An event without a row is not shown. */
      row: { type: "int", group: "Data", defaultValue: -1, bindable: "bindable" },
      /** The first name among a row's events heads that row. */
      name: { type: "string", group: "Misc", bindable: "bindable" },
    },
  },
  {},
);

declare global {
  interface VekTypes {
    "vek.me.OverlapCalendarEvent": OverlapCalendarEvent;
  }
}

export default OverlapCalendarEvent;
