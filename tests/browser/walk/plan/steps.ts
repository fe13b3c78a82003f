import createDice from "../dice";
import { FAILURES, type Failure } from "../Network";

export type Step = Work & {
  /** The next step comes before the answers. */
  isHasty: boolean;
  /** How the next request ends. */
  failure?: Failure;
};

type Work =
  /** With Ctrl a job is added to those that are selected, or taken off. */
  | { do: "clicks"; job: string; withCtrl: boolean }
  /** @param meanwhile What a colleague does before the button comes up. */
  | { do: "drags"; job: string; days: number; rows: number; meanwhile?: Colleague }
  | { do: "holds"; key: "ArrowLeft" | "ArrowRight"; times: number }
  | { do: "presses"; key: string }
  | { do: "scrolls"; share: number }
  | { do: "folds"; row: number }
  | Colleague
  /** From now on the service lets nobody move the job, or lets them again. */
  | { do: "is fixed"; job: string }
  | { do: "line"; becomes: "slowDown" | "holdUp" | "speedUp" | "breakOff" }
  /** Of what waits on the line, the first request or answer arrives. */
  | { do: "one arrives" };

export type Colleague =
  { do: "colleague moves"; job: string; machine: string; start: number } | { do: "colleague deletes"; job: string };

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  // Most of the work is at a few jobs, so that people meet there.
  const some = [0, 1, 2].map(() => `J${pick([0, 1, 2])}${pick([0, 1, 2, 3])}`);
  const job = () => pick([...some, ...some, `J${pick([0, 1, 2])}${pick([0, 1, 2, 3])}`]);
  const colleague = (): Colleague =>
    pick([true, true, true, false])
      ? { do: "colleague moves", job: job(), machine: pick(["M00", "M01", "M10", "M11"]), start: pick([3, 9, 17, 28]) }
      : { do: "colleague deletes", job: job() };
  const drag = (): Work => ({
    do: "drags",
    job: job(),
    days: pick([-40, -3, -1, 0, 1, 2, 5, 40]),
    rows: pick([0, 0, 0, -1, 1, 1, 2, -3, 9]),
    meanwhile: pick([undefined, undefined, undefined, colleague()]),
  });
  const hold = (): Work => ({ do: "holds", key: pick(["ArrowLeft", "ArrowRight"]), times: pick([1, 1, 2, 3, 12, 40]) });
  const kinds: (() => Work)[] = [
    drag,
    drag,
    drag,
    hold,
    hold,
    hold,
    () => ({ do: "clicks", job: job(), withCtrl: pick([true, false]) }),
    () => ({ do: "clicks", job: job(), withCtrl: pick([true, false]) }),
    () => ({ do: "presses", key: pick(["ArrowLeft", "ArrowRight", "ArrowUp", "ArrowDown", "Enter"]) }),
    colleague,
    colleague,
    () => ({ do: "is fixed", job: job() }),
    () => ({ do: "line", becomes: pick(["slowDown", "holdUp", "breakOff", "speedUp"]) }),
    () => ({ do: "line", becomes: "speedUp" }),
    () =>
      pick([
        { do: "scrolls", share: pick([0, 0.5, 1]) },
        { do: "folds", row: pick([0, 3]) },
      ] as const),
  ];
  return Array.from({ length: 18 }, () => ({
    ...pick(kinds)(),
    isHasty: pick([true, false, false]),
    failure: pick([undefined, undefined, undefined, undefined, undefined, undefined, pick(FAILURES)]),
  }));
}
