/*
 * Builds calendar samples whose dates are counted from the month in which the module is loaded.
 * Small helpers turn day numbers into dates and ranges, and the exported function hands these to
 * calendars and interval rows when it is called. Type names such as Type02 tie a marked date to
 * its entry in the legend.
 */
import Calendar from "vek/ui/unified/Calendar";
import CalendarDateInterval from "vek/ui/unified/CalendarDateInterval";
import CalendarLegend from "vek/ui/unified/CalendarLegend";
import CalendarLegendItem from "vek/ui/unified/CalendarLegendItem";
import CalendarMonthInterval from "vek/ui/unified/CalendarMonthInterval";
import CalendarTimeInterval from "vek/ui/unified/CalendarTimeInterval";
import DateRange from "vek/ui/unified/DateRange";
import DateTypeRange from "vek/ui/unified/DateTypeRange";
import type { Sample } from "../page";

/**
 * Read once at load, so that the dates agree with each other even if midnight passes before the
 * samples are built.
 */
const now = new Date();
/** A day of this month, so that today shows. */
const day = (number: number) => new Date(now.getFullYear(), now.getMonth(), number);
/**
 * Numbers may run past the end of the month, because Date rolls them over: in a month of 31 days,
 * 22 to 37 ends on the 6th of the next. Without an end, endDate is null.
 */
const selected = (start: number, end?: number) => [
  new DateRange({ startDate: day(start), endDate: end ? day(end) : null }),
];

export default (): Sample[] => {
  // One legend object serves both the first calendar and the sample that shows it alone.
  const legend = new CalendarLegend({
    columnWidth: "10rem",
    items: [
      new CalendarLegendItem({ type: "Type02", text: "Stocktaking" }),
      new CalendarLegendItem({ type: "Type03", text: "Trade fair" }),
    ],
  });
  // A function, so that the calendar and the row of days get range objects of their own.
  const specialDates = () => [
    new DateTypeRange({ type: "Type02", startDate: day(4) }),
    new DateTypeRange({ type: "Type03", startDate: day(15), endDate: day(17) }),
  ];
  return [
    {
      title: "Calendar",
      controls: [
        new Calendar({ legend, specialDates: specialDates(), selectedDates: selected(10) }),
        new Calendar({ secondaryCalendarType: "Islamic", minDate: day(8), selectedDates: selected(22) }),
      ],
    },
    { title: "Legend", layout: "column", controls: [legend] },
    {
      title: "An interval",
      controls: [new Calendar({ months: 2, intervalSelection: true, selectedDates: selected(22, 37) })],
    },
    {
      title: "Rows of days, months and hours",
      layout: "column",
      controls: [
        new CalendarDateInterval({
          startDate: day(12),
          days: 14,
          specialDates: specialDates(),
          selectedDates: selected(13),
        }),
        new CalendarMonthInterval({ months: 6, selectedDates: selected(40) }),
        new CalendarTimeInterval({ items: 6, pickerPopup: true }),
      ],
    },
  ];
};
