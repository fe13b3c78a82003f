/*
 * Checks in a real browser what a smart field shows, what it accepts from the user and what it
 * does with a text it refuses. Some fields take their type from a service's metadata, others from
 * settings given directly. Where records change, a refused or unfinished text belongs to the
 * record it was typed for: it vanishes with another record, returns with its own and ends when
 * that record is reset or removed. Most steps set a value or type a text, draw, and compare the
 * field with its model.
 */
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import type ComboBox from "vek/m/ComboBox";
import type Input from "vek/m/Input";
import Table from "vek/m/Table";
import Text from "vek/m/Text";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import Group from "vek/ui/comp/smartform/Group";
import GroupElement from "vek/ui/comp/smartform/GroupElement";
import SmartForm from "vek/ui/comp/smartform/SmartForm";
import type Context from "vek/ui/model/Context";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { startPurchasing } from "../../../../odata/purchasing";
import { draw, own, show } from "../../../show";
import { column, rowNodes, showGrid } from "../table/grid";

/**
 * Builds a form with one labelled group and one field per name, neither shown nor bound, so that a
 * test can choose when model, record and edit mode come.
 */
const formOf = (...names: string[]) =>
  new SmartForm({
    groups: [
      new Group({
        label: "Order",
        groupElements: names.map((name) => new GroupElement({ elements: [new SmartField({ value: `{${name}}` })] })),
      }),
    ],
  });

test("a form follows the metadata and writes only what the user enters", async () => {
  const { model, order } = startPurchasing();
  const form = show(formOf("Title", "Plant", "DeliveryDate", "IsUrgent", "Total").setModel(model));
  const [first, second] = await Promise.all([order(20391), order(20452)]);
  form.setBindingContext(first);
  // In display mode the plant appears by its name, the flag as a word and the total with its
  // currency. The pattern skips what stands between these fields.
  await expect
    .poll(() => form.getDomRef()?.textContent)
    .toMatch(/TitleSteel coils.*PlantGhent.*UrgentNoTotal276,960.00 DKK/);

  form.setEditable(true).setBindingContext(second);
  await expect.element(page.getByRole("textbox", { name: "Title" })).toHaveValue("Hydraulic seals");
  await expect.element(page.getByRole("textbox", { name: "Title" })).toBeRequired();
  const plant = page.getByRole("textbox", { name: "Plant" });
  await expect.element(plant).toHaveValue("Ghent");
  await plant.fill("Atlantis");
  await userEvent.tab();
  expect(form.getSmartFields().map((field) => field.checkClientError())).toEqual([false, true, false, false, false]);
  // Resolves in both cases instead of rejecting, so that a refused save can be compared like a
  // successful one.
  const save = () =>
    new Promise((end) => model.submitChanges({ success: () => end("saved"), error: () => end("refused") }));
  expect(await save()).toBe("refused");
  // "Atlantis" was typed for the second order. With the first one shown, the plant is "Ghent"
  // again, without a mark, and the same save goes through.
  form.setBindingContext(first);
  await expect.element(plant).toHaveValue("Ghent");
  expect(await save()).toBe("saved");
  expect([form.getSmartFields()[1].getValueState(), model.hasPendingChanges()]).toEqual(["None", false]);

  await plant.fill("Lyon");
  await page.getByLabelText("Delivery date").fill("Mar 4, 2031");
  await page.getByRole("checkbox", { name: "Urgent" }).click();
  // The plant is stored by its key, not the name that was typed, and the date as midnight in UTC,
  // whatever the browser's time zone.
  expect(first.getObject()).toMatchObject({ Plant: "LYON", DeliveryDate: new Date("2031-03-04Z"), IsUrgent: true });
  expect(own(form.clone()).getFormContainers()[0].getFormElements()).toHaveLength(5);
});

test("after a change of language, a number is shown and read in the new one", async () => {
  const { model, read } = startPurchasing();
  const path = "/Items(OrderID='PO-20391',Position=10,IsActiveEntity=true)";
  // Both the metadata and the item are there before the form is bound, so the price can be shown
  // with its format.
  await Promise.all([model.getMetaModel().loaded(), read(path)]);
  show(formOf("Price").setEditable(true).setModel(model).setBindingContext(model.getContext(path)));
  const price = page.getByRole("textbox", { name: "Price" });
  await expect.element(price).toHaveValue("8,450.00");
  const configuration = vek.ui.getCore().getConfiguration();
  const language = configuration.getLanguage();
  // The language applies to the whole page, so it has to be put back even if the test fails, or
  // later tests would read numbers in German.
  onTestFinished(() => void configuration.setLanguage(language));
  configuration.setLanguage("de");
  await expect.element(price).toHaveValue("8.450,00");
  // In German the dot groups and the comma starts the decimals, so this is 1234.5. The model gets
  // it as a string with a dot, independent of the language.
  await price.fill("1.234,5");
  await userEvent.tab();
  expect(model.getProperty(`${path}/Price`)).toBe("1234.5");
});

