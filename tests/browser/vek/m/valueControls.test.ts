import CheckBox from "vek/m/CheckBox";
import Input from "vek/m/Input";
import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import RangeSlider from "vek/m/RangeSlider";
import RatingIndicator from "vek/m/RatingIndicator";
import Slider from "vek/m/Slider";
import Switch from "vek/m/Switch";
import JSONModel from "vek/ui/model/json/JSONModel";
import { describe, expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, own, show } from "../../show";
import { nodeOf, record, showFirst } from "./fieldHelpers";

/** Presses the mouse in the middle of the node, moves it sideways and lets go. */
function drag(node: HTMLElement, distance: number): void {
  const { left, width } = node.getBoundingClientRect();
  const send = (type: string, offset: number) =>
    node.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX: left + width / 2 + offset }));
  send("mousedown", 0);
  send("mousemove", distance);
  send("mouseup", distance);
}

test.each([
  [{}, ["select true", "select false"]],
  [{ editable: false }, []],
  [{ enabled: false }, []],
])("a check box with %o answers a tap and the space bar", async (settings, expected) => {
  const box = show(new CheckBox({ text: "{/text}", models: new JSONModel({ text: "{a}" }), ...settings }));
  const events = record(box, { select: "selected" });
  await userEvent.click(nodeOf(box, "label"), { force: true });
  expect(nodeOf(box).ariaChecked).toBe(String(expected.length > 0));
  await userEvent.keyboard(" ");
  box.setSelected(true);
  expect([events, nodeOf(box).textContent]).toEqual([expected, "{a}"]);
});

describe("a switch", () => {
  test.each<[string, (node: HTMLElement) => unknown, boolean[]]>([
    ["a click", (node) => userEvent.click(node), [true]],
    ["a screen reader's click", (node) => node.click(), [true]],
    ["a trembling tap", (node) => drag(node, 1), [true]],
    ["a drag across", (node) => drag(node, 20), [true]],
    ["a short drag", (node) => drag(node, 8), []],
    ["two quick taps", (node) => [drag(node, 0), drag(node, 0)], [true, false]],
    ["a drag and a quick tap", (node) => [drag(node, 30), drag(node, 0)], [true, false]],
  ])("answers %s", async (_, act, states) => {
    const control = show(new Switch({ name: "on" }));
    const events = record(control, { change: "state" });
    await act(nodeOf(control));
    await expect.poll(() => control._fnFinish).toBeUndefined();
    expect(events).toEqual(states.map((state) => `change ${state}`));
    expect((nodeOf(control, "input") as HTMLInputElement).checked).toBe(states.at(-1) ?? false);
  });

  test("that is disabled takes no click, drag or key, even from a script", () => {
    const control = show(new Switch({ enabled: false }));
    const node = nodeOf(control);
    const press = (type: string) =>
      node.dispatchEvent(new KeyboardEvent(type, { key: " ", keyCode: 32, bubbles: true }));
    for (const act of [() => node.click(), () => drag(node, 20), () => ["keydown", "keyup"].map(press)]) {
      act();
      expect(control.getState()).toBe(false);
    }
  });
});

