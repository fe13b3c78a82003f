/*
 * Types into real fields while the records behind them are refreshed, replaced, sorted, filtered
 * or still being read, and checks which entity gets the text and whether a save goes through. Most
 * cases run over both OData V2 and V4: a table supplies the connection, two entity paths and their
 * names, so one test body serves both. The connection's service object is used to change records
 * behind the model's back and to hold back answers until they are released. The order of hold,
 * bind, type and release therefore decides what each test proves, and reads of the stored name
 * show what really arrived.
 */
import App from "vek/m/App";
import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import CustomListItem from "vek/m/CustomListItem";
import DateRangeSelection from "vek/m/DateRangeSelection";
import Dialog from "vek/m/Dialog";
import Input from "vek/m/Input";
import List from "vek/m/List";
import MultiComboBox from "vek/m/MultiComboBox";
import Page from "vek/m/Page";
import VBox from "vek/m/VBox";
import findRefusedField from "vek/ui/comp/findRefusedField";
import Item from "vek/ui/core/Item";
import Filter from "vek/ui/model/Filter";
import Decimal from "vek/ui/model/odata/type/Decimal";
import V2Model from "vek/ui/model/odata/v2/ODataModel";
import SimpleType from "vek/ui/model/SimpleType";
import Sorter from "vek/ui/model/Sorter";
import StringType from "vek/ui/model/type/String";
import Column from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import { expect, onTestFinished, test } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import quickly from "../../../../quickly";
import { own, show } from "../../../../show";
import { connect as connectV2 } from "./v2/shop";
import { type Any, connect as connectV4, until } from "./v4/company";

/** Each with two entities that have a name, and what is sent for a new name of the first. */
const SERVICES = {
  V2: {
    // Two-way binding is needed so that what is typed becomes a pending change of the model, which
    // a later submit can send.
    connect: (): Any => connectV2({ defaultBindingMode: "TwoWay" }),
    paths: ["/Products(1)", "/Products(2)"],
    names: ["P1", "P2"],
  },
  V4: { connect: (): Any => connectV4(), paths: ["/EMPLOYEES('1')", "/EMPLOYEES('2')"], names: ["Ada", "Ben"] },
};

/** The same in an app with a "Save" button. */
const SAVED = { ...SERVICES, V4: { ...SERVICES.V4, connect: (): Any => connectV4({ updateGroupId: "edit" }) } };

// With the update group "edit", changes over V4 wait in the model until submitBatch("edit") is
// called. That makes both protocols behave like a form with an explicit save, so a pending text
// can be observed across a refresh.
test.each(Object.entries(SAVED))(
  "what is typed into a form stays through a refresh, and goes to its entity of %s when the form moves on",
  async (_, { connect, paths, names }) => {
    const { model, service, submit } = connect();
    const input: Any = new Input({ value: "{Name}" });
    const form: Any = show(new VBox({ items: [input] })).setModel(model);
    const changed: string[] = [];
    // The path is taken when the event fires, so a change reported only after the form has moved
    // on would be recorded with the wrong record.
    input.attachChange(() => changed.push(input.getBindingContext().getPath()));
    form.bindElement(paths[0]);
    await until(() => expect(input.getValue()).toBe(names[0]));
    await userEvent.click(input.getFocusDomRef());
    await userEvent.keyboard("{End}!");

    // The paths are absolute for bindings, while the service wants the key without the slash:
    // "/Products(1)" is passed on as "Products(1)".
    await service.call("edit", paths[0].slice(1), { Name: "Theirs" });
    // The listener has to be in place before refresh() is called, or the event could be missed and
    // the test would hang.
    const isRead = new Promise((resolve) => form.getObjectBinding().attachEventOnce("dataReceived", resolve));
    form.getObjectBinding().refresh();
    await isRead;
    // The field would take it a moment later.
    await new Promise((resolve) => setTimeout(resolve, 50));
    // No click comes before this key, so it lands behind the "!" only if the refresh has left
    // focus, cursor and text alone: "P1" has become "P1!?".
    await userEvent.keyboard("?");
    expect([input.getValue(), document.activeElement]).toEqual([`${names[0]}!?`, input.getFocusDomRef()]);

    // The form moves on while the cursor is still in the field, without Tab or Enter. The
    // unfinished text has to be handed to the first record before the second one's name is shown.
    form.bindElement(paths[1]);
    await until(() => expect(input.getValue()).toBe(names[1]));
    await userEvent.keyboard("x");
    // Where the connection offers no submit, the change stays pending in the "edit" group, and the
    // text has to come back from the model instead of the service.
    await submit?.();
    form.bindElement(paths[0]);
    await until(() => expect(input.getValue()).toBe(`${names[0]}!?`));
    expect(changed).toEqual([paths[0]]);
  },
);

