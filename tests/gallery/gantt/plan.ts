// The rebuilding of a production line, as data alone. It always began on the Monday of last week.
import Format from "vek/gantt/misc/Format";

const today = new Date();
/**
 * getDay() counts from Sunday as 0, so adding 6 modulo 7 gives the days since Monday. On Wednesday
 * the 17th this is 17 - 2 - 7 = 8. The result may be zero or negative early in a month; Date.UTC
 * then rolls back into the month before.
 */
const FIRST_DAY = today.getDate() - ((today.getDay() + 6) % 7) - 7;

/** The timestamp of a day of the plan, counted from 0. */
export const day = (number: number): string =>
  Format.dateToKetraTimestamp(new Date(Date.UTC(today.getFullYear(), today.getMonth(), FIRST_DAY + number)));

/**
 * The end is the start of day `to`, so that day is not covered: span(0, 3) holds days 0, 1 and 2.
 */
const span = (from: number, to: number) => ({ startTime: day(from), endTime: day(to) });

/**
 * The shapes read `fill`, `stroke` and `ink` by name from each bar, so a renamed key must change
 * in their bindings too.
 */
const LOOKS = {
  planned: { fill: "var(--vekChart1)", stroke: "var(--vekChart1)", ink: "var(--vekTextOnFill)", sign: "" },
  done: { fill: "var(--vekNeutralBg)", stroke: "var(--vekChartNeutral)", ink: "var(--vekText)", sign: "✓ " },
  late: { fill: "var(--vekNegativeBg)", stroke: "var(--vekChartBad)", ink: "var(--vekNegative)", sign: "! " },
};

export const looks = LOOKS;

/**
 * Copies the whole look into the bar, which leaves no lookup to the drawing. `isOpen` decides
 * whether the bar can be dragged.
 */
function bar(id: string, who: string, from: number, to: number, state: keyof typeof LOOKS = "planned") {
  return { id, label: LOOKS[state].sign + who, isOpen: state !== "done", ...LOOKS[state], ...span(from, to) };
}

/**
 * The row and its bar share one id, because a link uses the same id to find both. `days` counts
 * working days: "order" runs from 4 to 9 over a weekend and has 3.
 */
function task(id: string, name: string, days: number, ...details: [string, number, number, (keyof typeof LOOKS)?]) {
  return { id, type: "task", name, days, bars: [bar(id, ...details)] };
}

const milestone = (id: string, name: string, at: number, label = "") => ({
  id,
  type: "task",
  name,
  milestones: [{ id, label, startTime: day(at) }],
});

/**
 * The shape names are keys of the plan's shapes. An end at a milestone must say so, since its row
 * has no bar.
 */
const link = (from: string, to: string, fromShape = "bar", toShape = "bar") => ({ from, to, fromShape, toShape });

/**
 * Day 0 is a Monday, so the first span, -9 to -7, is the Saturday and Sunday before last, ahead of
 * the plan.
 */
export const weekends = Array.from({ length: 12 }, (_, week) => span(7 * week - 9, 7 * week - 7));

export const tasks = () => ({
  rows: [
    {
      id: "preparation",
      type: "phase",
      name: "Preparation",
      days: 10,
      phases: [span(0, 12)],
      children: [
        task("survey", "Site survey", 3, "Amara", 0, 3, "done"),
        task("order", "Order conveyors", 3, "Jonas", 4, 9, "done"),
        task("review", "Safety review", 3, "Mei", 7, 10, "late"),
        milestone("permit", "Permit", 12),
      ],
    },
    {
      id: "installation",
      type: "phase",
      name: "Installation",
      days: 14,
      phases: [span(14, 32)],
      children: [
        task("removal", "Remove old line", 3, "Crew A", 14, 17),
        task("fitting", "Fit conveyors", 4, "Crews A and B", 17, 23),
        task("wiring", "Wire controls", 3, "Tomas", 21, 24),
        task("trial", "Trial run", 2, "Mei", 28, 30),
        milestone("handover", "Handover", 32, "Go live"),
      ],
    },
  ],
  links: [
    link("survey", "order"),
    link("review", "permit", "bar", "milestone"),
    link("permit", "removal", "milestone"),
    link("removal", "fitting"),
    link("fitting", "trial"),
    link("trial", "handover", "bar", "milestone"),
  ],
});

/** By working day. */
const FITTERS = [2, 2, 3, 3, 3, 2, 4, 4, 4, 2, 5, 5, 5, 6, 6, 6, 8, 8, 6, 4, 4, 4, 3, 2, 1];
const CRANE = [20, 20, 35, 35, 20, 30, 45, 60, 60, 45, 70, 90, 125, 125, 85, 80, 80, 65, 50, 50, 40, 35, 35, 15, 15];

/**
 * Spreads values of working days over 36 calendar days, with 0 at weekends. Day 9 has one weekend
 * behind it and takes value 7; day 35 asks for value 25, past the end of the lists, and gets 0.
 */
const perDay = (values: number[]) =>
  Array.from({ length: 36 }, (_, at) => (at % 7 < 5 ? (values[at - 2 * Math.floor(at / 7)] ?? 0) : 0));

export function resources() {
  // A day without demand gets no supply either; any other has 6. Demand of 8 on days 22 and 23
  // thus exceeds it by 2.
  const period = perDay(FITTERS).map((demand, at) => ({
    start_date: day(at),
    end_date: day(at + 1),
    supply: demand && 6,
    demand,
  }));
  // The flags mark both ends of the curve, so 35 must follow the length used in `perDay`.
  const values = perDay(CRANE).map((value, at) => ({
    from: day(at),
    to: day(at + 1),
    value,
    firstOne: at === 0,
    lastOne: at === 35,
  }));
  return {
    rows: [
      {
        id: "fitters",
        type: "crew",
        name: "Fitters",
        bars: [bar("a", "Remove old line", 14, 17), bar("b", "Fit conveyors", 17, 23)],
        loads: [{ rowIndex: 1, capacity: { period }, days: period }],
      },
      {
        id: "crane",
        type: "machine",
        name: "Crane",
        bars: [bar("c", "Lift frames", 15, 19)],
        uses: [{ rowIndex: 1, curves: [{ id: "use", dimension: "crane", values }] }],
      },
    ],
  };
}
