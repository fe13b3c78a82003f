/*
 * Checks how edits, new records, deletions and function calls travel from a model to a service,
 * and what the bound controls show meanwhile. A test gets model, service and helpers from connect,
 * loads records by a read or a bound control, changes them, and sends them with submit or through
 * a group that leaves by itself. requests() hands over what was sent since it was last asked, so a
 * call whose result is dropped clears the loading before the step that counts. The service is told
 * beforehand to hold, lose or refuse a request, since the next matching one meets that.
 */
import CustomListItem from "vek/m/CustomListItem";
import Input from "vek/m/Input";
import List from "vek/m/List";
import VBox from "vek/m/VBox";
import ODataMessageParser from "vek/ui/model/odata/ODataMessageParser";
import ODataMetadata from "vek/ui/model/odata/ODataMetadata";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../../../../show";
import { type Any, connect, next, outcome, rowsAt, textsOf, until } from "./shop";

/**
 * The star stands for the entity types without an entry of their own. Group "now" isn't among the
 * deferred ones, so changes in it leave without submitChanges, whereas those in "changes" wait.
 */
const AT_ONCE = { "*": { groupId: "now" } };

test("edits wait for the submit, travel as one MERGE of what changed, and the list is read in the same $batch", async () => {
  const { create, model, requests, submit } = connect({ defaultBindingMode: "TwoWay", defaultCountMode: "None" });
  const list = create(rowsAt("/Products", { length: 2 }));
  await until(() => expect(textsOf(list)).toHaveLength(2));
  // Drops the list's first read from the record, so that the expectation below sees the save
  // alone.
  await requests();

  const [edited] = list.getRows();
  edited.setText("New");
  // Width is part of a complex value, and that is sent whole: the body carries Height 2 as well,
  // though only Width became 7.
  model.setProperty("/Products(1)/Size/Width", 7);
  // A price takes its currency along, so the body has "EUR" although nobody edited it. The test
  // about an unseen currency at the end depends on this pairing.
  model.setProperty("/Products(2)/Price", "3.00");
  // The edit lies over what was read: getProperty sees Width 7, while getOriginalProperty still
  // gives the loaded name.
  expect([model.getProperty("/Products(1)/Size"), model.getOriginalProperty("/Products(1)/Name")]).toEqual([
    { Width: 7, Height: 2 },
    "P1",
  ]);
  // The very same control has to remain, not just an equal text: an edit must not make the list
  // build its rows anew.
  expect(list.getRows()[0]).toBe(edited);
  await submit();
  // The nesting tells how things travelled: the outer array holds the requests, the next one the
  // parts of a $batch, the innermost a change set, and a string beside that is a read. Other tests
  // use flat(2) where only the operations and their order matter.
  expect(await requests()).toEqual([
    [
      [
        'MERGE Products(1) {"Name":"New","Size":{"Width":7,"Height":2}}',
        'MERGE Products(2) {"Price":"3.00","Currency":"EUR"}',
      ],
      "GET Products?$skip=0&$top=2",
    ],
  ]);
  expect([textsOf(list), model.hasPendingChanges(), model.mLaunderingState]).toEqual([["New", "P2"], false, {}]);
});

test.each([true, false])(
  "an edit and the answer to its save show at once wherever the record is read, by way of others too (batch: %s)",
  async (useBatch) => {
    // Without a refresh after the change nothing is read again, so the texts and the original
    // value after the save can come only from the save itself.
    const { create, model, read, submit } = connect({ useBatch, refreshAfterChange: false });
    await read("/Products", { urlParameters: { $expand: "Supplier" } });
    const product = (id: number) => model.getContext(`/Products(${id})`);
    // Four controls reach the same supplier differently: through product 1, by an absolute path,
    // as a whole object that a formatter takes apart, and through a context of its own. Each needs
    // to hear of an edit made under the supplier's own path.
    const far = create({ text: "{Supplier/Name}", bindingContexts: product(1) });
    const whole = { path: "/Suppliers(1)", formatter: (supplier: Any) => supplier?.Name };
    const all = [far, create({ text: "{/Suppliers(1)/Name}" }), create({ text: whole }), create({ text: "{Name}" })];
    all[3].setBindingContext(model.getContext("/Suppliers(1)"));
    const texts = () => all.map((row) => row.getText());
    for (const name of ["A", "B"]) {
      model.setProperty("/Suppliers(1)/Name", name);
      expect(texts()).toEqual(Array(4).fill(name));
    }
    // Product 3 belongs to supplier 2. The first control must now follow that record and let go of
    // supplier 1, so the edit to "C" changes its text alone and the other three keep "B".
    far.setBindingContext(product(3));
    model.setProperty("/Suppliers(2)/Name", "C");
    expect(texts()).toEqual(["C", "B", "B", "B"]);
    const dataState = far.getBinding("text").getDataState();
    // Until the save is answered the original value stays what was read, "S2"; afterwards the
    // saved "C" takes its place, though no read has brought it.
    expect(dataState.getOriginalValue()).toBe("S2");
    await submit();
    expect([model.hasPendingChanges(), dataState.getOriginalValue(), dataState.isLaundering()]).toEqual([
      false,
      "C",
      false,
    ]);
  },
);

test("edits show at once also where a path leads to another record since, or to one that has just been created", async () => {
  const { create, model, read, submit } = connect({ useBatch: false, refreshAfterChange: false });
  const readAll = () => read("/Products", { urlParameters: { $expand: "Supplier" } });
  await readAll();
  // The path names the product, not the supplier, so which record it ends at depends on the link
  // that was read last.
  const supplier = create({ text: "{/Products(1)/Supplier/Name}" });
  const context = model.createEntry("/Products", { properties: { Name: "Draft" } });
  const created = create({ text: "{Name}", bindingContexts: context });
  model.setProperty("/Suppliers(1)/Name", "A");
  expect([supplier.getText(), created.getText()]).toEqual(["A", "Draft"]);

  // After this is saved and read again the path above ends at supplier 2. An edit of supplier 2
  // must therefore reach the control, which had shown supplier 1 before.
  model.setProperty("/Products(1)/SupplierID", 2);
  await submit();
  await readAll();
  model.setProperty("/Suppliers(2)/Name", "B");
  // The submit has stored the draft too, so the path is asked of the context again here: the
  // temporary one from before the save would no longer do.
  model.setProperty(`${context.getPath()}/Name`, "Saved");
  expect([supplier.getText(), created.getText()]).toEqual(["B", "Saved"]);
  await outcome((callbacks) => model.remove(context.getPath(), callbacks));
  expect(created.getText()).toBe("");
});

