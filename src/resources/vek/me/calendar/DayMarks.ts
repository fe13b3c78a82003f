import library from "../library";
import days, { type Day } from "./days";

const SELECTED = "vekMeCalendarSelected";
const classOf = (type: VekTypes["vek.me.CalendarEventType"]) => `vekMeCalendar${type}`;

/** The marks of a calendar's days. A mark is a style class, kept by day whether that is shown or not. */
export default class DayMarks {
  /** The style classes of each marked day, by date string. */
  readonly classes: Record<string, string[]> = {};

  /** @param getCells Gives the drawn days that show marks. */
  constructor(private readonly getCells: () => Iterable<HTMLElement>) {}

  getSelected(): string[] {
    return Object.keys(this.classes).filter((day) => this.isSelected(day));
  }

  isSelected(day: string): boolean {
    return this.has(day, SELECTED);
  }

  private has(day: string, mark: string): boolean {
    return this.classes[day]?.includes(mark) ?? false;
  }

  /** @param dates Its entries are replaced by their date strings. */
  select(dates: Day[], isSelected: boolean): void {
    this.toggle(dates, SELECTED, isSelected);
  }

  /** Both ends are included, and may come in any order. */
  selectRange(from: string | Date, to: string | Date, isSelected: boolean): void {
    this.toggleRange(from, to, SELECTED, isSelected);
  }

  unselectAll(): void {
    this.removeFromAll(SELECTED);
  }

  toggleType(dates: Day[], type: VekTypes["vek.me.CalendarEventType"], hasType: boolean): void {
    this.toggle(dates, classOf(type), hasType);
  }

  removeTypes(): void {
    for (const type of Object.values(library.CalendarEventType)) this.removeFromAll(classOf(type));
  }

  toggle(dates: Day[], mark: string, add: boolean): void {
    for (const [index, given] of dates.entries()) {
      const date = days.from(given);
      if (!days.isValid(date)) continue;
      const day = days.toText(date);
      dates[index] = day;
      this.keep(mark, day, add);
    }
    this.show(mark);
  }

  toggleRange(from: string | Date, to: string | Date, mark: string, add: boolean): void {
    if (![from, to].every((end) => typeof end === "string" || end instanceof Date)) return;
    const [first, last] = [days.from(from), days.from(to)].sort((one, other) => one.getTime() - other.getTime());
    if (!days.isValid(first) || !days.isValid(last)) return;
    this.toggle(days.series(first, days.between(first, last) + 1), mark, add);
  }

  removeFromAll(mark: string): void {
    for (const day of Object.keys(this.classes)) this.keep(mark, day, false);
    this.show(mark);
  }

  keep(mark: string, day: string, add: boolean): void {
    const marks = new Set(this.classes[day]);
    if (add) marks.add(mark);
    else marks.delete(mark);
    if (marks.size > 0) this.classes[day] = [...marks];
    else delete this.classes[day];
  }

  /** Brings the drawn days in line with what is kept. */
  private show(mark: string): void {
    for (const cell of this.getCells()) {
      const isMarked = this.has(days.ofCell(cell), mark);
      cell.classList.toggle(mark, isMarked);
      if (mark === SELECTED && cell.role) cell.ariaPressed = String(isMarked);
    }
  }

  showAll(): void {
    for (const mark of new Set([SELECTED, ...Object.values(this.classes).flat()])) this.show(mark);
  }
}
