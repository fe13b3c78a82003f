import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import Input from "vek/m/Input";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import SearchField from "vek/m/SearchField";
import SegmentedButton from "vek/m/SegmentedButton";
import SegmentedButtonItem from "vek/m/SegmentedButtonItem";
import Select from "vek/m/Select";
import Slider from "vek/m/Slider";
import StepInput from "vek/m/StepInput";
import VBox from "vek/m/VBox";
import findRefusedField from "vek/ui/comp/findRefusedField";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import Message from "vek/ui/core/message/Message";
import JSONModel from "vek/ui/model/json/JSONModel";
import Decimal from "vek/ui/model/odata/type/Decimal";
import Integer from "vek/ui/model/type/Integer";
import TextType from "vek/ui/model/type/String";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { actAsPhone, itemsOf, nodeOf, paste } from "./fieldHelpers";

// biome-ignore lint/suspicious/noExplicitAny: the fields have little in common.
type Field = any;

/** The field in a form that shows the first of the records. */
function showFirst(field: Control, ...values: unknown[]) {
  const model = new JSONModel(values.map((x, id) => ({ id, x })));
  const form = show(new VBox({ items: [field] }).bindElement("/0").setModel(model));
  const stored = () => model.getData().map(({ x }: { x: unknown }) => x);
  return { model, form, stored };
}

const click = (node: Element | null | undefined) => userEvent.click(node as Element);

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
    (field) => click(field.getSelectedButton().getDomRef()),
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
      await userEvent.keyboard("{F4}{Enter}");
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
  expect([stored(), heard]).toEqual([[expected, null], 1]);
  form.bindElement("/1");
  draw();
  expect(stored()).toEqual([expected, null]);
});

function pressStart(field: Field): Promise<void> {
  return userEvent.click(nodeOf(field, "inner"), { force: true, position: { x: 0, y: 1 } });
}

test("a slider does not keep the former record's value where the next has none", async () => {
  const slider = new Slider({ value: "{x}" });
  const { form, stored } = showFirst(slider, 40, null);
  form.bindElement("/1");
  slider.focus();
  await userEvent.keyboard("{ArrowRight}");
  expect(stored()).toEqual([40, 1]);
});

test("a letter that is typed and deleted again is no number", async () => {
  const field = new StepInput({ value: "{x}" });
  const { stored } = showFirst(field, null);
  await click(field.getFocusDomRef());
  await userEvent.keyboard("{End}x{Backspace}5{Backspace}{Tab}");
  expect([stored(), field.getFocusDomRef()]).toEqual([[null], expect.objectContaining({ value: "0" })]);
});

test("a blank typed beside a number does not have the next record store the number shown for nothing", async () => {
  const field = new StepInput({ value: "{x}" });
  const { form, stored } = showFirst(field, 4, null);
  await click(field.getFocusDomRef());
  await userEvent.keyboard("{End} ");
  form.bindElement("/1");
  await userEvent.tab();
  expect(stored()).toEqual([4, null]);
});

test("a step from a typed number is still there once the field was hidden", async () => {
  const field = new StepInput({ value: "{x}" });
  const { stored } = showFirst(field, null);
  await click(field.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}12{ArrowDown}");
  field.setVisible(false);
  draw();
  await Promise.resolve();
  field.setVisible(true);
  draw();
  expect([stored(), field.getValue()]).toEqual([[11], 11]);
});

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

test.each(["value", "selectedKey"])(
  "a combo box's %s takes the text that the app makes of each letter",
  async (name) => {
    const field: Field = new ComboBox({ [name]: "{x}", items: itemsOf("ANT", "BEE") });
    const { stored } = showFirst(field, name === "value" ? "ANT" : "ant");
    field.attachEvent("liveChange", () => field.setValue(field.getValue().toUpperCase()));
    await click(field.getFocusDomRef());
    await userEvent.keyboard("{Control>}a{/Control}bee{Tab}");
    expect([stored(), field.getValue()]).toEqual([[name === "value" ? "BEE" : "bee"], "BEE"]);
  },
);

test("a text becomes a token though the app locks the field when it hears of it", async () => {
  const field = new MultiInput();
  showFirst(field, null);
  field.attachChange(() => field.setEditable(false));
  await click(field.getFocusDomRef());
  await userEvent.keyboard("one{Tab}");
  expect([field.getTokens().map((token) => token.getText()), field.getValue()]).toEqual([["one"], ""]);
});