test("what is entered as a text reaches the service as its description says", async () => {
  const { create, model, read, requests, submit } = connect({ defaultBindingMode: "TwoWay" });
  await read("/Products(1)");
  await requests();
  const bindingContexts = model.getContext("/Products(1)");
  // Each call binds a fresh control to one property and types into it, so the text passes through
  // the two-way binding as a user's entry would.
  const edit = (path: string, text: string) => create({ text: `{${path}}`, bindingContexts }).setText(text);
  // The property's type decides what becomes of the text: "12" turns into the number 12, while
  // "tall" is no number and goes as it is, for the service to judge. An empty text becomes null
  // for SupplierID and Released but stays "" for Currency, and the name "7" remains a text.
  edit("Size/Width", "12");
  edit("Size/Height", "tall");
  edit("SupplierID", "");
  edit("Released", "");
  edit("Currency", "");
  edit("Name", "7");
  await submit();
  // Six entries make one MERGE, and its properties don't stand in the order of entry: Name was
  // typed last and comes first. The texts are compared exactly, so a change of that order shows up
  // here.
  expect((await requests()).flat(2)).toEqual([
    'MERGE Products(1) {"Name":"7","Currency":"","Released":null,"Size":{"Width":12,"Height":"tall"},"SupplierID":null}',
  ]);
});

test.each([true, false])("an edit during a save stays, and goes with the new ETag (batch: %s)", async (useBatch) => {
  const { model, read, service } = connect({ useBatch });
  await read("/Products(1)");
  // Keeps back the request that contains "B" until release is called, which leaves time to edit
  // while the save is on its way.
  await service.hold('"B"');
  model.setProperty("/Products(1)/Name", "B");
  model.submitChanges();
  await next(model, "requestSent");

  // This equals what the store has, but no longer what the service has.
  model.setProperty("/Products(1)/Name", "P1");
  // The listener is set up before the release, as the elements are evaluated in order. The other
  // way round the event could pass unheard.
  await Promise.all([next(model, "requestCompleted"), service.release()]);
  // "P1" was the value first read, but the service has "B" by now. The edit has to be compared
  // with what was saved, or it would count as undone and be lost.
  expect([model.getProperty("/Products(1)/Name"), model.hasPendingChanges()]).toEqual(["P1", true]);
  model.submitChanges();
  // This succeeds only if the second save carries the ETag that came with the first answer; the
  // one from the initial read is outdated.
  expect((await next(model, "requestCompleted")).success).toBe(true);
  expect([(await read("/Products(1)")).Name, model.hasPendingChanges()]).toEqual(["P1", false]);
});

// The two rows differ in method as well: MERGE sends just the name, PUT the whole entity with ID
// and Opens.
test.each([{ useBatch: true }, { useBatch: false, defaultUpdateMethod: "PUT" }])(
  "edits that are sent at once take turns, each with the ETag of the answer before: %o",
  async (parameters) => {
    const { model, read, service, requests, fatal } = connect(parameters);
    await read("/Suppliers(1)");
    await requests();
    model.setChangeGroups(AT_ONCE);
    // "A" is held, so "B" and "C" are entered while it is still under way. Sent at once they would
    // carry the ETag that the save of "A" is about to replace, and be refused.
    await service.hold('"A"');
    for (const name of ["A", "B", "C"]) {
      model.setProperty("/Suppliers(1)/Name", name);
      // Waits until the record counts as being saved before the next value is entered; otherwise
      // the three edits would fall into one run and make a single request.
      await until(() => expect(model.isLaundering("/Suppliers(1)")).toBe(true));
    }
    await service.release();
    await until(() => expect(model.hasPendingChanges()).toBe(false));
    expect((await requests()).flat(2).at(-1)).toBe(
      parameters.useBatch
        ? 'MERGE Suppliers(1) {"Name":"C"}'
        : 'PUT Suppliers(1) {"ID":1,"Name":"C","Opens":"PT08H30M00S"}',
    );
    expect(fatal).not.toHaveBeenCalled();
  },
);

test("a copy of an entity can be drafted, though others that belong to it were never read", async () => {
  const { model, read, submit, requests } = connect();
  await read("/Suppliers(1)");
  // The object also holds Products, which was never expanded and so is no data that could be sent.
  // The POST has to leave it out; ID is dropped so that the service gives one.
  const { __metadata, ID, ...properties } = model.getObject("/Suppliers(1)");
  await requests();
  model.createEntry("/Suppliers", { properties });
  await submit();
  expect((await requests()).flat(2)).toEqual(['POST Suppliers {"Name":"S1","Opens":"PT08H30M00S"}']);
});

test("a copy of an entity that came with others can be sent", async () => {
  const { model, read, requests } = connect();
  await read("/Suppliers(1)", { urlParameters: { $expand: "Products" } });
  await requests();
  // Here Products has been read with the supplier. Neither body may contain it, because the copy
  // is meant to write the supplier alone.
  const { __metadata, ID, ...copy } = { ...model.getObject("/Suppliers(1)"), Name: "S" };
  await outcome((callbacks) => model.update("/Suppliers(1)", { ...copy, __metadata }, callbacks));
  // ID is 1, so the copy gets 7, a key that isn't taken.
  await outcome((callbacks) => model.create("/Suppliers", { ...copy, ID: ID + 6 }, callbacks));
  const writes = (await requests()).flat(2).filter((request) => !String(request).startsWith("GET"));
  expect(writes).toEqual([
    'MERGE Suppliers(1) {"Name":"S","Opens":"PT08H30M00S"}',
    'POST Suppliers {"Name":"S","Opens":"PT08H30M00S","ID":7}',
  ]);
});

test("with PUT an entity that was read in part is merged, for its other properties would be lost", async () => {
  const { model, read, requests, submit } = connect({ defaultUpdateMethod: "PUT" });
  // Supplier 1 is read without Opens and supplier 2 in full. PUT replaces an entity as a whole, so
  // it suits only the second; for the first, Opens would be wiped out.
  await Promise.all([read("/Suppliers(1)", { urlParameters: { $select: "ID,Name" } }), read("/Suppliers(2)")]);
  await requests();
  for (const id of [1, 2]) model.setProperty(`/Suppliers(${id})/Name`, "New");
  await submit();
  expect((await requests()).flat(2)).toEqual([
    'MERGE Suppliers(1) {"Name":"New"}',
    'PUT Suppliers(2) {"ID":2,"Name":"New","Opens":"PT08H30M00S"}',
  ]);
});

test.each([true, false])("a deletion waits for the edit that is being saved (batch: %s)", async (useBatch) => {
  const { model, read, service, fatal } = connect({ useBatch });
  await read("/Suppliers");
  await service.hold('"A"');
  model.setProperty("/Suppliers(1)/Name", "A");
  model.submitChanges();
  await next(model, "requestSent");
  // Asked for while the edit is held. If the deletion left now, it would go with an ETag that the
  // edit is about to outdate, so it has to wait for that answer.
  const removed = outcome((callbacks) => model.remove("/Suppliers(1)", callbacks));
  await Promise.all([removed, service.release()]);
  // The calls of fatal are spread into the array, so a single one makes it longer and fails the
  // comparison. Several tests below use the same device.
  expect([await service.call("stored", "Suppliers"), model.hasPendingChanges(), ...fatal.mock.calls]).toMatchObject([
    [{ ID: 2 }],
    false,
  ]);
});

