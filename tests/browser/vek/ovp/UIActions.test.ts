import UIActions, { type GestureSettings } from "vek/ovp/ui/UIActions";
import { expect, onTestFinished, test, vi } from "vitest";
import { createHost } from "../../show";
import { type Point, pointIn, send } from "./pointer";

const CALLBACKS = "beforeDrag dragStart dragMove dragEnd resizeStart resizeMove resizeEnd doubleTap end click".split(
  " ",
);

function start(settings: Partial<GestureSettings> = {}) {
  vi.useFakeTimers();
  const host = createHost();
  const item = '<div class="item" style="height: 200px"><p>Card</p></div>';
  host.innerHTML = `<div id="root" style="width: 300px; height: 400px; overflow: auto"><div id="items">${item.repeat(4)}</div></div>`;
  const calls: string[] = [];
  const callbacks = Object.fromEntries(CALLBACKS.map((name) => [`${name}Callback`, () => calls.push(name)]));
  const selectors = { rootSelector: "#root", containerSelector: "#items", draggableSelector: ".item" };
  const engine = new UIActions({
    ...selectors,
    placeHolderClass: "place",
    cloneClass: "clone",
    ...callbacks,
    ...settings,
  }).enable();
  onTestFinished(() => void engine.disable());
  return { engine, calls, host, item: host.querySelector(".item") as HTMLElement };
}

// A step is an event with its distance from the press, "rest" for the time that a finger must wait, or what befalls the pressed node.
test.each([
  ["mousedown, mousemove 10, mouseup, click", "beforeDrag end click"],
  ["mousedown, mousemove 11, mouseup, click, click", "beforeDrag dragEnd end click"],
  [
    "mousedown, mousemove 11, mousemove 12, mousemove 13, outside, mouseup",
    "beforeDrag dragStart dragMove dragEnd end",
  ],
  ["mousedown, outside, mousemove 50, mousemove 60", "beforeDrag end"],
  [
    "mousedown, mouseup, mousedown, mousemove 50, mouseup, mousedown",
    "beforeDrag end beforeDrag doubleTap end beforeDrag",
  ],
  ["touchstart, touchmove 11, rest, touchend", "beforeDrag end"],
  ["touchstart, touchmove 3, rest, touchend, click", "beforeDrag dragStart dragEnd end"],
  ["touchstart, rest, touchend, rest, click", "beforeDrag dragStart dragEnd end click"],
  ["touchstart, rest, touchmove 1, redraw, touchmove 30, touchend", "beforeDrag dragStart dragMove dragEnd end"],
  [
    "corner, mousedown, mousemove 11, mousemove 12, mousemove 13, mouseup",
    "beforeDrag resizeStart resizeMove resizeEnd end",
  ],
  ["corner, touchstart, rest, touchend", "beforeDrag resizeStart resizeEnd end"],
  [
    "mousedown, mousemove 11, mousemove 12, mousemove 13, Escape, mouseup, click, mouseup",
    "beforeDrag dragStart dragMove end",
  ],
  ["mousedown, mousemove 11, mousemove 12, rest, mousedown, mouseup", "beforeDrag dragStart end beforeDrag end"],
  ["touchstart, disable, rest, touchend", "beforeDrag"],
  ["touchstart, rest, disable, touchend", "beforeDrag dragStart"],
])("%s", (steps, reported) => {
  const { engine, calls, host, item } = start();
  const node = item.firstElementChild as Element;
  let press = pointIn(item);
  for (const [step, distance = 0] of steps.split(", ").map((text) => text.split(" "))) {
    if (step === "corner") press = pointIn(item, -45, -45);
    else if (step === "Escape") window.dispatchEvent(new KeyboardEvent("keydown", { key: step }));
    else if (step === "rest") vi.advanceTimersByTime(1500);
    else if (step === "outside") send(document.body, "mouseup", press);
    else if (step === "redraw") node.remove();
    else if (step === "disable") engine.disable();
    else send(node, step, [press[0] + Number(distance), press[1]]);
  }
  expect(calls.join(" ")).toBe(reported);
  expect(host.querySelector(".clone, .place")).toBe(null);
});

test("a drag near the edge scrolls to the content's end with the clone under the pointer, and stops with its release", () => {
  const { engine, item } = start();
  const { wrapper, container } = engine;
  const room = wrapper.scrollHeight - wrapper.offsetHeight;
  const hold = (point: Point) => {
    send(item, "mousemove", point);
    send(item, "mousemove", point);
  };
  send(item, "mousedown", pointIn(item, 20, 20));
  const edge = pointIn(wrapper, 20, -10);
  hold(edge);
  vi.advanceTimersByTime(5000);
  wrapper.dispatchEvent(new Event("scroll"));
  expect(wrapper.scrollTop).toBe(room);
  expect(pointIn(engine.clone as Element, 20, 20)).toEqual(edge);

  hold(pointIn(wrapper, 20, 10));
  send(item, "mouseup", edge);
  vi.advanceTimersByTime(5000);
  expect([wrapper.scrollTop, container.style.transform]).toEqual([room, ""]);
});
