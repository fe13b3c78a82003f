/*
 * Checks that a lifetime stops listeners, timers and frames when its item is destroyed, and that
 * renewing a named part ends its predecessor. Nothing is drawn here.
 */
import Item from "vek/ui/core/Item";
import { expect, test, vi } from "vitest";

test("an element's end stops all that it has started, and nothing starts afterwards", () => {
  vi.useFakeTimers();
  const [item, target, run] = [new Item(), new EventTarget(), vi.fn()];
  const startAll = () => {
    // The "drag" part shares its timer and frame names with the item's own lifetime, so both sets
    // must be stopped separately.
    for (const lifetime of [item.lifetime, item.lifetime.renew("drag")]) {
      lifetime.listen(target, "ping", run);
      lifetime.start("timer", 10, run);
      lifetime.frame("frame", run);
    }
    return item.lifetime.own(new Item());
  };
  const before = startAll();
  item.destroy();
  // After the end the same calls are harmless, but an item handed to `own` is destroyed at once.
  const after = startAll();
  target.dispatchEvent(new Event("ping"));
  vi.advanceTimersByTime(100);
  expect([run.mock.calls.length, before.bIsDestroyed, after.bIsDestroyed]).toEqual([0, true, true]);
});

test("a renewed part ends the former one, and no other", () => {
  const item = new Item();
  const [first, other, second] = ["drag", "drawing", "drag"].map((name) => item.lifetime.renew(name));
  expect([first, other, second].map(({ hasEnded }) => hasEnded)).toEqual([true, false, false]);
  item.destroy();
});
