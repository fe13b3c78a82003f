import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import DateTimePicker from "vek/m/DateTimePicker";
import writeBlock from "vek/m/helpers/writeBlock";
import Input from "vek/m/Input";
import type InputBase from "vek/m/InputBase";
import MaskInput from "vek/m/MaskInput";
import MultiComboBox from "vek/m/MultiComboBox";
import StepInput from "vek/m/StepInput";
import TextArea from "vek/m/TextArea";
import TimePicker from "vek/m/TimePicker";
import VBox from "vek/m/VBox";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import JSONModel from "vek/ui/model/json/JSONModel";
import Integer from "vek/ui/model/type/Integer";
import StringType from "vek/ui/model/type/String";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { compose, itemsOf, paste, pasteMarkup } from "./fieldHelpers";

// biome-ignore lint/suspicious/noExplicitAny: the fields have little in common.
type Any = any;

test.each([
  ["a bound type", () => new Input({ value: { path: "/count", type: new Integer() } })],
  ["its own type", () => new Input({ type: "Number", value: "{/count}" })],
  ["steps", () => new StepInput({ value: "{/count}" })],
  ["a smart form", () => new SmartField({ value: "{/count}", jsontype: "Integer" })],
])("two cells of a table are no number for a field with %s", async (_name, create) => {
  const model = new JSONModel({ count: 7 });
  const field = show(create().setModel(model));
  const node = field.getFocusDomRef() as HTMLInputElement;
  const stored: unknown[] = [];
  for (const text of ["12\n", "12\r\n500\r\n", "12\t500"]) {
    await paste(text, node);
    await userEvent.keyboard("{Enter}");
    stored.push(Number(model.getProperty("/count")), node.value);
  }
  expect(stored).toEqual([12, "12", 12, "12\t500", 12, "12\t500"]);
});

test.each<[string, () => InputBase, cells: string, stored: string | null]>([
  ["date", () => new DatePicker({ value: "{/at}" }), "12\n5\n", null],
  ["date", () => new DatePicker({ value: "{/at}" }), "1/14/2027\r\n", "2027-01-14"],
  ["date", () => new DatePicker({ value: "{/at}" }), "1/14/2027\t1/15/2027", null],
  ["range", () => new DateRangeSelection({ value: "{/at}" }), "12\n5\n", null],
  ["range", () => new DateRangeSelection({ value: "{/at}" }), "1/14/2027\n1/15/2027", "2027-01-14 - 2027-01-15"],
  ["date and time", () => new DateTimePicker({ value: "{/at}" }), "1/14/2027\t14:30", "2027-01-14T14:30:00"],
  ["date and time", () => new DateTimePicker({ value: "{/at}" }), "12\t5 14:30", null],
  ["time", () => new TimePicker({ value: "{/at}" }), "12\n30\n", null],
  ["time", () => new TimePicker({ value: "{/at}" }), "14:30\n15:30", null],
  ["time", () => new TimePicker({ value: "{/at}" }), "14:30\n", "14:30:00"],
  ["mask", () => new MaskInput({ value: "{/at}", mask: "99999" }), "12\n500", null],
])("a field for a %s reads no two cells as one value (%#)", async (_name, create, cells, stored) => {
  const model = new JSONModel({ at: null });
  const field = show(create().setModel(model));
  await paste(cells, field.getFocusDomRef() as HTMLElement);
  await userEvent.keyboard("{Enter}");
  expect(model.getProperty("/at")).toBe(stored);
});

