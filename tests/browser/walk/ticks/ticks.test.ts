/*
 * Runs random walks for each pair of three controls and three backends, nine tests in all, and
 * expects that no seed leads to a fault. Seeds are 1 to 8 unless others are provided.
 */
import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import { backends } from "../backends";
import findFaults from "../findFaults";
import tellStory from "../tellStory";
import touchyParts from "../touchyParts";
import { drawSteps, type Step } from "./steps";
import TickWalk from "./TickWalk";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 8 };
const all = Array.from({ length: seeds }, (_, index) => from + index);
const controls = ["table", "growing table", "grid"] as const;

test.each(controls.flatMap((control) => (["json", "v2", "v4"] as const).map((backend) => ({ control, backend }))))(
  "the app gets the records that are ticked, and no others: $control over $backend",
  async ({ control, backend }) => {
    log.setLevel(log.Level.NONE);
    onTestFinished(() => log.setLevel(log.Level.ERROR));
    onTestFinished(touchyParts.ignoreFailures());
    // Each call of take builds a new walk with a backend of its own, so steps can be tried
    // repeatedly. Odd seeds filter as Application, even ones as Control.
    const draw = (seed: number) => {
      const scene = {
        create: backends[backend],
        control,
        filterType: seed % 2 ? ("Application" as const) : ("Control" as const),
      };
      return { steps: drawSteps(seed), take: (steps: Step[]) => tellStory(() => new TickWalk(scene), steps) };
    };
    expect((await findFaults(draw, all)).join("\n")).toBe("");
  },
  3_600_000,
);
