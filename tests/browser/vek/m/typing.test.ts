/*
 * Types into many kinds of fields while their data, drawing, place or focus changes, and checks
 * that no letter is lost and none gets into a wrong record. A table gives each field a factory and
 * sample values, so that one set of tests runs on all of them: typeInto leaves a text uncommitted
 * in the first of two records, and the test then disturbs it. Later tests deal with dialogs on a
 * phone, refused entries, messages that take the focus and one-way bindings.
 */
import CheckBox from "vek/m/CheckBox";
import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import Input from "vek/m/Input";
import InstanceManager from "vek/m/InstanceManager";
import MaskInput from "vek/m/MaskInput";
import MessageBox from "vek/m/MessageBox";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import SearchField from "vek/m/SearchField";
import Select from "vek/m/Select";
import StepInput from "vek/m/StepInput";
import TextArea from "vek/m/TextArea";
import TimePicker from "vek/m/TimePicker";
import VBox from "vek/m/VBox";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import Float from "vek/ui/model/type/Float";
import Integer from "vek/ui/model/type/Integer";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { actAsPhone, itemsOf } from "./fieldHelpers";

// biome-ignore lint/suspicious/noExplicitAny: the fields have little in common.
type Field = any;

/**
 * What a field needs for the shared tests. The factory has to bind to the relative path x, because
 * typeInto supplies records of the form { x }. What is typed and what it becomes can differ: a
 * mask turns z9 into z-9, and a StepInput turns the keys 45 into a number.
 */
interface Case {
  create(): Control;
  /** The values of the two records, and a newer one of the first. */
  values: [first: unknown, second: unknown, newer: unknown];
  /** What is typed in place of the text, and what becomes of it. */
  typed: string;
  becomes: unknown;
  /** What the newer value looks like. */
  newest: string;
}

/**
 * As a constant it has read-only values, so the cases copy them into an array of their own to fit
 * the type.
 */
const TEXT = { values: ["one", "two", "newer"], typed: "mine", becomes: "mine", newest: "newer" } as const;
const LETTERS = () => itemsOf("one", "two", "newer", "mine");

const FIELDS: Record<string, Case> = {
  Input: { ...TEXT, values: [...TEXT.values], create: () => new Input({ value: "{x}" }) },
  "Input with a live value": {
    ...TEXT,
    values: [...TEXT.values],
    create: () => new Input({ value: "{x}", valueLiveUpdate: true }),
  },
  TextArea: { ...TEXT, values: [...TEXT.values], create: () => new TextArea({ value: "{x}" }) },
  SearchField: { ...TEXT, values: [...TEXT.values], create: () => new SearchField({ value: "{x}" }) },
  ComboBox: {
    values: ["one", "two", "newer"],
    typed: "mi",
    becomes: "mine",
    newest: "newer",
    // Only the key is bound here: mi is completed to the item mine, and its key goes to the
    // record.
    create: () => new ComboBox({ selectedKey: "{x}", items: LETTERS() }),
  },
  "ComboBox with free text": {
    ...TEXT,
    values: [...TEXT.values],
    // The list holds none of the typed words, so they have to stand as free text.
    create: () => new ComboBox({ value: "{x}", items: itemsOf("two") }),
  },
  "MultiInput with a bound text": {
    ...TEXT,
    values: [...TEXT.values],
    create: () => new MultiInput({ value: "{x}" }),
  },
  DatePicker: {
    values: ["2030-01-01", "2030-02-02", "2030-03-03"],
    typed: "2031-05-06",
    becomes: "2031-05-06",
    newest: "2030-03-03",
    create: () => new DatePicker({ value: "{x}", valueFormat: "yyyy-MM-dd", displayFormat: "yyyy-MM-dd" }),
  },
  TimePicker: {
    values: ["01:01", "02:02", "03:03"],
    typed: "1234",
    becomes: "12:34",
    newest: "03:03",
    create: () => new TimePicker({ value: "{x}", valueFormat: "HH:mm", displayFormat: "HH:mm" }),
  },
  MaskInput: {
    values: ["a-1", "b-2", "c-3"],
    typed: "z9",
    becomes: "z-9",
    newest: "c-3",
    create: () => new MaskInput({ value: "{x}", mask: "a-9" }),
  },
  SmartField: { ...TEXT, values: [...TEXT.values], create: () => new SmartField({ value: "{x}" }) },
  StepInput: {
    values: [1, 2, 3],
    typed: "45",
    becomes: 45,
    newest: "3",
    create: () => new StepInput({ value: "{x}" }),
  },
};