// Each row passes one argument, a list of ids. Supplier 2 is being deleted, so with [2] nothing is
// left to send and the save must still come to an end; with [1, 2] only supplier 1 is sent.
test.each([[[2]], [[1, 2]]])("a save leaves out an entity whose deletion is under way: edits of %o", async (ids) => {
  const { model, read, service, submit, requests, fatal } = connect();
  await read("/Suppliers");
  for (const id of ids) model.setProperty(`/Suppliers(${id})/Name`, "New");
  await service.hold("DELETE");
  const removed = outcome((callbacks) => model.remove("/Suppliers(2)", callbacks));
  // Goes on only when the deletion has left. Asking also takes the DELETE off the record, which is
  // why the expectation below doesn't list it.
  await until(async () => expect(String(await requests())).toContain("DELETE"));
  const saved = submit();
  await Promise.all([removed, saved, service.release()]);
  expect((await requests()).flat(2)).toEqual(ids.length > 1 ? ['MERGE Suppliers(1) {"Name":"New"}'] : []);
  expect([model.hasPendingChanges(), ...fatal.mock.calls]).toEqual([false]);
});

test("a change set fails as a whole and keeps its edits; the others go through", async () => {
  const { model, read, service, submit } = connect();
  await Promise.all([read("/Products"), read("/Suppliers")]);
  // Changes the product behind the model's back, after the read. The model's ETag is now outdated,
  // and its save of product 2 will be refused.
  await service.call("edit", "Products(2)", { Name: "Theirs" });
  // Both products share change set "a", so the refusal of one undoes the other. Any other type
  // gets a change set for each entity, which lets the supplier through in the same $batch.
  model.setChangeGroups({
    Product: { groupId: "changes", changeSetId: "a" },
    "*": { groupId: "changes", single: true },
  });
  for (const key of ["Products(1)", "Products(2)", "Suppliers(1)"]) model.setProperty(`/${key}/Name`, "Mine");

  const { __batchResponses: answers } = await submit();
  expect(answers[0].response.statusCode).toBe(412);
  // Product 1 had no conflict of its own but stays pending as well, since its change set was
  // undone. The empty laundering state matters too: a leftover there would make the edits look as
  // if they were still being sent.
  expect([Object.keys(model.mChangedEntities), model.mLaunderingState]).toEqual([["Products(1)", "Products(2)"], {}]);

  // Brings the current ETag and leaves the pending edit in place, so the next save replaces
  // "Theirs" with "Mine".
  await read("/Products(2)");
  await submit();
  expect([(await read("/Products(2)")).Name, model.hasPendingChanges()]).toEqual(["Mine", false]);
});

test("in an automatic group one run's edits make one request, without what was undone or reset", async () => {
  const { model, read, requests } = connect();
  await read("/Products", { urlParameters: { $expand: "Supplier" } });
  await requests();
  model.setChangeGroups(AT_ONCE);
  // All of this up to the waiting below happens in one run without an await, so the automatic
  // group can gather it into one request.
  for (const [path, value] of Object.entries({
    "/Products(1)/Name": "A",
    "/Products(1)/Currency": "CHF",
    "/Products(1)/Size/Width": 5,
    "/Products(2)/Name": "B",
    "/Products(3)/Name": "C",
    "/Products(3)/Supplier/Name": "D",
  })) {
    model.setProperty(path, value);
  }
  // Entering the value that was read takes the edit back, and product 2 drops out of the request.
  model.setProperty("/Products(2)/Name", "P2");
  // Resets a whole entity and a single nested value. The supplier edited by way of product 3 keeps
  // its edit, because that belongs to Suppliers(2); product 1 keeps its name and currency.
  model.resetChanges(["/Products(3)", "/Products(1)/Size/Width"]);
  // A path that leads to no loaded record has to be refused, as does one that would leave the data
  // through the prototype. Only the return value tells the caller; nothing is thrown.
  for (const path of ["/Products(99)/Name", "/Products(4)/Supplier/Name", "/Products(4)/__proto__/x"]) {
    expect(model.setProperty(path, "x"), path).toBe(false);
  }

  await until(() => expect(model.hasPendingChanges()).toBe(false));
  expect(await requests()).toEqual([
    [['MERGE Products(1) {"Name":"A","Currency":"CHF"}', 'MERGE Suppliers(2) {"Name":"D"}']],
  ]);
});

test("a draft survives a refusal, and its context moves to the new key", async () => {
  const { create, model, submit, requests } = connect({ defaultCountMode: "None" });
  const list = create(rowsAt("/Suppliers"));
  await until(() => expect(textsOf(list)).toHaveLength(2));
  // The object is the caller's own. It is compared after the refusal to show that the model has
  // put nothing of its own into it.
  const properties = { Name: "" };
  const callbacks = { success: vi.fn(), error: vi.fn() };
  const context = model.createEntry("/Suppliers", { properties, ...callbacks });
  // Besides the name the form lists the draft's products. There can be no read for these until the
  // draft has a key.
  const form = create({ text: "{Name}", bindingContexts: context, ...rowsAt("Products") });
  model.setProperty("Name", "", context);
  await submit();
  expect([properties, callbacks.error.mock.calls[0][0].statusCode]).toEqual([{ Name: "" }, 400]);
  await requests();

  model.setProperty("Name", "S3", context);
  await Promise.all([submit(), next(form.getBinding("rows"), "dataReceived")]);
  expect([context.getPath(), form.getText(), ...textsOf(list)]).toEqual(["/Suppliers(3)", "S3", "S1", "S2", "S3"]);
  // The success callback given at the creation outlives the refused attempt and is called once,
  // when the draft is finally stored.
  expect([model.hasPendingChanges(), model.mLaunderingState, callbacks.success.mock.calls.length]).toEqual([
    false,
    {},
    1,
  ]);
  // Two requests are needed: the first creates the supplier and refreshes the list, and only its
  // answer brings the key 3 from which the products' path can be formed.
  expect(await requests()).toEqual([
    [['POST Suppliers {"Name":"S3"}'], "GET Suppliers?$skip=0&$top=100"],
    ["GET Suppliers(3)/Products?$skip=0&$top=100"],
  ]);
});

