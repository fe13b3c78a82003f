import Button from "vek/m/Button";
import Input from "vek/m/Input";
import ScrollContainer from "vek/m/ScrollContainer";
import SearchField from "vek/m/SearchField";
import TextArea from "vek/m/TextArea";
import VBox from "vek/m/VBox";
import BusyIndicator from "vek/ui/core/BusyIndicator";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { ControlEvent } from "vek.util.events";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, show } from "../../../show";
import { Box, Field } from "./sampleControls";

/** The types of the events that reach the control, as far as they match. */
function record(control: Control, wanted: RegExp): string[] {
  const types: string[] = [];
  const note = (event: ControlEvent) => wanted.test(event.type) && types.push(event.type);
  control.addDelegate(new Proxy({}, { get: () => note }));
  return types;
}

async function nextFrames(): Promise<void> {
  for (let frame = 0; frame < 4; frame++) await new Promise(requestAnimationFrame);
}

const mouse = (target: Element | null, type: string, clientX = 0) =>
  target?.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX }));

function touch(target: Element, type: string, clientX: number): void {
  const changedTouches = [new Touch({ identifier: 7, target, clientX, clientY: 500 })];
  const touches = type === "touchend" ? [] : changedTouches;
  target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, changedTouches, touches }));
}

test.each<[KeyboardEventInit, string]>([
  [{ key: "Enter" }, "vekselect vekenter"],
  [{ key: " ", shiftKey: true }, "vekselectmodifiers vekspacemodifiers"],
  [{ key: "ArrowRight" }, "vekright veknext vekincrease"],
  [{ key: "ArrowDown", altKey: true }, "vekdownmodifiers vekshow veknextmodifiers vekdecreasemodifiers"],
  [{ key: "Home", metaKey: true }, "vekhomemodifiers vektop"],
  [{ key: "Tab", shiftKey: true }, "vektabprevious"],
  [{ key: "+", shiftKey: true }, "vekplus"],
  [{ key: "Escape", ctrlKey: true }, ""],
])("%o means: %s", (init, meanings) => {
  const field = show(new Field());
  const types = record(field, /^(vek|keydown)/);
  field.getFocusDomRef()?.dispatchEvent(new KeyboardEvent("keydown", { bubbles: true, ...init }));
  expect(types.join(" ")).toBe(`${meanings} keydown`.trim());
});

test("a browser that fills in a form by itself, and tells of keys without a name, ends in no error", () => {
  const field = show(new Field());
  const types = record(field, /^key/);
  const failed = vi.fn((event: Event) => event.preventDefault());
  window.addEventListener("error", failed);
  onTestFinished(() => window.removeEventListener("error", failed));
  for (const type of ["keydown", "keyup"]) field.getFocusDomRef()?.dispatchEvent(new Event(type, { bubbles: true }));
  expect([failed.mock.calls, types]).toEqual([[], []]);
});

test("events travel outwards with their source and marks, also past a control that is drawn anew, until stopped", () => {
  const field = new Field();
  const inner = new Box({ content: [field] });
  const outer = show(new Box({ content: [inner] }));
  const seen: unknown[] = [];
  field.attachBrowserEvent("click", (event) => event.setMarked("early"));
  field.addDelegate({ onclick: () => outer.rerender() });
  inner.addDelegate({
    onclick(event: ControlEvent) {
      seen.push(event.srcControl, event.isMarked("early"), event.isMarked());
      event.stopPropagation();
    },
  });
  outer.addDelegate({ onclick: () => seen.push("outer") });
  field.getDomRef("text")?.click();
  expect(seen).toEqual([field, true, false]);
});

test("the mouse makes touches and a tap; a key that clicks makes neither", async () => {
  const field = show(new Field());
  const types = record(field, /touch(start|end)|tap|^click/);
  field.$("input").attr("type", "button");
  await userEvent.click(field.getFocusDomRef() as HTMLElement);
  await userEvent.keyboard("{Enter}");
  expect(types).toEqual(["touchstart", "touchend", "tap", "click", "click"]);
});