const textOf = (field: Field): string => field.getFocusDomRef().value;
const valueStateOf = (field: Field): string => (field instanceof StepInput ? field._getInput() : field).getValueState();

/**
 * Leaves the field as the tests need it: focused, with the text of its first record replaced, and
 * without an Enter or a blur that would commit it. The text shown is returned too, because it can
 * differ from the keys: a combo box completes it and a mask adds its open places.
 */
async function typeInto({ create, values: [first, second], typed }: Case) {
  const model = new JSONModel([{ x: first }, { x: second }]);
  const field: Field = create();
  const form: Field = show(new VBox({ items: [field] })).setModel(model);
  form.bindElement("/0");
  const changes: unknown[] = [];
  // Notes the record that the field belongs to when the event comes, not the value. This tells
  // whether the commit came before the field moved on.
  field.attachEvent("change", () => changes.push(field.getBindingContext()?.getPath()));
  await userEvent.click(field.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}");
  await userEvent.keyboard(typed);
  return { model, form, field, changes, text: textOf(field) };
}

/**
 * A field without setEditable is disabled instead.
 */
const lock = (field: Field): void => (field.setEditable ? field.setEditable(false) : field.setEnabled(false));

/** Moves the field to a form that stands after its own, and so is drawn later. */
function moveOn(form: Field, path: string): void {
  // The new box has its model and record before the field comes, so the field goes straight from
  // one context to the next. Adding it also takes it out of the old box.
  show(new VBox()).setModel(form.getModel()).bindElement(path).addItem(form.getItems()[0]);
}

describe.each(Object.entries(FIELDS))("what is typed into the %s", (name, field) => {
  test.each<[string, (model: JSONModel, form: Field) => unknown]>([
    ["the same data", (model) => model.setData(structuredClone(model.getData()))],
    ["a forced refresh", (model) => model.refresh(true)],
    ["a newer value", (model) => model.setProperty("/0/x", field.values[2])],
    ["a drawing", (_, form) => form.invalidate()],
    ["a move to another form for the record", (_, form) => moveOn(form, "/0")],
  ])("outlasts %s, and is committed when the user leaves", async (_, arrive) => {
    const { model, form, text, ...typing } = await typeInto(field);
    arrive(model, form);
    draw();
    // The element is looked up again, since a drawing may have replaced it, and the focus has to
    // be on the present one.
    expect([textOf(typing.field), typing.field.getFocusDomRef()]).toEqual([text, document.activeElement]);
    await userEvent.tab();
    // What the user typed wins, even over the newer value that came in between, and the second
    // record stays untouched.
    await expect.poll(() => model.getData()).toEqual([{ x: field.becomes }, { x: field.values[1] }]);
  });

  test("gives way to the newest value on Escape", async () => {
    const { model, field: control } = await typeInto(field);
    model.setProperty("/0/x", field.values[2]);
    // The first closes a list.
    await userEvent.keyboard("{Escape}");
    // The second key is pressed only if the first has not yet brought the newest value back, as it
    // does where no list is open.
    if (textOf(control) !== field.newest) await userEvent.keyboard("{Escape}");
    expect([textOf(control), model.getProperty("/0/x")]).toEqual([field.newest, field.values[2]]);
  });

  test.each<[string, (form: Field, control: Field) => unknown]>([
    ["another context", (form) => form.bindElement("/1")],
    ["a context of its own", (form, control) => control.setBindingContext(form.getModel().getContext("/1"))],
    ["another model", (form) => form.setModel(new JSONModel([{ x: field.values[1] }]))],
    [
      "no binding",
      (_, control) => control.unbindProperty(control.aTextSettings.find((one: string) => control.isBound(one))),
    ],
    ["no place in the page", (form) => form.setVisible(false)],
    ["read-only", (_, control) => lock(control)],
    [
      "read-only after others have changed the value",
      (form, control) => {
        // The newer value arrives between the typing and the lock; the typed text still has to
        // win.
        form.getModel().setProperty("/0/x", field.values[2]);
        lock(control);
      },
    ],
    ["no parent", (form) => form.removeAllItems()],
    ["its end", (form) => form.destroyItems()],
    ["a parent with another record", (form) => moveOn(form, "/1")],
  ])("goes to its record before the field gets %s, and no letter follows", async (_, take) => {
    const { model, form, field: control, changes } = await typeInto(field);
    take(form, control);
    draw();
    // By now the field may be locked, moved or destroyed, but its text has to be in the record for
    // which it was typed, and not in the other.
    await expect.poll(() => model.getData()).toEqual([{ x: field.becomes }, { x: field.values[1] }]);
    // Goes to whatever has the focus now. Neither this letter nor the blur may write to a record
    // again.
    await userEvent.keyboard("9");
    (document.activeElement as HTMLElement).blur();
    // One turn of the event loop, so that a late write would show in the second comparison.
    await new Promise((resolve) => setTimeout(resolve));
    expect(model.getData()).toEqual([{ x: field.becomes }, { x: field.values[1] }]);
    // There was a single change, and the field was still on its first record when it came. The
    // search field raises no such event.
    expect(changes).toEqual(name === "SearchField" ? [] : ["/0"]);
    // Some rows have taken the field out of its box, which then no longer destroys it, and one row
    // has destroyed it already.
    if (!control.bIsDestroyed) control.destroy();
  });
});

