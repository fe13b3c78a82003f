/*
 * Takes every kind of field through walks whose steps are drawn from consecutive seeds, and
 * expects that none of them reports a fault.
 */
import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import findFaults from "../findFaults";
import FieldWalk from "./FieldWalk";
import { kinds } from "./kinds";
import { drawSteps, type Step } from "./steps";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 12 };

test.each(Object.entries(kinds))(
  "%s: the field shows what its record holds, or is marked",
  async (_, kind) => {
    log.setLevel(log.Level.NONE);
    // Runs after a failure too.
    onTestFinished(() => log.setLevel(log.Level.ERROR));
    const take = (steps: Step[]) => FieldWalk.take(kind, steps);
    const draw = (seed: number) => ({ steps: drawSteps(seed, kind), take });
    // With from 5 and seeds 3, these are 5, 6 and 7.
    const all = Array.from({ length: seeds }, (_, index) => from + index);
    expect((await findFaults(draw, all)).join("\n")).toBe("");
  },
  3_600_000,
);