test.each(Object.entries(SAVED))(
  "what somebody else has entered while a user typed in the same field is overwritten only once he has been told: %s",
  async (_, { connect, paths, names }) => {
    // The fallback swallows the failure because the first save is expected to be turned down. The
    // assertions look at the stored name instead of at the result of the save.
    const { model, service, submit = () => model.submitBatch("edit").catch(() => {}) } = connect();
    const input: Any = new Input({ value: "{Name}" });
    const form: Any = show(new VBox({ items: [input] })).setModel(model);
    form.bindElement(paths[0]);
    await until(() => expect(input.getValue()).toBe(names[0]));
    await userEvent.click(input.getFocusDomRef());
    await userEvent.keyboard("{End}!");
    await service.call("edit", paths[0].slice(1), { Name: "Theirs" });
    const isRead = new Promise((resolve) => form.getObjectBinding().attachEventOnce("dataReceived", resolve));
    form.getObjectBinding().refresh();
    await isRead;
    // The field would take it a moment later.
    await new Promise((resolve) => setTimeout(resolve, 50));
    // Called without new values, "edit" changes nothing and returns the record as it is stored.
    const nameOf = async () => (await service.call("edit", paths[0].slice(1))).Name;
    // Enter commits the text and the save follows at once, before anyone could have read the mark
    // on the field. That save must leave "Theirs" in place and the typed text in the field; the
    // same save repeated below is the one that may overwrite.
    await quickly(() => userEvent.keyboard("?{Enter}").then(submit));
    expect([await nameOf(), input.getValue()]).toEqual(["Theirs", `${names[0]}!?`]);
    await submit();
    expect(await nameOf()).toBe(`${names[0]}!?`);
  },
);

test("what somebody else has entered meanwhile is not overwritten unseen, though lists of V2 come without ETags", async () => {
  const { model, read, service, submit } = connectV2({ defaultBindingMode: "TwoWay" });
  await service.behave("dropMetadata");
  await read("/Products");
  const input: Any = show(new Input({ value: "{Name}", models: model }));
  // The field gets its context from the record that the list has already put into the model, so no
  // request for the single record brings an ETag along.
  input.setBindingContext(model.getContext("/Products(1)"));
  await userEvent.click(input.getFocusDomRef());
  await userEvent.keyboard("{End}!");
  await service.call("edit", "Products(1)", { Name: "Theirs" });
  // The second read of the list brings "Theirs" into the model while the field keeps "P1!". The
  // model's data are then up to date although the user has seen nothing of the new name, which is
  // the situation that the first submit must not treat as agreement.
  await read("/Products");
  // From now on the model asks for ETags by itself.
  await read("/Products(2)");
  const nameOf = async () => (await service.call("edit", "Products(1)")).Name;
  await quickly(() => userEvent.keyboard("{Enter}").then(() => submit()));
  expect([await nameOf(), input.getValue()]).toEqual(["Theirs", "P1!"]);
  await submit();
  expect(await nameOf()).toBe("P1!");
});

