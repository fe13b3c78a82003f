/*
 * Has EarlyWalk take the steps drawn from each seed, once for every pair of backend and way of
 * saving; any fault that findFaults returns fails that pair.
 */
import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import findFaults from "../findFaults";
import EarlyWalk from "./EarlyWalk";
import { drawSteps, type Step } from "./steps";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 20 };

test.each([
  ["v2", "by the app"],
  ["v2", "by itself"],
  ["v4", "by the app"],
  ["v4-restless", "by the app"],
] as const)(
  "what is typed before its record has come replaces nothing unseen, and is saved: %s, %s",
  async (name, saver) => {
    log.setLevel(log.Level.NONE);
    onTestFinished(() => log.setLevel(log.Level.ERROR));
    const draw = (seed: number) => ({
      steps: drawSteps(seed),
      // Only "by itself" sets sendsAtOnce: the model then defers no group, and the walk's own
      // saves submit nothing.
      take: (steps: Step[]) => EarlyWalk.take(name, steps, saver === "by itself"),
    });
    const all = Array.from({ length: seeds }, (_, index) => from + index);
    expect((await findFaults(draw, all)).join("\n")).toBe("");
  },
  3_600_000,
);
