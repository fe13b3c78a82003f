/*
 * Draws a row as a listbox whose options are the appointments, laid over a strip of interval
 * cells. The row has already settled its visible appointments, its headers and the focused id, and
 * these are turned into percentages and classes here. The cells come first, then the headers, the
 * now marker, the appointments and a dummy appointment. Horizontal places are written during the
 * drawing, while the row has the bars stacked after it.
 */
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import type RenderManager from "vek/ui/core/RenderManager";
import type CalendarAppointment from "./CalendarAppointment";
import type CalendarLegendItem from "./CalendarLegendItem";
import CalendarRow from "./CalendarRow";
import legendItemsOf from "./calendar/legendItemsOf";
import units from "./calendar/units";
import rowTime from "./calendarRow/rowTime";
import type { VisibleAppointment, VisibleHeader } from "./calendarRow/visibleParts";

/** Cell i is non-working when (i + offset) % modulus is in the list. */
type NonWorking = [list: number[], offset: number, modulus: number];

/**
 * The empty list matches no cell, and a modulus of 1 keeps the remainder defined.
 */
const ALWAYS_WORKING: NonWorking = [[], 0, 1];
const HEAD = "vekUiCalendarRowAppsIntHead";
const NO_WORK = "vekUiCalendarRowAppsNoWork";