test("a phone's suggestions that are closed without an entry leave what others have entered", async () => {
  actAsPhone();
  const field = new Input({ value: "{x}", showSuggestion: true, suggestionItems: [new Item({ text: "One" })] });
  const { model, stored } = showFirst(field, "");
  await click(field.getFocusDomRef());
  const close = page.getByRole("button", { name: "Close" });
  await expect.element(close).toBeVisible();
  model.setProperty("/0/x", "Two");
  await close.click();
  expect([stored(), field.getFocusDomRef()]).toEqual([["Two"], expect.objectContaining({ value: "Two" })]);
});

test("Escape brings back what was typed before the suggestions opened, and stores nothing", async () => {
  const field = new Input({ value: "{x}", showSuggestion: true, suggestionItems: itemsOf("One") });
  const { stored } = showFirst(field, "");
  await click(field.getFocusDomRef());
  await userEvent.keyboard("o");
  await expect.element(page.getByRole("option")).toBeVisible();
  await userEvent.keyboard("{ArrowDown}{Escape}");
  expect([field.getValue(), stored()]).toEqual(["o", [""]]);
  await userEvent.keyboard("{End}{Backspace}{Tab}");
  expect([field.getValue(), stored()]).toEqual(["", [""]]);
});

test("what a list shows for nothing can be chosen though the app has given the record another kind of nothing", async () => {
  const field = new Select({ selectedKey: "{x}", items: itemsOf("One", "Two") });
  const { model, stored } = showFirst(field, "");
  field.focus();
  await userEvent.keyboard("{F4}");
  model.setProperty("/0/x", null);
  await userEvent.keyboard("{Enter}");
  expect(stored()).toEqual(["one"]);
});

test("opening and closing a list confirms nothing", async () => {
  const select = new Select({ selectedKey: "{x}", items: itemsOf("One", "Two") });
  const { stored } = showFirst(select, null);
  select.focus();
  await userEvent.keyboard("{F4}{Escape}{F4}{F4}{Tab}");
  await userEvent.keyboard("{F4}{ArrowDown}{Escape}{Tab}");
  expect(stored()).toEqual([null]);
});

/** As a browser does it: in one field after the other, without the focus. */
function fillIn(field: Field, text: string): void {
  const input: HTMLInputElement = field.getFocusDomRef();
  input.value = text;
  for (const type of ["input", "change"]) input.dispatchEvent(new Event(type, { bubbles: true }));
}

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

const COUNTRIES = [
  { key: "at", text: "Austria" },
  { key: "at2", text: "Austria" },
  { key: "be", text: "Belgium" },
];

const countryBox = () => {
  const items = { path: "/countries", template: new Item({ key: "{key}", text: "{text}" }), templateShareable: false };
  return new ComboBox({ selectedKey: "{x}", items });
};

test.each([
  ["a letter that is taken back", "at2", "x{Backspace}", "at2"],
  ["the same name typed again", "at2", "{Control>}a{/Control}austria", "at2"],
  ["a name with a blank, as phones propose it", "be", "{Control>}a{/Control}Austria ", "at"],
  ["nothing but a look", "??", "{F4}{F4}", "??"],
  ["a letter and Escape, for a key without an item", "??", "b{Escape}{Escape}", "??"],
  ["an emptied field", "be", "{Control>}a{/Control}{Backspace}", ""],
])("a combo box stores an item's key after %s", async (_, key, keys, expected) => {
  const box = countryBox();
  const model = new JSONModel({ x: key, countries: COUNTRIES });
  show(new VBox({ items: [box] }).bindElement("/").setModel(model));
  const heard: string[] = [];
  box.attachSelectionChange(() => heard.push(model.getProperty("/x")));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{End}");
  await userEvent.keyboard(keys);
  expect([model.getProperty("/x"), ...heard]).toEqual(Array(heard.length + 1).fill(key));
  await userEvent.tab();
  await userEvent.tab();
  expect(model.getProperty("/x")).toBe(expected);
});

