/*
 * Gives findFaults a way to draw steps from a seed and a way to take them, and passes if there is
 * no fault to join.
 */
import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import findFaults from "../findFaults";
import { drawSteps, type Step } from "./steps";
import ValueWalk from "./ValueWalk";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 6 };

test.each(["en", "de"])(
  "what was chosen last is what the records and the search hold, in %s",
  async (language) => {
    log.setLevel(log.Level.NONE);
    onTestFinished(() => log.setLevel(log.Level.ERROR));
    const draw = (seed: number) => ({
      steps: drawSteps(seed),
      take: (steps: Step[]) => ValueWalk.take(language, seed, steps),
    });
    // With from 5 and seeds 3 these are 5, 6 and 7, so one seed can be run by itself.
    const all = Array.from({ length: seeds }, (_, index) => from + index);
    expect((await findFaults(draw, all)).join("\n")).toBe("");
  },
  3_600_000,
);