// The list shows one row at a time because of its growing threshold of 1, so sorting by name in
// descending order pushes the row in use out of the visible part.
test.each(Object.entries(SAVED))(
  "what is typed in a row while the list is being sorted anew isn't cut off, though the row isn't among the first any more: %s",
  async (_, { connect, paths, names }) => {
    const { model, service } = connect();
    const [collection] = paths[0].split("(");
    const template = new CustomListItem({ content: [new Input({ value: "{Name}" })] });
    const list: Any = new List({ growing: true, growingThreshold: 1, items: { path: collection, template } });
    show(list).setModel(model);
    const shown = () => list.getItems().map((item: Any) => item.getContent()[0].getValue());
    await until(() => expect(shown()).toEqual([names[0]]));
    // The sorted answer is held back so that " a" is typed while the old rows are still there, and
    // "b" after the new ones have come.
    await service.hold("orderby");
    list.getBinding("items").sort(new Sorter("Name", true));
    await userEvent.click(list.getItems()[0].getContent()[0].getFocusDomRef());
    await userEvent.keyboard("{End} a");
    await service.release();
    // Two rows in spite of the threshold: the new first one, and the one with the cursor, which is
    // kept as long as somebody types in it. After Tab it has to go, which brings the list back to
    // one.
    await until(() => expect(shown()).toHaveLength(2));
    await userEvent.keyboard("b");
    expect(shown()).toContain(`${names[0]} ab`);
    await userEvent.keyboard("{Tab}");
    await until(() => expect(shown()).toHaveLength(1));
    expect(shown()).not.toContain(`${names[0]} ab`);
  },
);

// The next record may be known from a list, but for what comes with it, or not at all.
test.each([
  ["V2", "known"],
  ["V2", "unknown"],
  ["V4", "unknown"],
] as const)(
  "who chooses the next record of %s means that one from then on, though it is still being read: %s",
  async (name, kind) => {
    const { connect, paths, names } = SERVICES[name];
    const { model, service, submit, read } = connect();
    const pressed: string[] = [];
    const input: Any = new Input({ value: "{Name}" });
    const button: Any = new Button({ press: () => pressed.push(button.getBindingContext().getPath()) });
    const form: Any = show(new VBox({ items: [input, button] })).setModel(model);
    // The expand makes the V2 form request the next record even if a list has already brought its
    // plain properties, since the supplier is still lacking.
    const parameters = name === "V2" ? { expand: "Supplier" } : undefined;
    form.bindElement({ path: paths[0], parameters });
    await until(() => expect(input.getValue()).toBe(names[0]));
    if (kind === "known") await read("/Products");
    await userEvent.click(input.getFocusDomRef());
    await userEvent.keyboard("{End}!");

    // The hold must come before the form is bound to the second record, or its answer could arrive
    // before the button is pressed.
    await service.hold(paths[1].slice(1));
    form.bindElement({ path: paths[1], parameters });
    const isRead = new Promise((resolve) => form.getObjectBinding().attachEventOnce("dataReceived", resolve));
    // Over V2, the former record may be looked at until then.
    if (name === "V2") expect(input.getValue()).toBe(`${names[0]}!`);
    // The press is expected to report the second record although its data are on hold. By then the
    // field shows the name known from the list, or nothing if the record is unknown, but no longer
    // the text of the first record.
    await userEvent.click(button.getDomRef());
    await userEvent.click(input.getFocusDomRef());
    expect([pressed, input.getValue()]).toEqual([[paths[1]], kind === "known" ? names[1] : ""]);
    // The entry is split by the answer: "New" is typed before it and "er" after it. Only if the
    // arriving data leave the field alone does this add up to "Newer".
    await userEvent.keyboard("{Control>}a{/Control}New");
    await service.release();
    await isRead;
    await userEvent.keyboard("er{Tab}");
    // Over V4 this holds at once; over V2 it waits until the entry has become a pending change,
    // since a submit before that would have nothing to send.
    await until(() => expect(model.hasPendingChanges() || name === "V4").toBe(true));
    if (kind === "unknown") {
      // Nobody has seen yet what it replaces.
      await submit?.();
      // The stored name appears in the text of the mark, which tells the user what he is about to
      // replace. Typing the same name again after that counts as his consent.
      if (name === "V4") await until(() => expect(input.getValueStateText()).toContain(names[1]));
      if (name === "V4") await userEvent.type(input.getFocusDomRef(), "{Control>}a{/Control}Newer{Tab}");
    }
    await submit?.();
    await until(async () => {
      // Both records are read because the "!" that was unfinished when the form moved on must have
      // gone to the first one, and "Newer" to the second.
      const stored = await Promise.all(paths.map((path) => service.call("edit", path.slice(1))));
      expect(stored.map(({ Name }) => Name)).toEqual([`${names[0]}!`, "Newer"]);
    });
    expect(input.getValue()).toBe("Newer");
  },
);

