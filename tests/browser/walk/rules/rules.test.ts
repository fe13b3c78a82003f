/*
 * Draws a walk of two users for each seed and expects that no fault comes back.
 */
import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import findFaults from "../findFaults";
import RuleWalk, { drawSteps } from "./RuleWalk";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 20 };

test("what two users enter in one rule reaches its row, or they are told", async () => {
  // Failed requests belong to these walks, so the log is silent until the test is over.
  log.setLevel(log.Level.NONE);
  onTestFinished(() => log.setLevel(log.Level.ERROR));
  const draw = (seed: number) => ({ steps: drawSteps(seed), take: RuleWalk.take });
  const all = Array.from({ length: seeds }, (_, index) => from + index);
  expect((await findFaults(draw, all)).join("\n")).toBe("");
}, 3_600_000);
