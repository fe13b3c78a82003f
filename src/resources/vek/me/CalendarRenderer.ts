/*
 * Writes the markup of a calendar: two buttons, then one element per shown month with a title, a
 * row of day names and the day cells. What the months have in common is worked out once in render
 * and handed down as a Grid through _renderMonth to _renderDay. In single-row mode the days run on
 * from the calendar's first date, whatever month they belong to; otherwise a month is filled up to
 * whole weeks with days of its neighbours. The titles take their patterns and separators from the
 * calendar's locale data.
 */
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import DateFormat from "vek/ui/core/format/DateFormat";
import type RenderManager from "vek/ui/core/RenderManager";
import type Calendar from "./Calendar";
import CalendarDate from "./CalendarDate";
import days from "./calendar/days";

/** What the days of one month element share. */
interface Grid {
  /**
   * The month is the only member that differs between the grids of one rendering; today and a
   * day's text are compared as strings, so both must have the same form.
   */
  calendar: Calendar;
  month: UniversalDate;
  shownMonths: UniversalDate[];
  width: string;
  today: string;
  spokenFormat: DateFormat;
}

const isSameMonth = (one: UniversalDate, other: UniversalDate) =>
  one.getMonth() === other.getMonth() && one.getFullYear() === other.getFullYear();

