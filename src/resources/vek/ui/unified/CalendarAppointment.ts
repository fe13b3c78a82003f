import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type { FocusInfo } from "vek/ui/core/FocusHandler";
import DateTypeRange from "./DateTypeRange";

interface CalendarAppointment extends Declared<typeof CalendarAppointment> {
  /** The members, if a row has made this appointment to stand for the short ones of a week. */
  _aAppointments?: CalendarAppointment[];
  /** Where a group's last member would be drawn by itself. */
  _iBegin?: number;
  _iEnd?: number;
  _iLevel?: number;
}

/** A bar in a calendar row. */
const CalendarAppointment = defineClass("vek.ui.unified.CalendarAppointment").extends(
  DateTypeRange,
  {
    library: "vek.ui.unified",
    properties: {
      title: { type: "string", group: "Data" },
      text: { type: "string", group: "Data" },
      icon: { type: "vek.ui.core.URI", group: "Data", defaultValue: null },
      tentative: { type: "boolean", group: "Data", defaultValue: false },
      selected: { type: "boolean", group: "Data", defaultValue: false },
      key: { type: "string", group: "Data", defaultValue: null },
    },
  },
  {
    /** The row knows which of its bars has the focus now. */
    applyFocusInfo<This extends Element>(this: This, info?: FocusInfo): This {
      (this.getParent() as Partial<Element> | null)?.applyFocusInfo?.call(this.getParent() as Element, info);
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.CalendarAppointment": CalendarAppointment;
  }
}

export default CalendarAppointment;