test("a name typed before the items are there waits for them with its record, marked", async () => {
  const box = countryBox();
  const model = new JSONModel({ rows: [{ x: "be" }, { x: "at" }, { x: "??" }], countries: [] });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  const stored = () => model.getProperty("/rows").map(({ x }: { x: string }) => x);
  const typed = () => [(box.getFocusDomRef() as HTMLInputElement).value, box.getValueState()];
  // The second time, the text is there already.
  for (const _ of [1, 2]) {
    await userEvent.fill(box.getFocusDomRef() as Element, "austria");
    await userEvent.keyboard("{Enter}");
  }
  expect([stored(), typed()]).toEqual([
    ["be", "at", "??"],
    ["austria", "Error"],
  ]);
  form.bindElement("/rows/2");
  draw();
  expect(typed()).toEqual(["", "None"]);
  form.bindElement("/rows/0");
  draw();
  expect(typed()).toEqual(["austria", "Error"]);
  model.setProperty("/countries", COUNTRIES);
  await expect.poll(typed).toEqual(["Austria", "None"]);
  expect(stored()).toEqual(["at", "at", "??"]);
});

test("a value that comes while a phone's dialog is open for the field stays when that is closed", async () => {
  actAsPhone();
  const field: Field = new Input({ value: "{x}", showSuggestion: true, suggestionItems: itemsOf("One") });
  const { model, stored } = showFirst(field, undefined);
  await click(field.getFocusDomRef());
  const dialog = field._oSuggestions.popup.control;
  await expect.poll(() => dialog.isOpen()).toBe(true);
  model.setProperty("/0/x", "Bert");
  dialog.close();
  await expect.poll(() => dialog.isOpen()).toBe(false);
  expect([field.getValue(), stored()]).toEqual(["Bert", ["Bert"]]);
});

test("two fields for one value, both filled in by the browser, keep it", () => {
  const model = new JSONModel({});
  const fields: Field[] = [1, 2].map(() => new StepInput({ value: "{/pieces}" }));
  show(new VBox({ items: fields })).setModel(model);
  for (const field of fields) fillIn(field, "12");
  expect([model.getData().pieces, ...fields.map((field) => field.getValue())]).toEqual([12, 12, 12]);
});

test("Escape takes back what is typed over a name that the browser has filled in before the items are there", async () => {
  const box = countryBox();
  const { model } = showFirst(box, "");
  for (const _ of [1, 2]) fillIn(box, "belgium");
  expect([box.getValue(), box.getValueState()]).toEqual(["belgium", "Error"]);
  await click(box.getFocusDomRef());
  await userEvent.keyboard("Nowhere{Escape}");
  expect([box.getValue(), box.getValueState(), model.getProperty("/0/x")]).toEqual(["", "None", ""]);
});

test("a 0 that is typed where a step input shows it for nothing is stored, also if the record's nothing comes meanwhile", async () => {
  const field: Field = new StepInput({ value: "{x}" });
  const { model, stored } = showFirst(field, undefined);
  await click(field.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}0");
  model.setProperty("/0/x", null);
  await userEvent.tab();
  expect(stored()).toEqual([0]);
});

test("a combo box whose text follows the typing stores the whole name, also where it only completes the former one", async () => {
  const box: Field = new ComboBox({ value: "{x}", items: itemsOf("Austria", "Belgium") });
  const { stored } = showFirst(box, "Belgium");
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}B");
  expect(stored()).toEqual(["B"]);
  await userEvent.tab();
  expect([box.getValue(), stored()]).toEqual(["Belgium", ["Belgium"]]);
});

test("where a record holds the text of a combo box, it stays without its item, and the choice is not the next record's", async () => {
  const items = { path: "/countries", template: new Item({ key: "{key}", text: "{text}" }), templateShareable: false };
  const box: Field = new ComboBox({ value: "{x}", items });
  const model = new JSONModel({ rows: [{ x: "" }, { x: "" }], countries: COUNTRIES });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("Belgium{Enter}");
  form.bindElement("/rows/1");
  await click(box.getFocusDomRef());
  await userEvent.keyboard("x{Backspace}{Enter}");
  form.bindElement("/rows/0");
  model.setProperty("/countries", []);
  await expect.poll(() => box.getItems()).toEqual([]);
  draw();
  expect([box.getValue(), model.getProperty("/rows")]).toEqual(["Belgium", [{ x: "Belgium" }, { x: "" }]]);
});

