/*
 * Takes the walk through orders once for each kind of backend, with every seed of the given range,
 * and expects that no story of a fault comes back.
 */
import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import findFaults from "../findFaults";
import OrderWalk, { drawSteps, MANNERS, type Step } from "./OrderWalk";
import { backends } from "./users";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 20 };

test.each(Object.keys(backends))(
  "what two users enter in orders, items and lines is saved or refused as it belongs together: %s",
  async (kind) => {
    log.setLevel(log.Level.NONE);
    onTestFinished(() => log.setLevel(log.Level.ERROR));
    const draw = (seed: number) => ({
      steps: drawSteps(seed),
      // The remainder picks the manner: with three of them, seed 7 would take the one at index 1.
      take: (steps: Step[]) => OrderWalk.take(kind, steps, [...MANNERS[seed % MANNERS.length]]),
    });
    const all = Array.from({ length: seeds }, (_, index) => from + index);
    expect((await findFaults(draw, all)).join("\n")).toBe("");
  },
  3_600_000,
);
