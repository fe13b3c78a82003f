/*
 * Works out how a date relates to the selected ranges and changes those ranges when the user picks
 * a date. Dates are compared as whole units through `unit.between`, so the time within a unit
 * doesn't count. `stateOf` asks `stateIn` about one range after another, and `pick` uses the same
 * answer to find a range to toggle off. The ranges stay with the holder and are changed in place.
 */
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import DateRange from "../DateRange";
import type { Unit } from "./units";

/** Who holds a selection: a calendar, or a grid that stands alone. */
interface Holder {
  getSelectedDates(): DateRange[];
  getSingleSelection(): boolean;
  getIntervalSelection(): boolean;
  addAggregation(name: string, range: DateRange, suppress: boolean): unknown;
}

const State = { None: 0, Alone: 1, Start: 2, End: 3, Between: 4, StartAndEnd: 5 } as const;

/** Reads and changes selected dates. */
const dateSelection = {
  State,

  /** What the hour, day or month of the date is to the range. */
  stateIn(range: DateRange, date: UniversalDate, unit: Unit): number {
    // Signed distances from the date to both borders, null for a missing one. For 10 May in a
    // range from 8 to 12 May, counted in days, they are -2 and 2, which gives `Between`.
    const [start, end] = [range.getStartDate(), range.getEndDate()].map(
      (local) => local && unit.between(date, unit.fromLocal(local, date.getCalendarType())),
    );
    if (start === null) return State.None;
    if (end === null) return start === 0 ? State.Alone : State.None;
    if (start === 0) return end === 0 ? State.StartAndEnd : State.Start;
    if (end === 0) return State.End;
    return start < 0 && end > 0 ? State.Between : State.None;
  },

  stateOf(holder: Holder, date: UniversalDate, unit: Unit): number {
    const ranges = holder.getSelectedDates().slice(0, holder.getSingleSelection() ? 1 : undefined);
    // `None` is 0, so `find(Boolean)` yields the first range that has something to say about the
    // date.
    return ranges.map((range) => dateSelection.stateIn(range, date, unit)).find(Boolean) ?? State.None;
  },

  /** Takes in what the user has picked, without asking for a drawing. */
  pick(holder: Holder, date: UniversalDate, unit: Unit, local: Date): void {
    const ranges = holder.getSelectedDates();
    const isInterval = holder.getIntervalSelection();
    const togglesDates = !isInterval && !holder.getSingleSelection();
    const picked = togglesDates && ranges.find((range) => dateSelection.stateIn(range, date, unit));
    if (picked) {
      picked.destroy(true);
      return;
    }
    // A toggled date gets a range of its own; single and interval selection reuse the first one.
    const range = (!togglesDates && ranges[0]) || new DateRange();
    if (!range.getParent()) holder.addAggregation("selectedDates", range, true);
    // An interval is open after its first pick. Picking 12 May and then 8 May gives 8 to 12; a
    // third pick finds an end and begins a new interval.
    const openStart = isInterval && !range.getEndDate() && range.getStartDate();
    const isBackwards = openStart && date < unit.fromLocal(openStart, date.getCalendarType());
    const [start, end] = !openStart ? [local, null] : isBackwards ? [local, openStart] : [openStart, local];
    range.setProperty("startDate", start, true).setProperty("endDate", end, true);
  },
};

export default dateSelection;
