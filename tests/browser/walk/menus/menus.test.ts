import { expect, inject, test } from "vitest";
import findFaults from "../findFaults";
import MenuWalk from "./MenuWalk";
import { drawSteps } from "./steps";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 20 };

test("a menu does what the keys say, each once, however fast they come", async () => {
  const all = Array.from({ length: seeds }, (_, index) => from + index);
  const draw = (seed: number) => ({ steps: drawSteps(seed), take: MenuWalk.take });
  expect((await findFaults(draw, all)).join("\n")).toBe("");
}, 3_600_000);