const CalendarRenderer = {
  render(output: RenderManager, calendar: Calendar): void {
    output.open("div", {
      root: calendar,
      class: ["vekMeCalendar", `vekMeCalendar${calendar.getDesign()}`],
      style: { width: calendar.getWidth() },
      title: calendar.getTooltip_AsString(),
    });
    output.renderControls([calendar._oPrevBtn, calendar._oNextBtn]);
    const shared = {
      calendar,
      shownMonths: shownMonthsOf(calendar),
      width: `${100 / calendar._getDaysPerRow()}%`,
      today: new CalendarDate().toDateString(),
      spokenFormat: DateFormat.getDateInstance({ style: "full" }),
    };
    for (const month of shared.shownMonths) this._renderMonth(output, { ...shared, month });
    output.close("div");
  },

  _renderMonth(output: RenderManager, grid: Grid): void {
    const { calendar, month, width } = grid;
    const isRow = calendar.getSingleRow();
    const dates = isRow
      ? days.series(calendar._getCalendarFirstDate(), calendar._getDaysPerRow())
      : wholeWeeksOf(month, calendar.getFirstDayOffset());
    // A row may reach from one month into the next, so its title spans its first and last day; a
    // month grid passes the same month twice and gets a single name.
    const title = this._getTitle(calendar, isRow ? dates[0] : month, isRow ? dates[dates.length - 1] : month);
    output.open("div", {
      class: ["vekMeCalendarMonth", !isRow && "vekMeCalendarMonthNotSingle"],
      style: { width: `${100 / (isRow ? 1 : Math.max(calendar.getMonthsPerRow(), 1))}%` },
    });
    // Hidden by visibility, the title still takes up its space.
    const visibility = calendar.getHideMonthTitles() && "hidden";
    output.element("div", { class: "vekMeCalendarMonthName", style: { visibility } }, title);

    // Each day says its whole date.
    output.open("div", { class: "vekMeCalendarMonthDayNames", "aria-hidden": true });
    const names = calendar.getDays();
    // The names turn with the first day of the week: with seven names and an offset of 1, column 6
    // takes (6 + 1) % 7 = 0, the first name. An empty list gives empty cells.
    for (let column = 0; column < calendar._getDaysPerRow(); column++) {
      output.open("div", { class: "vekMeCalendarMonthDay", style: { width } });
      output.element("span", {}, names[(column + calendar.getFirstDayOffset()) % names.length] ?? "").close("div");
    }
    output.close("div");

    output.open("div", { class: "vekMeCalendarMonthDays", aria: { role: "group", label: title } });
    for (const date of dates) this._renderDay(output, grid, date);
    output.close("div").close("div");
  },

  _renderDay(output: RenderManager, grid: Grid, date: UniversalDate): void {
    const { calendar, width } = grid;
    const text = days.toText(date);
    const isForeign = !calendar.getSingleRow() && !isSameMonth(date, grid.month);
    // The id belongs to the day's cell in its own month.
    const isRepeated = isForeign && grid.shownMonths.some((month) => isSameMonth(date, month));
    // With January and February shown, 1 February may also stand at the end of January's grid;
    // that cell goes without an id, so that no id occurs twice. A neighbour's day keeps its id if
    // its month isn't shown.
    output.open("div", {
      id: !isRepeated && `${calendar.getId()}-${text.replace(/\s/g, "-")}`,
      class: [
        "vekMeCalendarMonthDay",
        text === grid.today && "vekMeCalendarDayNow",
        isForeign && "vekMeCalendarDayNotInCurrentMonth",
        `vekMeCalendarWeekDay${date.getDay()}`,
        calendar.isWeekend(date.getDay()) && "vekMeCalendarWeekendDay",
      ],
      style: { width, height: calendar.getDayHeight() !== 0 && `${calendar.getDayHeight()}px` },
      aria: { role: "button", label: grid.spokenFormat.format(date), current: text === grid.today ? "date" : null },
    });
    output.element("span", {}, date.getDate()).element("input", { type: "hidden", value: text }).close("div");
  },

  _getTitle(calendar: Calendar, first: UniversalDate, last: UniversalDate): string {
    const pattern = calendar._getIntervalPattern("yMMM-y");
    const separator = this._getIntervalSeparator(calendar, pattern);
    const format = (half: string, date: UniversalDate) =>
      DateFormat.getDateTimeInstance({ pattern: calendar._oLocaleData.withEra(half) }).format(date);
    // The halves keep the spaces around the separator, so joining them again needs none: "MMM y –
    // MMM y" splits at "–" into "MMM y " and " MMM y".
    const halves = pattern.split(separator);
    // Some languages join two months by another sign than other things.
    const alone = calendar._oLocaleData.getCustomDateTimePattern("yMMM");
    // If the separator doesn't cut the pattern into exactly two, both sides use the plain month
    // pattern, with spaces added because the separator comes trimmed.
    const [start, end] = halves.length === 2 ? halves : [`${alone} `, ` ${alone}`];
    if (isSameMonth(first, last)) return format(start, first).trim();
    return format(start, first) + separator + format(end, last);
  },

  _getIntervalSeparator(calendar: Calendar, pattern: string): string {
    // What is left of the general pattern without its placeholders: "{0} – {1}" gives "–".
    const general = calendar._getIntervalPattern("").replace("{0}", "").replace("{1}", "").trim();
    if (pattern.includes(general) || !calendar._checkLanguageRegion("zh", "CN")) return general;
    // Dropping the month letters leaves the sign between them: "LLL至LLL" would give "至".
    return calendar._getIntervalPattern("MMM-M").replaceAll("L", "").trim();
  },
};

/** The current month stands in the middle. */
function shownMonthsOf(calendar: Calendar): UniversalDate[] {
  // A count of 3 gives one month before and one after; an even count puts the extra month before,
  // so 4 gives two before and one after. The list starts from a copy, which leaves the calendar's
  // own date alone.
  const count = calendar._getMonthCount();
  const months = [calendar._oInternalDate.getCopyDateObject()];
  while (months.length <= count / 2) months.unshift(CalendarDate.getPreviousMonth(months[0]));
  while (months.length < count) months.push(CalendarDate.getNextMonth(months[months.length - 1]));
  return months;
}

function wholeWeeksOf(month: UniversalDate, firstWeekDay: number): UniversalDate[] {
  // Goes back to the first of the month and from there to the start of its week. For January 2017
  // with weeks from Monday that is 26 December; 37 days lie between it and 1 February, which
  // rounds up to 6 weeks, or 42 cells.
  const start = days.startOfWeek(days.add(month, 1 - month.getDate()), firstWeekDay);
  return days.series(start, Math.ceil(days.between(start, CalendarDate.getNextMonth(month)) / 7) * 7);
}

export default CalendarRenderer;