test("pasted names become a multi combo box's items, and those of no item stay to be corrected", async () => {
  const model = new JSONModel({ keys: ["one"] });
  const items = itemsOf("One", "Two", "Three", "Four");
  const box = show(new MultiComboBox({ selectedKeys: "{/keys}", items }).setModel(model));
  const node = box.getFocusDomRef() as HTMLInputElement;
  const sight = () => [model.getProperty("/keys").join(), node.value, box.getValueState()];
  await paste("two\r\n", node);
  await userEvent.keyboard("{Enter}");
  expect(sight()).toEqual(["one,two", "", "None"]);
  await paste("One\r\nThree\r\nFuor\r\n", node);
  expect(sight()).toEqual(["one,two,three", "Fuor", "Error"]);
  await userEvent.keyboard("{Backspace}{Backspace}{Backspace}our{Enter}");
  expect(sight()).toEqual(["one,two,three,four", "", "None"]);
});

test.each<[string, () => Input | TextArea | SmartField, isToldOf?: boolean]>([
  ["input", () => new Input({ value: "{iban}", maxLength: 22 })],
  ["input whose messages are shown", () => new Input({ value: "{iban}", maxLength: 22 }), true],
  ["live input", () => new Input({ value: "{iban}", maxLength: 22, valueLiveUpdate: true })],
  ["text area", () => new TextArea({ value: "{iban}", maxLength: 22 })],
  ["smart field", () => new SmartField({ value: "{iban}", maxLength: 22 })],
])(
  "what is too long for this %s stays whole when it is pasted, marked, and out of the record",
  async (_name, create, isToldOf) => {
    const model = new JSONModel({ first: { iban: "" }, second: { iban: "" } });
    const field = show(create().setModel(model).bindElement("/first"));
    if (isToldOf) vek.ui.getCore().getMessageManager().registerObject(field, true);
    const node = () => {
      draw();
      return field.getFocusDomRef() as HTMLInputElement;
    };
    const sight = () => [node().value, field.getValueState(), model.getProperty("/first/iban")];
    await paste("DE89 3704 0044 0532 0130 00", node());
    await userEvent.tab();
    expect(sight()).toEqual(["DE89 3704 0044 0532 0130 00", "Error", ""]);
    // It belongs to its record.
    field.bindElement("/second");
    expect([node().value, field.getValueState()]).toEqual(["", "None"]);
    field.bindElement("/first");
    await userEvent.click(node());
    await userEvent.fill(node(), "DE89370400440532013000");
    await userEvent.tab();
    expect(sight()).toEqual(["DE89370400440532013000", "None", "DE89370400440532013000"]);
    await userEvent.click(node());
    await userEvent.keyboard("{End}1");
    expect(node().value).toBe("DE89370400440532013000");
  },
);

test.each<[string, () => Input | TextArea | SmartField]>([
  ["input", () => new Input({ value: "{name}", maxLength: 4 })],
  ["text area", () => new TextArea({ value: "{name}", maxLength: 4 })],
  ["smart field", () => new SmartField({ value: "{name}", maxLength: 4 })],
])("a composed word that is too long for this %s isn't cut, but refused", async (_, create) => {
  const model = new JSONModel({ name: "" });
  const field = show(create().setModel(model).bindElement("/"));
  draw();
  const node = field.getFocusDomRef() as HTMLInputElement;
  node.focus();
  await compose("おおさか", "大阪機械商事");
  await userEvent.tab();
  expect([node.value, field.getValueState(), model.getProperty("/name")]).toEqual(["大阪機械商事", "Error", ""]);
});

test.each(["DE89 3704 0044 0532 0130 00", " DE89370400440532013000999 "])(
  "what is too long for a field without a record isn't cut, and the user is told: %s",
  async (text) => {
    const field = show(new Input({ value: "old", maxLength: 22 }));
    const node = field.getFocusDomRef() as HTMLInputElement;
    await paste(text, node);
    expect([node.value, field.getValueState()]).toEqual(["old", "Error"]);
    await userEvent.keyboard("{End}er");
    expect([node.value, field.getValueState()]).toEqual(["older", "None"]);
  },
);

