import Button from "vek/m/Button";
import Input from "vek/m/Input";
import List from "vek/m/List";
import type ListBase from "vek/m/ListBase";
import RangeSlider from "vek/m/RangeSlider";
import RatingIndicator from "vek/m/RatingIndicator";
import ScrollContainer from "vek/m/ScrollContainer";
import Slider from "vek/m/Slider";
import StandardListItem from "vek/m/StandardListItem";
import StandardTreeItem from "vek/m/StandardTreeItem";
import Switch from "vek/m/Switch";
import Text from "vek/m/Text";
import Tree from "vek/m/Tree";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import Splitter from "vek/ui/layout/Splitter";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test, vi } from "vitest";
import { finger } from "../../finger";
import { show } from "../../show";

// biome-ignore lint/suspicious/noExplicitAny: the controls have little in common.
type Any = any;
type Point = [x: number, y: number];

const CONTROLS: [name: string, create: () => Control, read: (control: Any) => unknown][] = [
  ["Switch", () => new Switch(), (control) => control.getState()],
  ["Slider", () => new Slider({ value: 20, width: "200px" }), (control) => control.getValue()],
  ["RangeSlider", () => new RangeSlider({ range: [20, 40], width: "200px" }), (control) => control.getRange()],
  ["RatingIndicator", () => new RatingIndicator({ value: 1 }), (control) => control.getValue()],
];

/** Lets a finger go over the control, from three quarters of its width. */
function move(control: Control, [x, y]: Point, end: string): void {
  const root = control.getDomRef() as HTMLElement;
  const { left, top, width, height } = root.getBoundingClientRect();
  const start: Point = [left + width * 0.75, top + height / 2];
  const target = document.elementFromPoint(...start) as Element;
  const send = (type: string, share: number) => {
    const place = { clientX: start[0] + x * share, clientY: start[1] + y * share };
    const touch = new Touch({ identifier: 3, target, pageX: place.clientX, pageY: place.clientY, ...place });
    const touches = type === "touchstart" || type === "touchmove" ? [touch] : [];
    const fingers = { changedTouches: [touch], touches, targetTouches: touches };
    target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, ...fingers }));
  };
  send("touchstart", 0);
  for (const share of [0.25, 0.5, 1]) send("touchmove", share);
  send(end, 1);
}

test.each(CONTROLS)("a finger on a %s gives it a value by a tap or a move sideways alone", async (_, create, read) => {
  const found = [];
  const ways: [Point, string][] = [
    [[3, 40], "touchcancel"],
    [[3, 40], "touchend"],
    [[-60, 0], "touchcancel"],
    [[40, 4], "touchend"],
    [[0, 0], "touchend"],
  ];
  for (const [distance, end] of ways) {
    const control: Any = show(create());
    const former = read(control);
    let changes = 0;
    control.attachChange(() => changes++);
    move(control, distance, end);
    // A change would have been told by now.
    await new Promise((resolve) => setTimeout(resolve, 250));
    found.push([String(read(control)) !== String(former), changes]);
    control.destroy();
  }
  expect(found).toEqual([
    [false, 0],
    [false, 0],
    [false, 0],
    [true, 1],
    [true, 1],
  ]);
});

test("a page scrolls below a finger that comes to rest on any of them, and no value changes", async () => {
  const controls: Any[] = CONTROLS.map(([, create]) => create());
  const content = new VBox({ height: "600px", justifyContent: "Center", items: controls });
  const scroller = show(new ScrollContainer({ height: "200px", vertical: true, content })).getDomRef() as HTMLElement;
  const former = CONTROLS.map(([, , read], index) => read(controls[index]));
  for (const control of controls) {
    control.getDomRef().scrollIntoView({ block: "center" });
    const before = scroller.scrollTop;
    await finger(control.getDomRef(), [[0, -60]], { place: [0.75, 0.5] });
    await expect.poll(() => scroller.scrollTop).toBeGreaterThan(before + 20);
  }
  expect(CONTROLS.map(([, , read], index) => read(controls[index]))).toEqual(former);
});