// The text of a multi input becomes a token, that of a multi combo box only narrows its list.
describe.each<[string, () => Field, unknown[]]>([
  ["Input", () => new Input({ value: "{x}", showSuggestion: true }), ["mine", "two"]],
  ["ComboBox", () => new ComboBox({ value: "{x}", items: itemsOf("Ant") }), ["mine", "two"]],
  ["MultiInput", () => new MultiInput({ value: "{x}" }), ["", "two"]],
])("on a phone, what is typed into the dialog of the %s goes to its record, too", (_, create, expected) => {
  test.each<[string, (form: Field, field: Field) => unknown]>([
    ["another record comes", (form) => form.bindElement("/1")],
    ["the field becomes read-only", (_, field) => field.setEditable(false)],
  ])("when %s", async (_, take) => {
    actAsPhone();
    const model = new JSONModel([{ x: "" }, { x: "two" }]);
    const field = create();
    const form: Field = show(new VBox({ items: [field] })).setModel(model);
    form.bindElement("/0");
    // A combo box is opened by its method, the other fields by a click.
    if (field.open) field.open();
    else await userEvent.click(field.getFocusDomRef());
    const dialog: Field = field.getPicker?.() ?? field._oSuggestions.popup.control;
    // The dialog is still on its way in.
    await userEvent.keyboard("mine");
    take(form, field);
    draw();
    // The first 9 is typed while the dialog may still be closing, the next one after it has
    // closed. Both come after the move or the lock, so the record keeps mine without them.
    await userEvent.keyboard("9");
    await expect.poll(() => dialog.isOpen()).toBe(false);
    await userEvent.keyboard("9");
    (document.activeElement as HTMLElement).blur();
    expect(model.getData().map(({ x }: { x: string }) => x)).toEqual(expected);
    if (field instanceof MultiInput) expect(field.getTokens().map((token) => token.getText())).toEqual(["mine"]);
  });
});

