/*
 * Runs the walk through the personalization dialog for each keeper of the decisions and each seed,
 * and expects no story of a fault.
 */
import { expect, inject, test } from "vitest";
import { page } from "vitest/browser";
import findFaults from "../findFaults";
import PanelWalk, { KEEPERS } from "./PanelWalk";
import { drawSteps, type Step } from "./steps";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 12 };
const all = Array.from({ length: seeds }, (_, index) => from + index);

test.each(KEEPERS)(
  "Cancel and OK mean what they say, where %s keep the decisions",
  async (keeper) => {
    await page.viewport(1100, 800);
    // Binds the keeper, since findFaults hands over nothing but steps.
    const take = (steps: Step[]) => PanelWalk.take(keeper, steps);
    expect((await findFaults((seed) => ({ steps: drawSteps(seed), take }), all)).join("\n")).toBe("");
  },
  3_600_000,
);
