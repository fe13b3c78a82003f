import type CalendarRow from "../CalendarRow";
import type { VisibleAppointment } from "./visibleParts";

const SMALL = "vekUiCalendarAppSmall";

/** Three decimals keep rounding noise out of comparisons. */
const coarse = (percent: number) => Math.floor(1000 * percent) / 1000;

const overlap = (one: VisibleAppointment, other: VisibleAppointment) =>
  one.begin < coarse(100 - other.end) && coarse(100 - one.end) > other.begin;

/** Puts the drawn appointments that overlap on levels of their own, and makes the row high enough for them. */
export default function stackAppointments(row: CalendarRow): void {
  const area = row.getDomRef("Apps");
  const sizes = area && sizesOf(row, area);
  if (!area || !sizes) return;
  const records = row._getVisibleAppointments();
  const spanOf = ({ appointment }: VisibleAppointment) =>
    row._hasReducedHeight() && !row._getAppointmentReducedHeight(appointment) ? 2 : 1;

  for (const record of records) widenIfNarrow(record, sizes.minWidth, row._bRTL ? "left" : "right");
  assignLevels(records, spanOf);

  let levels = 1;
  for (const record of records) {
    const node = record.appointment.getDomRef();
    node?.setAttribute("data-vek-level", String(record.level));
    node?.style.setProperty("top", `${sizes.levelHeight * record.level + sizes.headerHeight}px`);
    levels = Math.max(levels, record.level + spanOf(record));
  }
  const boxes = row.getHeight() ? area.querySelectorAll<HTMLElement>(".vekUiCalendarRowAppsInt") : [area];
  row._sAreaHeight = `${sizes.levelHeight * levels + sizes.headerHeight}px`;
  for (const box of boxes) box.style.height = row._sAreaHeight;
}

interface Sizes {
  levelHeight: number;
  headerHeight: number;
  /** In percent. */
  minWidth: number;
}

/** What a row has measured holds for those of its kind that the same table draws after it. */
let last: { row: CalendarRow; kind: unknown[]; sizes?: Sizes } | undefined;

/** Nothing while the row is not on the screen. */
function sizesOf(row: CalendarRow, area: HTMLElement): Sizes | undefined {
  const kind = [area.closest("tbody") ?? area, row._showsHeaderLine(), row._hasReducedHeight()];
  if (!last || last.row === row || kind.some((part, index) => part !== last?.kind[index])) {
    // Each measuring has the browser lay out all rows that were drawn so far.
    last = { row, kind, sizes: measure(row, area) };
    queueMicrotask(() => {
      last = undefined;
    });
  }
  row.$("DummyApp").css("display", "none");
  return last.sizes;
}

function measure(row: CalendarRow, area: HTMLElement): Sizes | undefined {
  const dummy = row.$("DummyApp").css("display", "");
  const levelHeight = dummy.outerHeight(true) ?? 0;
  if (area.clientWidth <= 0 || levelHeight <= 0) return undefined;
  const minWidth = (100 * (dummy.outerWidth() ?? 0)) / area.clientWidth;
  const headerHeight = row.$("AppsInt0").children(".vekUiCalendarRowAppsIntHead").outerHeight(true) ?? 0;
  return { levelHeight, minWidth, headerHeight };
}

function widenIfNarrow(record: VisibleAppointment, minWidth: number, trailingSide: string): void {
  const isNarrow = coarse(100 - record.calculatedEnd - record.begin) < Math.ceil(1000 * minWidth) / 1000;
  const node = record.appointment.getDomRef();
  if (!isNarrow && !node?.classList.contains(SMALL)) return;
  record.end = isNarrow ? Math.max(100 - record.begin - minWidth, 0) : record.calculatedEnd;
  if (isNarrow) record.level = -1;
  node?.classList.toggle(SMALL, isNarrow);
  node?.style.setProperty(trailingSide, `${record.end}%`);
}

/** Appointments keep their levels, unless one has come to lie on another. The rest take the lowest free ones. */
function assignLevels(records: VisibleAppointment[], spanOf: (record: VisibleAppointment) => number): void {
  const placed: VisibleAppointment[] = [];
  const neighboursOf = (record: VisibleAppointment) => placed.filter((other) => overlap(record, other));
  const isTaken = (record: VisibleAppointment, neighbours: VisibleAppointment[]) =>
    neighbours.some(
      (other) => record.level < other.level + spanOf(other) && other.level < record.level + spanOf(record),
    );

  const open: VisibleAppointment[] = [];
  for (const record of records)
    (record.level < 0 || isTaken(record, neighboursOf(record)) ? open : placed).push(record);
  for (const record of open) {
    const neighbours = neighboursOf(record);
    record.level = 0;
    while (isTaken(record, neighbours)) record.level++;
    placed.push(record);
  }
}