test.each<[string, (form: SmartForm, record: Context) => void]>([
  [
    "the editing ends",
    (form) => {
      // Drawing in between makes the form really appear in display mode. Otherwise the two
      // switches could fall into one rendering and the fields would not notice that editing ended.
      form.setEditable(false);
      draw();
      form.setEditable(true);
    },
  ],
  ["its changes are discarded", (_, record) => (record.getModel() as ODataModel).resetChanges([record.getPath()])],
])("what is refused is there again with its record, beside no other value's name, until %s", async (_, end) => {
  // Refuses one text per field on the first order, visits the second order and comes back, and
  // then lets the given ending clear the texts.
  const { model, order } = startPurchasing();
  const [first, second] = await Promise.all([order(20391), order(20452)]);
  const form = show(formOf("SupplierID", "Plant", "DeliveryDate", "Title"));
  form.setEditable(true).setModel(model).setBindingContext(first);
  draw();
  const fields = form.getSmartFields();
  // Draws first, so that pending changes have reached the DOM before the texts and states are
  // read.
  const state = () => {
    draw();
    return fields.map((field) => [(field.getFocusDomRef() as HTMLInputElement).value, field.getValueState()]);
  };
  const name = () => (fields[0].getInnerControls()[0] as Input).getDescription();
  await expect.poll(name).toBe("Nordhavn Steel");
  // Each text fails for its own reason, in the order of the fields: an unknown supplier, an
  // unknown plant, a text that is no date, and nothing in a field that needs a value.
  const entries = ["Nobody", "Atlantis", "soon", ""];
  for (const [index, text] of entries.entries()) {
    await userEvent.fill(fields[index].getFocusDomRef() as Element, text);
    (document.activeElement as HTMLElement).blur();
  }
  const refused = entries.map((text) => [text, "Error"]);
  // The name beside the supplier has to go as well, or "Nobody" would stand next to "Nordhavn
  // Steel".
  await expect.poll(() => [state(), name()]).toEqual([refused, ""]);
  form.setBindingContext(second);
  expect(state().map(([, type]) => type)).toEqual(["None", "None", "None", "None"]);
  await expect.poll(name).toBe("Brisa Polymers");
  form.setBindingContext(first);
  expect([state(), name()]).toEqual([refused, ""]);
  // Resets the other order, whose changes have nothing to do with the refused texts. These must
  // survive it.
  model.resetChanges([second.getPath()]);
  expect([state(), name()]).toEqual([refused, ""]);

  end(form, first);
  // After the ending no field is marked, and the last one, which had been emptied, shows the
  // order's title again.
  expect(state().map(([text, type]) => [type, text === first.getProperty("Title")])).toEqual([
    ["None", false],
    ["None", false],
    ["None", false],
    ["None", true],
  ]);
  await expect.poll(name).toBe("Nordhavn Steel");
  expect(model.hasPendingChanges()).toBe(false);
});

test("a table's column names the fields in its cells", async () => {
  // The field has no label of its own, so the name it is found by can come only from the column's
  // header.
  const cells = [new SmartField({ value: "4" })];
  const columns = [new Column({ header: new Text({ text: "Quantity" }) })];
  show(new Table({ columns, items: new ColumnListItem({ cells }) }));
  await expect.element(page.getByRole("textbox", { name: "Quantity" })).toHaveValue("4");
});

test("a grid with fields isn't drawn anew while it scrolls, which would end a finger's swipe", () => {
  const { table } = showGrid(60, { columns: [column("name", { template: new SmartField({ value: "{name}" }) })] });
  // Attached after the grid was first shown, so it counts just the renderings that scrolling
  // causes, and there must be none.
  const drawn = vi.fn();
  table.addEventDelegate({ onAfterRendering: drawn });
  table.setFirstVisibleRow(20);
  draw();
  const fields = rowNodes(table).map((row) => row.querySelector("input")?.value);
  // The four visible rows show the records 20 to 23, which means the existing fields got new
  // values in place.
  expect([fields, drawn.mock.calls.length]).toEqual([["n20", "n21", "n22", "n23"], 0]);
});