/**
 * Lets a control that works with an array of keys use a plain text property: ["A", "B"] is stored
 * as "A,B" and split again for display, and a missing text gives an empty array. Nothing is
 * refused, as validateValue does nothing.
 */
const KeysInText = SimpleType.extend("typing.KeysInText", {
  formatValue: (text?: string) => text?.split(",") ?? [],
  parseValue: (keys: string[]) => keys.join(),
  validateValue() {},
});

// The multi combo box pastes several names by itself, without a word from the browser.
const WITHOUT_KEYS = {
  "a word that a phone proposes": {
    create: () => new Input({ value: "{Name}" }),
    // Inserts the text through the browser's debugging protocol in one go, so the field sees input
    // but no key being pressed.
    enter: () => (cdp() as Any).send("Input.insertText", { text: "A,B" }),
  },
  "what is pasted with a finger": {
    create: () => {
      // Pasted names are matched against these items, so A and B have to be among them, and P1 and
      // P2 for the names that the records start with.
      const items = ["P1", "P2", "A", "B"].map((key) => new Item({ key, text: key }));
      return new MultiComboBox({ selectedKeys: { path: "Name", type: new KeysInText() }, items });
    },
    enter() {
      const clipboardData = new DataTransfer();
      // One name per line selects two items, which the type joins to "A,B". That equals the text
      // of the other case, so both can share one assertion.
      clipboardData.setData("text/plain", "A\nB");
      document.activeElement?.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true }));
    },
  },
};

test.each(Object.entries(WITHOUT_KEYS))("%s is meant for the next record, too", async (_, { create, enter }) => {
  const { model, service, submit } = SERVICES.V2.connect();
  const input: Any = create();
  const form: Any = show(new VBox({ items: [input] })).setModel(model);
  form.bindElement("/Products(1)");
  // Waits for the record and not for the field's value, because the two controls under test keep
  // their values in different properties.
  await until(() => expect(form.getBindingContext()?.getProperty("Name")).toBe("P1"));
  await userEvent.click(input.getFocusDomRef());
  await service.hold("Products(2)");
  form.bindElement("/Products(2)");
  // The entry is made while the second record is still on hold, so there is no key press from
  // which the field could learn that the user now means that record.
  await enter();
  await service.release();
  await userEvent.tab();
  // Nobody has seen yet what it replaces.
  for (const _ of ["told", "saved"]) await submit();
  const stored = await Promise.all([1, 2].map((id) => service.call("edit", `Products(${id})`)));
  expect(stored.map(({ Name }) => Name)).toEqual(["P1", "A,B"]);
});

/**
 * Both variants reject with the bare message, so a test can match the text of a failure in the
 * same way for either protocol.
 */
const save = {
  V2: (model: Any): Promise<void> =>
    new Promise((success, error) => model.submitChanges({ success, error: (failure: Any) => error(failure.message) })),
  V4: (model: Any): Promise<void> => model.submitBatch("edit").catch((error: Error) => Promise.reject(error.message)),
};