test("a finger on a splitter's bar moves it sideways, and scrolls the page along it", async () => {
  const splitter = new Splitter({ height: "600px", contentAreas: [new VBox(), new VBox()] });
  const scroller = show(new ScrollContainer({ height: "200px", vertical: true, content: splitter })).getDomRef();
  const bar = splitter.getDomRef()?.querySelector(".vekUiLoSplitterBar") as HTMLElement;
  const place = [0.5, 0.2];
  const start = bar.offsetLeft;
  await finger(bar, [[60, 3]], { place });
  expect([Math.abs(bar.offsetLeft - start - 60) < 5, scroller?.scrollTop]).toEqual([true, 0]);
  const former = bar.offsetLeft;
  await finger(bar, [[3, -60]], { place });
  await expect.poll(() => scroller?.scrollTop).toBeGreaterThan(20);
  expect(bar.offsetLeft).toBe(former);
});

test("who presses a field or a button means that one, though what is above them goes meanwhile", async () => {
  const title: Any = new Text({ text: "Three\nlines\nhigh" });
  const pressed: string[] = [];
  const buttons = ["One", "Two", "Three"].map((text) => new Button({ text, press: () => pressed.push(text) }));
  const inputs = [new Input(), new Input(), new Input()];
  const box = show(new VBox({ items: [title, ...buttons, ...inputs] }));
  const goes = () => title.getDomRef().offsetHeight === 0;
  box.attachBrowserEvent("touchstart", () => title.setText(""));
  // A field is also drawn anew.
  inputs[0].attachBrowserEvent("touchstart", () => inputs[0].setDescription("m³"));
  for (const control of [buttons[0], inputs[0]]) {
    title.setText("Three\nlines\nhigh");
    await vi.waitUntil(() => !goes());
    await finger(control.getDomRef() as HTMLElement, [], { rest: [goes, goes] });
  }
  await vi.waitFor(() => expect(pressed).toEqual(["One"]));
  expect(document.activeElement).toBe(inputs[0].getFocusDomRef());
});

const ROW = { title: "{name}" };
test.each<[string, (settings: object) => ListBase, template: object, gone: string, left: string[]]>([
  [
    "a tree, whose rows stay in their places",
    (settings) => new Tree(settings),
    { template: new StandardTreeItem(ROW) },
    "a",
    [],
  ],
  [
    "a list that has lost the pressed row",
    (settings) => new List(settings),
    { template: new StandardListItem(ROW) },
    "b",
    [],
  ],
  ["a list", (settings) => new List(settings), { template: new StandardListItem(ROW) }, "a", ["b"]],
])(
  "who ticks a row while others come and go never ticks another one: %s",
  async (_, create, template, gone, ticked) => {
    const model = new JSONModel(["a", "b", "c", "d"].map((name) => ({ name })));
    const list = show(create({ mode: "MultiSelect", items: { path: "/", key: "name", ...template } }).setModel(model));
    const names = () => list.getItems().map((item: Any) => item.getTitle());
    const isGone = () => list.$().text() === names().join("") && !names().includes(gone);
    const rows = model.getData().filter(({ name }: { name: string }) => name !== gone);
    list.attachBrowserEvent("touchstart", () => setTimeout(() => model.setData(rows)));
    await finger(list.getItems()[1].getModeControl()?.getDomRef() as Element, [], { rest: [isGone, isGone] });
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(list.getSelectedContexts().map((context) => context.getProperty("name"))).toEqual(ticked);
  },
);

test("a finger in a glove, which goes a little way, presses", async () => {
  const press = vi.fn();
  const button = show(new Button({ text: "Save", press }));
  await finger(button.getDomRef() as HTMLElement, [[12, 5]]);
  await vi.waitFor(() => expect(press).toHaveBeenCalledOnce());
});