test("without metadata the field's own type holds", async () => {
  const model = new JSONModel({ count: "" });
  const valid: unknown[] = [];
  // A JSON model brings no metadata, so the type named here decides how a text is read and shown.
  const field = new SmartField({ value: "{/count}", jsontype: "Integer" });
  show(field.attachChange((event) => valid.push(event.getParameter("valid")))).setModel(model);
  draw();
  for (const text of ["1,200", "many"]) {
    await userEvent.fill(field.getFocusDomRef() as Element, text);
    await userEvent.keyboard("{Enter}");
  }
  // Both entries are announced as changes, the first as valid and the second not. "1,200" is
  // stored as the number 1200, and "many" leaves that number alone.
  expect([valid, model.getProperty("/count"), field.getValueState()]).toEqual([[true, false], 1200, "Error"]);
});

test("a text that is no value stays and is marked, also if another value has come while it was typed", async () => {
  const model = new JSONModel({ count: 5 });
  const field = show(new SmartField({ value: "{/count}", jsontype: "Integer" }).setModel(model));
  const input = field.getFocusDomRef() as HTMLInputElement;
  await userEvent.fill(input, "many");
  // A new value arrives before the field is left. It must not replace the user's text, which is
  // then refused and stays visible with its mark.
  model.setProperty("/count", 6);
  await userEvent.tab();
  expect([input.value, field.getValueState()]).toEqual(["many", "Error"]);
});

test("what is typed is stored also if it means the value from before, which the app has changed meanwhile", async () => {
  const model = new JSONModel({ count: 1200 });
  const field = show(new SmartField({ value: "{/count}", jsontype: "Integer" }).setModel(model));
  const input = field.getFocusDomRef() as HTMLInputElement;
  // Means the same number that the model held at the start. Once the app has stored 6, comparing
  // with that old value would wrongly take the entry for no change; it has to be written, and is
  // then shown as "1,200".
  await userEvent.fill(input, "1200");
  model.setProperty("/count", 6);
  await userEvent.tab();
  expect([model.getProperty("/count"), input.value]).toEqual([1200, "1,200"]);
});

test("a field tells that its record holds nothing only once there is a record", () => {
  const field = show(new SmartField({ value: "{note}", editable: false }));
  const shown = () => {
    draw();
    return field.getDomRef()?.textContent;
  };
  // Collects the text in three stages: without a model, with a model but no record, and with a
  // record whose note is null. The dash for an empty value belongs to the last stage alone.
  const texts = [shown()];
  field.setModel(new JSONModel({ note: null }));
  texts.push(shown());
  field.bindElement("/");
  expect([...texts, shown()]).toEqual(["", "", "–"]);
});

test("an amount can be pasted with its unit, and not with another one until the record has that", async () => {
  // Describes the property by hand, so the field knows its type and its two decimals without a
  // service.
  const property = { name: "Total", type: "Edm.Decimal", scale: "2" };
  const field = show(
    new SmartField({ value: "7.00", unit: "EUR" }).data("configdata", { configdata: { property: { property } } }),
  );
  const results: unknown[] = [];
  // The field's unit is accepted by code or by symbol, and trailing zeros are dropped: "1,234.50
  // EUR" gives "1234.5". Another currency and a third decimal are refused, and both leave the
  // "99.5" from the second entry.
  for (const text of ["1,234.50 EUR", "€99.50", "99.50 USD", "99.505"]) {
    await userEvent.fill(field.getFocusDomRef() as Element, text);
    await userEvent.keyboard("{Enter}");
    results.push([field.getValue(), field.getValueState()]);
  }
  expect(results).toEqual([
    ["1234.5", "None"],
    ["99.5", "None"],
    ["99.5", "Error"],
    ["99.5", "Error"],
  ]);

  // Refused at first because the field's unit is EUR. When the unit becomes USD, the text that was
  // left standing is taken as 5 without being typed again.
  await userEvent.fill(field.getFocusDomRef() as Element, "5 USD");
  await userEvent.keyboard("{Enter}");
  field.setUnit("USD");
  await expect.poll(() => [field.getValue(), field.getValueState()]).toEqual(["5", "None"]);
});

