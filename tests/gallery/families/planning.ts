/*
 * Builds three planning calendars, by hours, days and months, from the same two rows of
 * appointments. Times are offsets in hours from the current hour, so the appointments move along
 * with the clock. The rows are made anew for each calendar, since the calendars differ only in
 * their settings.
 */
import Button from "vek/m/Button";
import PlanningCalendar from "vek/m/PlanningCalendar";
import PlanningCalendarRow from "vek/m/PlanningCalendarRow";
import Title from "vek/m/Title";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import CalendarAppointment from "vek/ui/unified/CalendarAppointment";
import type { Sample } from "../page";

/** Hours from the start of this one, so that the present is in sight. */
const hour = (offset: number) => new Date(new Date().setMinutes(offset * 60, 0, 0));

type Details = { text?: string; icon?: string; tentative?: boolean; selected?: boolean };
/**
 * Offsets may be negative or fractional, as Date carries minutes over: at 10:40, an offset of -1.5
 * sets -90 minutes and gives 08:30. The colour becomes part of the type name, so 5 yields
 * "Type05". Details are spread last and would win over the fields before them.
 */
const meeting = (title: string, from: number, to: number, colour: 1 | 2 | 3 | 5 | 6, details: Details = {}) =>
  new CalendarAppointment({ title, startDate: hour(from), endDate: hour(to), type: `Type0${colour}`, ...details });

/**
 * The first two appointments overlap between 0.5 and 1. Offsets of 60 and more lie days ahead: 170
 * to 520 runs from about day 7 to day 22, which gives the day and month views something to show.
 */
const team = () => [
  new PlanningCalendarRow({
    title: "Ines Kovač",
    text: "Field service",
    icon: "vek-icon://user",
    nonWorkingHours: [0, 1, 2, 3, 4, 5, 6, 19, 20, 21, 22, 23],
    intervalHeaders: [meeting("On call", 1, 4, 6)],
    appointments: [
      meeting("Pump inspection", -1.5, 1, 1, { text: "Halvorsen Freight", icon: "vek-icon://settings" }),
      meeting("Team call", 0.5, 2, 3, { selected: true }),
      meeting("Site visit", 3, 6, 2, { text: "Orchard & Pine", tentative: true }),
      meeting("Trade fair", 60, 130, 5, { text: "Leeds" }),
    ],
  }),
  new PlanningCalendarRow({
    title: "Remi Okafor",
    text: "Dispatch",
    icon: "vek-icon://user",
    appointments: [meeting("Route planning", 1, 3.5, 5, { text: "Room 2" }), meeting("Holiday", 170, 520, 3)],
  }),
];

/**
 * Only the hours view sets a start date, two hours back, so that the inspection already under way
 * is in sight.
 */
export default (): Sample[] => [
  {
    title: "Hours",
    layout: "edge",
    controls: [
      new PlanningCalendar({
        startDate: hour(-2),
        rows: team(),
        toolbarContent: [new Title({ text: "Service team" }), new ToolbarSpacer(), new Button({ text: "Add" })],
      }),
    ],
  },
  {
    title: "Days, with several rows to select",
    layout: "edge",
    controls: [
      new PlanningCalendar({
        viewKey: "Day",
        singleSelection: false,
        showIntervalHeaders: false,
        appointmentsReducedHeight: true,
        rows: team(),
      }),
    ],
  },
  {
    title: "Months, filled and without names",
    layout: "edge",
    controls: [
      new PlanningCalendar({
        viewKey: "Month",
        showRowHeaders: false,
        showEmptyIntervalHeaders: false,
        appointmentsVisualization: "Filled",
        rows: team(),
      }),
    ],
  },
];
