/*
 * Paints events onto cells that the renderer has already drawn, finding them by id. Each run first
 * wipes the earlier paint and the collected state, then paints whole days and labels event by
 * event while counting overlaps and gathering half days. Half days, the overlap strip and the
 * report on the end of data come last, as they need the results of all events.
 */
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import Parameters from "vek/ui/core/theming/Parameters";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import days from "../calendar/days";
import type OverlapCalendar from "../OverlapCalendar";
import type OverlapCalendarEvent from "../OverlapCalendarEvent";

const CLASS = "vekMeOverlapCalendar";

/** The members of an overlap calendar that paint its events onto the drawn rows. */
export default {
  _renderCalendarEvents(this: OverlapCalendar): void {
    this._mHalfDays = {};
    this._cleanUpDivs();
    this._oDaysOverlap = {};
    this._firstDate = this._lastDate = undefined;
    for (const event of this._getEventsWithRow()) this._renderCalendarEvent(event);
    // A cell can be shared by two half-day events, so it is painted once both are known.
    for (const [cellId, events] of Object.entries(this._mHalfDays)) this._renderHalfDayCalendarEvent(cellId, events);
    this._paintOverlaps();
    this._reportEndOfData();
  },

  _cleanUpDivs(this: OverlapCalendar): void {
    const root = this.$();
    // Resetting the whole attribute drops the type classes whatever their names. The labels must
    // go as well, or their ids would keep new ones from being made.
    root.find(`.${CLASS}Day`).attr("class", `${CLASS}Day`);
    root.find(`.${CLASS}HalfDay, .${CLASS}TypeLbl`).remove();
    root.find(`.${CLASS}Overlap`).css({ "background-color": "transparent", border: "none" });
  },

  _renderCalendarEvent(this: OverlapCalendar, event: OverlapCalendarEvent): void {
    const start = this._createDateInDays(event.getStartDay());
    const end = this._createDateInDays(event.getEndDay() || event.getStartDay());
    if (!days.isValid(start) || !days.isValid(end)) return;
    // Comes before the test for visibility, so that events outside the shown days count for
    // `_reportEndOfData` too.
    this._defineFirstAndLastDates(start, end);
    // Clips the event to the shown days. With 14 days shown, an event from day -2 to day 3 gets
    // offset 0 and length 3 - 0 + 1 = 4; one that starts on day 15 gets 13 - 15 + 1 = -1 or less
    // and is skipped.
    const offset = Math.max(this._getDayId(start), 0);
    const length = Math.min(this._getDayId(end), this._getDayId(this._getLastDateDisplayed())) - offset + 1;
    if (length < 1) return;
    const dayAt = (column: number) => days.add(this._getFirstDateDisplayed(), column);

    if (event.getHalfDay()) {
      const cellId = this._provideId(event.getRow(), offset);
      this._mHalfDays[cellId] ??= [];
      // Uses just the first visible cell, whatever the length, and adds nothing to the overlap
      // count. The first event in a cell gets the label.
      if (this._mHalfDays[cellId].push(event) === 1) this._createEventLabel(event, dayAt(offset), length, offset);
      return;
    }
    for (let column = offset; column < offset + length; column++) {
      this._addToDayOverlap(column);
      dom.byId(this._provideId(event.getRow(), column)).addClass(`${CLASS}Type${event.getType()}`);
    }
    // The id comes from the day after the last visible one: for columns 2 to 4 it is day 5.
    // Whole-day events of a row that end on the same visible day therefore share one label.
    this._createEventLabel(event, dayAt(offset + length), length, offset);
  },

  _defineFirstAndLastDates(this: OverlapCalendar, start: UniversalDate, end: UniversalDate): void {
    if (!this._firstDate || this._dayIsBefore(start, this._firstDate)) this._firstDate = start;
    if (!this._lastDate || this._dayIsAfter(end, this._lastDate)) this._lastDate = end;
  },

  _addToDayOverlap(this: OverlapCalendar, dayId: number): void {
    this._oDaysOverlap[dayId] = (this._oDaysOverlap[dayId] ?? 0) + 1;
  },

  /** @param day Gives the label its id; a second label of the row with the same one is left out. */
  _createEventLabel(
    this: OverlapCalendar,
    event: OverlapCalendarEvent,
    day: UniversalDate,
    length: number,
    offset: number,
  ): void {
    const text = event.getTypeName();
    if (!text) return;
    const id = this._provideId("lbl", this._provideId(event.getRow(), this._getDayId(day)));
    const area = dom.byId(this._provideId("row", event.getRow(), "lbls")).width(this.$().width() ?? 0);
    if (dom.domById(id)) return;
    const label = jQuery("<label>").attr({ id, dir: "Inherit", title: text, class: `${CLASS}TypeLbl vekMLabel` });
    this._modifyLabel(label.text(text).appendTo(area), length, offset);
  },

  _modifyLabel(this: OverlapCalendar, label: JQuery, length: number, offset: number): void {
    // With 7 days per row, length 3 and offset 2 give a width of 42.86% and a distance of 28.57%
    // from the side where the row starts.
    const share = (count: number) => `${(100 * count) / this._getCalendar()._getDaysPerRow()}%`;
    label.css({ width: share(length), [this._bRtl ? "right" : "left"]: share(offset) });
  },

  // Shows at most two events; further ones in the same cell are dropped. A single event still gets
  // an end half, without a type in its class, if its type is listed in `_typeWithBgImages`.
  _renderHalfDayCalendarEvent(this: OverlapCalendar, cellId: string, [first, second]: OverlapCalendarEvent[]): void {
    const cell = dom.byId(cellId).addClass(`${CLASS}DayWithHalf`);
    const addHalf = (kind: string) => jQuery("<div>").addClass(`${CLASS}HalfDay ${CLASS}Type${kind}`).appendTo(cell);
    const startHalf = addHalf(`${first.getType()}HalfDayStart`);
    const hasEnd = second || this._typeWithBgImages.includes(first.getType());
    this._sizeElementsToParent(startHalf, hasEnd ? addHalf(`${second?.getType() ?? ""}HalfDayEnd`) : undefined);
  },

  _sizeElementsToParent(...halves: (JQuery | undefined)[]): void {
    for (const half of halves) half?.css({ width: "100%", height: "100%" });
  },

  _paintOverlaps(this: OverlapCalendar): void {
    const color = Parameters.get(`${CLASS}Indicator`);
    if (!this.getShowOverlapIndicator() || !color) return;
    for (const [dayId, count] of Object.entries(this._oDaysOverlap)) {
      // One event on a day is no overlap; marking starts with the second.
      if (count < 2) continue;
      dom
        .byId(this._provideId("overlap", dayId))
        .css({ "background-color": color, "border-right": `1px solid ${color}` });
    }
  },

  // Fires at most one event, and none without a valid event. If 1 to 14 May are shown, a last end
  // on 7 May is before the 8th and reports `before: false`; otherwise a first start on 8 May is
  // after the 7th and reports `before: true`.
  _reportEndOfData(this: OverlapCalendar): void {
    if (!this._firstDate || !this._lastDate) return;
    if (this._dayIsBefore(this._lastDate, days.add(this._getFirstDateDisplayed(), 7))) {
      this.fireEndOfData({ before: false });
    } else if (this._dayIsAfter(this._firstDate, days.add(this._getLastDateDisplayed(), -7))) {
      this.fireEndOfData({ before: true });
    }
  },
};