test.each<[string, () => Field]>([
  ["an Input", () => new Input({ value: { path: "age", type: new Integer() } })],
  ["an Input for numbers", () => new Input({ type: "Number", value: "{age}" })],
  ["a StepInput", () => new StepInput({ value: "{age}" })],
])("what %s refuses is there again with its record, and till then the message model tells of it", async (_, create) => {
  // Both ages are 5, so a move between the records brings no new value that would by itself
  // replace the refused text.
  const model = new JSONModel([{ age: 5 }, { age: 5 }]);
  const input = create();
  const form: Field = show(new VBox({ items: [input] })).setModel(model);
  const manager = vek.ui.getCore().getMessageManager();
  manager.registerObject(form, true);
  // The text shown, the state of the field and the number of messages in the whole message model.
  const state = () => [textOf(input), valueStateOf(input), manager.getMessageModel().getData().length];
  form.bindElement("/0");
  await userEvent.fill(input.getFocusDomRef() as Element, "x");
  form.bindElement("/1");
  // The second record looks untouched, but the message of the first is still counted, since its
  // entry is not settled.
  expect(state()).toEqual(["5", "None", 1]);
  form.bindElement("/0");
  expect(state()).toEqual(["x", "Error", 1]);
  form.bindElement("/1");
  // A newer age settles the refused entry of the first record while the field shows the second:
  // the message goes at once, and x does not come back.
  model.setProperty("/0/age", 6);
  expect(state()).toEqual(["5", "None", 0]);
  form.bindElement("/0");
  expect(state()).toEqual(["6", "None", 0]);
});

test.each<[string, () => Field]>([
  ["a field's own path", () => new VBox({ items: [new Input({ value: "{customer/name}" })] })],
  ["a box", () => new VBox({ items: [new Input({ value: "{name}" })] }).bindElement("customer")],
])("what is typed for an order's customer outlasts polls, and reaches no other customer: %s", async (_, create) => {
  // The order has the same id throughout, and both customers are called Ann. Only the customer's
  // own id tells that somebody else has come.
  const order = (id: number) => ({ id: 1, customer: { id, name: "Ann" } });
  // The order is reached once by a fixed path and once as an entry of a list, behind another
  // order.
  for (const [path, dataOf] of [
    ["/order", (id: number) => ({ order: order(id) })],
    ["/orders/1", (id: number) => ({ orders: [{ id: 7 }, order(id)] })],
  ] as const) {
    const model = new JSONModel(dataOf(3));
    const box = create();
    const [input] = box.getItems();
    show(new VBox({ items: [box] }).setModel(model)).bindElement(path);
    await userEvent.click(input.getFocusDomRef());
    await userEvent.keyboard("{End}!");
    // New objects with the same ids are still the same customer, so typing goes on after the first
    // mark.
    model.setData(dataOf(3));
    await userEvent.keyboard("?");
    expect(textOf(input)).toBe("Ann!?");
    // With customer 4 the typed text has lost its record: Enter must write nothing, and the field
    // shows the name from the model.
    model.setData(dataOf(4));
    await userEvent.keyboard("{Enter}");
    expect([textOf(input), model.getData()]).toEqual(["Ann", dataOf(4)]);
  }
});

test.each<[string, (value: `{${string}}`) => Field]>([
  ["Input", (value) => new Input({ value })],
  ["ComboBox", (value) => new ComboBox({ value, items: itemsOf("12") })],
  ["SearchField", (value) => new SearchField({ value })],
  ["StepInput", (value) => new StepInput({ value })],
  ["SmartField", (value) => new SmartField({ value })],
])("what is typed into a %s does not reach the record that has come to its place", async (_, create) => {
  const model = new JSONModel({ rows: [{ id: 1, x: 10 }] });
  show(create("{/rows/0/x}")).setModel(model).focus();
  await userEvent.keyboard("1");
  // The new record is put in front, so the path /rows/0 now means id 2, and the record that was
  // being edited has moved to /rows/1.
  const rows = [{ id: 2, x: 20 }, ...structuredClone(model.getProperty("/rows"))];
  model.setProperty("/rows", rows);
  // The 2, the Enter and the Tab are three occasions for a field to write its text to the path it
  // is bound to.
  await userEvent.keyboard("2{Enter}{Tab}");
  expect(model.getProperty("/rows/0")).toEqual({ id: 2, x: 20 });
});