// With three digits after the separator, "12.500 €" could mean twelve and a half or, in another
// notation, twelve thousand five hundred, so it is refused although the scale allows three
// decimals. Without a currency, or with KWD, which has three decimals itself, the same digits give
// 12.5. A unit other than the field's, as in "5 kg" for g, is refused too.
test.each([
  ["de", "3", "EUR", "12,500 €", "7.000"],
  ["en", "3", "EUR", "EUR 12.500", "7.000"],
  ["en", undefined, "EUR", "12.500 €", "7.000"],
  ["en", "3", "EUR", "12.50 €", "12.5"],
  ["en", "3", "EUR", "12.500", "12.5"],
  ["en", "3", "KWD", "12.500 KWD", "12.5"],
  ["en", "3", "KG", "12.500 kg", "12.5"],
  ["en", "3", "g", "5 kg", "7.000"],
  // What the field shows can be copied back.
  ["en", "3", "EUR", "7.000 EUR", "7"],
])("in %s, with a scale of %s and %s, '%s' gives %s", async (locale, scale, unit, typed, stored) => {
  const configuration = vek.ui.getCore().getConfiguration();
  onTestFinished(() => void configuration.setFormatLocale(""));
  configuration.setFormatLocale(locale);
  const property = { name: "Total", type: "Edm.Decimal", scale };
  const configdata = { configdata: { property: { property } } };
  const field = show(new SmartField({ value: "7.000", unit }).data("configdata", configdata));
  await userEvent.fill(field.getFocusDomRef() as Element, typed);
  await userEvent.keyboard("{Enter}");
  // A refusal shows in the starting value "7.000" being kept. An accepted 7 is stored as "7", so
  // the last row can't be mistaken for one.
  expect([field.getValue(), field.getValueState()]).toEqual([stored, stored === "7.000" ? "Error" : "None"]);
});

test("a suggestion gives its key, and an answer in between leaves half-typed text alone", async () => {
  const { model, order } = startPurchasing();
  const context = await order(20391);
  show(formOf("SupplierID").setEditable(true).setModel(model).setBindingContext(context));
  const input = page.getByLabelText("Supplier").first();
  await input.fill("okuda el");
  // Forces all bindings to update, as an answer of the service would. The half-typed text must not
  // give way to the stored supplier.
  model.checkUpdate(true);
  await expect.element(input).toHaveValue("okuda el");
  await page.getByRole("option", { name: "Okuda Electronics" }).click();
  // Choosing an entry puts its key into the input, and leaving the field afterwards must keep that
  // key for the record.
  await expect.element(input).toHaveValue("S-1040");
  await userEvent.tab();
  expect(context.getProperty("SupplierID")).toBe("S-1040");
});

test("what is typed before the value lists have come stays, and is taken once they are there", async () => {
  const { model, order, service } = startPurchasing();
  const context = await order(20391);
  // Holds the answers before the form is built, so that the value list can't arrive ahead of the
  // typing. Each call makes a new form for the same order.
  const enter = async (name: string, typed: string, held: string) => {
    await service.holdAll(held);
    const form = show(formOf(name).setEditable(true).setModel(model).setBindingContext(context));
    const [field] = form.getSmartFields();
    await userEvent.fill(field.getFocusDomRef() as Element, typed);
    return field;
  };

  // The field isn't left here. When the list arrives, "Ly" has to stay as it is and not be
  // completed to an entry or overwritten.
  const plant = await enter("Plant", "Ly", "GET Plants");
  await service.release();
  await expect.poll(() => (plant.getInnerControls()[0] as ComboBox).getItems().length).toBeGreaterThan(1);
  expect((plant.getFocusDomRef() as HTMLInputElement).value).toBe("Ly");

  // Here the field is left while the answer is held. It counts as an error until then, and the
  // release alone turns the name into its key and clears the mark.
  for (const [name, typed, key, held] of [
    ["Plant", "Lyon", "LYON", "GET Plants"],
    ["SupplierID", "Okuda Electronics", "S-1040", "'okuda"],
  ]) {
    const field = await enter(name, typed, held);
    await userEvent.tab();
    expect(field.getValueState()).toBe("Error");
    await service.release();
    await expect.poll(() => [field.getValue(), field.getValueState()]).toEqual([key, "None"]);
  }
});

test("a new record isn't told as saved without what it needs, also if nobody has touched that", async () => {
  const { model, order } = startPurchasing();
  // The order isn't used. Waiting for it makes sure that the service has answered before the new
  // record is created.
  await order(20391);
  const draft = model.createEntry("/Orders", { properties: {} }) as Context;
  const form = show(formOf("SupplierID", "Note").setEditable(true).setModel(model).setBindingContext(draft));
  const outcome = new Promise((resolve) =>
    model.submitChanges({ success: () => resolve("saved"), error: () => resolve("left") }),
  );
  const marks = () => form.getSmartFields().map((field) => field.getValueState());
  // The supplier is required and gets its mark through the attempt to save, without being touched.
  // The note may stay empty and isn't marked.
  expect([await outcome, marks()]).toEqual(["left", ["Error", "None"]]);
});