test.each([
  ["V2", "there is no record for", "/Products(5)", "Supplier/Name"],
  ["V2", "its type refuses", "/Products(5)", "Currency"],
  ["V4", "there is no record for", "/EMPLOYEES('1')", "Team/Name"],
  ["V4", "its type refuses", "/EMPLOYEES('1')", "Address/City"],
] as const)("a save over %s takes the others, and fails, while a field shows what %s", async (name, _, path, far) => {
  const connection = name === "V2" ? SERVICES.V2.connect() : connectV4({ updateGroupId: "edit" });
  const { model, service } = connection;
  // Without a team there is no record that "Team/Name" could be written to.
  if (name === "V4") await service.call("edit", path.slice(1), { TeamID: null });
  const type = new StringType(null, { maxLength: 5 });
  const [near, input]: Any[] = [new Input({ value: "{Name}" }), new Input({ value: { path: far, type } })];
  const form: Any = show(new VBox({ items: [near, input] })).setModel(model);
  // Takes the part before the first slash: "Team/Name" gives "Team", while "Currency" has no slash
  // and stays as it is.
  const related = far.replace(/\/.*/, "");
  const parameters = { V2: { expand: "Supplier" }, V4: related === "Team" ? { $expand: related } : {} }[name];
  form.bindElement({ path, parameters });
  await until(() => expect(near.getValue()).not.toBe(""));
  const before = input.getValue();
  // "much too long" has 13 characters and breaks the limit of 5. "Red" fits, so in the cases about
  // a missing record the type has no objection and the failure can come only from the record.
  const text = related === far || related === "Address" ? "much too long" : "Red";
  const enter = async (field: Any, entry: string) => {
    await userEvent.click(field.getFocusDomRef());
    await userEvent.keyboard(`{Control>}a{/Control}${entry}{Tab}`);
  };
  await enter(near, "New");
  await enter(input, text);
  // The rejection is only half of the expected result: the valid name next to the refused entry
  // must be stored all the same, as is checked below.
  await expect(save[name](model)).rejects.toMatch(/Check the marked fields/);
  expect([near.getValue(), input.getValue(), await findRefusedField(form)]).toEqual(["New", text, input]);
  expect((await service.call("edit", path.slice(1))).Name).toBe("New");
  // Resetting has to discard the refused text as well, although it never became a change of the
  // model. Otherwise the next save would still fail.
  model.resetChanges();
  expect([input.getValue(), await findRefusedField(form)]).toEqual([before, undefined]);
  await save[name](model);

  await enter(near, "Newer");
  await service.hold("Newer");
  // The save is not awaited here because its request is on hold until the release below. The
  // refused text is entered while it is under way, so the entries have to be looked at again when
  // the answer comes, not just at the start.
  const failing = expect(save[name](model)).rejects.toMatch(/Check the marked fields/);
  await enter(input, text);
  await service.release();
  await failing;
});

test.each([
  ["V2", "Currency"],
  ["V4", "Address/City"],
] as const)("a save over %s passes over a refused entry while nobody can get at it", async (name, path) => {
  const { model } = name === "V2" ? SERVICES.V2.connect() : connectV4({ updateGroupId: "edit" });
  const input: Any = new Input({ value: { path, type: new StringType(null, { maxLength: 5 }) } });
  const [box, dialog]: Any[] = [new VBox({ items: [input] }), new Dialog()];
  const [page, next]: Any[] = [new Page({ content: [box], dependents: [dialog] }), new Page()];
  const app: Any = new App({ pages: [page, next], defaultTransitionName: "show" });
  show(new VBox({ height: "20rem", items: [app] })).setModel(model);
  page.bindElement(SERVICES[name].paths[0]);
  await until(() => expect(input.getValue()).not.toBe(""));
  await userEvent.click(input.getFocusDomRef());
  await userEvent.keyboard("much too long{Tab}");
  // Each pair takes the field out of reach and brings it back: by hiding it, by moving it into a
  // dialog that isn't open, by removing it from its parent, and by leaving its page. Every round
  // starts with a save that fails, which also proves that the refused entry has survived the round
  // before.
  for (const [leave, comeBack] of [
    [() => input.setVisible(false), () => input.setVisible(true)],
    [() => dialog.addContent(input), () => box.addItem(input)],
    [() => box.removeItem(input), () => box.addItem(input)],
    [() => app.to(next), () => app.back()],
  ]) {
    await expect(save[name](model)).rejects.toMatch(/Check the marked fields/);
    leave();
    // The save is repeated until it succeeds, as leaving a page may take a moment to have its
    // effect.
    await until(() => save[name](model));
    // A page that asks its fields itself may have several pages below it, such as steps.
    expect(await findRefusedField(page)).toBe(input.getParent() === box && input.getVisible() ? input : undefined);
    comeBack();
    // An element without offsetParent isn't laid out, so this waits for the page to be back before
    // the next round types nothing and saves.
    await until(() => expect(page.getDomRef()?.offsetParent).toBeTruthy());
  }
});

