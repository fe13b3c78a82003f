import ActionSheet from "vek/m/ActionSheet";
import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import DateTimePicker from "vek/m/DateTimePicker";
import HBox from "vek/m/HBox";
import MultiComboBox from "vek/m/MultiComboBox";
import RangeSlider from "vek/m/RangeSlider";
import RatingIndicator from "vek/m/RatingIndicator";
import Select from "vek/m/Select";
import Slider from "vek/m/Slider";
import Switch from "vek/m/Switch";
import TimePicker from "vek/m/TimePicker";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import Menu from "vek/ui/unified/Menu";
import MenuItem from "vek/ui/unified/MenuItem";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { actAsPhone, itemsOf } from "./fieldHelpers";

const FIELDS: Record<string, () => Control> = {
  ComboBox: () => new ComboBox({ selectedKey: "{key}", items: itemsOf("One", "Two") }),
  Select: () => new Select({ selectedKey: "{key}", items: itemsOf("One", "Two") }),
  "Select that only the app asks": () => new Select({ items: itemsOf("One", "Two") }),
  MultiComboBox: () => new MultiComboBox({ selectedKeys: "{keys}", items: itemsOf("One", "Two") }),
  DatePicker: () => new DatePicker({ value: "{date}" }),
  DateRangeSelection: () => new DateRangeSelection({ value: "{date}" }),
  DateTimePicker: () => new DateTimePicker({ value: "{date}" }),
  TimePicker: () => new TimePicker({ value: "{date}" }),
};

const record = (name: string) => ({ name, key: "one", keys: ["one"], date: "", number: 0, isOn: false });
const popups = () => [...document.querySelectorAll("[data-vek-ui-popup]")].filter((node) => node.checkVisibility());

function showFirst(field: Control) {
  const model = new JSONModel({ rows: [record("a"), record("b")] });
  return { model, form: show(new HBox({ items: [field] }).setModel(model)).bindElement("/rows/0") };
}

async function open(field: Control) {
  const { model, form } = showFirst(field);
  field.focus();
  await userEvent.keyboard("{F4}");
  await expect.poll(popups).toHaveLength(1);
  return { model, form };
}

const cases = Object.keys(FIELDS).flatMap((name) => [`${name} at a desk`, `${name} on a phone`]);

test.each(cases)("%s: what is open stays with its record, and chooses for no other", async (name) => {
  if (name.endsWith("phone")) actAsPhone();
  const { model, form } = await open(FIELDS[name.replace(/ (at|on) a .*/, "")]());
  model.setData({ rows: [record("a"), record("b")] });
  draw();
  expect(popups()).toHaveLength(1);
  const before = model.getJSON();
  form.bindElement("/rows/1");
  draw();
  await expect.poll(popups).toEqual([]);
  await userEvent.keyboard("t{ArrowDown}{Enter}");
  expect(model.getJSON()).toBe(before);
});

test.each<[string, (form: HBox, field: Select) => unknown]>([
  ["is hidden", (form) => form.setVisible(false)],
  ["is disabled", (_, field) => field.setEnabled(false)],
  ["ends", (form) => form.destroy()],
])("a choice closes when its field %s", async (_, change) => {
  actAsPhone();
  const field = new Select({ selectedKey: "{key}", items: itemsOf("One", "Two") });
  const { form } = await open(field);
  change(form, field);
  await expect.poll(popups).toEqual([]);
});

test("ticks outlast an answer that does not know them, and are reported for their own record", async () => {
  const reports: string[] = [];
  const box = new MultiComboBox({
    selectedKeys: "{keys}",
    items: itemsOf("One", "Two", "Three"),
    selectionFinish: () => reports.push(`${box.getBindingContext()?.getProperty("name")} ${box.getSelectedKeys()}`),
  });
  const { model, form } = await open(box);
  for (const item of box.getItems().slice(1)) await userEvent.click(box.getListItem(item)?.getDomRef() as Element);
  model.setData({ rows: [record("a"), record("b")] });
  form.bindElement("/rows/1");
  expect(reports).toEqual(["a one,two,three"]);
  expect(model.getProperty("/rows").map(({ keys }: { keys: string[] }) => keys.length)).toEqual([3, 1]);
});

test("ticks do not reach a record that has come to the place of theirs", async () => {
  const box = new MultiComboBox({ selectedKeys: "{/rows/0/keys}", items: itemsOf("One", "Two", "Three") });
  const { model, form } = await open(box);
  await userEvent.click(box.getListItem(box.getItems()[1])?.getDomRef() as Element);
  model.setData({ rows: [{ id: 7, keys: ["three"] }] });
  expect(box.getSelectedKeys()).toEqual(["three"]);
  form.destroy();
  expect(model.getProperty("/rows/0/keys")).toEqual(["three"]);
});

test("what the keys have led to in a select is reported for its own record", async () => {
  const reports: string[] = [];
  const select = new Select({
    selectedKey: "{key}",
    items: itemsOf("One", "Two"),
    change: () => reports.push(`${select.getBindingContext()?.getProperty("name")} ${select.getSelectedKey()}`),
  });
  const { form } = await open(select);
  await userEvent.keyboard("{Escape}{ArrowDown}");
  form.bindElement("/rows/1");
  select.getFocusDomRef()?.blur();
  expect(reports).toEqual(["a two"]);
});

