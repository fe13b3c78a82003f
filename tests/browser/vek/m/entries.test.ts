import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import Input from "vek/m/Input";
import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import SearchField from "vek/m/SearchField";
import SegmentedButton from "vek/m/SegmentedButton";
import SegmentedButtonItem from "vek/m/SegmentedButtonItem";
import Select from "vek/m/Select";
import Slider from "vek/m/Slider";
import StepInput from "vek/m/StepInput";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import Message from "vek/ui/core/message/Message";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { COUNTRIES, click, countryBox, type Field, fillIn, itemsOf, nodeOf, showFirst, tagBox } from "./fieldHelpers";

test.each<[string, () => Control, string, (field: Field) => Promise<void>, unknown]>([
  [
    "SegmentedButton",
    () => new SegmentedButton({ selectedKey: "{x}", items: ["a", "b"].map((key) => new SegmentedButtonItem({ key })) }),
    "select",
    (field) => click(field.getButtons()[0].getDomRef()),
    "a",
  ],
  [
    "RadioButtonGroup",
    () => new RadioButtonGroup({ selectedIndex: "{x}", buttons: [new RadioButton(), new RadioButton()] }),
    "select",
    (field) => click(field.getButtons()[0].getDomRef()),
    0,
  ],
  [
    "Slider",
    () => new Slider({ value: "{x}", width: "200px" }),
    "change",
    (field) => {
      field.focus();
      return userEvent.keyboard("{Home}");
    },
    0,
  ],
  ["Slider's handle", () => new Slider({ value: "{x}", width: "200px" }), "change", pressStart, 0],
  [
    "StepInput's lower end",
    () => new StepInput({ value: "{x}", min: 0 }),
    "change",
    (field) => {
      field.focus();
      return userEvent.keyboard("{ArrowDown}");
    },
    0,
  ],
  [
    "Select",
    () => new Select({ selectedKey: "{x}", items: itemsOf("One", "Two") }),
    "change",
    async (field) => {
      field.focus();
      await userEvent.keyboard("{F4}{Home}{Enter}");
    },
    "one",
  ],
  [
    "StepInput",
    () => new StepInput({ value: "{x}" }),
    "change",
    async (field) => {
      await click(field.getFocusDomRef());
      await userEvent.keyboard("{Control>}a{/Control}0{Enter}");
    },
    0,
  ],
])("what the %s shows for nothing can be chosen", async (_, create, event, choose, expected) => {
  const field: Field = create();
  const { form, stored } = showFirst(field, null, null);
  let heard = 0;
  field.attachEvent(event, () => heard++);
  await choose(field);
  await choose(field);
  // A StepInput reports it a moment later.
  await expect.poll(() => [stored(), heard]).toEqual([[expected, null], 1]);
  form.bindElement("/1");
  draw();
  expect(stored()).toEqual([expected, null]);
});

function pressStart(field: Field): Promise<void> {
  return userEvent.click(nodeOf(field, "inner"), { force: true, position: { x: 0, y: 1 } });
}

test.each<[string, (field: Field) => unknown]>([
  ["Escape", () => userEvent.keyboard("{Escape}")],
  ["hiding the field", (field) => field.setVisible(false)],
])("once a digit is typed and deleted again, what others enter then outlasts %s", async (_, end) => {
  const fields: Field[] = [Input, ComboBox, DatePicker, SearchField].map((Kind) => new Kind({ value: "{x}" }));
  const found: unknown[] = [];
  for (const field of fields) {
    const { model, stored } = showFirst(field, "2026-12-28");
    await click(field.getFocusDomRef());
    await userEvent.keyboard("{End}1{Backspace}");
    model.setProperty("/0/x", "2027-01-04");
    await end(field);
    draw();
    await Promise.resolve();
    found.push([field.getValue(), stored()]);
  }
  expect(found).toEqual(Array(4).fill(["2027-01-04", ["2027-01-04"]]));
});

test("what the browser fills in is stored, and half-typed text beside it stays", async () => {
  const model = new JSONModel({ name: "", street: "", country: "de" });
  const [name, street] = ["name", "street"].map((path) => new Input({ value: `{/${path}}` }));
  const country = new ComboBox({ selectedKey: "{/country}", items: itemsOf("DE", "Nigeria", "Niger") });
  show(new VBox({ items: [name, street, country] }).setModel(model));
  await click(name.getFocusDomRef());
  await userEvent.keyboard("Bir");
  fillIn(street, "1 Main Street");
  fillIn(country, "niger ");
  expect(model.getData()).toEqual({ name: "", street: "1 Main Street", country: "niger" });
  await userEvent.keyboard("ch{Enter}");
  expect(model.getProperty("/name")).toBe("Birch");
});

