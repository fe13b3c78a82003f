/*
 * Runs walks of one key user and of two over a range of seeds, and then some fixed walks through
 * cases with a field that the app brings as well. A walk passes if it gives no story.
 */
import { expect, inject, test } from "vitest";
import { page } from "vitest/browser";
import findFaults from "../findFaults";
import KeyUserWalk from "./KeyUserWalk";
import { drawSteps, drawTeamSteps, type Step, type TeamStep } from "./keyUserSteps";
import type { Change, Field } from "./Release";
import TeamWalk from "./TeamWalk";

/**
 * Without settings from outside, the seeds 1 to 12 are taken; from 5 with 3 seeds gives 5, 6 and
 * 7.
 */
const { from, seeds } = inject("walk") ?? { from: 1, seeds: 12 };
const all = Array.from({ length: seeds }, (_, index) => from + index);

test("an adapted form outlasts the next version: each field is there once, has its name, and can be filled in", async () => {
  await page.viewport(1100, 800);
  const take = (steps: Step[]) => KeyUserWalk.take(steps);
  // Joining the faults makes a failure show their text instead of a count.
  expect((await findFaults((seed) => ({ steps: drawSteps(seed), take }), all)).join("\n")).toBe("");
}, 3_600_000);

test("of two key users who adapt a form at once, each sees after publishing what everyone gets", async () => {
  await page.viewport(1100, 800);
  const take = (steps: TeamStep[]) => TeamWalk.take(steps);
  expect((await findFaults((seed) => ({ steps: drawTeamSteps(seed), take }), all)).join("\n")).toBe("");
}, 3_600_000);

/**
 * A restart with the changes already in place, after the service has changed one field.
 */
const next = (field: Field, change: Change): Step => ({ do: "restart", start: "ahead", update: { field, change } });
const addFirst: Step = { do: "add", entry: 0, row: 0 };

test.each<[string, Step[]]>([
  ["stays when the app puts it into a removed group", [addFirst, { do: "remove", group: 1 }, next("Buyer", "joins")]],
  ["stays when the app puts it into a hidden row", [addFirst, { do: "hide", row: 3 }, next("Buyer", "joins")]],
  ["stays when the app's row for it is ungrouped", [addFirst, next("Buyer", "joins"), { do: "ungroup", row: 2 }]],
  [
    "is there once when the row that had it comes back",
    [
      { do: "hide", row: 2 },
      { do: "add", entry: 3, row: 0 },
      next("Region", "drops"),
      { do: "add", entry: 2, row: 0 },
      next("Region", "restores"),
    ],
  ],
])("a field that a key user has added %s", async (_, steps) => {
  await page.viewport(1100, 800);
  // One more restart without an update: what the steps led to has to survive a plain start too.
  expect(await KeyUserWalk.take([...steps, { do: "restart", start: "ahead" }])).toBeUndefined();
});