test("a drag that leaves the control still ends there, as a swipe", () => {
  const field = show(new Field());
  const types = record(field, /touch|tap|swipe/);
  mouse(field.getDomRef(), "mousedown", 100);
  for (const type of ["mousemove", "mouseup", "mousemove"]) mouse(document.body, type, 20);
  expect(types).toEqual(["touchstart", "touchmove", "touchend", "swipe", "swipeleft"]);
});

test("a press on a control that is drawn anew meanwhile is still one tap and one click", async () => {
  const field = show(new Field());
  const types = record(field, /tap|click/);
  field.addDelegate({
    onmousedown: () => {
      field.setText("new");
      draw();
    },
  });
  await userEvent.click(field.getDomRef() as HTMLElement);
  expect(types).toEqual(["tap", "click"]);
});

test.each([
  ["still counts when the entry has the row built anew", ["A", "B"], ["A"]],
  ["is not for the next row, which the entry has put in its place", ["B"], []],
])("who types and then presses a row's button: that %s", async (_, left, expected) => {
  const rowsOf = (names: string[], count: number) => names.map((name) => ({ name, id: `${name}-1`, count }));
  const model = new JSONModel(rowsOf(["A", "B"], 1));
  const pressed: unknown[] = [];
  const factory = () =>
    new Button({
      text: "Go",
      press: (event) => pressed.push(event.getSource().getBindingContext()?.getProperty("name")),
    });
  const box = show(new Box().setModel(model).bindAggregation("content", { path: "/", factory }));
  const readAnew = () => {
    model.setData(rowsOf(left, 12));
    draw();
  };
  await userEvent.fill(show(new Input({ change: readAnew })).getFocusDomRef() as Element, "12");
  await userEvent.click(box.getContent()[0].getDomRef() as HTMLElement);
  expect(pressed).toEqual(expected);
});

test("a finger's tap counts once, although the browser repeats it as mouse events or sends no click", () => {
  const field = show(new Field());
  const node = field.getDomRef() as HTMLElement;
  const types = record(field, /touch|tap/);
  const press = () => {
    for (const type of ["touchstart", "touchend"]) touch(node, type, 300);
  };
  press();
  for (const type of ["mousedown", "mouseup", "click"]) {
    node.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: 300, clientY: 500 }));
  }
  field.addDelegate({ ontouchstart: (event: ControlEvent) => event.preventDefault() });
  press();
  expect(types.join(" ")).toBe("touchstart touchend tap touchstart touchend tap");
});

test("a row's button can be pressed fast, although each press has the row built anew", async () => {
  const model = new JSONModel([{ count: 0 }]);
  const press = () => {
    model.setProperty("/0/count", model.getProperty("/0/count") + 1);
    draw();
  };
  const factory = () => new Button({ text: "+", press });
  const box = show(new Box().setModel(model).bindAggregation("content", { path: "/", factory }));
  const before = box.getContent();
  await userEvent.tripleClick(before[0].getDomRef() as HTMLElement);
  expect([model.getProperty("/0/count"), box.getContent()[0] === before[0]]).toEqual([3, false]);
});

test("the Enter that ends a field, and leads to the next, does nothing there", async () => {
  const search = vi.fn();
  const [remark, scan] = [new TextArea({ value: "Ladder" }), new SearchField({ value: "S-1", search })];
  const count = new Input();
  show(new VBox({ items: [count, remark, scan] }));
  for (const next of [remark, scan]) {
    const moveOn = () => next.focus();
    count.attachSubmit(moveOn);
    await userEvent.fill(count.getFocusDomRef() as Element, "12");
    await userEvent.keyboard("{Enter}");
    expect(document.activeElement).toBe(next.getFocusDomRef());
    count.detachSubmit(moveOn);
  }
  expect([(remark.getFocusDomRef() as HTMLTextAreaElement).value, search.mock.calls]).toEqual(["Ladder", []]);
});

