/*
 * Edits two wholes with their parts over a V2 and a V4 model and checks that a whole and its parts
 * are saved or refused together, without holding up the other document. A documentOf function
 * handed to the save maps each entity to the key of its whole, and that key forms the groups. Most
 * tests show forms first, then edit through the controls, save, and compare the names read from
 * the service with those on the screen. The later ones delete entities behind the model's back and
 * check that the message of the save names the lost entry.
 */
import Input from "vek/m/Input";
import VBox from "vek/m/VBox";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../../../show";
import { connect as connectV2, removeElsewhere } from "./v2/shop";
import { type Any, connect as connectV4, Row, textsOf, until } from "./v4/company";

/** In each service two wholes with parts. */
const SERVICES = {
  V2: {
    // Two-way binding turns setText and setValue on a control into a pending change of the model,
    // which is how most tests here make their edits.
    connect: (): Any => connectV2({ defaultBindingMode: "TwoWay" }),
    wholes: [1, 2].map((id) => ({ path: `/Suppliers(${id})`, parameters: { expand: "Products" } })),
    parts: "Products",
    // A part names its whole by SupplierID, and a whole has only its own ID: { ID: 50, SupplierID:
    // 3 } and { ID: 3 } both give 3 and so share a document. A part without a SupplierID would
    // count as a document of its own ID.
    documentOf: ({ SupplierID, ID }: Any) => SupplierID ?? ID,
    save: ({ submit }: Any, documentOf: unknown) => submit({ documentOf }),
    // The deletion goes to the service and not through the model, so the model goes on holding the
    // item and sends changes for it.
    remove: ({ service }: Any, path = "/Products(1)") => removeElsewhere(service, path),
    lost: 'Title "Mine" (ID "1")',
  },
  V4: {
    // Changes are collected in the group "edit" and wait there until submitBatch("edit") is
    // called.
    connect: (): Any => connectV4({ updateGroupId: "edit" }),
    wholes: ["T1", "T2"].map((id) => ({ path: `/TEAMS('${id}')`, parameters: { $expand: "Members" } })),
    parts: "Members",
    documentOf: ({ TeamID, ID }: Any) => TeamID ?? ID,
    save: ({ model }: Any, documentOf: unknown) => model.submitBatch("edit", documentOf),
    // The service takes paths without the leading slash: "/EMPLOYEES('1')" becomes
    // "EMPLOYEES('1')".
    remove: ({ service }: Any, path = "/EMPLOYEES('1')") => service.call("remove", path.slice(1)),
    lost: 'Name "Mine" (1)',
  },
};
const connectStopping = () => {
  const connection = SERVICES.V4.connect();
  connection.service.call("stopAtFailures");
  return connection;
};
const CASES = {
  ...SERVICES,
  "V4, by a service that passes over what follows": { ...SERVICES.V4, connect: connectStopping },
};

/** A form for each whole, with its parts. */
async function showDocuments(connect: () => Any, wholes: Any[], parts: string) {
  const connection = connect();
  const rows = { path: parts, template: new Row({ text: "{Name}" }), templateShareable: true };
  // Each form gets a shallow copy of the binding info, because the entries of SERVICES are shared
  // by several tests.
  const forms = wholes.map((whole) => connection.create({ text: "{Name}", rows }).bindObject({ ...whole }));
  // An empty list means that a form has no rows yet, and getRows()[0] below would then be
  // undefined.
  await until(() => expect(forms.map((form) => textsOf(form).length)).not.toContain(0));
  // Asks the service itself, not the model, so unsaved edits don't show. The names come in the
  // order first whole, its first part, second whole, its first part, which is why slice(2) is the
  // second document.
  const stored = async () => {
    const paths = forms.flatMap((form) => [form, form.getRows()[0]].map((each) => each.getBindingContext().getPath()));
    return Promise.all(paths.map(async (path) => (await connection.service.call("edit", path.slice(1))).Name));
  };
  return { connection, forms, stored };
}