test.each([
  ["V2", "Supplier/Name", { expand: "Supplier" }, ["/Products(5)", "/Products(6)"]],
  ["V4", "Team/Name", { $expand: "Team" }, ["/EMPLOYEES('1')", "/EMPLOYEES('2')"]],
] as const)(
  "a text that there is no record for over %s comes back with the one that it was typed at",
  async (name, far, parameters, paths) => {
    const { model, service } = SERVICES[name].connect();
    if (name === "V4") for (const path of paths) await service.call("edit", path.slice(1), { TeamID: null });
    const [near, input]: Any[] = [new Input({ value: "{Name}" }), new Input({ value: `{${far}}` })];
    const form: Any = show(new VBox({ items: [near, input] })).setModel(model);
    const shown: string[] = [];
    // Visits the first record, the second and the first again. The value is noted before anything
    // is typed, so "Red" must be missing from the first two notes and turn up in the third.
    for (const path of [...paths, paths[0]]) {
      const before = near.getValue();
      form.bindElement({ path, parameters });
      // The name differs from record to record, so a value that is neither empty nor the former
      // one shows that the form has arrived.
      await until(() => expect(["", before]).not.toContain(near.getValue()));
      await new Promise((resolve) => setTimeout(resolve, 50));
      shown.push(input.getValue());
      if (shown.length > 1) continue;
      await userEvent.click(input.getFocusDomRef());
      await userEvent.keyboard("Red{Tab}");
    }
    expect(shown).toEqual(["", "", "Red"]);
  },
);

test("what is typed before an app has waited for the metadata, and bound its form, is for the form's record", async () => {
  const { service } = connectV2();
  // Matches the URL parameter that the model below adds to its metadata request, so the metadata
  // stay on their way while the fields are filled.
  await service.hold("late=1");
  const settings = { defaultBindingMode: "TwoWay", metadataUrlParams: { late: "1" } };
  const model: Any = own(new V2Model(service.url, settings as object));
  const price = { path: "Price", type: new Decimal({}, { precision: 9, scale: 2 }) };
  const fields = [price, "{Name}", "{Currency}"].map((value) => new Input({ value } as object));
  const form: Any = show(new VBox({ items: fields })).setModel(model);
  const manager = vek.ui.getCore().getMessageManager();
  // Registering the form lets the message manager turn a type's refusal into an error state on the
  // field, which the expected "abc,Error" relies on.
  manager.registerObject(form, true);
  onTestFinished(() => manager.unregisterObject(form));
  await userEvent.click(fields[0].getFocusDomRef() as Element);
  // Focus stays in the third field, so its text is still unfinished when the form is bound. That
  // is why its mark is expected only after the Tab further down.
  await userEvent.keyboard("abc{Tab}Mine{Tab}XYZ");
  await service.release();
  await model.oMetadata.loaded();
  form.bindElement("/Products(1)");
  await until(() => expect(fields[1].getValueState()).toBe("Warning"));
  await userEvent.keyboard("{Tab}");
  const seen = () => fields.map((field) => [field.getValue(), field.getValueState()].join());
  await until(() => expect(seen()).toEqual(["abc,Error", "Mine,Warning", "XYZ,Warning"]));
});