describe("radio buttons", () => {
  const createGroup = (selectedIndex: number) => {
    const buttons = ["a", "b", "c", "d"].map((text) => new RadioButton({ text, enabled: text !== "c" }));
    return new RadioButtonGroup({ buttons, selectedIndex });
  };
  const selectedIn = (group: RadioButtonGroup) =>
    group.getButtons().flatMap((button) => (button.getSelected() ? button.getText() : []));

  test("exclude each other by group name", async () => {
    const [first, second] = [true, false].map((selected) => show(new RadioButton({ selected })));
    const other = show(new RadioButton({ selected: true, groupName: "other" }));
    expect(first.getSelected()).toBe(true);
    first.focus();
    await userEvent.keyboard("{ArrowDown}");
    expect([first, second, other].map((button) => nodeOf(button).ariaChecked)).toEqual(["false", "true", "true"]);
  });

  test.each(["Enabled", "Editable"] as const)("keep their own state when the group is %s again", (name) => {
    const buttons = [true, false].map((isOn) => new RadioButton()[`set${name}`](isOn));
    const group = own(new RadioButtonGroup({ [name.toLowerCase()]: false, buttons }));
    const states = () => buttons.map((button) => button[`get${name}`]());
    expect(states()).toEqual([false, false]);
    group[`set${name}`](true);
    expect(states()).toEqual([true, false]);
  });

  test("in a group are one tab stop, and the arrows select the next enabled one", async () => {
    show(new Input()).focus();
    const group = show(createGroup(1));
    const events = record(group, { select: "selectedIndex" });
    await userEvent.keyboard("{Tab}{ArrowDown}{ArrowDown}");
    await userEvent.click(nodeOf(group.getButtons()[1]));
    expect([events, selectedIn(group)]).toEqual([["select 3", "select 0", "select 1"], ["b"]]);
  });

  test.each<[string, (group: RadioButtonGroup) => unknown, number, string[]]>([
    ["inserting before it", (group) => group.insertButton(new RadioButton(), 0), 2, ["b"]],
    ["removing before it", (group) => group.removeButton(0), 0, ["b"]],
    ["removing it", (group) => group.removeButton(1), 0, ["a"]],
    ["selecting a button itself", (group) => group.getButtons()[3].setSelected(true), 3, ["d"]],
    ["cloning", (group) => own(group.clone()).setSelectedIndex(0), 1, ["b"]],
    ["removing all", (group) => group.removeAllButtons(), -1, []],
  ])("keep index and selection together on %s", (_, change, index, selected) => {
    const group = own(createGroup(1));
    change(group);
    expect([group.getSelectedIndex(), selectedIn(group)]).toEqual([index, selected]);
  });
});

test.each([Slider, RangeSlider, RatingIndicator])(
  "%o: a mouse drag ends, although a finger has just been there",
  (Type) => {
    const control = show(new Type({ width: "200px" } as object));
    const events = record(control, { change: "value" });
    const node = nodeOf(control);
    const { left, width } = node.getBoundingClientRect();
    const liftFinger = (clientX: number) => {
      const changedTouches = [new Touch({ identifier: 1, target: document.body, clientX })];
      document.body.dispatchEvent(new TouchEvent("touchend", { changedTouches, bubbles: true }));
    };
    liftFinger(left + width * 0.75);
    onTestFinished(() => liftFinger(-1000));
    drag(node, width / 4);
    const former = String(control.getValue());
    drag(document.body, 0);
    expect([events.length, String(control.getValue())]).toEqual([1, former]);
  },
);

test.each<[string, { selectedIndex?: "{/at}" }, number]>([
  ["the button that the user has chosen", {}, 2],
  ["what the record says", { selectedIndex: "{/at}" }, 0],
])("radio buttons whose options come in another order show %s", (_, settings, expected) => {
  const options = ["a", "b", "c"];
  const model = new JSONModel({ at: 0, options });
  const buttons = { path: "/options", template: new RadioButton({ text: "{}" }), templateShareable: false };
  const group = own(new RadioButtonGroup({ ...settings, buttons }).setModel(model));
  model.setProperty("/options", options.toReversed());
  const selected = group.getButtons().flatMap((button, index) => (button.getSelected() ? index : []));
  expect([group.getSelectedIndex(), selected, model.getProperty("/at")]).toEqual([expected, [expected], 0]);
});

test.each([1, 7, null])("radio buttons that are made anew leave the record's %s alone", (at) => {
  const model = new JSONModel({ at });
  const group = show(new RadioButtonGroup({ selectedIndex: "{/at}" }).setModel(model));
  const selected = [1, 2].map(() => {
    group.destroyButtons();
    for (const text of ["b", "c"]) group.addButton(new RadioButton({ text }));
    group.insertButton(new RadioButton({ text: "a" }), 9);
    draw();
    return group.getButtons().findIndex((button) => button.getSelected());
  });
  expect([selected, model.getProperty("/at")]).toEqual([at === 1 ? [1, 1] : [-1, -1], at]);
});