const CalendarRowRenderer = {
  render(output: RenderManager, row: CalendarRow): void {
    const legendItems = legendItemsOf(row);
    const look = row.getAppointmentsVisualization();
    // The row has one tab stop: the focused appointment has tabindex 0 and the root -1, or the
    // root has 0 when there is no focused appointment.
    output.open("div", {
      root: row,
      class: [
        "vekUiCalendarRow",
        row._hasReducedHeight() && "vekUiCalendarRowAppsRedHeight",
        look !== "Standard" && `vekUiCalendarRowVis${look}`,
      ],
      tabindex: row._sFocusedAppointmentId ? -1 : 0,
      title: row.getTooltip_AsString(),
      style: { width: row.getWidth(), height: row.getHeight() },
      aria: {
        role: "listbox",
        multiselectable: true,
        orientation: "horizontal",
        label: row._oRb.getText("APPOINTMENTS"),
      },
    });
    this.renderAppointmentsRow(output, row, legendItems);
    output.close("div");
  },

  // A row with a height of its own does not need the kept one, and before the first stacking there
  // is none to keep.
  renderAppointmentsRow(output: RenderManager, row: CalendarRow, legendItems: CalendarLegendItem[]): void {
    // Until they are stacked anew, the page must not become shorter: it would be scrolled.
    const style = { height: !row.getHeight() && row._sAreaHeight };
    output.open("div", { id: `${row.getId()}-Apps`, class: "vekUiCalendarRowApps", style });
    this.renderAppointments(output, row, legendItems);
    output.close("div");
  },

  renderAppointments(output: RenderManager, row: CalendarRow, legendItems: CalendarLegendItem[]): void {
    const intervals = rowTime.intervalsOf(row);
    const width = 100 / intervals.length;
    const headers = row._getVisibleIntervalHeaders();
    const larger = units.largerThan[row.getIntervalType()];
    // A start that rounding down leaves unchanged is the point where a larger unit begins.
    const opensLarger = (start: UniversalDate) => larger.floor(start).getTime() === start.getTime();
    for (const [index, start] of intervals.entries()) {
      const [own, within] = nonWorkingOf(row, start);
      // With hours grouped into days, the 23:00 cell is a last one, since the next cell opens a
      // day, and the 00:00 cell is a first one. The cell at index 0 is not marked as first, even
      // if it opens a larger unit.
      const [isFirst, isLast] = [index > 0 && opensLarger(start), opensLarger(row._getUnit().next(start))];
      // The two triples are spread into six parameters, so their order has to match the signature
      // of renderInterval.
      this.renderInterval(output, row, index, width, headers, ...own, ...within, isFirst, isLast);
    }
    this.renderIntervalHeaders(output, row, width, headers, intervals.length);
    output.element("div", { id: `${row.getId()}-Now`, class: "vekUiCalendarRowNow" });
    for (const record of row._getVisibleAppointments()) this.renderAppointment(output, row, record, legendItems);
    const dummy = "vekUiCalendarApp vekUiCalendarAppTitleOnly vekUiCalendarAppDummy";
    output.element("div", { id: `${row.getId()}-DummyApp`, class: dummy });
  },

  // The offset turns the index of a cell into an hour or a weekday. In a row of hours that starts
  // at 08:00, cell 18 gives (18 + 8) % 24 = 2 and is marked when 2 is among the non-working hours.
  // The second list, offset and modulus do the same for the parts inside the cell.
  renderInterval(
    output: RenderManager,
    row: CalendarRow,
    index: number,
    width: number,
    _headers: VisibleHeader[],
    nonWorking: number[],
    offset: number,
    modulus: number,
    subNonWorking: number[],
    subOffset: number,
    subModulus: number,
    isFirst: boolean,
    isLast: boolean,
  ): void {
    output.open("div", {
      id: `${row.getId()}-AppsInt${index}`,
      class: [
        "vekUiCalendarRowAppsInt",
        nonWorking.includes((index + offset) % modulus) && NO_WORK,
        !row._showsHeaderLine() && "vekUiCalendarRowAppsIntNoHead",
        isFirst && "vekUiCalendarRowAppsIntFirst",
        isLast && "vekUiCalendarRowAppsIntLast",
      ],
      style: { width: `${width}%` },
    });
    // The cell gets just an empty element here. The texts come from renderIntervalHeaders, because
    // a header can span several cells.
    if (row._showsHeaderLine()) output.element("div", { class: HEAD });
    const start = row._getUnit().add(row._getStartDate(), index);
    // Counted anew for the interval, as months differ in their number of days. With 30 parts one
    // is 3.33% wide; with sub-intervals turned off the count is 0 and the loop is skipped.
    const count = row.getShowSubIntervals() ? rowTime.subIntervalsOf(row, start).length : 0;
    for (let part = 0; part < count; part++) {
      output.element("div", {
        class: ["vekUiCalendarRowAppsSubInt", subNonWorking.includes((part + subOffset) % subModulus) && NO_WORK],
        style: { width: `${100 / count}%` },
      });
    }
    output.close("div");
  },

  renderIntervalHeaders(
    output: RenderManager,
    row: CalendarRow,
    width: number,
    headers: VisibleHeader[],
    count: number,
  ): void {
    // interval and last are the first and the last cell that the header covers. In a row of 10
    // cells, each 10% wide, a header over cells 2 and 3 gets 20% before it and 10 * (10 - 3 - 1) =
    // 60% after it, which leaves 20% for its two cells.
    for (const { appointment, interval, last } of headers) {
      output.open("div", {
        root: appointment,
        class: [HEAD, `${HEAD}First`, stateClasses(appointment, HEAD)],
        style: offsets(row, width * interval, width * (count - last - 1)),
        title: appointment.getTooltip_AsString(),
      });
      renderContent(output, appointment, HEAD);
      output.close("div");
    }
  },

  renderAppointment(
    output: RenderManager,
    row: CalendarRow,
    record: VisibleAppointment,
    legendItems: CalendarLegendItem[],
  ): void {
    const { appointment } = record;
    const id = appointment.getId();
    // The ids stand in the order in which they are to be read. Title and text are listed only when
    // they are filled, because renderContent writes no element for an empty one.
    const labels = [
      CalendarRow._oStaticAppointmentText?.getId(),
      `${id}-Descr`,
      ...row.getAriaLabelledBy(),
      appointment.getTitle() && `${id}-Title`,
      appointment.getText() && `${id}-Text`,
      appointment.getTentative() && CalendarRow._oStaticTentativeText?.getId(),
    ];
    output.open("div", {
      root: appointment,
      class: [
        "vekUiCalendarApp",
        stateClasses(appointment, "vekUiCalendarApp"),
        !appointment.getText() && "vekUiCalendarAppTitleOnly",
        appointment.getIcon() && "vekUiCalendarAppWithIcon",
        appointment._aAppointments && "vekUiCalendarAppGroup",
      ],
      style: offsets(row, record.begin, record.end),
      "data-vek-level": record.level,
      tabindex: id === row._sFocusedAppointmentId ? 0 : -1,
      title: appointment.getTooltip_AsString(),
      aria: { role: "option", labelledby: { value: labels.filter(Boolean).join(" "), append: true } },
    });
    output.open("div", { class: "vekUiCalendarAppCont" });
    renderContent(output, appointment, "vekUiCalendarApp");
    // Gives screen readers the dates, the tooltip and the legend's text, through the -Descr id
    // among the labels.
    output.element("span", { id: `${id}-Descr`, class: "vekUiInvisibleText" }, describe(row, appointment, legendItems));
    output.close("div").close("div");
  },
};