test("a draft takes along the entities that it was given, also after a refusal", async () => {
  const { model, submit, requests } = connect();
  await model.oMetadata.loaded();
  const properties = { Name: "", Products: [{ Name: "P", Price: "1.00" }] };
  const context = model.createEntry("/Suppliers", { properties });
  await submit();
  model.setProperty("Name", "S3", context);
  await submit();
  const items = '"Products":[{"Name":"P","Price":"1.00"}]';
  // The refused POST and its repetition must have the same items; the first attempt must not use
  // them up.
  expect((await requests()).flat(2)).toEqual(["", "S3"].map((name) => `POST Suppliers {"Name":"${name}",${items}}`));
  expect([context.getPath(), model.hasPendingChanges()]).toEqual(["/Suppliers(3)", false]);
});

test.each(["resetChanges", "remove"])("what was begun below a draft goes with it (%s)", async (way) => {
  const { model, submit, requests } = connect();
  await model.oMetadata.loaded();
  const supplier = model.createEntry("/Suppliers", { properties: { Name: "Given up" } });
  // Created below a supplier that has no key yet, so this entry depends on the supplier's fate:
  // without the parent there is no path to send it to.
  model.createEntry("Products", { context: supplier, properties: { Name: "Its product" } });
  const other = model.createEntry("/Suppliers", { properties: { Name: "S3" } });
  model.createEntry("Products", { context: other, properties: { Name: "P" } });
  // Both ways have to clear the child as well. The removal addresses the draft by an empty path
  // relative to its context, the reset by its temporary path.
  if (way === "remove") await outcome((callbacks) => model.remove("", { ...callbacks, context: supplier }));
  else model.resetChanges([supplier.getPath()]);
  await submit();
  // The second draft pair is the counterpart: its product goes only after the supplier, as its
  // address needs the key from that answer, and one submit covers both.
  const sent = ['POST Suppliers {"Name":"S3"}', 'POST Suppliers(3)/Products {"Name":"P"}'];
  expect([(await requests()).flat(2), model.hasPendingChanges()]).toEqual([sent, false]);
});

test("what was begun below an entity goes when that is deleted", async () => {
  const { model, read, submit } = connect();
  await read("/Suppliers(1)");
  // Supplier 1 exists, unlike the parents in the test before, but its deletion has the same
  // effect: the entry has nowhere to go, and left pending it would fail with each save.
  model.createEntry("/Suppliers(1)/Products", { properties: { Name: "Too late" } });
  await outcome((callbacks) => model.remove("/Suppliers(1)", callbacks));
  await submit();
  expect(model.hasPendingChanges()).toBe(false);
});

test("a form with a list shows the draft to whose path it is bound, and a call's result, without asking for these", async () => {
  const { create, model, requests } = connect();
  await model.oMetadata.loaded();
  const draft = model.createEntry("/Suppliers", { properties: { Name: "New" } });
  const call = await model.callFunction("/Cheapest", { method: "GET" }).contextCreated();
  // The draft is known to the model alone, so binding to its path must not cause a read. The same
  // holds for the call's result; the GET of the function is the only request expected.
  const form = create({ text: "{Name}", ...rowsAt("Products") }).bindObject(draft.getPath());
  const result = create(rowsAt("$result")).bindObject(call.getPath());
  await until(() => expect(textsOf(result)).toEqual(["P1", "P2"]));
  expect([form.getText(), await requests()]).toEqual(["New", [["GET Cheapest"]]]);
});

test("forms that are bound to a draft's path, or below it, follow it when it is saved", async () => {
  const { create, model, submit, fatal } = connect();
  await model.oMetadata.loaded();
  const context = model.createEntry("/Products", { properties: { Name: "New", SupplierID: 2 } });
  const form = create({ text: "{Name}" }).bindObject(context.getPath());
  // Bound relative to the draft, so this path changes twice over: with the key that the draft gets
  // and with the supplier 2 that its SupplierID stands for.
  const supplier = create({ text: "{Name}", bindingContexts: context }).bindObject("Supplier");
  await submit();
  await until(() => expect(supplier.getText()).toBe("S2"));
  // A refresh reads what the forms are bound to. Had one kept the temporary path, it would now ask
  // the service for a record that doesn't exist.
  model.refresh();
  await next(model, "batchRequestCompleted");
  expect([form.getText(), ...fatal.mock.calls]).toEqual(["New"]);
});

test("a draft that is submitted again while on its way is created once, and keeps what was typed meanwhile", async () => {
  const { model, submit, requests } = connect();
  await model.oMetadata.loaded();
  const context = model.createEntry("/Suppliers", { properties: { Name: "S3" } });
  // Edits and submits again at the moment the POST has left. The second submit mustn't send
  // another POST; "Three" has to wait for the key and follow as a MERGE.
  model.attachEventOnce("requestSent", () => {
    model.setProperty("Name", "Three", context);
    model.submitChanges();
  });
  await submit();
  expect([context.getPath(), context.getProperty("Name")]).toEqual(["/Suppliers(3)", "Three"]);
  await submit();
  expect((await requests()).flat(2)).toEqual(['POST Suppliers {"Name":"S3"}', 'MERGE Suppliers(3) {"Name":"Three"}']);
});

test.each<[boolean, string, { ID?: number }]>([
  [true, "changes", { ID: 7 }],
  [false, "changes", { ID: 7 }],
  [true, "now", { ID: 7 }],
  [true, "changes", {}],
  [false, "now", {}],
])(
  "a draft whose answer was lost is created once, and saves go through (batch: %s, group: %s, given key: %j)",
  async (useBatch, groupId, key) => {
    const { create, model, read, service, submit, requests } = connect({ useBatch });
    const list = create(rowsAt("/Suppliers"));
    await until(() => expect(textsOf(list)).toHaveLength(2));
    await read("/Products(1)");
    // The service carries out the request that contains "S7", but its answer doesn't arrive. That
    // the record is stored nevertheless shows below, where three suppliers are counted.
    await service.lose("S7");
    const callbacks = { success: vi.fn(), error: vi.fn() };
    const context = model.createEntry("/Suppliers", { properties: { ...key, Name: "S7" }, groupId, ...callbacks });
    // Listens before anything is sent. The submit after it isn't awaited, since the test goes on
    // from the failure itself.
    const lost = next(model, "requestFailed");
    submit();
    await lost;
    expect((await service.call("stored", "Suppliers")).length).toBe(3);

    // The draft's record exists already, so the new name has to reach it as a change; another POST
    // would make a second record. Product 1 shows that the unresolved draft doesn't hold up other
    // saves.
    model.setProperty("Name", "Seven", context);
    model.setProperty("/Products(1)/Name", "One");
    await submit();
    await until(() => expect([model.hasPendingChanges(), ...textsOf(list)]).toEqual([false, "S1", "S2", "Seven"]));
    const stored = await service.call("stored", "Suppliers");
    expect([stored.length, stored[2].Name, (await service.call("stored", "Products"))[0].Name]).toEqual([
      3,
      "Seven",
      "One",
    ]);
    const calls = [callbacks.error, callbacks.success].map(({ mock }) => mock.calls.length);
    // With a given key the path is /Suppliers(7), otherwise /Suppliers(3), the number after the
    // two that were there. The lost answer is no refusal, so the error callback stays silent and
    // success is told once.
    expect([context.getPath(), ...calls]).toEqual([`/Suppliers(${key.ID ?? 3})`, 0, 1]);
    expect((await requests()).flat(2).filter((request) => String(request).startsWith("POST"))).toHaveLength(1);
  },
);