test("a combo box shows nothing of an item that has gone while the user typed its name again", async () => {
  const box = countryBox();
  const model = new JSONModel({ rows: [{ x: "be" }, { x: "" }], countries: COUNTRIES });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}b");
  model.setProperty("/countries", []);
  await expect.poll(() => box.getValue()).toBe("");
  form.bindElement("/rows/1");
  expect([box.getValue(), model.getProperty("/rows")]).toEqual(["", [{ x: "be" }, { x: "" }]]);
});

test("what is typed and deleted while a combo box's items come leaves the record's key to the next text", async () => {
  const box = countryBox();
  const model = new JSONModel({ x: "at", countries: [] as object[] });
  show(new VBox({ items: [box] }).bindElement("/").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("x{Backspace}");
  model.setProperty("/countries", [COUNTRIES[2]]);
  await expect.poll(() => box.getItems().length).toBe(1);
  await new Promise((resolve) => setTimeout(resolve));
  await userEvent.keyboard("Belg{Enter}");
  expect([box.getValue(), model.getProperty("/x")]).toEqual(["Belgium", "be"]);
});

/** What a name that was typed into a combo box over a key comes to. */
async function nameInto(names: string[], enter: (field: Field) => Promise<void>, settings: object = {}) {
  const box: Field = new ComboBox({ selectedKey: "{x}", items: itemsOf(...names), ...settings });
  const { stored } = showFirst(box, names[0].toLowerCase());
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}");
  await enter(box);
  await userEvent.tab();
  return [box.getValue(), box.getValueState(), ...stored()];
}

test.each([
  ["Germnay", ["Austria", "Germany"], ["Germnay", "Error", "austria"]],
  ["Aust{Delete}", ["Belgium", "Austria"], ["Aust", "Error", "belgium"]],
  ["{Backspace}", ["Austria"], ["", "None", ""]],
  [" ", ["Austria"], ["", "None", ""]],
  ["Niger", ["Chad", "Nigeria", "Niger"], ["Niger", "None", "niger"]],
  ["1", ["0", "10", "1"], ["1", "None", "1"]],
  ["niger", ["Chad", "Nigeria", "NIGER"], ["NIGER", "None", "niger"]],
  ["Osterr", ["Chad", "Österreich"], ["Österreich", "None", "österreich"]],
  ["cote d'ivoire", ["Chad", "Côte d’Ivoire"], ["Côte d’Ivoire", "None", "côte d’ivoire"]],
  ["St. Gall", ["Chad", "Stuttgart", "St. Gallen"], ["St. Gallen", "None", "st. gallen"]],
])('"%s" in a combo box over a key is an item\'s name, or marked', async (keys, names, expected) => {
  expect(await nameInto(names, () => userEvent.keyboard(keys))).toEqual(expected);
});