test("two fields for one value, both filled in by the browser, keep it", () => {
  const model = new JSONModel({});
  const fields: Field[] = [1, 2].map(() => new StepInput({ value: "{/pieces}" }));
  show(new VBox({ items: fields })).setModel(model);
  for (const field of fields) fillIn(field, "12");
  expect([model.getData().pieces, ...fields.map((field) => field.getValue())]).toEqual([12, 12, 12]);
});

test.each<[string, () => Field, string | string[]]>([
  ["combo box", () => countryBox(), "be"],
  ["multi combo box", () => tagBox(), ["be"]],
])(
  "text that a %s keeps until its items are there outlasts the field's move to another place",
  async (_, create, key) => {
    const box = create();
    const model = new JSONModel({ countries: [] });
    const form = show(new VBox({ items: [box] }).bindElement("/").setModel(model));
    await click(box.getFocusDomRef());
    await userEvent.keyboard("belgium");
    form.removeItem(box);
    await expect.poll(() => box.getDomRef()).toBeNull();
    form.addItem(box);
    await expect.poll(() => [box.getFocusDomRef()?.value, box.getValueState()]).toEqual(["belgium", "Error"]);
    model.setProperty("/countries", COUNTRIES);
    await expect.poll(() => [model.getProperty("/x"), box.getValueState()]).toEqual([key, "None"]);
  },
);

test.each<[string, (model: JSONModel) => void]>([
  ["is set as a value", (model) => model.setProperty("/0", { id: 9, x: "" })],
  ["comes with all data", (model) => model.setData([{ id: 9, x: "" }])],
  [
    "comes without a word",
    (model) => {
      model.getData()[0] = { id: 9, x: "" };
    },
  ],
])("half-typed text does not reach another record that %s at the same place", async (_, replace) => {
  const field = new Input({ value: "{x}" });
  const { model, stored } = showFirst(field, "");
  await click(field.getFocusDomRef());
  await userEvent.keyboard("for the first");
  replace(model);
  await userEvent.keyboard("!{Enter}");
  expect([stored(), field.getValue()]).toEqual([[""], ""]);
});

test("a value that comes while a text is typed and deleted again is shown, though the next record has the same", async () => {
  const field = new Input({ value: "{x}" });
  const { model, form } = showFirst(field, null, "Anna");
  await click(field.getFocusDomRef());
  await userEvent.keyboard("b");
  model.setProperty("/0/x", "Anna");
  await userEvent.keyboard("{Backspace}");
  form.bindElement("/1");
  expect(field.getValue()).toBe("Anna");
});

test.each<[string, () => Field, string[], string[]]>([
  [
    "both dates of a range",
    () => new DateRangeSelection({ from: "{x/from}", to: "{x/to}" }),
    ["/0/x/to", "/0/x/from"],
    ["/0/x/to", "/0/x/from", "/0/x/to", ""],
  ],
  ["a multi combo box's keys", () => tagBox(), ["/0/x"], ["/0/x", ""]],
  ["a step input's number", () => new StepInput({ value: "{x}" }), ["/0/x"], ["/0/x", ""]],
])("a field shows what a service says about %s", (_, create, targets, expected) => {
  const field = create();
  const { model } = showFirst(field, null);
  const manager = vek.ui.getCore().getMessageManager();
  const messages = targets.map((target) => new Message({ type: "Error", message: target, target, processor: model }));
  const shown: string[] = [];
  const marked = field._getTextField?.() ?? field;
  const note = () => shown.push(marked.getValueState() === "Error" ? marked.getValueStateText() : "");
  for (const message of messages) {
    manager.addMessages(message);
    note();
  }
  for (const message of messages.reverse()) {
    manager.removeMessages(message);
    note();
  }
  expect(shown).toEqual(expected);
});

test("a field that is taken out while the user types tells its record with the change", async () => {
  const field = new Input({ value: "{x}" });
  const { form, stored } = showFirst(field, "");
  const heard: unknown[] = [];
  field.attachChange(() => heard.push(field.getBindingContext()?.getPath()));
  await click(field.getFocusDomRef());
  await userEvent.keyboard("new");
  form.removeItem(field);
  await expect.poll(() => [heard, stored()]).toEqual([["/0"], ["new"]]);
  expect(field.getBindingContext()).toBeUndefined();
  field.destroy();
});
