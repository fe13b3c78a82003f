import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import DateTimePicker from "vek/m/DateTimePicker";
import HBox from "vek/m/HBox";
import MultiComboBox from "vek/m/MultiComboBox";
import Select from "vek/m/Select";
import TimePicker from "vek/m/TimePicker";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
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

const record = (name: string) => ({ name, key: "one", keys: ["one"], date: "" });
const popups = () => [...document.querySelectorAll("[data-vek-ui-popup]")].filter((node) => node.checkVisibility());

async function open(field: Control) {
  const model = new JSONModel({ rows: [record("a"), record("b")] });
  const form = show(new HBox({ items: [field] }).setModel(model)).bindElement("/rows/0");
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