test("who has to unlock the app in the middle of a number goes on typing it", async () => {
  const model = new JSONModel({ weight: 5 });
  // This type writes 12 as 12.000. If the loss of focus committed and reformatted the text, the 5
  // would land behind the zeros instead of making 125.
  const type = new Float({ minFractionDigits: 3 });
  const input = show(new Input({ value: { path: "/weight", type } }).setModel(model));
  const field = input.getFocusDomRef() as HTMLInputElement;
  const page = field.closest("body > *") as HTMLElement;
  await userEvent.fill(field, "12");
  // An inert page loses the focus although the user has not left the field. The test waits until
  // the body has it, and one turn more for work put off by the blur.
  page.inert = true;
  await expect.poll(() => document.activeElement).toBe(document.body);
  await new Promise((resolve) => setTimeout(resolve));
  page.inert = false;
  field.focus();
  await userEvent.keyboard("5{Tab}");
  await expect.poll(() => model.getProperty("/weight")).toBe(125);
});

test.each([
  ["4", "000{Tab}"],
  ["4", "000{Escape}"],
  ["", "4000{Tab}"],
])(
  "a message that comes up after '%s' lets a number be written to its end, and keeps it: %s",
  async (before, after) => {
    const model = new JSONModel({ x: "20", y: "30" });
    const fields = ["{/x}", "{/y}"].map((value) => new Input({ value }));
    show(new VBox({ items: fields }).setModel(model));
    await userEvent.click(fields[0].getFocusDomRef() as Element);
    // The first part of the number is in the second field before the message opens; in the last
    // row that part is empty, and only the old text is selected.
    await userEvent.keyboard(`25{Tab}{Control>}a{/Control}${before}`);
    MessageBox.error("There is no connection.");
    // The message is up already, but these digits still belong to the field: 4 and 000 have to
    // meet as 4000.
    await userEvent.keyboard(after);
    expect(model.getProperty("/y")).toBe("4000");
    // The key that ended the number has only now passed the focus to the message. Escape, too,
    // ended the entry without closing the message.
    await expect.poll(() => document.activeElement?.closest("[role=alertdialog]")).toBeTruthy();
    InstanceManager.closeAllDialogs();
    // Waits until the message is gone, so that it cannot take the focus in the next test.
    await expect.poll(() => document.querySelector("[role=alertdialog]")).toBeNull();
  },
);

test.each([
  ["comes up between a click into a field and its first letter lets it be written", 0, "4000"],
  ["has had the focus for a while is not answered by a text that is meant for the field clicked before", 2500, "20"],
])("a message that %s", async (_, wait, expected) => {
  const model = new JSONModel({ x: "20" });
  const field = show(new Input({ value: "{/x}" }).setModel(model));
  const answers: unknown[] = [];
  // Three clicks select the old text, so that the first digit replaces 20.
  await userEvent.tripleClick(field.getFocusDomRef() as Element);
  MessageBox.error("There is no connection.", { onClose: (answer) => answers.push(answer) });
  await new Promise((resolve) => setTimeout(resolve, wait));
  // A space presses the button that has the focus, which would answer the message. In the first
  // row it goes into the field, and Backspace removes it there; in the second row it must have no
  // effect at all.
  await userEvent.keyboard("4000 {Backspace}");
  expect([(field.getFocusDomRef() as HTMLInputElement).value, answers]).toEqual([expected, []]);
  InstanceManager.closeAllDialogs();
  await expect.poll(() => document.querySelector("[role=alertdialog]")).toBeNull();
});

test("what is typed right after a press in a field goes to the dialog that this opens, as on a phone", async () => {
  actAsPhone();
  const box = show(new MultiComboBox({ items: itemsOf("one", "two") }));
  await userEvent.click(box.getFocusDomRef() as Element);
  // The letters follow the click without a wait for the dialog, and both have to arrive in its
  // input.
  await userEvent.keyboard("tw");
  expect((document.activeElement as HTMLInputElement).value).toBe("tw");
  expect(document.activeElement?.closest("[role=dialog]")).toBeTruthy();
});

