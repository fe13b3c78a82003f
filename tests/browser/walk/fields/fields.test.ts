import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import findFaults from "../findFaults";
import FieldWalk from "./FieldWalk";
import { kinds } from "./kinds";
import { drawSteps, type Step } from "./steps";

const walk = inject("walk");
const seeds = walk
  ? Array.from({ length: walk.seeds }, (_, index) => walk.from + index)
  : [6, 11, 20, 26, 27, 30, 34, 35, 36, 37, 40, 42, 48];

test.each(Object.entries(kinds))(
  "%s: the field shows what its record holds, or is marked",
  async (_, kind) => {
    log.setLevel(log.Level.NONE);
    onTestFinished(() => log.setLevel(log.Level.ERROR));
    const take = (steps: Step[]) => FieldWalk.take(kind, steps);
    const draw = (seed: number) => ({ steps: drawSteps(seed, kind), take });
    expect((await findFaults(draw, seeds)).join("\n")).toBe("");
  },
  3_600_000,
);
