/*
 * Hands findFaults a way to draw form parts for a run of seeds and passes only if no fault comes
 * back; without an injected range, these are seeds 1 to 20.
 */
import { expect, inject, test } from "vitest";
import findFaults from "../findFaults";
import BlindWalk from "./BlindWalk";
import { drawParts } from "./parts";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 20 };

test("who fills in a form without looking has each letter where a form of the browser's own would have it", async () => {
  const all = Array.from({ length: seeds }, (_, index) => from + index);
  const draw = (seed: number) => ({ steps: drawParts(seed), take: BlindWalk.take });
  expect((await findFaults(draw, all)).join("\n")).toBe("");
}, 3_600_000);
