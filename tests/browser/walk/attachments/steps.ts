import createDice from "../dice";

export type Step = { isHasty?: boolean } & (
  | { do: "open"; order: number }
  /** The files of the order that is shown have been asked for, and come now. */
  | { do: "read" }
  | { do: "choose" | "choose a new version" }
  /** The next order comes while the user takes a photo. */
  | { do: "take a photo"; next: number }
  | { do: "upload" }
  | { do: "answer"; which: "first" | "last" }
  | { do: "fail" }
  | { do: "remove"; row: number }
);

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const kinds: (() => Step)[] = [
    () => ({ do: "open", order: pick([0, 1, 2]) }),
    () => ({ do: "open", order: pick([0, 1, 2]) }),
    () => ({ do: "read" }),
    () => ({ do: pick(["choose", "choose", "choose a new version"]) }),
    () => ({ do: pick(["choose", "upload"]) }),
    () => ({ do: "take a photo", next: pick([0, 1, 2]) }),
    () => ({ do: "answer", which: pick(["first", "last"]) }),
    () => ({ do: pick(["fail", "upload"]) }),
    () => ({ do: "remove", row: pick([0, 1, 2]) }),
  ];
  return Array.from({ length: 16 }, () => ({ ...pick(kinds)(), isHasty: pick([true, false, false]) }));
}
