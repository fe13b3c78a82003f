/*
 * Shows events in rows beneath a single-row calendar, which decides the visible days. Before
 * rendering, the headings of the rows are gathered from the events; after it,
 * _renderCalendarEvents colours the cells in the finished page, adds type labels and half days,
 * marks overlaps and may fire endOfData. Cells are found by ids made of the control's id, the row
 * and the day's column, so the markup and these methods must agree on them. The overlap counts,
 * half days and date limits are built anew in each such pass. A change in the calendar invalidates
 * the control, which starts the cycle again.
 */
import Label from "vek/m/Label";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import Parameters from "vek/ui/core/theming/Parameters";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import Calendar from "./Calendar";
import days from "./calendar/days";
import "./library";
import type OverlapCalendarEvent from "./OverlapCalendarEvent";

interface OverlapCalendar extends Declared<typeof OverlapCalendar> {
  /** The types whose lone half day is drawn with an empty second half. */
  _typeWithBgImages: string[];
  /** How many whole-day events there are, by day id. */
  _oDaysOverlap: Record<number, number>;
  /** By cell id. */
  _mHalfDays: Record<string, OverlapCalendarEvent[]>;
  /**
   * The earliest start and latest end of the events drawn in the last pass, including those
   * outside the shown weeks; undefined if no event had valid dates.
   */
  _firstDate?: UniversalDate;
  _lastDate?: UniversalDate;
  /** The heading of each row that has events. */
  _aRows?: (Label | undefined)[];
  _bRtl: boolean;
  /** The calendar that the control has made itself, which ends when another takes its place. */
  _oOwnCalendar?: Calendar;
}

/**
 * Goes only to the calendar that the control makes itself; one set from outside keeps its own
 * sizes.
 */
const DAY_SIZE = 48;

const CLASS = "vekMeOverlapCalendar";

