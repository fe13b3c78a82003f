import IntervalTrigger from "vek/ui/core/IntervalTrigger";
import { expect, onTestFinished, test, vi } from "vitest";

test("ticks only with an interval and a listener, and outlives a listener that throws", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const trigger = new IntervalTrigger();
  const listener = vi.fn();
  trigger.addListener(listener, trigger);
  expect(listener).not.toHaveBeenCalled();

  trigger.setInterval(100);
  trigger.setInterval(100);
  vi.advanceTimersByTime(250);
  expect(listener.mock.contexts).toEqual([trigger, trigger, trigger]);

  listener.mockImplementationOnce(() => {
    throw new Error("once");
  });
  const reported = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
  vi.advanceTimersByTime(50);
  expect(reported).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(100);
  expect(listener).toHaveBeenCalledTimes(5);

  trigger.removeListener(listener, trigger);
  vi.advanceTimersByTime(100);
  expect([listener.mock.calls.length, vi.getTimerCount()]).toEqual([5, 0]);
});
