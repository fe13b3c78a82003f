/*
 * Lets a simulated planner and colleague work in the plan and expects no fault. Walks drawn from
 * seeds search widely, in both reading directions, while the later tests replay short fixed ones.
 * Each test opens the plan first, because the walk creates the component at once and needs it
 * loaded. A walk gives back its story only if it ends in a fault, so undefined means success.
 */
import Configuration from "vek/ui/core/Configuration";
import Core from "vek/ui/core/Core";
import log from "vek.util.log";
import { expect, inject, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import findFaults from "../findFaults";
import PlanWalk from "./PlanWalk";
import { drawSteps, type Step } from "./steps";

const { from, seeds } = inject("walk") ?? { from: 1, seeds: 10 };

async function openPlan(isRTL = false): Promise<void> {
  const { innerWidth: width, innerHeight: height } = window;
  onTestFinished(() => page.viewport(width, height));
  await page.viewport(1100, 600);
  vek.util.registerModulePath("launchpad", "/server/launchpad");
  await new Promise((resolve) => vek.ui.require(["launchpad/apps/plan/Component"], resolve));
  vi.spyOn(Configuration.current, "getRTL").mockReturnValue(isRTL);
  if (isRTL) document.dir = "rtl";
  onTestFinished(() => document.documentElement.removeAttribute("dir"));
  // The walk aims the pointer by measured boxes, which styles can still shift until the theme is
  // applied.
  await vi.waitUntil(Core.isThemeApplied, { timeout: 60_000 });
  log.setLevel(log.Level.NONE);
  onTestFinished(() => log.setLevel(log.Level.ERROR));
}

test.each([
  ["to the right", false],
  ["to the left", true],
])(
  "where jobs are dropped is stored and shown, or told, whoever else works in the plan: time goes %s",
  async (_, isRTL) => {
    await openPlan(isRTL);
    const draw = (seed: number) => ({ steps: drawSteps(seed), take: PlanWalk.take });
    // Starting from 5 with 3 seeds gives 5, 6 and 7.
    const all = Array.from({ length: seeds }, (_, index) => from + index);
    expect((await findFaults(draw, all)).join("\n")).toBe("");
  },
  3_600_000,
);

test("after a lost answer, a colleague's machine and the planner's days make no place that nobody has meant", async () => {
  await openPlan();
  // Being hasty, the first step skips the usual 400 ms wait, so the drag may start from the place
  // before the colleague's move.
  const story = await PlanWalk.take([
    { do: "colleague moves", job: "J01", machine: "M00", start: 8, isHasty: true },
    { do: "drags", job: "J01", days: 5, rows: 0, isHasty: false, failure: "is carried out, but the answer is lost" },
  ]);
  expect(story).toBeUndefined();
});

test("who moves a job on isn't told of a colleague because of another one that was deleted", async () => {
  await openPlan();
  const line = (becomes: "breakOff" | "speedUp" | "holdUp"): Step => ({ do: "line", becomes, isHasty: false });
  const drag = (job: string): Step => ({ do: "drags", job, days: 1, rows: 0, isHasty: false });
  // Each step here takes at least 20 + 400 ms, so the eight repeated ones let 3360 ms pass.
  const story = await PlanWalk.take([
    ...[line("breakOff"), drag("J20"), line("speedUp"), drag("J01")],
    // By now both have been asked for again.
    ...Array.from({ length: 8 }, () => line("holdUp")),
    { do: "holds", key: "ArrowRight", times: 1, isHasty: false },
    { do: "colleague deletes", job: "J20", isHasty: false },
  ]);
  expect(story).toBeUndefined();
});

/**
 * While the request is held, the walk waits another 15 s at its end, then faults a move neither
 * stored nor told, unless the page has spoken of a missing connection.
 */
const HELD_UP: Step[] = [
  { do: "line", becomes: "holdUp", isHasty: false },
  { do: "drags", job: "J01", days: 5, rows: 0, isHasty: false },
];
const ARRIVES: Step = { do: "one arrives", isHasty: false };

test.each<[string, Step[]]>([
  ["the move", HELD_UP],
  [
    "the question where a refused job is",
    [{ do: "is fixed", job: "J01", isHasty: false }, ...HELD_UP, ARRIVES, ARRIVES],
  ],
])("who moves a job is told if %s gets no answer", async (_, steps) => {
  await openPlan();
  expect(await PlanWalk.take(steps)).toBeUndefined();
});
