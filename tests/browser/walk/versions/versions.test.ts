/*
 * Runs ViewWalk over a range of seeds and expects no faults; a failure shows their text.
 */
import { expect, inject, test } from "vitest";
import { page } from "vitest/browser";
import findFaults from "../findFaults";
import { drawSteps, type Step } from "./steps";
import ViewWalk from "./ViewWalk";

/**
 * The seeds are 1 to 12 unless the run injects its own range.
 */
const { from, seeds } = inject("walk") ?? { from: 1, seeds: 12 };
const all = Array.from({ length: seeds }, (_, index) => from + index);

test("a view finds what it always did, or names the filters that the next version has no more", async () => {
  await page.viewport(1100, 800);
  const take = (steps: Step[]) => ViewWalk.take(steps);
  expect((await findFaults((seed) => ({ steps: drawSteps(seed), take }), all)).join("\n")).toBe("");
}, 3_600_000);