test("a field stays in sight when the tablet is turned while somebody types, unless he has scrolled away", async () => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(600, 900);
  const fields = Array.from({ length: 40 }, () => new Input());
  const scroller = show(
    new ScrollContainer({ vertical: true, height: "100vh", content: fields }),
  ).getDomRef() as Element;
  const node = fields[12].getFocusDomRef() as HTMLElement;
  const isInSight = () => {
    const { top, bottom } = node.getBoundingClientRect();
    return top >= 0 && bottom <= window.innerHeight;
  };
  await userEvent.click(node);
  await expect.poll(isInSight).toBe(true);
  await nextFrames();
  await page.viewport(900, 300);
  await expect.poll(isInSight).toBe(true);
  scroller.scrollTop = 0;
  await nextFrames();
  await page.viewport(600, 301);
  await nextFrames();
  expect(scroller.scrollTop).toBe(0);
});

test("the focus leaves controls, and field groups only when it leaves all their members", async () => {
  const [a, b, c] = [new Field(), new Field(), new Field({ fieldGroupIds: ["all"] })];
  const box = show(new Box({ content: [a, b, c], fieldGroupIds: ["all", "name"] }));
  const [left, validated]: unknown[][] = [[], []];
  box.addDelegate({ onvekfocusleave: (event: ControlEvent) => left.push(event.relatedControlId) });
  box.attachValidateFieldGroup((event) => validated.push(event.getParameter("fieldGroupIds")));
  for (const field of [a, b, c]) field.focus();
  c.getFocusDomRef()?.blur();
  await expect.poll(() => left).toEqual([b.getId(), c.getId(), null]);
  expect(validated).toEqual([["name"], ["all"]]);
  expect(box.getControlsByFieldGroupId("all,name")).toEqual([a, b]);
});

test("a field group is left when the user goes on, and not when the busy indicator takes the focus", async () => {
  const [a, b] = [new Field({ fieldGroupIds: ["name"] }), new Field()];
  const validated: unknown[] = [];
  show(new Box({ content: [a, b] })).attachValidateFieldGroup((event) =>
    validated.push(event.getParameter("fieldGroupIds")),
  );
  a.focus();
  BusyIndicator.show(0);
  await expect.poll(() => document.body.ariaBusy).toBe("true");
  BusyIndicator.hide();
  await expect.poll(() => document.activeElement).toBe(a.getFocusDomRef());
  expect(validated).toEqual([]);
  b.focus();
  expect(validated).toEqual([["name"]]);
});

test("who has the focus may go, and those around are told that it left", async () => {
  const field = new Field();
  const [inner, left] = [new Box({ content: field }), [] as unknown[]];
  show(new Box({ content: inner })).addDelegate({
    onvekfocusleave: (event: ControlEvent) => left.push(event.relatedControlId),
  });
  field.focus();
  inner.removeAllContent();
  field.destroy();
  await expect.poll(() => left).toEqual([null]);
});

test("F6 goes from group to group and around; a custom group may choose the target", () => {
  const [a, b, c, d, e] = Array.from({ length: 5 }, () => new Field());
  const group = new Box({ content: [a, b] }).data("vek-ui-fastnavgroup", "true", true);
  const custom = new Box({ content: [d, e] }).data("vek-ui-customfastnavgroup", "true", true);
  show(new Box({ content: [group, c, custom] }));
  custom.addDelegate({
    onBeforeFastNavigationFocus(event: ControlEvent & { source: Element }) {
      if (!custom.getDomRef()?.contains(event.source)) e.focus();
    },
  });
  b.focus();
  const visited = [false, false, false, true, true, true].map((shiftKey) => {
    document.activeElement?.dispatchEvent(
      new KeyboardEvent("keydown", { key: "F6", keyCode: 117, bubbles: true, shiftKey }),
    );
    return vek.ui.getCore().getCurrentFocusedControlId();
  });
  expect(visited).toEqual([c, e, a, e, c, a].map((field) => field.getId()));
});
