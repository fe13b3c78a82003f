import createDice from "../dice";
import { FAILURES, type Failure } from "../Network";

/** The orders by their places in the list. */
export type Step = Work & {
  /** The next step comes before the answers. */
  isHasty?: boolean;
  failure?: Failure;
  /** How long answers take from now on, in milliseconds. */
  latency: number;
};

type Work =
  | { do: "opens"; order: number }
  /** @param isBad Whether the service refuses it. @param hasEffect Whether leaving the field has the draft prepared. */
  | { do: "types"; field: "Title" | "Note" | "Quantity"; isBad: boolean; hasEffect: boolean }
  | { do: "edits" | "saves" | "discards" }
  | { do: "approves" | "deletes"; orders: number[] }
  /** From now on the service turns down what is done with the order, or no more. */
  | { do: "is locked"; order: number };

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const order = () => pick([0, 0, 1, 1, 2, 3, 4]);
  const several = () => [...new Set([order(), order(), order()])].slice(0, pick([1, 2, 3]));
  const types = () => ({
    do: "types" as const,
    field: pick(["Title", "Note", "Note", "Quantity"] as const),
    isBad: pick([true, false, false]),
    hasEffect: pick([true, false, false]),
  });
  const kinds: (() => Work)[] = [
    () => ({ do: "opens", order: order() }),
    () => ({ do: "opens", order: order() }),
    () => ({ do: pick(["edits", "edits", "saves", "saves", "discards"]) }),
    () => ({ do: pick(["edits", "saves"]) }),
    types,
    types,
    types,
    () => ({ do: "approves", orders: several() }),
    () => ({ do: pick(["approves", "deletes"]), orders: several() }),
    () => ({ do: "is locked", order: order() }),
  ];
  // On some days the line is sound, and on others it is slow.
  const failures = pick([[], FAILURES]);
  const latencies = pick([[3], [3], [3, 800, 3000], [3, 20_000]]);
  return Array.from({ length: 18 }, () => ({
    ...pick(kinds)(),
    isHasty: pick([true, false, false]),
    latency: pick(latencies),
    failure: pick([undefined, undefined, undefined, undefined, undefined, pick([undefined, ...failures])]),
  }));
}
