import { expect, inject, test } from "vitest";
import findFaults from "../findFaults";
import AttachmentWalk from "./AttachmentWalk";
import { drawSteps, type Step } from "./steps";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 12 };
const all = Array.from({ length: seeds }, (_, index) => from + index);

test.each([
  ["at once", true],
  ["on demand", false],
])(
  "files that are sent %s stay with the order that they were chosen for",
  async (_, isInstant) => {
    const take = (steps: Step[]) => AttachmentWalk.take(isInstant, steps);
    expect((await findFaults((seed) => ({ steps: drawSteps(seed), take }), all)).join("\n")).toBe("");
  },
  3_600_000,
);