/** Some weeks with rows of events under them, and marks where events fall on the same day. */
const OverlapCalendar = defineClass("vek.me.OverlapCalendar").extends(
  Control,
  {
    library: "vek.me",
    properties: {
      weeksPerRow: { type: "int", group: "Appearance", defaultValue: 2 },
      swipeToNavigate: { type: "boolean", group: "Behavior", defaultValue: true },
      showOverlapIndicator: { type: "boolean", group: "Appearance", defaultValue: false },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension" },
    },
    defaultAggregation: "calendarEvents",
    aggregations: {
      /** Its `currentDate` and `firstDayOffset` say which weeks are shown. */
      calendar: { type: "vek.me.Calendar", multiple: false },
      calendarEvents: { type: "vek.me.OverlapCalendarEvent", bindable: "bindable" },
      _rowLabels: { type: "vek.m.Label", visibility: "hidden" },
    },
    events: {
      /** The shown weeks come near the start (`before`) or the end of the events, so that the app can load more. */
      endOfData: { parameters: { before: { type: "boolean" } } },
    },
  },
  {
    init() {
      this._typeWithBgImages = ["04", "07"];
      this._oDaysOverlap = {};
      this._bRtl = Configuration.current.getRTL();
      this._getCalendar();
    },

    setCalendar(calendar?: Calendar | null): OverlapCalendar {
      const own = this._oOwnCalendar;
      // Forgets the own calendar before the aggregation changes; the local variable still holds it
      // for the clean-up below.
      if (calendar !== own) this._oOwnCalendar = undefined;
      // The calendar must follow this control's settings, since its row of days gives the columns
      // of the event rows.
      calendar?.setSingleRow(true).setWeeksPerRow(this.getWeeksPerRow()).setSwipeToNavigate(this.getSwipeToNavigate());
      // Detaching first keeps a single listener when the same calendar is set again. This works
      // because tellHolder is one shared function.
      calendar?.detachEvent("_change", tellHolder).attachEvent("_change", tellHolder);
      this.setAggregation("calendar", calendar);
      // Without a successor it has been destroyed, or another parent is taking it.
      if (calendar && calendar !== own) own?.destroy();
      return this;
    },

    _getCalendar(): Calendar {
      const calendar = this.getCalendar();
      if (calendar) return calendar;
      // Noted as own before setCalendar runs, which would otherwise take it for a foreign calendar
      // and not remember it for later removal.
      this._oOwnCalendar = new Calendar({ dayWidth: DAY_SIZE, dayHeight: DAY_SIZE });
      this.setCalendar(this._oOwnCalendar);
      return this._oOwnCalendar;
    },

    setWeeksPerRow(weeks?: number | null): OverlapCalendar {
      this.setProperty("weeksPerRow", weeks);
      this.getCalendar()?.setWeeksPerRow(this.getWeeksPerRow());
      return this;
    },

    setSwipeToNavigate(isOn?: boolean | null): OverlapCalendar {
      this.setProperty("swipeToNavigate", isOn, true);
      this.getCalendar()?.setSwipeToNavigate(this.getSwipeToNavigate());
      return this;
    },

    /** Whether the user has turned the page or the app has changed the calendar, the rows must follow. */
    onCurrentDateChanged(): void {
      this.invalidate();
    },

    onBeforeRendering() {
      // Makes a calendar again if the last one was taken away, since the days shown depend on it.
      this._getCalendar();
      this.destroyAggregation("_rowLabels", true);
      const rows: Label[] = [];
      for (const event of this._getEventsWithRow()) {
        rows[event.getRow()] ??= new Label();
        const label = rows[event.getRow()];
        // The first event with a name that isn't empty gives the row its heading.
        if (!label.getText()) label.setText(event.getName());
      }
      // Rows without events are holes in the array, which Object.values passes over. Events in
      // rows 0 and 2 give two labels, while _aRows keeps them at 0 and 2.
      for (const label of Object.values(rows)) this.addAggregation("_rowLabels", label, true);
      this._aRows = rows.length > 0 ? rows : undefined;
    },

    _getEventsWithRow(): OverlapCalendarEvent[] {
      // Events with a negative row are neither drawn nor counted, nor do they give a heading.
      return this.getCalendarEvents().filter((event) => event.getRow() >= 0);
    },

    _getLabelForRow(row: number): Label | undefined {
      return this._aRows?.[row];
    },

    onAfterRendering() {
      this._renderCalendarEvents();
    },

    onThemeChanged(): void {
      // The overlap colour is written into the elements themselves, so a new theme needs it
      // painted again; before the first rendering there is nothing to paint.
      if (this.getDomRef()) this._paintOverlaps();
    },

    _provideId(...parts: (string | number)[]): string {
      return [this.getId(), ...parts].join("-");
    },

    /** The day's column. */
    _getDayId(date: UniversalDate): number {
      // The first shown day is 0, and earlier days are negative.
      return this._getDaysOffset(this._getFirstDateDisplayed(), date);
    },

    /** The browser would read "2017-01-03" as midnight in Greenwich, which west of it is the day before. */
    _createDateInDays(text: string): UniversalDate {
      return days.from(/^\d{4}-\d\d-\d\d$/.test(text) ? new UniversalDate(Date.parse(`${text}T12:00`)) : text);
    },

    _getFirstDateDisplayed(): UniversalDate {
      return this._getCalendar()._getCalendarFirstDate();
    },

    _getLastDateDisplayed(): UniversalDate {
      // The first day counts too: with 14 days the last is 13 days later.
      return days.add(this._getFirstDateDisplayed(), this._getCalendar()._getDaysPerRow() - 1);
    },

    _getDaysOffset: days.between,
    // days.between counts from the first day to the second, so it is positive when the second is
    // later.
    _dayIsBefore: (day: UniversalDate, other: UniversalDate): boolean => days.between(day, other) > 0,
    _dayIsAfter: (day: UniversalDate, other: UniversalDate): boolean => days.between(day, other) < 0,

    // The old marks and counts go first, or a second pass would add to them. Half days wait until
    // all events have been read, because a cell needs to know both of its halves, and the overlaps
    // and endOfData need the finished counts and limits.
    _renderCalendarEvents(): void {
      this._mHalfDays = {};
      this._cleanUpDivs();
      this._oDaysOverlap = {};
      this._firstDate = this._lastDate = undefined;
      for (const event of this._getEventsWithRow()) this._renderCalendarEvent(event);
      for (const [cellId, events] of Object.entries(this._mHalfDays)) this._renderHalfDayCalendarEvent(cellId, events);
      this._paintOverlaps();
      this._reportEndOfData();
    },

    _cleanUpDivs(): void {
      const root = this.$();
      // Setting the class attribute back to the base class drops the type and half-day classes of
      // the last pass, whatever types they were for.
      root.find(`.${CLASS}Day`).attr("class", `${CLASS}Day`);
      root.find(`.${CLASS}HalfDay, .${CLASS}TypeLbl`).remove();
      root.find(`.${CLASS}Overlap`).css({ "background-color": "transparent", border: "none" });
    },

    _renderCalendarEvent(event: OverlapCalendarEvent): void {
      const start = this._createDateInDays(event.getStartDay());
      // An event without an end day lasts one day.
      const end = this._createDateInDays(event.getEndDay() || event.getStartDay());
      if (!days.isValid(start) || !days.isValid(end)) return;
      // Done before the event is cut to the shown weeks, so that events out of view also tell how
      // far the data reaches.
      this._defineFirstAndLastDates(start, end);
      const offset = Math.max(this._getDayId(start), 0);
      // Cuts the event to the shown days. With 14 days, an event from column -2 to 3 gets offset 0
      // and length 3 - 0 + 1 = 4; one that ended in column -1 gets length 0 and is left out.
      const length = Math.min(this._getDayId(end), this._getDayId(this._getLastDateDisplayed())) - offset + 1;
      if (length < 1) return;
      const dayAt = (column: number) => days.add(this._getFirstDateDisplayed(), column);

      if (event.getHalfDay()) {
        const cellId = this._provideId(event.getRow(), offset);
        this._mHalfDays[cellId] ??= [];
        // push returns the new length, so only the first half-day event of a cell gets a label.
        // Half days are gathered for their first shown cell alone and don't count towards
        // overlaps.
        if (this._mHalfDays[cellId].push(event) === 1) this._createEventLabel(event, dayAt(offset), length, offset);
        return;
      }
      for (let column = offset; column < offset + length; column++) {
        // The count is by column over all rows, so events in different rows overlap too.
        this._addToDayOverlap(column);
        dom.byId(this._provideId(event.getRow(), column)).addClass(`${CLASS}Type${event.getType()}`);
      }
      this._createEventLabel(event, dayAt(offset + length), length, offset);
    },

    _defineFirstAndLastDates(start: UniversalDate, end: UniversalDate): void {
      if (!this._firstDate || this._dayIsBefore(start, this._firstDate)) this._firstDate = start;
      if (!this._lastDate || this._dayIsAfter(end, this._lastDate)) this._lastDate = end;
    },

    _addToDayOverlap(dayId: number): void {
      this._oDaysOverlap[dayId] = (this._oDaysOverlap[dayId] ?? 0) + 1;
    },

    /** @param day Gives the label its id; a second label of the row with the same one is left out. */
    _createEventLabel(event: OverlapCalendarEvent, day: UniversalDate, length: number, offset: number): void {
      const text = event.getTypeName();
      if (!text) return;
      const id = this._provideId("lbl", this._provideId(event.getRow(), this._getDayId(day)));
      // The labels are placed by percentages, so their area is first given the control's full
      // width.
      const area = dom.byId(this._provideId("row", event.getRow(), "lbls")).width(this.$().width() ?? 0);
      if (dom.domById(id)) return;
      const label = jQuery("<label>").attr({ id, dir: "Inherit", title: text, class: `${CLASS}TypeLbl vekMLabel` });
      this._modifyLabel(label.text(text).appendTo(area), length, offset);
    },

    _modifyLabel(label: JQuery, length: number, offset: number): void {
      // Shares of the row: with 14 days, 4 days from column 7 are about 28.57% wide and start at
      // 50%, counted from the right in right-to-left languages.
      const share = (count: number) => `${(100 * count) / this._getCalendar()._getDaysPerRow()}%`;
      label.css({ width: share(length), [this._bRtl ? "right" : "left"]: share(offset) });
    },

    // Takes the first two events of the cell, the first as its start half and the second as its
    // end half; further ones aren't drawn.
    _renderHalfDayCalendarEvent(cellId: string, [first, second]: OverlapCalendarEvent[]): void {
      const cell = dom.byId(cellId).addClass(`${CLASS}DayWithHalf`);
      const addHalf = (kind: string) => jQuery("<div>").addClass(`${CLASS}HalfDay ${CLASS}Type${kind}`).appendTo(cell);
      const startHalf = addHalf(`${first.getType()}HalfDayStart`);
      const hasEnd = second || this._typeWithBgImages.includes(first.getType());
      this._sizeElementsToParent(startHalf, hasEnd ? addHalf(`${second?.getType() ?? ""}HalfDayEnd`) : undefined);
    },

    _sizeElementsToParent(...halves: (JQuery | undefined)[]): void {
      for (const half of halves) half?.css({ width: "100%", height: "100%" });
    },

    _paintOverlaps(): void {
      const color = Parameters.get(`${CLASS}Indicator`);
      if (!this.getShowOverlapIndicator() || !color) return;
      for (const [dayId, count] of Object.entries(this._oDaysOverlap)) {
        // One event alone is no overlap; marking starts at two.
        if (count < 2) continue;
        dom
          .byId(this._provideId("overlap", dayId))
          .css({ "background-color": color, "border-right": `1px solid ${color}` });
      }
    },

    _reportEndOfData(): void {
      if (!this._firstDate || !this._lastDate) return;
      // With 1 to 14 January shown, events that all end by the 7th ask for later data, and events
      // that all start from the 8th on ask for earlier data. At most one of the two is fired in a
      // pass.
      if (this._dayIsBefore(this._lastDate, days.add(this._getFirstDateDisplayed(), 7))) {
        this.fireEndOfData({ before: false });
      } else if (this._dayIsAfter(this._firstDate, days.add(this._getLastDateDisplayed(), -7))) {
        this.fireEndOfData({ before: true });
      }
    },
  },
);

/** Bound to no holder, since a clone of the calendar takes its listeners along. */
function tellHolder(this: Calendar): void {
  // The parent is looked up when the event comes, so the calendar's present holder is told, and a
  // parent of another kind is passed over.
  const holder = this.getParent();
  if (holder instanceof OverlapCalendar) holder.onCurrentDateChanged();
}

declare global {
  interface VekTypes {
    "vek.me.OverlapCalendar": OverlapCalendar;
  }
}

export default OverlapCalendar;
