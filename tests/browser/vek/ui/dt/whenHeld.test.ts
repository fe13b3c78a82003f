import whenHeld from "vek/ui/dt/plugin/whenHeld";
import Lifetime from "vek/ui/util/Lifetime";
import { expect, onTestFinished, test, vi } from "vitest";

test.each([
  ["rests", "", true],
  ["taps", "pointerup", false],
  ["scrolls", "pointercancel", false],
  ["gets the browser's own menu event", "contextmenu", false],
  ["begins a drag and stays", "pointercancel dragover:3 dragend", true],
  ["drags away and back", "pointercancel dragover:90 dragover:0 dragend", false],
  ["scrolls before another one drags", "pointercancel pointerdown dragend", false],
])("whether a finger is held that %s", (_, events, isHeld) => {
  vi.useFakeTimers();
  const [lifetime, onHeld] = [new Lifetime(), vi.fn()];
  onTestFinished(() => {
    lifetime.end();
    vi.useRealTimers();
  });
  whenHeld(new PointerEvent("pointerdown"), lifetime, onHeld, () => {});
  for (const [type, x = 0] of events.split(" ").map((event) => event.split(":"))) {
    window.dispatchEvent(new MouseEvent(type, { clientX: Number(x) }));
  }
  vi.advanceTimersByTime(1000);
  const makesClick = window.dispatchEvent(new Event("touchend", { cancelable: true }));
  expect([onHeld.mock.calls.length, makesClick]).toEqual([Number(isHeld), !isHeld]);
});

test("a finger that drags only after it counted as held takes the menu away again", () => {
  vi.useFakeTimers();
  const [lifetime, onDragged] = [new Lifetime(), vi.fn()];
  onTestFinished(() => {
    lifetime.end();
    vi.useRealTimers();
  });
  whenHeld(new PointerEvent("pointerdown"), lifetime, () => {}, onDragged);
  vi.advanceTimersByTime(1000);
  const calls = [3, 90].map((clientX) => {
    window.dispatchEvent(new MouseEvent("dragover", { clientX }));
    return onDragged.mock.calls.length;
  });
  expect(calls).toEqual([0, 1]);
});
