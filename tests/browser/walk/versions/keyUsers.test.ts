import { expect, inject, test } from "vitest";
import { page } from "vitest/browser";
import findFaults from "../findFaults";
import KeyUserWalk from "./KeyUserWalk";
import { drawSteps, type Step } from "./keyUserSteps";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 12 };
const all = Array.from({ length: seeds }, (_, index) => from + index);

test("an adapted form outlasts the next version: each field is there once, has its name, and can be filled in", async () => {
  await page.viewport(1100, 800);
  const take = (steps: Step[]) => KeyUserWalk.take(steps);
  expect((await findFaults((seed) => ({ steps: drawSteps(seed), take }), all)).join("\n")).toBe("");
}, 3_600_000);