test("where a combo box takes free text, a text can be had beside an item that begins so", async () => {
  const ways = [() => userEvent.keyboard("Screws{Delete}"), () => paste("Screws")];
  for (const enter of ways) {
    const box: Field = new ComboBox({ value: "{x}", items: itemsOf("Screws, long") });
    const { stored } = showFirst(box, "");
    await click(box.getFocusDomRef());
    await enter();
    await userEvent.tab();
    expect(stored()).toEqual(["Screws"]);
  }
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

test.each([
  ["stays, marked, over", "Nowhere", ["Nowhere", "Error", "??"]],
  ["that stood there before gives way to", "Nowhere{Enter}{Control>}a{/Control}Nowhere", ["", "None", "??"]],
])("a name without an item %s a key that somebody else has entered meanwhile", async (_, keys, expected) => {
  const box = countryBox();
  const { model } = showFirst(box, "");
  model.setProperty("/countries", COUNTRIES);
  await click(box.getFocusDomRef());
  await userEvent.keyboard(keys);
  model.setProperty("/0/x", "??");
  await userEvent.keyboard("{Enter}");
  expect([box.getValue(), box.getValueState(), model.getProperty("/0/x")]).toEqual(expected);
});

test("a name without an item is not shown for the next record, and comes back with its own", async () => {
  const box = countryBox();
  const model = new JSONModel({ rows: [{ x: "be" }, { x: "" }], countries: COUNTRIES });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  await userEvent.fill(box.getFocusDomRef() as Element, "Nowhere");
  await userEvent.keyboard("{Enter}");
  const found = [0, 1, 0].map((place) => {
    form.bindElement(`/rows/${place}`);
    return [box.getValue(), box.getValueState()];
  });
  expect([found, model.getProperty("/rows")]).toEqual([
    [
      ["Nowhere", "Error"],
      ["", "None"],
      ["Nowhere", "Error"],
    ],
    [{ x: "be" }, { x: "" }],
  ]);
});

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

test("what is typed in a phone's dialog does not reach another record that comes to the same place", async () => {
  actAsPhone();
  const field = new Input({ value: "{/0/x}", showSuggestion: true });
  const { model, stored } = showFirst(field, "");
  await click(field.getFocusDomRef());
  const isInDialog = () => document.activeElement?.matches("[role=dialog] input");
  await expect.poll(isInDialog).toBe(true);
  await userEvent.keyboard("for the first");
  model.setData([{ id: 9, x: "theirs" }]);
  await expect.poll(isInDialog).toBe(false);
  expect([stored(), field.getValue()]).toEqual([["theirs"], "theirs"]);
});

const tagBox = () => {
  const items = { path: "/countries", template: new Item({ key: "{key}", text: "{text}" }), templateShareable: false };
  return new MultiComboBox({ selectedKeys: "{x}", items });
};

test.each<[string, (box: Field) => Promise<unknown>]>([
  ["typed and left", () => userEvent.keyboard("belgium{Tab}{Tab}")],
  ["typed although it is one already", () => userEvent.keyboard("belgium{Enter}belgium{Enter}{Tab}{Tab}")],
  ["proposed by a phone with a blank", () => userEvent.keyboard("Belgium {Enter}")],
  [
    "filled in by the browser",
    async (box) => {
      box.getFocusDomRef().blur();
      fillIn(box, "Belgium");
    },
  ],
])("a whole name becomes a multi combo box's item when it is %s", async (_, enter) => {
  const box = tagBox();
  const model = new JSONModel({ x: ["at"], countries: COUNTRIES });
  show(new VBox({ items: [box] }).bindElement("/").setModel(model));
  await click(box.getFocusDomRef());
  await enter(box);
  await expect.poll(() => [model.getProperty("/x"), box.getValue()]).toEqual([["at", "be"], ""]);
});

test("a text for which Enter has found no item in a multi combo box is marked as long as it stays there", async () => {
  const box = tagBox();
  const model = new JSONModel({ x: [], countries: COUNTRIES });
  const form = show(new VBox({ items: [box] }).bindElement("/").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("be{Enter}");
  box.getFocusDomRef()?.blur();
  expect([box.getValue(), await findRefusedField(form)]).toEqual(["be", box]);
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{End}lgium{Enter}");
  expect([model.getProperty("/x"), box.getValueState(), await findRefusedField(form)]).toEqual([
    ["be"],
    "None",
    undefined,
  ]);
  await userEvent.keyboard("au{Enter}");
  box.getFocusDomRef()?.blur();
  expect(await findRefusedField(form)).toBe(box);
  model.setProperty("/x", ["at"]);
  expect([box.getValue(), box.getValueState()]).toEqual(["", "None"]);
});

test("what is typed into a multi combo box before its items are there waits for them with its record", async () => {
  const box = tagBox();
  const model = new JSONModel({ rows: [{ x: [] }, { x: ["at"] }], countries: [] });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("belgium");
  await userEvent.tab();
  box.getFocusDomRef()?.blur();
  expect([box.getValue(), box.getValueState(), await findRefusedField(form)]).toEqual(["belgium", "Error", box]);
  form.bindElement("/rows/1");
  draw();
  expect([box.getValue(), box.getValueState()]).toEqual(["", "None"]);
  form.bindElement("/rows/0");
  model.setProperty("/countries", COUNTRIES);
  await expect.poll(() => model.getProperty("/rows")).toEqual([{ x: ["be"] }, { x: ["at"] }]);
  expect([box.getValue(), box.getValueState(), await findRefusedField(form)]).toEqual(["", "None", undefined]);
});

test("whoever saves finds a required field that was emptied, and what is still being typed", async () => {
  const [name, count] = [
    new Input({ value: { path: "name", type: new TextType(null, { minLength: 1 }) } }),
    new Input({ value: { path: "count", type: new Integer() } }),
  ];
  const model = new JSONModel({ name: "Birch", count: 1 });
  const form = show(new VBox({ items: [name, count] }).bindElement("/").setModel(model));
  await userEvent.clear(name.getFocusDomRef() as Element);
  expect(await findRefusedField(form)).toBe(name);
  await userEvent.fill(name.getFocusDomRef() as Element, "Alder");
  await userEvent.fill(count.getFocusDomRef() as Element, "two");
  expect(await findRefusedField(form)).toBe(count);
  await userEvent.fill(count.getFocusDomRef() as Element, "2");
  expect([await findRefusedField(form), model.getData()]).toEqual([undefined, { name: "Alder", count: 2 }]);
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

const rangeField = () => new DateRangeSelection({ from: "{x/from}", to: "{x/to}" });

test("whoever saves finds a refused range that `from` and `to` would have got, and it comes back with its record", async () => {
  const field = rangeField();
  const { form } = showFirst(field, {}, {});
  await userEvent.fill(field.getFocusDomRef() as Element, "soon");
  const found = [await findRefusedField(form)];
  form.bindElement("/1");
  found.push(await findRefusedField(form));
  form.bindElement("/0");
  found.push(await findRefusedField(form));
  expect(found).toEqual([field, undefined, field]);
});

test.each<[string, () => Field, string[], string[]]>([
  ["both dates of a range", rangeField, ["/0/x/to", "/0/x/from"], ["/0/x/to", "/0/x/from", "/0/x/to", ""]],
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

test("a refused entry outlasts the answer to a save, which writes the same amount differently", async () => {
  const field = new Input({ value: { path: "amount", type: new Decimal({}, { precision: 9, scale: 2 }) } });
  const model = new JSONModel([{ amount: "77" }, { amount: "5.00" }]);
  const form = show(new VBox({ items: [field] }).setModel(model).bindElement("/0"));
  await userEvent.fill(field.getFocusDomRef() as Element, "many");
  await userEvent.tab();
  model.setProperty("/0/amount", "77.0");
  const shown = [field.getValue()];
  form.bindElement("/1");
  model.setProperty("/0/amount", "77.00");
  shown.push(field.getValue());
  form.bindElement("/0");
  shown.push(field.getValue());
  model.setProperty("/0/amount", "78.00");
  expect([...shown, field.getValue()]).toEqual(["many", "5.00", "many", "78.00"]);
});

test("what is refused in a record is told with its name while another is shown, and without a record not at all", async () => {
  const field = new Input({ value: { path: "count", type: new Integer() } });
  const model = new JSONModel({
    rows: [
      { name: "Birch", count: 1 },
      { name: "Alder", count: 1 },
    ],
  });
  const form = show(new VBox({ items: [field] }).setModel(model));
  const manager = vek.ui.getCore().getMessageManager();
  manager.registerObject(form, true);
  const told = () => {
    const messages = manager.getMessageModel().getData();
    return messages.map(({ message }) => message?.split(":")[0]);
  };
  await userEvent.fill(field.getFocusDomRef() as Element, "none");
  await userEvent.tab();
  form.bindElement("/rows/0");
  expect([field.getValue(), field.getValueState(), told()]).toEqual(["1", "None", []]);
  await userEvent.fill(field.getFocusDomRef() as Element, "none");
  await userEvent.tab();
  form.bindElement("/rows/1");
  expect([field.getValue(), told()]).toEqual(["1", ["Birch"]]);
  form.destroy();
  expect(told()).toEqual([]);
});

test("nothing tells of what was refused in a row that is deleted", async () => {
  const template = new Input({ value: { path: "count", type: new Integer() } });
  const model = new JSONModel({ rows: [{ id: 1, count: null }, { id: 2 }] });
  const form = show(
    new VBox({ items: { path: "/rows", key: "id", template, templateShareable: false } }).setModel(model),
  );
  const manager = vek.ui.getCore().getMessageManager();
  manager.registerObject(form, true);
  const count = () => manager.getMessageModel().getData().length;
  await userEvent.fill(form.getItems()[0].getFocusDomRef() as Element, "none");
  await userEvent.tab();
  const before = count();
  model.setProperty("/rows", [{ id: 2 }]);
  expect([before, count()]).toEqual([1, 0]);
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
