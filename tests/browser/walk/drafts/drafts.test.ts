/*
 * Gives findFaults a way to draw the steps for a seed, and DraftWalk to take them; any fault it
 * returns fails the test.
 */
import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import findFaults from "../findFaults";
import DraftWalk from "./DraftWalk";
import { drawSteps } from "./steps";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 20 };

test("what the service refuses of one order is told once, and holds up no other", async () => {
  log.setLevel(log.Level.NONE);
  onTestFinished(() => log.setLevel(log.Level.ERROR));
  const draw = (seed: number) => ({ steps: drawSteps(seed), take: DraftWalk.take });
  // Consecutive seeds: without injected values, 1 to 20.
  const all = Array.from({ length: seeds }, (_, index) => from + index);
  expect((await findFaults(draw, all)).join("\n")).toBe("");
}, 3_600_000);