test("a text that was refused twice can be corrected, though the date that it stands for is yet to be saved", async () => {
  const { model } = SERVICES.V2.connect();
  const field: Any = new DateRangeSelection({ from: "{Released}" });
  const form: Any = show(new VBox({ items: [field] }).setModel(model).bindElement("/Products(1)"));
  const manager = vek.ui.getCore().getMessageManager();
  manager.registerObject(form, true);
  await until(() => expect(field.getFrom()).not.toBeNull());
  const seen = [];
  // The first date is accepted and stays pending, as nothing is submitted here. The same wrong
  // text is then entered twice, and the last date must clear the error that the second refusal
  // left.
  for (const text of ["Jan 4, 2027", "soon", "soon", "Jan 5, 2027"]) {
    await userEvent.fill(field.getFocusDomRef(), text);
    await userEvent.keyboard("{Enter}");
    seen.push(field.getValueState());
  }
  // Done before the assertion, so that the form is unregistered even if the states are wrong.
  manager.unregisterObject(form);
  expect(seen).toEqual(["None", "Error", "Error", "None"]);
});

test("what has no text to mark shows at once that there is no record for a choice", async () => {
  const { model, submit } = connectV2({ defaultBindingMode: "TwoWay" });
  const [box, name]: Any[] = [new CheckBox({ selected: "{Supplier/IsGood}" }), new Input({ value: "{Name}" })];
  const form: Any = show(new VBox({ items: [box, name] })).setModel(model);
  form.bindElement({ path: "/Products(5)", parameters: { expand: "Supplier" } });
  await until(() => expect(name.getValue()).toBe("P5"));
  await userEvent.click(box.getDomRef());
  // The click must not leave the box selected, and as there is nothing to write, the save has to
  // go through without a message.
  expect([box.getSelected(), (await submit()).message]).toEqual([false, undefined]);
});

const field = (type?: SimpleType) => new Input({ value: { path: "Name", type } });
/**
 * Pairs the name of the aggregation, needed later to get at the binding, with a function that
 * creates the control. The grid shows three rows at a time, which lets a test scroll a row away.
 */
const LISTS = {
  List: [
    "items",
    (path: string, type?: SimpleType) =>
      new List({ items: { path, template: new CustomListItem({ content: field(type) }) } }),
  ],
  grid: [
    "rows",
    (path: string, type?: SimpleType) =>
      new Grid({ visibleRowCount: 3, rows: { path }, columns: [new Column({ template: field(type) })] }),
  ],
} as const;

