/*
 * Draws random walks for key users from a seed. Each list of acts holds functions, and a step's
 * own values are drawn when its function is picked. drawSteps makes walks for one user with
 * restarts and updates of the service, drawTeamSteps walks for two users who take turns; both
 * share the adaptations.
 */
import createDice from "../dice";
import { CHANGES, type Change, FIELDS, type Field, MISSED_FIELDS } from "./Release";

/** Rows and fields are counted among those that are there. */
export type Adaptation =
  | { do: "hide" | "ungroup" | "name"; row: number }
  | { do: "add"; entry: number; row: number }
  | { do: "group"; row: number; other: number }
  | { do: "move"; row: number; group: number }
  | { do: "remove"; group: number }
  | { do: "undo" | "redo" | "publish" };

export type Step =
  | Adaptation
  | { do: "enter"; row: number }
  /** All that has been done is saved, and the app starts anew. */
  | { do: "restart"; start: Start; update?: { field: Field; change: Change } };

/** How the changes reach the app: with its code, or later. */
export const STARTS = ["ahead", "sync", "async"] as const;
export type Start = (typeof STARTS)[number];

/**
 * Entries that stand here twice are drawn twice as often. Rows go from 0 to 4 whatever the form
 * has at that time, so whoever carries out a step must cope with a row that isn't there.
 */
const adaptations = (pick: ReturnType<typeof createDice>): (() => Adaptation)[] => {
  const row = () => pick([0, 1, 2, 3, 4]);
  return [
    () => ({ do: "hide", row: row() }),
    () => ({ do: "ungroup", row: row() }),
    () => ({ do: "ungroup", row: row() }),
    () => ({ do: "name", row: row() }),
    () => ({ do: "add", entry: pick([0, 1, 2]), row: row() }),
    () => ({ do: "add", entry: pick([0, 1, 2]), row: row() }),
    () => ({ do: "group", row: row(), other: row() }),
    () => ({ do: "group", row: row(), other: row() }),
    () => ({ do: "move", row: row(), group: pick([0, 1]) }),
    () => ({ do: "remove", group: pick([0, 1]) }),
    () => ({ do: pick(["undo", "redo", "publish"]) }),
  ];
};

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const row = () => pick([0, 1, 2, 3, 4]);
  const acts: (() => Step)[] = [...adaptations(pick), () => ({ do: "enter", row: row() })];
  const update = () => {
    const change = pick(Object.keys(CHANGES) as Change[]);
    // These two changes concern the missed fields, the others those in FIELDS.
    return { field: pick(change === "brings" || change === "joins" ? MISSED_FIELDS : FIELDS), change };
  };
  // Two restarts in three come with an update.
  const restart = (): Step => ({
    do: "restart",
    start: pick(STARTS),
    update: pick([true, true, false]) ? update() : undefined,
  });
  const visit = (): Step[] => [
    ...Array.from({ length: 4 }, () => pick(acts)()),
    restart(),
    { do: "enter", row: row() },
  ];
  // Five visits of six steps: four acts, a restart and an entry into a field, 30 in all.
  return Array.from({ length: 5 }, visit).flat();
}

/** What two key users do in turn, each in a window of her own. */
export interface TeamStep {
  who: 0 | 1;
  act: Adaptation | { do: "restart" } | { do: "restore" };
}

export function drawTeamSteps(seed: number): TeamStep[] {
  const pick = createDice(seed);
  // Publishing has more weight than in a walk of one user, because TeamWalk compares outlines
  // after that step alone.
  const acts: (() => TeamStep["act"])[] = [
    ...adaptations(pick),
    () => ({ do: "publish" }),
    () => ({ do: pick(["restart", "restore", "publish"]) }),
  ];
  return Array.from({ length: 16 }, () => ({ who: pick([0, 1]), act: pick(acts)() }));
}