test.each(Object.keys(CASES) as (keyof typeof CASES)[])(
  "a document that the service refuses stays as it is, as a whole, and keeps no other from being saved: %s",
  async (name) => {
    const { connect, wholes, parts, documentOf, save } = CASES[name];
    const { connection, forms, stored } = await showDocuments(connect, wholes, parts);
    const [whole, part] = await stored();

    const [first, second] = forms;
    // The empty name of the part is what the service refuses. "New 1" would be fine alone, but it
    // must not be stored without its part.
    first.setText("New 1").getRows()[0].setText("");
    await save(connection, documentOf);
    second.setText("New 2").getRows()[0].setText("New part 2");
    await save(connection, documentOf);
    expect(await stored()).toEqual([whole, part, "New 2", "New part 2"]);
    // The refused entries are still on the screen and pending, so the user can mend them.
    expect([first.getText(), textsOf(first)[0], connection.model.hasPendingChanges()]).toEqual(["New 1", "", true]);

    // Only the part is mended here. "New 1" is still pending from before and must go along with
    // this save.
    first.getRows()[0].setText("New part 1");
    await save(connection, documentOf);
    expect(await stored()).toEqual(["New 1", "New part 1", "New 2", "New part 2"]);
    expect(connection.model.hasPendingChanges()).toBe(false);
  },
);

test.each(["V2", "V4"] as const)("a save that has no answer holds up no other document: %s", async (name) => {
  const { connect, wholes, parts, documentOf, save } = SERVICES[name];
  const { connection, forms, stored } = await showDocuments(connect, wholes, parts);
  const { model, service } = connection;
  const [first, second] = forms;
  await service.hold("New 1");
  first.setText("New 1");
  const saves = [save(connection, documentOf)];
  // The service has stored "New 1" by now, but its answer is held back, so the first document is
  // still being saved when the next edits come.
  await until(async () => expect((await stored())[0]).toBe("New 1"));

  const ended = vi.fn();
  first.setText("Newer 1").getRows()[0].setText("New part 1");
  second.setText("New 2").getRows()[0].setText("New part 2");
  // The second save covers both documents. It can end only after the first document's held answer,
  // so ended shows whether it settles too early.
  saves.push(save(connection, documentOf).then(ended));
  await until(async () => expect((await stored()).slice(2)).toEqual(["New 2", "New part 2"]));
  // "Newer 1" must wait for the answer to "New 1", while the second document is already stored in
  // full.
  expect([(await stored())[0], ended.mock.calls.length, model.hasPendingChanges()]).toEqual(["New 1", 0, true]);
  await service.release();
  await Promise.all(saves);
  expect([await stored(), model.hasPendingChanges()]).toEqual([
    ["Newer 1", "New part 1", "New 2", "New part 2"],
    false,
  ]);
});

test("what is created or deleted belongs to its document, too", async () => {
  const { model, read, service, submit } = connectV2();
  await read("/Suppliers", { urlParameters: { $expand: "Products" } });
  const documentOf = ({ SupplierID, ID }: Any) => SupplierID ?? ID;
  const supplier = model.createEntry("/Suppliers", { properties: { Name: "New", ID: 3 } });
  // This product has a parent that isn't stored yet, so its POST has to follow that of supplier 3
  // in the same change set.
  model.createEntry("Products", { context: supplier, properties: { Name: "Its own", ID: 50 } });
  const context = model.getContext("/Suppliers(1)");
  model.createEntry("Products", { context, properties: { Name: "Another", ID: 51 } });
  model.remove("/Products(1)", { groupId: "changes" });
  // The empty name makes the service refuse the document of supplier 1, together with the product
  // created and the one deleted in it.
  model.setProperty("/Suppliers(1)/Name", "");
  await submit({ documentOf });
  // Within a batch a change set is an array and a read is not, so the last filter leaves the
  // change sets alone.
  const sets = (await service.requests()).flatMap((batch) => (Array.isArray(batch) ? batch : [])).filter(Array.isArray);
  expect(sets.map((set) => set.map((request) => request.split(" ", 2).join(" ")))).toEqual([
    ["MERGE Suppliers(1)", "POST Suppliers(1)/Products", "DELETE Products(1)"],
    ["POST Suppliers", "POST Suppliers(3)/Products"],
  ]);
  // Products(1) is still there because its DELETE was refused along with the MERGE, while the new
  // supplier's document went through.
  expect(await Promise.all(["Products(1)", "Products(50)"].map((path) => service.call("edit", path)))).toMatchObject([
    { Name: "P1" },
    { Name: "Its own", SupplierID: 3 },
  ]);
});

