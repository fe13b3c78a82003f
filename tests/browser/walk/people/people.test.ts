/*
 * Runs the calendar walk for each seed and expects no story of a fault.
 */
import { expect, inject, test } from "vitest";
import findFaults from "../findFaults";
import PeopleWalk, { drawSteps } from "./PeopleWalk";

/**
 * Without a given range, these are the seeds 1 to 5.
 */
const { from, seeds } = inject("walk") ?? { from: 1, seeds: 5 };

test("in a planning calendar, people stay where they are seen while others come and go", async () => {
  const draw = (seed: number) => ({ steps: drawSteps(seed), take: PeopleWalk.take });
  const all = Array.from({ length: seeds }, (_, index) => from + index);
  expect((await findFaults(draw, all)).join("\n")).toBe("");
}, 3_600_000);