test.each([{ ID: 7 }, {}])(
  "a draft whose answer was lost is created once, though its service drops the blanks behind texts (given key: %j)",
  async (key) => {
    const { model, service, submit } = connect();
    await service.behave("dropBlanks");
    await model.oMetadata.loaded();
    const context = model.createEntry("/Suppliers", { properties: key });
    // The service stores "Bolt" for this, so a search for exactly what was sent would miss the
    // record and the draft would be created twice.
    model.setProperty("Name", "Bolt ", context);
    await service.lose("POST");
    const end = await submit();
    const stored = await service.call("stored", "Suppliers");
    expect([end.message, stored.length, model.hasPendingChanges(), context.getProperty("Name")]).toEqual([
      undefined,
      3,
      false,
      "Bolt",
    ]);
  },
);

test("of two drafts that are the same each is created once if their answer was lost, beside one that was there before", async () => {
  const { model, read, service, submit } = connect();
  // Gives an existing supplier the name of both drafts. Whoever looks for the drafts by their
  // content finds this one as well, and must not take it for one of them.
  await service.call("edit", "Suppliers(2)", { Name: "New" });
  await read("/Suppliers");
  const drafts = [1, 2].map(() => model.createEntry("/Suppliers", { properties: { Name: "New" } }));
  const pathOf = (draft: Any) => draft.getPath();
  // The first attempt fails before anything is stored, the next one is stored but its answer is
  // lost. From the model's side the two look much alike.
  await service.call("rig", "$batch", { status: 503, headers: {} });
  await submit();
  await service.lose("POST");
  // Nobody can say yet what has become of them.
  await service.call("rig", "$filter", { status: 503, headers: {} });
  await submit();
  await submit();
  await submit();
  // Sorted, because it doesn't matter which draft gets which key, only that they don't share one.
  // With the two earlier suppliers that makes four.
  expect([...drafts.map(pathOf).sort(), model.hasPendingChanges()]).toEqual(["/Suppliers(3)", "/Suppliers(4)", false]);
  expect(await service.call("stored", "Suppliers")).toHaveLength(4);
});

test("a draft that has never arrived isn't taken for the next one, which is the same and was created at once", async () => {
  const { model, read, service } = connect();
  await read("/Suppliers");
  const create = () => model.createEntry("/Suppliers", { properties: { Name: "New" }, groupId: "now" });
  // Each is refused once: the creation, and the search for what has become of it. So the first
  // draft remains in doubt when the second is created.
  for (const request of ["$batch", "$filter"]) await service.call("rig", request, { status: 503, headers: {} });
  const lost = next(model, "requestFailed");
  const first = create();
  await lost;
  const second = create();
  // The second draft is the same as the first and gets key 3. A later search for the first finds
  // this record and must see that it has an owner.
  await until(() => expect(second.getPath()).toBe("/Suppliers(3)"));
  model.setProperty("Name", "Other", first);
  await until(() => expect(first.getPath()).toBe("/Suppliers(4)"));
  const stored = await service.call("stored", "Suppliers");
  expect(stored.map(({ Name }: Any) => Name)).toEqual(["S1", "S2", "New", "Other"]);
});

test("a record that gets the number of a deleted one is created once if its answer was lost", async () => {
  const { model, service, submit } = connect();
  await model.oMetadata.loaded();
  const create = (Name: string) => model.createEntry("/Suppliers", { properties: { ID: 7, Name } });
  create("Former");
  await submit();
  // The model has now seen key 7 created and deleted. When the second record with that key loses
  // its answer, this memory must not hide that it exists.
  await outcome((callbacks) => model.remove("/Suppliers(7)", callbacks));
  await service.lose("POST");
  const context = create("New");
  await submit();
  await submit();
  expect([context.getPath(), model.hasPendingChanges()]).toEqual(["/Suppliers(7)", false]);
});

test("a record whose answer was lost is created once, though an action has given it since", async () => {
  const { model, read, service, submit } = connect();
  await read("/Products");
  model.createEntry("/Products", { properties: { Name: "New" } });
  await service.lose("POST");
  // Unlike a rigged answer, which serves once, this refusal lasts until "relent", so that the
  // draft stays unresolved while the action runs.
  await service.call("refuse", "$filter", { status: 503, headers: {}, body: "" });
  await submit();
  // 45 products are there at first, so the new one has the number 46. The action's answer brings
  // that very record into the model before the draft has been matched with it.
  const urlParameters = { ID: 46, Name: "New" };
  await outcome((heard) => model.callFunction("/Rename", { method: "POST", groupId: "now", urlParameters, ...heard }));
  await service.call("relent");
  await submit();
  await submit();
  // Skips the 45 earlier products; what remains must be a single record.
  const stored = (await service.call("stored", "Products")).slice(45);
  expect([stored.map(({ Name }: Any) => Name), model.hasPendingChanges()]).toEqual([["New"], false]);
});

