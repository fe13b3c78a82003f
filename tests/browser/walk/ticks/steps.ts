/*
 * Draws the steps of a random walk from a seed: what a user, the app, colleagues and the network
 * do, as plain data for a walker to carry out. Nothing here knows the state of the page, so a step
 * may name a row or record that isn't there, and the walker has to cope with that.
 */
import createDice from "../dice";
import { FAILURES, type Failure } from "../Network";

export type Step = Work & {
  /** The next step comes before the answers. */
  isHasty?: boolean;
};

type Work =
  /** The row by its place among those on show. */
  | { do: "tick"; place: number }
  | { do: "tick all" }
  | { do: "go on"; row: number }
  | { do: "act"; by: "deleting" | "closing" }
  | { do: "search"; above?: string }
  | { do: "sort"; member: number; descending: boolean }
  | { do: "refresh" }
  // A colleague
  | { do: "close" | "remove"; key: string }
  | { do: "insert" }
  | { do: "rename"; key: string; member: number; letter: string }
  | { do: "slow down" | "speed up" }
  | { do: "deliver"; which: "first" | "last" }
  | { do: "fail"; failure: Failure };

/** Of all records that there are at first. */
export const KEYS = Array.from({ length: 24 }, (_, index) => String(index + 11));

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  // The walker wraps these around: with 5 rows on show, place 13 means the row at index 13 % 5 =
  // 3.
  const place = () => pick([0, 1, 2, 3, 5, 8, 13]);
  const user: (() => Work)[] = [
    () => ({ do: "tick", place: place() }),
    () => ({ do: "tick", place: place() }),
    () => ({ do: "tick", place: place() }),
    () => ({ do: "tick all" }),
    () => ({ do: "go on", row: pick([0, 4, 9, 18]) }),
    () => ({ do: "go on", row: pick([0, 4, 9, 18]) }),
    () => ({ do: "act", by: pick(["deleting", "closing"]) }),
  ];
  const app: (() => Work)[] = [
    () => ({ do: "search", above: pick([undefined, "14", "20", "29"]) }),
    () => ({ do: "sort", member: pick([0, 1]), descending: pick([true, false]) }),
    () => ({ do: "refresh" }),
    () => ({ do: "refresh" }),
  ];
  // Keys come from the first 24 only, so a record that is inserted on the way is never closed,
  // removed or renamed by these steps.
  const others: (() => Work)[] = [
    () => ({ do: pick(["close", "close", "remove"]), key: pick(KEYS) }),
    () => ({ do: "insert" }),
    () => ({ do: "rename", key: pick(KEYS), member: pick([0, 1]), letter: pick(["a", "h", "p", "z"]) }),
    () => ({ do: "rename", key: pick(KEYS), member: pick([0, 1]), letter: pick(["a", "h", "p", "z"]) }),
  ];
  const network: (() => Work)[] = [
    () => ({ do: "slow down" }),
    () => ({ do: "speed up" }),
    () => ({ do: "deliver", which: pick(["first", "last"]) }),
    () => ({ do: "fail", failure: pick(FAILURES) }),
  ];
  // Repeats are weights: with even dice, half of the steps are the user's, and 3 in 7 of those
  // tick a single row.
  const actors = [user, user, user, app, others, network];
  return Array.from({ length: 24 }, () => {
    const work = pick(pick(actors))();
    // Nobody presses the next thing before he sees that his search has begun, or what has come.
    const isSeen = ["search", "sort", "speed up", "deliver"].includes(work.do);
    return { ...work, isHasty: pick([true, false, false]) && !isSeen };
  });
}