test("what the keys lead to in a select outlasts polls, until it is reported or taken back", async () => {
  const reports: string[] = [];
  const select = new Select({
    selectedKey: "{key}",
    items: itemsOf("One", "Two", "Three", "Four"),
    change: () => reports.push(`${select.getSelectedKey()} ${stored()}`),
  });
  const { model } = showFirst(select);
  const stored = () => model.getProperty("/rows/0/key");
  const poll = (key: string) => {
    model.setData({ rows: [{ ...record("a"), key }, record("b")] });
    draw();
  };
  draw();
  select.focus();
  await userEvent.keyboard("{ArrowDown}");
  poll("one");
  expect(select.getSelectedKey()).toBe("two");
  await userEvent.keyboard("{ArrowDown}");
  poll("one");
  await userEvent.keyboard("{Enter}");
  expect(reports).toEqual(["three three"]);
  poll("one");
  expect(select.getSelectedKey()).toBe("one");

  await userEvent.keyboard("{ArrowDown}");
  poll("four");
  await userEvent.keyboard("{Escape}");
  expect([select.getSelectedKey(), stored()]).toEqual(["four", "four"]);
  await userEvent.keyboard("{F4}{F4}");
  await expect.poll(popups).toEqual([]);
  poll("two");
  expect([select.getSelectedKey(), stored(), reports.length]).toEqual(["two", "two", 1]);
});

test.each<[string, () => Control, unknown[]]>([
  ["slider", () => new Slider({ value: "{number}", width: "200px" }), [75, 0]],
  ["rating", () => new RatingIndicator({ value: "{number}" }), [0, 0]],
  ["switch", () => new Switch({ state: "{isOn}" }), [true, false]],
])("a press on a %s that another record comes under changes only its own", (_, create, expected) => {
  const field = create();
  const { model, form } = showFirst(field);
  draw();
  const node = (field.getDomRef("inner") ?? field.getDomRef()) as HTMLElement;
  const { left, width, top } = node.getBoundingClientRect();
  const send = (type: string, share: number) =>
    node.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: left + width * share, clientY: top + 2 }));
  send("mousedown", 0.5);
  // The handle of a switch is on its way when the next record comes.
  send(field instanceof Switch ? "mouseup" : "mousemove", field instanceof Switch ? 0.5 : 0.75);
  form.bindElement("/rows/1");
  send("mousemove", 0.9);
  send("mouseup", 0.9);
  const name = field instanceof Switch ? "isOn" : "number";
  expect(model.getProperty("/rows").map((row: Record<string, unknown>) => row[name])).toEqual(expected);
});

test.each<[string, () => Control]>([
  ["slider", () => new Slider({ value: "{range/0}" })],
  ["range slider", () => new RangeSlider({ range: "{range}" })],
])("Escape on a %s takes back what was done to its record, not to the one before", async (_, create) => {
  const field = create();
  const { model, form } = showFirst(field);
  model.setData({ rows: [{ range: [10, 20] }, { range: [50, 60] }] });
  draw();
  field.focus();
  await userEvent.keyboard("{ArrowRight}");
  form.bindElement("/rows/1");
  await userEvent.keyboard("{ArrowRight}{Escape}");
  expect(model.getProperty("/rows").map(({ range }: { range: number[] }) => range[0])).toEqual([11, 50]);
});

test.each<[string, (opener: Button, press: () => void) => unknown]>([
  [
    "an action sheet",
    (opener, press) => {
      const sheet = new ActionSheet({ buttons: [new Button({ text: "Delete", press })] });
      opener.addDependent(sheet);
      sheet.openBy(opener);
    },
  ],
  [
    "a menu",
    (opener, press) => {
      const menu = new Menu({ items: [new MenuItem({ text: "Delete", select: press })] });
      opener.addDependent(menu);
      menu.open(false, opener, "begin top", "begin bottom", opener);
    },
  ],
])("%s of a record closes when another one comes", async (_, openAt) => {
  const button = new Button({ text: "More" });
  const { form } = showFirst(button);
  draw();
  openAt(button, () => {});
  await expect.poll(popups).toHaveLength(1);
  form.bindElement("/rows/1");
  await expect.poll(popups).toEqual([]);
});

test("a press that another record comes under does nothing to it", () => {
  const box = new CheckBox({ selected: "{isOn}" });
  const { model, form } = showFirst(box);
  draw();
  const send = (type: string) => box.getDomRef()?.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  const click = (between: () => unknown) => {
    send("mousedown");
    between();
    for (const type of ["mouseup", "click"]) send(type);
  };
  const ticks = () => model.getProperty("/rows").map(({ isOn }: { isOn: boolean }) => isOn);
  click(() => form.bindElement("/rows/1"));
  expect(ticks()).toEqual([false, false]);
  click(() => model.setData({ rows: [record("a"), record("b")] }));
  expect(ticks()).toEqual([false, true]);
});