describe("a slider", () => {
  test.each([
    [{}, 12.5, 13],
    [{}, -0.3, 0],
    [{}, Number.NaN, 0],
    [{ max: 10, step: 3 }, 10, 9],
    [{ max: 10, step: 3 }, 11, 10],
    [{ step: 0.1 }, 0.3, 0.3],
    [{ min: 0.5 }, 1.4, 1.5],
    [{ max: 10.5 }, 12, 10.5],
  ])("with %o turns %d into %d", (settings, given, stored) => {
    expect(show(new Slider(settings)).setValue(given).getValue()).toBe(stored);
  });

  test("follows the mouse, and reports the change on release", () => {
    const slider = show(new Slider({ value: 20, width: "230px" }));
    const events = record(slider, { liveChange: "value", change: "value" });
    drag(nodeOf(slider, "handle"), 20);
    drag(nodeOf(slider, "inner"), 0);
    expect(events).toEqual(["liveChange 30", "change 30", "liveChange 50", "change 50"]);
    expect(nodeOf(slider, "handle").style.left).toBe("50%");
  });

  test("stays empty when the app empties it during a drag", () => {
    const model = new JSONModel({ value: 20 });
    const slider = show(new Slider({ value: "{/value}", width: "230px", models: model }));
    slider.attachLiveChange(() => model.setProperty("/value", null));
    drag(nodeOf(slider, "handle"), 20);
    expect(model.getProperty("/value")).toBe(null);
  });

  test("steps by keys, and Escape returns to the value at entry, of which it tells", async () => {
    const slider = show(new Slider()).setValue(50);
    const events = record(slider, { change: "value" });
    slider.focus();
    await userEvent.keyboard("{ArrowRight}{PageDown}{End}{End}{Escape}");
    expect([events, slider.getValue()]).toEqual([["change 51", "change 41", "change 100", "change 50"], 50]);
  });

  test("comes back to its grid from a maximum beside it", async () => {
    const slider = show(new Slider({ max: 10, step: 3 }));
    const events = record(slider, { change: "value" });
    slider.focus();
    await userEvent.keyboard("{End}{ArrowLeft}{ArrowLeft}{End}{ArrowRight}{PageDown}");
    expect(events).toEqual(["change 10", "change 9", "change 6", "change 10", "change 9"]);

    const range = show(new RangeSlider({ max: 10, step: 3, range: [0, 10] }));
    nodeOf(range, "handle2").focus();
    await userEvent.keyboard("{ArrowLeft}");
    expect(range.getRange()).toEqual([0, 9]);
  });

  test("takes a typed value within its bounds, and lets the focus go", async () => {
    const slider = show(new Slider({ showAdvancedTooltip: true, inputsAsTooltips: true }));
    const next = show(new Input());
    const events = record(slider, { change: "value" });
    slider.focus();
    await userEvent.tab();
    // Many write a thousand as "1.000".
    for (const wrong of ["1.000", "700"]) {
      await userEvent.keyboard(`{Control>}a{/Control}${wrong}{Enter}`);
      expect(slider._oInputTooltip?.tooltip.getValueState()).toBe("Error");
    }
    await userEvent.keyboard("{Backspace}{Tab}");
    expect([events, document.activeElement]).toEqual([["change 70"], next.getFocusDomRef()]);
  });
});

test("a slider does not keep the former record's value where the next has none", async () => {
  const slider = new Slider({ value: "{x}" });
  const { form, stored } = showFirst(slider, 40, null);
  form.bindElement("/1");
  slider.focus();
  await userEvent.keyboard("{ArrowRight}");
  expect(stored()).toEqual([40, 1]);
});
