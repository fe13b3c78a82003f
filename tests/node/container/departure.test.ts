/*
 * Tests with fake timers how long a departure waits for pending work, up to ten seconds.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { beforeLeaving, depart } from "../../../src/container/departure";

test("a page is left at once, when its work has ended or failed, or when the time is up", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let work: Promise<unknown> | undefined;
  // Registered once; it reads `work` anew at each departure, so every round can swap it.
  beforeLeaving(() => work);
  for (const [start, wait] of [
    [() => undefined, 0],
    [() => new Promise((done) => setTimeout(done, 300)), 300],
    [() => new Promise((_, fail) => setTimeout(fail, 300)), 300],
    [() => new Promise(() => {}), 10_000],
  ] as const) {
    work = start();
    const began = Date.now();
    const waited: number[] = [];
    depart(() => waited.push(Date.now() - began));
    await vi.runAllTimersAsync();
    // Comparing the whole list also proves that the page is left exactly once.
    expect(waited).toEqual([wait]);
  }
});