/** For the intervals, and for the parts of the one that begins at the date. */
function nonWorkingOf(row: CalendarRow, date: UniversalDate): [own: NonWorking, within: NonWorking] {
  const start = row._getStartDate();
  const hours: NonWorking = [row.getNonWorkingHours() ?? [], start.getUTCHours(), 24];
  // The first date supplies the weekday of cell or part 0, from 0 for Sunday to 6 for Saturday.
  const daysFrom = (first: UniversalDate): NonWorking => [row._getNonWorkingDays(), first.getUTCDay(), 7];
  if (row.getIntervalType() === "Hour") return [hours, ALWAYS_WORKING];
  // A day is marked as a whole by its weekday and its parts by the hour; among months just the
  // parts are marked. Months begin on different weekdays, so the offset comes from the month's own
  // date: if it begins on a Friday, part 1 gives (1 + 5) % 7 = 6, a Saturday.
  return row.getIntervalType() === "Day" ? [daysFrom(start), hours] : [ALWAYS_WORKING, daysFrom(date)];
}

/**
 * The computed keys swap the two sides for right-to-left, so that callers can reckon in leading
 * and trailing alone.
 */
function offsets(row: CalendarRow, leading: number, trailing: number) {
  return { [row._bRTL ? "right" : "left"]: `${leading}%`, [row._bRTL ? "left" : "right"]: `${trailing}%` };
}

/**
 * For a type other than None the class is the prefix followed directly by the name of the type.
 */
function stateClasses(appointment: CalendarAppointment, prefix: string) {
  const type = appointment.getType();
  return [
    appointment.getSelected() && `${prefix}Sel`,
    appointment.getTentative() && `${prefix}Tent`,
    type !== "None" && prefix + type,
  ];
}

function renderContent(output: RenderManager, appointment: CalendarAppointment, prefix: string): void {
  const id = appointment.getId();
  const icon = appointment.getIcon();
  if (icon) output.writeIcon(icon, `${prefix}Icon`, { id: `${id}-Icon`, title: null, "aria-label": null });
  // The keys also end the ids and classes. The labels in renderAppointment refer to -Title and
  // -Text, so a renamed key would break them.
  for (const [part, text] of Object.entries({ Title: appointment.getTitle(), Text: appointment.getText() })) {
    if (text)
      output
        .open("span", { id: `${id}-${part}`, class: prefix + part })
        .writeEscaped(text, true)
        .close("span")
        .write(" ");
  }
}

function describe(row: CalendarRow, appointment: CalendarAppointment, legendItems: CalendarLegendItem[]): string {
  const type = appointment.getType();
  // A missing tooltip, the type None and a type without a legend item yield empty entries, which
  // are filtered out before joining, so no stray semicolons appear.
  const parts = [
    `${row._oRb.getText("CALENDAR_START_TIME")}: ${row._oFormatAria.format(appointment.getStartDate())}`,
    `${row._oRb.getText("CALENDAR_END_TIME")}: ${row._oFormatAria.format(appointment.getEndDate())}`,
    appointment.getTooltip_AsString(),
    type !== "None" && legendItems.find((item) => item.getType() === type)?.getText(),
  ];
  return parts.filter(Boolean).join("; ");
}

export default CalendarRowRenderer;