test("a draft whose answer was lost does not take over somebody else's entity of the same key", async () => {
  const { model, service, submit } = connect();
  await model.oMetadata.loaded();
  await service.lose("Mine");
  const error = vi.fn();
  // Supplier 2 exists, so the service can't have stored this. A look at the key alone would find a
  // record and take the draft for saved; its content tells that it is another's.
  const context = model.createEntry("/Suppliers", { properties: { ID: 2, Name: "Mine" }, error });
  await submit();
  await submit();
  // The draft keeps its temporary path and the caller gets the 409, so the entry can still be
  // corrected.
  expect([context.getPath(), error.mock.lastCall?.[0].statusCode]).toEqual([expect.stringMatching(/'id/), 409]);
  expect((await service.call("stored", "Suppliers")).map(({ Name }: Any) => Name)).toEqual(["S1", "S2"]);
});

test("a draft that was refused in an automatic group is still a creation; a reset one is never sent", async () => {
  const { model, requests } = connect();
  await model.oMetadata.loaded();
  const dropped = model.createEntry("/Products", { groupId: "now" });
  // Created without properties, the draft nevertheless has the members of its complex value, so
  // bindings to Size/Width find an object there.
  expect(dropped.getProperty("Size")).toEqual({ Width: undefined, Height: undefined });
  // Follows in the same run as the creation, before the automatic group has sent anything.
  model.resetChanges();
  const context = model.createEntry("/Suppliers", { properties: { Name: "" }, groupId: "now" });
  await next(model, "requestFailed");
  // The draft has no record at the service yet, so this change has to cause another POST; a MERGE
  // would have no key to go to.
  model.setProperty("Name", "S3", context);
  await until(() => expect(context.getPath()).toBe("/Suppliers(3)"));
  expect((await requests()).flat(2)).toEqual(['POST Suppliers {"Name":""}', 'POST Suppliers {"Name":"S3"}']);
});

test.each([true, false])("create, update and remove reach the lists (batch: %s)", async (useBatch) => {
  const { create, model } = connect({ useBatch });
  const list = create(rowsAt("/Suppliers"));
  await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
  // 61,500 ms are one minute and 1.5 seconds. The time is given as an object and must come back
  // from the service in the same shape, which the check of its ms below shows.
  model.create("/Suppliers", { Name: "S3", Opens: { ms: 61_500, __edmType: "Edm.Time" } });
  await until(() => expect(textsOf(list)).toEqual(["S1", "S2", "S3"]));
  expect(model.getProperty("/Suppliers(3)/Opens/ms")).toBe(61_500);
  model.update("/Suppliers(1)", { Name: "One" });
  await until(() => expect(textsOf(list)).toEqual(["One", "S2", "S3"]));
  await outcome((callbacks) => model.remove("/Suppliers(2)", callbacks));
  expect(model.getProperty("/Suppliers(2)")).toBeUndefined();
  await until(() => expect(textsOf(list)).toEqual(["One", "S3"]));
});

test("a function's parameters can be edited until the submit, which sends it once", async () => {
  const { model, submit, requests } = connect();
  const call = (path: string, urlParameters: object) =>
    model.callFunction(path, { method: "POST", groupId: "changes", urlParameters }).contextCreated();
  const [rename, recount] = await Promise.all([
    call("/Rename", { ID: 1, Name: "A", origin: "X Y" }),
    call("/Recount", { Shelf: 1, Place: "A" }),
  ]);
  // Changes the parameters after the call was made but before it is sent. The apostrophe has to be
  // doubled inside the quotes, and the ampersand must remain part of the value.
  model.setProperty("Name", "O'Neil & Co", rename);
  // Zero is a value like others and must not be left out of the address as if it were missing.
  model.setProperty("Shelf", 0, recount);
  await submit();
  expect(await requests()).toEqual([
    [["POST Rename?origin=X Y&ID=1&Name='O''Neil & Co'", "POST Recount?Shelf=0&Place='A'"]],
  ]);
  // The function returns a product, so the context moves from the call to that entity, much as a
  // draft's context moves to its key.
  expect([rename.getPath(), rename.getProperty("Name")]).toEqual(["/Products(1)", "O'Neil & Co"]);
  expect(model.hasPendingChanges()).toBe(false);

  const cheapest = await model.callFunction("/Cheapest").contextCreated();
  await until(() => expect(cheapest.getProperty("$result")).toEqual(["Products(1)", "Products(2)"]));
  // Without the leading slash nothing is called and no handle comes back.
  expect(model.callFunction("Cheapest")).toBeUndefined();
});

test.each<[string, (model: Any, submit: () => Promise<unknown>) => unknown]>([
  [
    "saved",
    (model, submit) => {
      model.setProperty("/Products(1)/Name", "Named");
      return submit();
    },
  ],
  ["undone by hand", (model) => model.setProperty("/Products(1)/Name", "P1")],
  ["given up", (model) => model.resetChanges()],
  ["corrected", (model) => model.setProperty("/Products(1)/Name", "Named")],
])("a refusal's message reaches the field, and stays until the edit is %s", async (how, settle) => {
  const { create, model, read, submit } = connect((url) => ({
    messageParser: new ODataMessageParser(url, new ODataMetadata(`${url}$metadata`)),
  }));
  await read("/Products(1)");
  // The form reads the product again in the same $batch.
  const state = create({ text: "{Name}" }).bindObject("/Products(1)").getBinding("text").getDataState();
  model.setProperty("/Products(1)/Name", "");
  await submit();
  // Neither a new read of the product nor an edit of another field may take the message away, as
  // the refused name is still there.
  await read("/Products(1)");
  model.setProperty("/Products(1)/Price", "7");
  expect(state.getMessages()).toMatchObject([{ message: "A name is needed", type: "Error" }]);
  expect([state.isDirty(), state.isLaundering()]).toEqual([true, false]);

  await settle(model, submit);
  // Only the corrected name is still unsaved here, hence dirty. After a save, an undo or a reset
  // the field is clean again, and in each of the four cases the message is gone.
  expect([state.getMessages(), state.isDirty()]).toEqual([[], how === "corrected"]);
});

test.each([
  ["", true],
  ["/#TRANSIENT#", true],
  ["/#TRANSIENT#Name", false],
])(
  "a refused entry stays marked where the service names it as '%s', with those that went along: %s",
  async (target, isUnknown) => {
    const { create, model, read, submit, service } = connect((url) => ({
      messageParser: new ODataMessageParser(url, new ODataMetadata(`${url}$metadata`)),
    }));
    await read("/Products(1)");
    const [name, price] = ["Name", "Price"].map((path) => create({ text: `{${path}}` }).bindObject("/Products(1)"));
    const reasons = () =>
      [name, price].map((field) =>
        field
          .getBinding("text")
          .getDataState()
          .getMessages()
          .map(({ message }: Any) => message),
      );
    const headers = { "Content-Type": "application/json" };
    const body = JSON.stringify({ error: { message: { value: "Too long" }, target } });
    const manager = vek.ui.getCore().getMessageManager();
    const save = async () => {
      // Refuses the next MERGE only, so the last submit of this test goes through.
      await service.call("rig", "MERGE Products(1)", { status: 400, headers, body });
      await submit();
      // As a dialog does that has shown them.
      manager.removeMessages(manager.aMessages.filter(({ persistent }) => persistent));
    };
    model.setProperty("/Products(1)/Name", "Endless");
    await save();
    // Only the name was sent, so it is marked whatever the target says.
    expect(reasons()).toEqual([["Too long"], []]);
    model.setProperty("/Products(1)/Price", "7");
    await save();
    // Name and price went together. If the target names no property, either may be at fault and
    // both are marked; if it names Name, the price stays unmarked.
    expect(reasons()).toEqual([["Too long"], isUnknown ? ["Too long"] : []]);
    model.setProperty("/Products(1)/Name", "P1");
    // Putting the old name back removes its mark at once, without a save.
    expect(reasons()[0]).toEqual([]);
    await submit();
    expect(reasons()).toEqual([[], []]);
  },
);

test.each([true, false])(
  "what was said of a refused new record goes once it is stored (batch: %s)",
  async (useBatch) => {
    const { model, service, submit } = connect((url) => ({
      useBatch,
      messageParser: new ODataMessageParser(url, new ODataMetadata(`${url}$metadata`)),
    }));
    await model.oMetadata.loaded();
    const body = JSON.stringify({ error: { message: { value: "Too long" }, target: "Name" } });
    await service.call("rig", "POST Suppliers", { status: 400, headers: { "Content-Type": "application/json" }, body });
    const context = model.createEntry("/Suppliers", { properties: { Name: "Long" } });
    const manager = vek.ui.getCore().getMessageManager();
    // Keeps the targets of this model's messages alone, as the message manager is shared and may
    // hold others.
    const targets = () => manager.aMessages.flatMap(({ processor, target }) => (processor === model ? target : []));
    await submit();
    // The message hangs on the draft's temporary path. Once the record is stored nothing is found
    // there any more, so the message has to be cleared with the move to /Suppliers(3).
    expect(targets()).toEqual([`${context.getPath()}/Name`]);
    model.setProperty("Name", "Short", context);
    await submit();
    expect([context.getPath(), targets()]).toEqual(["/Suppliers(3)", []]);
  },
);

test("of several rows that are saved, a message names the one that somebody else has changed", async () => {
  const { model, service, submit } = connect((url) => ({
    messageParser: new ODataMessageParser(url, new ODataMetadata(`${url}$metadata`)),
  }));
  const template = new CustomListItem({ content: [new Input({ value: "{Price}" })] });
  const list = show(new List({ items: { path: "/Products", template } }).setModel(model));
  await until(() => expect(list.getItems()).not.toEqual([]));
  for (const id of [1, 2, 3]) model.setProperty(`/Products(${id})/Price`, "7");
  // Just the second of three rows is in conflict. The "8" comes back as "8.00", which is how the
  // message quotes it.
  await service.call("edit", "Products(2)", { Price: "8" });
  await submit({ documentOf: ({ ID }: Any) => ID });
  const messages: Any[] = vek.ui.getCore().getMessageManager().getMessageModel().getData();
  expect(messages.map(({ message }) => message)).toEqual([
    'ID "2": Not saved: Price "7". This field already held “8.00”. Saving replaces it.',
  ]);
});

test("of an item whose key is an id, a message names the order that it belongs to", async () => {
  const { model, read, service, submit } = connect((url) => ({
    messageParser: new ODataMessageParser(url, new ODataMetadata(`${url}$metadata`)),
  }));
  // Expands the products so that the model knows to which supplier product 1 belongs; the message
  // takes its name from there.
  await read("/Suppliers(1)", { urlParameters: { $expand: "Products" } });
  const type = model.oMetadata._getEntityTypeByPath("/Products(1)");
  // Turns the product's key into a Guid, in the loaded description only. Such a key would tell a
  // user nothing, so the record above it has to be named.
  type.property = type.property.map((one: Any) => (one.name === "ID" ? { ...one, type: "Edm.Guid" } : one));
  model.setProperty("/Products(1)/Price", "7");
  await service.call("rig", "MERGE Products", { status: 400, body: '{"error":{"message":{"value":"Too much"}}}' });
  await submit();
  const messages: Any[] = vek.ui.getCore().getMessageManager().getMessageModel().getData();
  expect(messages.map(({ message }) => message)).toEqual(['ID "1": Too much']);
});

test("after a conflict, the fields whose next save replaces what somebody else has entered say so until then", async () => {
  const { create, service, submit } = connect({ defaultBindingMode: "TwoWay" });
  const fields = ["Name", "Price", "Size/Width"].map((path) =>
    create({ text: `{${path}}` }).bindObject("/Products(1)"),
  );
  const marks = () => fields.map((field) => field.getBinding("text").getDataState().getMessages()[0]?.message);
  await until(() => expect(fields.map((field) => field.getText())).toEqual(["P1", "1.50", "1"]));
  await service.call("edit", "Products(1)", { Name: "Theirs", Size: { Width: 8, Height: 2 } });
  // All three fields get "3", but somebody else has changed only name and width. The price is sent
  // too and gets no mark, as its repetition replaces nobody's entry.
  for (const field of fields) field.setText("3");
  await submit();
  const replaced = (value: string) => expect.stringContaining(`“${value}”`);
  await until(() => expect(marks()).toEqual([replaced("Theirs"), undefined, replaced("8")]));
  // The user has seen the marks by now, so the second save may replace the foreign values, and the
  // marks go with it.
  await submit();
  expect([marks(), (await service.call("edit", "Products(1)")).Name]).toEqual([Array(3).fill(undefined), "3"]);
});

test("what the service refuses of a new record is marked until it is corrected, if it names that", async () => {
  const { create, model, submit, service } = connect({ defaultBindingMode: "TwoWay" });
  await model.oMetadata.loaded();
  const bindingContexts = model.createEntry("/Products", { properties: { Name: "", Currency: "EUR" } });
  const fields = ["Name", "Currency"].map((path) => create({ text: `{${path}}`, bindingContexts }));
  const reasons = () =>
    fields.map((field) => field.getBinding("text").getDataState().getMessages()[0]?.message as string | undefined);
  await submit();
  expect(reasons()).toEqual(["A name is needed", undefined]);
  fields[0].setText("P");
  expect(reasons()).toEqual([undefined, undefined]);
  // This refusal names no property. For a new record that marks neither field, since any of its
  // values could be meant.
  await service.call("rig", "POST Products", { status: 400, body: '{"error":{"message":{"value":"Closed"}}}' });
  await submit();
  expect(reasons()).toEqual([undefined, undefined]);
  await submit();
  expect([bindingContexts.getPath(), ...reasons()]).toEqual(["/Products(46)", undefined, undefined]);
});

// After a 401 the save surely wasn't carried out, so one such answer is enough. A 200 with a logon
// page leaves that open, and the search that follows gets the same page: the loop prepares two
// answers for it.
test.each([200, 401])("a save tells once that the session has ended, until the next one: %s", async (status) => {
  const { model, read, service, submit } = connect((url) => ({
    messageParser: new ODataMessageParser(url, new ODataMetadata(`${url}$metadata`)),
  }));
  const manager = vek.ui.getCore().getMessageManager();
  const told = () => manager.getMessageModel().getData();
  await read("/Products");
  for (const id of [1, 2]) model.setProperty(`/Products(${id})/Name`, "New");
  // The read that is to tell what has become of the save has no session either.
  for (let count = status === 401 ? 1 : 0; count < 2; count++)
    await service.call("rig", "$batch", { status, headers: { "Content-Type": "text/html" }, body: "<html>Log on" });
  await submit();
  expect(told()).toMatchObject([{ message: "Your session has ended. Try again, or sign in again.", processor: model }]);
  await submit();
  // The next save removes the old message and sends the edits that were kept.
  expect([told(), model.hasPendingChanges()]).toEqual([[], false]);
});

test.each(["changes", undefined])(
  "an edited entity can be deleted, with the edit of another: group %s",
  async (groupId) => {
    const { create, model, read, submit, requests, fatal } = connect({ defaultCountMode: "None" });
    await read("/Products");
    const form = create({ text: "{Name}" }).bindObject("/Products(2)");
    await requests();
    for (const id of [1, 2]) model.setProperty(`/Products(${id})/Name`, "New");
    const removed = outcome((callbacks) => model.remove("/Products(2)", { groupId, ...callbacks }));
    // Without a group the deletion leaves at once and can be awaited. In group "changes" it waits
    // for the submit, and awaiting it here would never end.
    if (!groupId) await removed;
    await submit();
    // Sorted, since the order differs between the two ways. What counts is that the edit of the
    // deleted product isn't sent.
    expect((await requests()).flat(2).sort()).toEqual(["DELETE Products(2)", 'MERGE Products(1) {"Name":"New"}']);
    expect([form.getBindingContext(), model.hasPendingChanges(), ...fatal.mock.calls]).toEqual([undefined, false]);
  },
);

test.each<[string, (service: Any) => unknown, string]>([
  [
    "for somebody else's change",
    (service) => service.call("edit", "Products(1)", { Name: "Theirs" }),
    "This field already held “Theirs”. To replace it, enter your text again.",
  ],
  [
    "without an answer",
    (service) => service.call("rig", "$batch", { status: 503, headers: {} }),
    'Not saved: Title "Mine".',
  ],
])("an edit that no save will repeat is marked if it fails %s, until it is entered again", async (_, act, reason) => {
  const { create, model, read, service } = connect({ defaultBindingMode: "TwoWay" });
  // With no deferred group each edit leaves by itself, and no later submit repeats a failed one.
  // The field must keep the entry and say that it wasn't stored.
  model.setDeferredGroups([]);
  await read("/Products(1)");
  const binding = create({ text: "{Name}" }).bindObject("/Products(1)").getBinding("text");
  const reasons = () =>
    binding
      .getDataState()
      .getMessages()
      .map(({ message }: Any) => message);
  await act(service);
  binding.setValue("Mine");
  await until(() => expect([binding.getValue(), ...reasons()]).toEqual(["Mine", reason]));
  // Somebody else's change is known by then.
  await read("/Products(1)");
  // The text is the same as before, yet it has to count as a new entry and be sent, or the user
  // couldn't follow the advice in the message.
  binding.setValue("Mine");
  await until(() => expect([reasons(), model.hasPendingChanges()]).toEqual([[], false]));
  expect((await service.call("edit", "Products(1)")).Name).toBe("Mine");
});

test("such an edit is marked, too, if it can't leave, since its record can't be read before", async () => {
  const { create, model, read, service } = connect({ defaultBindingMode: "TwoWay" });
  model.setDeferredGroups([]);
  await read("/Suppliers(1)", { urlParameters: { $expand: "Products" } });
  const binding = create({ text: "{Name}" }).bindObject("/Suppliers(1)").getBinding("text");
  model.setRefreshAfterChange(false);
  model.setProperty("/Products(1)/Name", "New");
  // Lets the product's save finish first, as the refusal prepared next is meant for what the
  // supplier's edit sends.
  await until(() => expect(model.hasPendingChanges()).toBe(false));
  await service.call("rig", "$batch", { status: 503, headers: {} });
  binding.setValue("Mine");
  const marks = () => binding.getDataState().getMessages();
  await until(() => expect(marks()).toMatchObject([{ message: 'Not saved: Title "Mine".' }]));
});

test("beside a refused entry that had left by itself, the record's next one is stored, and goes with no other", async () => {
  const { create, model, read, requests, service } = connect({ defaultBindingMode: "TwoWay" });
  model.setDeferredGroups([]);
  await read("/Products(1)");
  const [name, price] = ["Name", "Price"].map((path) => create({ text: `{${path}}` }).bindObject("/Products(1)"));
  const marksOf = (field: Any) => field.getBinding("text").getDataState().getMessages().length;
  name.setText("");
  await until(() => expect(marksOf(name)).toBe(1));
  await requests();
  // The refused empty name is still in its field. Sent along, it would have this price refused as
  // well, so the price goes with its currency only.
  price.setText("7");
  await until(async () => expect((await service.call("edit", "Products(1)")).Price).toBe("7.00"));
  await until(() => expect([name.getText(), marksOf(name), marksOf(price)]).toEqual(["", 1, 0]));
  expect((await requests()).flat(2)[0]).toBe('MERGE Products(1) {"Price":"7","Currency":"EUR"}');
});

test.each(["typed", "set"])("what an app works out from an entry is saved with it (%s)", async (how) => {
  const { model, service, submit } = connect({ defaultBindingMode: "TwoWay" });
  const field = new Input({ value: "{Name}" });
  const price = new Input({ value: "{Price}" });
  show(new VBox({ items: [field, price] }).setModel(model).bindElement("/Products(1)"));
  await until(() => expect(field.getValue()).toBe("P1"));
  // As apps do it: another price with another article.
  model.attachPropertyChange((event: Any) => {
    // Reacts to Name alone; the price set here then belongs to the same save as the name, whether
    // that was typed or set by code.
    if (event.getParameter("path") === "Name") model.setProperty("/Products(1)/Price", "9.00");
  });
  if (how === "set") field.setValue("Pen");
  else {
    field.focus();
    await userEvent.keyboard("{Control>}a{/Control}Pen{Enter}");
  }
  const end: Any = await submit();
  const { Name, Price } = await service.call("edit", "Products(1)");
  expect([end?.message, Name, Price, price.getValueState()]).toEqual([undefined, "Pen", "9.00", "None"]);
});

test.each([true, false])(
  "a price isn't stored in a currency that its user hasn't seen ($batch: %s)",
  async (useBatch) => {
    const { service, model, create, submit } = connect({ useBatch });
    await service.call("edit", "Products(1)", { Price: "1.50", Currency: "EUR" });
    const form = create({ text: "{Price} {Currency}" }).bindObject("/Products(1)");
    await until(() => expect(form.getText()).toBe("1.50 EUR"));
    // The form still shows EUR when the service changes to USD. Were 7.00 simply stored, an amount
    // meant in euros would become one in dollars.
    await service.call("edit", "Products(1)", { Currency: "USD" });
    model.setProperty("/Products(1)/Price", "7.00");
    // An edit without values changes nothing and returns the stored record; joining its values is
    // enough to look for the price.
    const stored = async () => Object.values(await service.call("edit", "Products(1)")).join();
    await submit();
    // The first save leaves the old price in place. Only the second one, after the conflict has
    // come to light, stores 7.00.
    expect(await stored()).toContain("1.50");
    await submit();
    expect(await stored()).toContain("7.00");
  },
);