test("a number is written to its end behind a message also if its form is drawn anew meanwhile", async () => {
  const model = new JSONModel({ x: "30" });
  const field = new Input({ value: "{/x}" });
  const form = show(new VBox({ items: [field] }).setModel(model));
  await userEvent.click(field.getFocusDomRef() as Element);
  await userEvent.keyboard("{Control>}a{/Control}4");
  MessageBox.error("There is no connection.");
  await userEvent.keyboard("0");
  // Replaces the element of the field while the message is up. The number is then made of three
  // pieces: 4 before the message, 0 before the drawing and 00 after it.
  form.rerender();
  await userEvent.keyboard("00{Tab}");
  expect(model.getProperty("/x")).toBe("4000");
  InstanceManager.closeAllDialogs();
  await expect.poll(() => document.querySelector("[role=alertdialog]")).toBeNull();
});

test("a new attempt at a refused entry outlasts the same data", async () => {
  const model = new JSONModel({ age: 5 });
  const input = show(new Input({ value: { path: "/age", type: new Integer() } }).setModel(model));
  for (const text of ["x", "y"]) {
    // In the second round this commits x, which the type refuses. Then y is typed over it as a new
    // attempt, and the refresh with the same 5 may bring back neither x nor 5.
    await userEvent.keyboard("{Enter}");
    await userEvent.fill(input.getFocusDomRef() as Element, text);
    model.refresh(true);
  }
  expect(textOf(input)).toBe("y");
});

test.each<[string, () => Field, string, unknown]>([
  ["text", () => new Input({ value: { path: "x", mode: "OneWay" } }), "value", "mine"],
  ["tick", () => new CheckBox({ selected: { path: "x", mode: "OneWay" } }), "selected", true],
])("a %s that the model does not take is not shown for the next record", (_, create, name, own) => {
  // Neither record has an x, so the binding sees no difference between them, and yet the field's
  // own value has to go.
  const model = new JSONModel([{}, {}]);
  const field = create();
  const form: Field = show(new VBox({ items: [field] })).setModel(model);
  form.bindElement("/0");
  const before = field.getProperty(name);
  field.setProperty(name, own);
  form.bindElement("/1");
  expect(field.getProperty(name)).toBe(before);
});

test.each<[string, (settings: object) => Field]>([
  ["select", (settings) => new Select(settings)],
  ["combo box", (settings) => new ComboBox(settings)],
])("what the user chooses in a %s and the model does not take is not shown for the next record", async (_, create) => {
  // The keys are equal in both records, so the move alone gives the list no new key to show.
  const model = new JSONModel([{ x: "one" }, { x: "one" }]);
  const field = create({ selectedKey: { path: "x", mode: "OneWay" }, items: itemsOf("One", "Two") });
  const form: Field = show(new VBox({ items: [field] }).bindElement("/0")).setModel(model);
  draw();
  field.focus();
  await userEvent.keyboard("{ArrowDown}{Enter}");
  // Read before the move, as proof that the choice was made at all.
  const shown = [field.getSelectedKey()];
  form.bindElement("/1");
  expect([...shown, field.getSelectedKey()]).toEqual(["two", "one"]);
});

// What changes about the page with the field.
test.each<[string, (field: Control, above: Control, below: Control) => void]>([
  ["something above it", (_, above) => above.invalidate()],
  [
    "all around it, and something below changes it once more",
    (field, above, below) => {
      // This box stands after the field, so its drawing asks for the field again when the field
      // may have had its turn in the same round.
      below.addDelegate({ onBeforeRendering: () => field.invalidate() });
      above.getParent()?.invalidate();
    },
  ],
])("half-typed text and its cursor outlast a drawing of the field and of %s", async (_, change) => {
  for (const field of [new DatePicker(), new MaskInput({ mask: "999-999" })]) {
    const [above, below] = [new CheckBox(), new CheckBox()];
    show(new VBox({ items: [above, field, below] }));
    field.focus();
    // One step to the left takes the cursor away from the end, so that it cannot be right there by
    // chance.
    await userEvent.keyboard("123{ArrowLeft}");
    // Reads from the element that has the focus, so a lost focus fails the test as well as a
    // changed text or cursor.
    const read = () => {
      const { id, value, selectionStart } = document.activeElement as HTMLInputElement;
      return [id, value, selectionStart];
    };
    const before = read();
    change(field, above, below);
    field.invalidate();
    draw();
    expect(read()).toEqual(before);
  }
});