test("what was refused for a new record, or is still being checked, goes with the record", async () => {
  const { model, order, service } = startPurchasing();
  await order(20391);
  const draft = model.createEntry("/Orders", { properties: {} }) as Context;
  const form = show(formOf("DeliveryDate", "SupplierID").setEditable(true).setModel(model).setBindingContext(draft));
  const inputs = form.getSmartFields().map((field) => field.getFocusDomRef() as HTMLInputElement);
  await userEvent.fill(inputs[0], "soon");
  await service.holdAll("'okuda");
  // Its check can't end while the answers are held, so the two fields stand for the two cases: one
  // text already refused, the other still open.
  await userEvent.fill(inputs[1], "Okuda Electronics");
  await userEvent.tab();
  const refused = () => form.getSmartFields().map((field) => field.checkClientError());
  expect(refused()).toEqual([true, true]);
  // Takes the draft away together with both entries. The answer released next has no record left
  // to write to, and the inputs must end up empty.
  model.remove(draft.getPath());
  await service.release();
  await expect
    .poll(() => [refused(), inputs.map(({ value }) => value)])
    .toEqual([
      [false, false],
      ["", ""],
    ]);
  // An error rejects the promise and fails the test, so nothing of the removed draft may still
  // hold back a save.
  await new Promise((success, error) => model.submitChanges({ success, error }));
});

test.each([
  ["a lock", (field: SmartField) => field.setEditable(false), "Okuda Electronics"],
  ["an edit that is taken back", () => userEvent.keyboard("{Backspace}{Tab}"), "S-1040"],
])("a name that was accepted while the user typed on is shown after %s", async (_, end, shown) => {
  const { model, order, service } = startPurchasing();
  const [field] = show(
    formOf("SupplierID")
      .setEditable(true)
      .setModel(model)
      .setBindingContext(await order(20391)),
  ).getSmartFields();
  await service.holdAll("'okuda");
  await userEvent.fill(field.getFocusDomRef() as Element, "Okuda Electronics");
  // Enter starts the check of the full name, and the "x" makes the text differ from it before the
  // answer comes. The key is then stored while the input still shows the longer text.
  await userEvent.keyboard("{Enter}x");
  await service.release();
  await expect.poll(() => field.getValue()).toBe("S-1040");
  await end(field);
  draw();
  // A locked field has no input, so its plain text is read instead. It shows the supplier's name,
  // whereas the editable field shows the key.
  const text = () => field.getDomRef()?.querySelector("input")?.value ?? field.getDomRef()?.textContent;
  await expect.poll(text).toContain(shown);
});

test("a drop-down that is hidden while it completes a text to its former choice shows that choice again", async () => {
  const { model, order } = startPurchasing();
  const form = formOf("Plant").setEditable(true).setModel(model);
  const [field] = show(form.setBindingContext(await order(20391))).getSmartFields();
  const input = () => field.getFocusDomRef() as HTMLInputElement;
  await expect.poll(() => input()?.value).toBe("Ghent");
  await userEvent.click(input());
  // Selects everything and types "Gh", which the drop-down completes to "Ghent", the choice it
  // already had. Hiding the field interrupts it before this is confirmed.
  await userEvent.keyboard("{Control>}a{/Control}Gh");
  field.setVisible(false);
  draw();
  // The field has to be really gone from the page before it is shown again, or the old input with
  // its unfinished text might simply live on.
  await expect.poll(() => field.getDomRef()).toBeNull();
  field.setVisible(true);
  draw();
  expect(input().value).toBe("Ghent");
});

// Both values mean half past nine: 34,200,000 milliseconds are 9.5 hours, and months count from 0,
// so 2 is March.
test.each([
  ["Edm.Time", { __edmType: "Edm.Time", ms: 34_200_000 }],
  ["Edm.DateTimeOffset", new Date(2031, 2, 4, 9, 30)],
])("what a field of %s shows can be typed again", async (type, value) => {
  const field = show(
    new SmartField()
      .setValue(value)
      .data("configdata", { configdata: { property: { property: { name: "At", type } } } }),
  );
  const input = field.getFocusDomRef() as HTMLInputElement;
  const text = input.value;
  expect(text).toContain("9:30");
  // Empties the field, so that the value found at the end can have come only from the typed text.
  field.setValue(null);
  await userEvent.click(input);
  // Formatted times may contain special blanks, such as a narrow one before "AM". They are typed
  // as ordinary spaces, as a user would, and have to be understood all the same.
  await userEvent.keyboard(`{Home}${text.replace(/\s/g, " ")}{Enter}`);
  expect(field.getValue()).toEqual(value);
});
