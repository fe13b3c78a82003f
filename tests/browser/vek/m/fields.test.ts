import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateTimePicker from "vek/m/DateTimePicker";
import Input from "vek/m/Input";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import SearchField from "vek/m/SearchField";
import Select from "vek/m/Select";
import SuggestionItem from "vek/m/SuggestionItem";
import Suggest from "vek/m/searchfield/Suggest";
import TimePicker from "vek/m/TimePicker";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import Float from "vek/ui/model/type/Float";
import { expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { itemsOf, record, textOf } from "./fieldHelpers";

const suggesting = () => ({ showSuggestion: true, suggestionItems: itemsOf("Ant", "Ape") });
const openPopups = () =>
  [...document.querySelectorAll(".vekMPopover, .vekMDPCalendar")].filter((node) =>
    node.checkVisibility({ visibilityProperty: true }),
  );

function searchField(): SearchField {
  const field = new SearchField({ enableSuggestions: true, suggestionItems: new SuggestionItem({ text: "Ant" }) });
  return field;
}

function suggestionsOf(field: SearchField) {
  const suggest = new Suggest(field, () => {});
  onTestFinished(() => suggest.destroy());
  return { open: () => suggest.update(), close: () => suggest.close() };
}

test.each<[string, string, string, () => Control]>([
  ["DatePicker", "editable", "{F4}", () => new DatePicker()],
  ["DatePicker", "enabled", "{F4}", () => new DatePicker()],
  ["DateTimePicker", "editable", "{F4}", () => new DateTimePicker()],
  ["TimePicker", "enabled", "{F4}", () => new TimePicker()],
  ["ComboBox", "editable", "{F4}", () => new ComboBox({ items: itemsOf("Ant") })],
  ["MultiComboBox", "editable", "{F4}", () => new MultiComboBox({ items: itemsOf("Ant") })],
  ["Select", "enabled", "{F4}", () => new Select({ items: itemsOf("Ant") })],
  ["Input", "editable", "a", () => new Input(suggesting())],
  ["MultiInput", "editable", "a", () => new MultiInput(suggesting())],
  ["SearchField", "enabled", "a", searchField],
])("%s closes what it has opened when it is no longer %s", async (_name, property, keys, create) => {
  const field = show(create());
  field.focus();
  await userEvent.keyboard(keys);
  await expect.poll(() => openPopups().length).toBe(1);
  field.applySettings({ [property]: false });
  draw();
  await expect.poll(() => openPopups().length).toBe(0);
});

test.each<[string, () => { open(): unknown; close(): unknown }]>([
  ["ComboBox", () => show(new ComboBox({ items: itemsOf("Ant") }))],
  ["MultiComboBox", () => show(new MultiComboBox({ items: itemsOf("Ant") }))],
  ["Select", () => show(new Select({ items: itemsOf("Ant") }))],
  ["SearchField", () => suggestionsOf(show(searchField()))],
])("the list of a %s, opened while it still fades out, stays closed if the user has gone on", async (_, create) => {
  const list = create();
  list.open();
  await expect.poll(() => openPopups().length).toBe(1);
  list.close();
  list.open();
  list.close();
  await expect.poll(() => openPopups().length).toBe(0);
});

test.each<[string, string, () => Control]>([
  ["ComboBox", "{F4}", () => new ComboBox({ width: "30rem", items: itemsOf("Ant") })],
  ["Select", "{F4}", () => new Select({ width: "30rem", items: itemsOf("Ant") })],
  ["Input", "a", () => new Input({ width: "30rem", ...suggesting() })],
])("the open list of the %s stays as wide as its field when the device is turned", async (_name, keys, create) => {
  const field = show(create());
  field.focus();
  await userEvent.keyboard(keys);
  const widthOfList = () => Math.round(openPopups()[0]?.getBoundingClientRect().width ?? 0);
  const widthOfField = () => field.getDomRef()?.offsetWidth;
  await expect.poll(widthOfList).toBe(widthOfField());
  (field.getDomRef() as HTMLElement).style.width = "15rem";
  await expect.poll(widthOfList).toBe(widthOfField());
});

test("with a live value the model follows each key, and the text stays as typed until the commit", async () => {
  const model = new JSONModel({ amount: null });
  const input = show(
    new Input({ valueLiveUpdate: true, value: { path: "/amount", type: new Float() } }).setModel(model),
  );
  const notes = record(input, { change: "value" });
  input.focus();
  await userEvent.keyboard("1234.50");
  model.refresh(true);
  expect([textOf(input), model.getProperty("/amount")]).toEqual(["1234.50", 1234.5]);
  await userEvent.keyboard("{Enter}");
  expect([textOf(input), notes]).toEqual(["1,234.5", ["change 1,234.5"]]);
  input.attachLiveChange(() => model.setProperty("/amount", 7));
  await userEvent.keyboard("0");
  expect(textOf(input)).toBe("7");
});

test("of two items with one text, Escape restores the one that was chosen", async () => {
  const items = ["Smith", "Smith", "Young"].map((text, index) => new Item({ key: `k${index}`, text }));
  const box = show(new ComboBox({ items, selectedKey: "k1" }));
  box.focus();
  await userEvent.keyboard("{ArrowDown}{Escape}");
  expect(box.getSelectedKey()).toBe("k1");
});
