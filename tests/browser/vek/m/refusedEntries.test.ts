import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import MaskInput from "vek/m/MaskInput";
import StepInput from "vek/m/StepInput";
import VBox from "vek/m/VBox";
import findRefusedField from "vek/ui/comp/findRefusedField";
import JSONModel from "vek/ui/model/json/JSONModel";
import Decimal from "vek/ui/model/odata/type/Decimal";
import Integer from "vek/ui/model/type/Integer";
import TextType from "vek/ui/model/type/String";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { connect } from "../ui/model/odata/v2/shop";
import { type Any, connect as connectV4, until } from "../ui/model/odata/v4/company";
import { showFirst } from "./fieldHelpers";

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

test("whoever saves finds a refused range that `from` and `to` would have got, and it comes back with its record", async () => {
  const field = new DateRangeSelection({ from: "{x/from}", to: "{x/to}" });
  const { form } = showFirst(field, {}, {});
  await userEvent.fill(field.getFocusDomRef() as Element, "soon");
  const found = [await findRefusedField(form)];
  form.bindElement("/1");
  found.push(await findRefusedField(form));
  form.bindElement("/0");
  found.push(await findRefusedField(form));
  expect(found).toEqual([field, undefined, field]);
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

test("who leaves a field hears that the entry is refused, and why, but not again when its record comes back", async () => {
  const field = new Input({ value: { path: "count", type: new Integer() } });
  const model = new JSONModel({ rows: [{ count: 1 }, { count: 2 }] });
  const form = show(
    new VBox({ items: [new Label({ text: "Count", labelFor: field }), field, new Input()] }).setModel(model),
  );
  vek.ui.getCore().getMessageManager().registerObject(form, true);
  form.bindElement("/rows/0");
  const heard = () => field.getDomRef()?.querySelector("[role=status]")?.textContent;
  await userEvent.fill(field.getFocusDomRef() as Element, "none");
  await userEvent.keyboard("{Enter}");
  await expect.poll(heard).toBeUndefined();
  await userEvent.keyboard("!");
  await userEvent.tab();
  await expect.poll(heard).toMatch(/^Count.*: Enter a whole number/);
  form.bindElement("/rows/1").bindElement("/rows/0");
  expect(field.getValue()).toBe("none!");
  field.invalidate();
  draw();
  expect(heard()).toBeUndefined();
});

test("a record without a name of its own is told by its key, and not by that of another", async () => {
  const { model } = connect({ defaultBindingMode: "TwoWay" });
  const field = new Input({ value: { path: "Price", type: new Integer() } });
  const form = show(new VBox({ items: [field] }).setModel(model));
  const manager = vek.ui.getCore().getMessageManager();
  manager.registerObject(form, true);
  const parameters = { select: "SupplierID,ID,Price" };
  form.bindElement({ path: "/Products(2)", parameters });
  await expect.poll(() => field.getValue()).not.toBe("");
  await userEvent.fill(field.getFocusDomRef() as Element, "none");
  await userEvent.tab();
  form.bindElement({ path: "/Products(3)", parameters });
  const told = () => manager.getMessageModel().getData();
  await expect.poll(() => told().map(({ message }) => message?.split(":")[0])).toEqual(['ID "2"']);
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

test.each<[string, () => Any, string, string]>([
  ["Input", () => new Input({ value: "{Age}" }), "many", "{Escape}"],
  ["DatePicker", () => new DatePicker({ value: "{Name}" }), "soon", "{Escape}"],
  ["DateRangeSelection", () => new DateRangeSelection({ value: "{Name}" }), "soon", "{Backspace}"],
  ["MaskInput", () => new MaskInput({ value: "{Name}", mask: "99-99" }), "7", "{Escape}"],
])(
  "%s: what was refused stays marked if its record is read while the user types on, and takes that back",
  async (...row) => {
    const [, create, text, takeBack] = row;
    const field = create();
    const { model, service } = connectV4();
    await service.call("edit", "EMPLOYEES('1')", { Name: null });
    const form = show(new VBox({ items: [field] }).setModel(model));
    vek.ui.getCore().getMessageManager().registerObject(form, true);
    const read = async () => {
      form.bindElement("/EMPLOYEES('1')");
      await until(() => expect(field.getBinding("value").getValue()).not.toBe(undefined));
    };
    await read();
    await userEvent.fill(field.getFocusDomRef(), text);
    await userEvent.keyboard("{Enter}8");
    await read();
    await userEvent.keyboard(`${takeBack}{Tab}`);
    expect([await findRefusedField(form), field.getValueState()]).toEqual([field, "Error"]);
  },
);

test.each([DatePicker, DateRangeSelection])(
  "what is no date reaches no record, however often it is left: %o",
  async (Field) => {
    const model = new JSONModel({ date: null });
    const field = show(new Field({ value: "{/date}" }).setModel(model));
    vek.ui.getCore().getMessageManager().registerObject(field, true);
    await userEvent.fill(field.getFocusDomRef() as Element, "soon");
    await userEvent.keyboard("{Enter}8{Backspace}{Tab}");
    expect([model.getData(), field.getValueState()]).toEqual([{ date: null }, "Error"]);
  },
);

test("a step that takes the place of a text that is no number leaves nothing refused", async () => {
  const field = new StepInput({ value: "{x}" });
  const { form, stored } = showFirst(field, 4);
  const manager = vek.ui.getCore().getMessageManager();
  manager.registerObject(form, true);
  await userEvent.fill(field.getFocusDomRef() as Element, "x");
  await userEvent.click(field._getDecrementButton().getDomRef() as Element);
  const messages = manager.getMessageModel().getData();
  expect([await findRefusedField(form), stored(), messages]).toEqual([undefined, [3], []]);
});