test.each([
  ["V2", "List"],
  ["V2", "grid"],
  ["V4", "List"],
  ["V4", "grid"],
] as const)(
  "over %s, text in a %s goes where its entity goes, and to it when that is filtered away",
  async (service, kind) => {
    const { connect, paths, names } = SAVED[service];
    const [aggregation, create] = LISTS[kind];
    const { model, service: server } = connect();
    const list: Any = show(create(paths[0].replace(/\(.*/, ""))).setModel(model);
    // Asks the DOM anew on each call, because sorting and filtering may change which field stands
    // in which row.
    const inputs = (): HTMLInputElement[] => [...list.getDomRef().querySelectorAll(".vekMInputBaseInner")];
    await until(() => expect(inputs()[1]?.value).toBe(names[1]));
    await userEvent.click(inputs()[1]);
    await userEvent.keyboard("{End}!");

    const binding = list.getBinding(aggregation);
    // Every call adds one "?" after its answer has arrived, so the number of question marks tells
    // how many reads the text has outlived.
    const read = async (ask: () => void) => {
      const isRead = new Promise((resolve) => binding.attachEventOnce("dataReceived", resolve));
      ask();
      await isRead;
      // The field would take it a moment later.
      await new Promise((resolve) => setTimeout(resolve, 20));
      await userEvent.keyboard("?");
    };
    await server.call("edit", paths[1].slice(1), { Name: "Theirs" });
    await read(() => binding.refresh());
    // The service sorts by the stored "Theirs", which puts the second entity first in descending
    // order. Its field must move from index 1 to 0 with focus and text, now "P2!??" over V2.
    await read(() => binding.sort(new Sorter("Name", true)));
    expect([document.activeElement, inputs()[0].value]).toEqual([inputs()[0], `${names[1]}!??`]);
    // No entity matches, so the row disappears and the third "?" must not reach the text. A
    // separate form bound to the same entity then shows that the model has kept it.
    await read(() => binding.filter(new Filter("Name", "EQ", "nobody")));
    const form: Any = show(new VBox({ items: [field()] }))
      .setModel(model)
      .bindElement(paths[1]);
    await until(() => expect(form.getItems()[0].getValue()).toBe(`${names[1]}!??`));
  },
);

// Entering the refused text once more is a case of its own, since the field's value doesn't change
// and yet a new request has to be sent.
test.each(["Name", "Names"])(
  "a field that saves by itself over V4 is marked while it shows what the service has refused, until %s is stored",
  async (next) => {
    const { model, service } = connectV4();
    const input: Any = show(new Input({ value: "{Name}" })).setModel(model);
    input.bindObject("/EMPLOYEES('1')");
    await until(() => expect(input.getValue()).toBe("Ada"));
    // Makes the service answer a PATCH with status 400. The later entry is expected to be stored
    // without any further call, so the refusal concerns just the first attempt.
    await service.call("rig", "PATCH", 400);
    const enter = async (text: string) => {
      await userEvent.click(input.getFocusDomRef());
      await userEvent.keyboard(`{Control>}a{/Control}${text}{Tab}`);
    };
    await enter("Name");
    await until(() => expect([input.getValue(), input.getValueState()]).toEqual(["Name", "Error"]));
    expect(input.getValueStateText()).toBe("Failed with 400");
    await enter(next);
    await until(async () => expect((await service.call("edit", "EMPLOYEES('1')")).Name).toBe(next));
    await until(() => expect([input.getValue(), input.getValueState()]).toEqual([next, "None"]));
  },
);

test.each([
  ["V2", "List"],
  ["V2", "grid"],
  ["V4", "List"],
  ["V4", "grid"],
] as const)(
  "a save over %s fails while a %s has a refused entry, though its row is scrolled or filtered away",
  async (service, kind) => {
    const { connect, paths, names } = SAVED[service];
    const [aggregation, create] = LISTS[kind];
    const { model } = connect();
    const list: Any = create(paths[0].replace(/\(.*/, ""), new StringType(null, { maxLength: 5 }));
    const page: Any = show(new VBox({ items: [list] })).setModel(model);
    const inputs = (): HTMLInputElement[] => [...list.getDomRef().querySelectorAll(".vekMInputBaseInner")];
    const shown = () => inputs().map(({ value }) => value);
    await until(() => expect(shown()[0]).toBe(names[0]));
    await userEvent.click(inputs()[0]);
    await userEvent.keyboard("{End} much too long{Tab}");
    // Kept as it is shown, such as "P1 much too long", to recognise the entry after its row has
    // gone and come back.
    const entry = shown()[0];
    const refused = () => expect(save[service](model)).rejects.toMatch(/Check the marked fields/);
    await refused();
    if (kind === "grid") {
      // With three rows visible, starting at index 3 moves the first row out of sight. The refused
      // entry must go on blocking the save without a field that shows it.
      list.setFirstVisibleRow(3);
      await until(() => expect(shown()).not.toContain(entry));
      await refused();
      list.setFirstVisibleRow(0);
      await until(() => expect(shown()[0]).toBe(entry));
    }
    const binding = list.getBinding(aggregation);
    binding.filter(new Filter("Name", "EQ", names[1]));
    // Empty fields are left out, because a grid may keep its rows when there are fewer entities
    // than it has room for.
    await until(() => expect(shown().filter(Boolean)).toEqual([names[1]]));
    await refused();
    // Hiding the whole page lets the save pass, unlike scrolling and filtering, after which the
    // user can still get back to the entry within the list. Once the page is visible again the
    // entry must return and block the save as before.
    page.setVisible(false);
    await save[service](model);
    page.setVisible(true);
    binding.filter([]);
    await until(() => expect(shown()[0]).toBe(entry));
    await refused();
    // Discards the refused entry together with the pending changes, so the last save has nothing
    // left to object to.
    model.resetChanges();
    await save[service](model);
  },
);