test.each(["V2", "V4"] as const)(
  "who is told that an order isn't saved reads at once what was lost with a deleted item, before another save succeeds: %s",
  async (name) => {
    const { connect, wholes, parts, documentOf, remove, lost } = SERVICES[name];
    const { connection, forms, stored } = await showDocuments(connect, wholes, parts);
    const { model, service } = connection;
    const manager = vek.ui.getCore().getMessageManager();
    const save = async () => {
      manager.removeAllMessages();
      // The messages are read as soon as the save has settled, without polling, so the loss has to
      // be reported by then.
      await (name === "V2" ? model.submitChanges({ documentOf }).completed : model.submitBatch("edit", documentOf));
      return manager
        .getMessageModel()
        .getData()
        .map(({ message }: Any) => message);
    };
    // The order has another total without the item.
    await service.call("addUp");
    await remove(connection);
    forms[0].setText("Whole").getRows()[0].setText("Mine");
    expect(await save()).toContainEqual(expect.stringContaining(`Lost: ${lost}`));
    // The elements are evaluated in order: the second save runs first, then the stored name and
    // the pending changes are read. No message may be left over, and "Whole" must have gone
    // through without the item.
    expect([await save(), (await stored())[0], model.hasPendingChanges()]).toEqual([[], "Whole", false]);
  },
);

test.each(["V2", "V4"] as const)(
  "whose only entry was in an item that a colleague has deleted sees the order's new total: %s",
  async (name) => {
    const { connect, wholes, parts, remove, lost } = SERVICES[name];
    const { connection, forms } = await showDocuments(connect, wholes, parts);
    const { model, service } = connection;
    const [form] = forms;
    form.getRows()[0].setText("Mine");
    await remove(connection);
    // With a third argument the call writes. It changes the whole behind the model's back, as a
    // new total would.
    await service.call("edit", wholes[0].path.slice(1), { Name: "Without it" });
    // A V4 save may reject here, which is ignored because the message is what counts.
    await (name === "V2" ? model.submitChanges().completed : model.submitBatch("edit")).catch(() => {});
    const [{ message }] = vek.ui.getCore().getMessageManager().getMessageModel().getData();
    expect(message).toContain(`Lost: ${lost}`);
    await until(() => expect(form.getText()).toBe("Without it"));
    expect(textsOf(form)).not.toContain("Mine");
  },
);

test.each((["V2", "V4"] as const).flatMap((name) => [0, 1].map((at) => ({ name, at, of: ["it", "its item"][at] }))))(
  "what is being typed when an order proves to be deleted is told as lost by the end of the save, in a field of $of: $name",
  async ({ name, at }) => {
    const { connect, wholes, parts, remove } = SERVICES[name];
    const connection = connect();
    const { model, service } = connection;
    const createField = () => new Input({ value: "{Name}" });
    const rows: Any = new VBox({ items: { path: parts, template: createField(), templateShareable: false } });
    // The fields are looked up at each call, since the row's input exists only once the items have
    // been read. Index 0 is the whole's field and index 1 that of its first item, as in the table
    // of cases.
    const [note, fields] = [createField(), () => [note, rows.getItems()[0]]];
    const form = show(new VBox({ items: [note, rows], models: model } as Any));
    form.bindObject({ ...wholes[0] });
    await until(() => expect(fields()[1]?.getValue()).toBeTruthy());
    await userEvent.fill(note.getFocusDomRef() as Element, "Mine");
    await userEvent.tab();
    await remove(connection);
    await remove(connection, wholes[0].path);
    await service.hold("Mine");
    const saved = name === "V2" ? model.submitChanges().completed : model.submitBatch("edit").catch(() => {});
    // The typing must start while the save is under way, so the request has to have reached the
    // service first.
    await until(async () => expect(JSON.stringify(await service.requests())).toContain("Mine"));
    // There is no Tab after this, so the text is only in the input and not yet a change in the
    // model when the answer comes.
    await userEvent.fill(fields()[at].getFocusDomRef(), "Typed");
    await service.release();
    await saved;
    const told = vek.ui.getCore().getMessageManager().getMessageModel().getData();
    expect(told.map(({ message }: Any) => message).join()).toContain('"Typed"');
    expect(model.hasPendingChanges()).toBe(false);
  },
);