test("the blanks and tabs around a copied cell stay out of a key, but not out of a password or between two words", async () => {
  const model = new JSONModel({});
  const [key, password] = [new Input({ value: "{/key}" }), new Input({ value: "{/password}", type: "Password" })];
  show(new VBox({ items: [key, password] }).setModel(model));
  for (const field of [key, password]) {
    await paste("\t4711 \r\n", field.getFocusDomRef() as HTMLElement);
    await userEvent.keyboard("{Enter}");
  }
  expect([model.getProperty("/key"), model.getProperty("/password").trim().length < 6]).toEqual(["4711", true]);
});

describe.each<[string, (settings: object) => Input | ComboBox | SmartField]>([
  ["an input", (settings) => new Input(settings)],
  [
    "an input with a type",
    ({ value }: Any) => new Input({ value: { path: value.slice(1, -1), type: new StringType() } }),
  ],
  ["a live input", (settings) => new Input({ ...settings, valueLiveUpdate: true })],
  ["a combo box", (settings) => new ComboBox(settings)],
  ["a smart field", (settings) => new SmartField(settings)],
])("of a table, %s", (_name, create) => {
  const CELLS = "<table><tr><td>4400</td></tr><tr><td>4410</td></tr></table>";

  test.each([
    ["takes one cell", "<table><tr><td> </td><td>4400</td></tr></table>", "4400", "None"],
    ["refuses two cells, one below the other", CELLS, "", "Error"],
    ["refuses two cells side by side", CELLS.replace("</tr><tr>", ""), "", "Error"],
    ["takes the lines of a mail for one", "<div>4400</div><div>4410</div>", "4400 4410", "None"],
  ])("%s", async (_case, markup, stored, state) => {
    const model = new JSONModel({ first: { account: "" }, second: { account: "" } });
    const field = show(create({ value: "{account}" }).setModel(model).bindElement("/first"));
    draw();
    await pasteMarkup(markup, field.getFocusDomRef() as HTMLElement);
    await userEvent.tab();
    expect([model.getProperty("/first/account"), field.getValueState()]).toEqual([stored, state]);
    // It belongs to its record, and can be corrected there.
    field.bindElement("/second");
    expect(field.getValueState()).toBe("None");
    field.bindElement("/first");
    expect(field.getValueState()).toBe(state);
    draw();
    await userEvent.fill(field.getFocusDomRef() as HTMLElement, "4410");
    await userEvent.tab();
    expect([model.getProperty("/first/account"), field.getValueState()]).toEqual(["4410", "None"]);
  });
});

test.each<[string, () => Any, cell: string, stored: string]>([
  ["an input", () => new Input({ value: "{/x}" }), 'Gate 3\nring "Kim"', 'Gate 3 ring "Kim"'],
  ["a text area", () => new TextArea({ value: "{/x}" }), 'Gate 3\nring "Kim"', 'Gate 3\nring "Kim"'],
  ["a text area", () => new TextArea({ value: "{/x}" }), '"Gate 3"', '"Gate 3"'],
  ["a combo box", () => new ComboBox({ value: "{/x}" }), "Gate 3\n", "Gate 3"],
])(
  "%s takes a spreadsheet's cell without the quotes that only keep its lines together (%#)",
  async (_name, create, cell, stored) => {
    const model = new JSONModel({ x: "" });
    const field = show(create().setModel(model));
    const copy = (event: ClipboardEvent) => {
      writeBlock(event.clipboardData as DataTransfer, [[cell]]);
      event.preventDefault();
    };
    document.addEventListener("copy", copy, { once: true });
    await paste("a cell", field.getFocusDomRef());
    await userEvent.tab();
    expect(model.getProperty("/x")).toBe(stored);
  },
);

test("two cells don't come into a field without a record, and the user is told", async () => {
  const field = show(new Input({ value: "old" }));
  const node = field.getFocusDomRef() as HTMLInputElement;
  await paste("4400\t4410", node);
  expect([node.value, field.getValueState()]).toEqual(["old", "Error"]);
  await userEvent.keyboard("{End}er");
  expect([node.value, field.getValueState()]).toEqual(["older", "None"]);
});
