/*
 * Draws what a user does in a personalization dialog, as visits that each open it, change
 * something and leave it.
 */
import createDice from "../dice";

export type Step = { isHasty?: boolean } & (
  | { do: "open" }
  | { do: "show"; panel: "Columns" | "Chart" }
  | { do: "tick" | "mark"; row: number }
  | { do: "press"; button: string }
  | { do: "leave by"; way: "OK" | "Cancel" | "Escape" }
);

const MOVES = ["Move to the top", "Move up", "Move down", "Move to the bottom"];

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const row = () => pick([0, 1, 2, 3, 4]);
  // What stands here twice is drawn twice as often. As functions, the entries draw their details
  // only when picked.
  const changes: (() => Step)[] = [
    () => ({ do: "show", panel: pick(["Columns", "Chart"]) }),
    () => ({ do: "tick", row: row() }),
    () => ({ do: "tick", row: row() }),
    () => ({ do: "mark", row: row() }),
    () => ({ do: "press", button: pick(MOVES) }),
    () => ({ do: "press", button: pick(MOVES) }),
    () => ({ do: "press", button: pick(["Reset", "Reset", "Show selected", "Show all"]) }),
  ];
  const visit = (): Step[] => [
    { do: "open" },
    ...Array.from({ length: 5 }, () => ({ ...pick(changes)(), isHasty: pick([true, false, false]) })),
    { do: "leave by", way: pick(["OK", "OK", "Cancel", "Escape"]) },
  ];
  // Five visits of one opening, five changes and one leaving make 35 steps.
  return Array.from({ length: 5 }, visit).flat();
}
