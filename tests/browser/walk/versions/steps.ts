import createDice from "../dice";

export const FIELDS = ["Region", "Plant", "Status", "Buyer"] as const;

export type Step =
  | { do: "enter"; field: number; value: string }
  | { do: "save as"; isDefault: boolean }
  | { do: "save" }
  /** Whoever is told that filters have gone decides whether the view gives them up. */
  | { do: "choose"; view: number; givesUp: boolean }
  /** The service's next version drops a field, gives it another name, or has its former one again. */
  | { do: "update"; field: number; change: "drops" | "renames" | "restores"; givesUp: boolean };

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const isSo = () => pick([true, false]);
  const enter = (): Step => ({ do: "enter", field: pick([0, 1, 2, 3]), value: pick(["North", "South", "West"]) });
  const keep = (): Step => ({ do: "save as", isDefault: isSo() });
  const save = (): Step => ({ do: "save" });
  const choose = (): Step => ({ do: "choose", view: pick([0, 1]), givesUp: pick([true, false, false]) });
  const visit = (): Step[] => [
    { do: "update", field: pick([0, 1, 2, 3]), change: pick(["drops", "renames", "restores"]), givesUp: isSo() },
    ...Array.from({ length: 4 }, () => pick([enter, save, save, choose, choose, choose, keep])()),
  ];
  return [enter(), enter(), keep(), enter(), keep(), ...Array.from({ length: 5 }, visit).flat()];
}
