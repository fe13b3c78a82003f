// Answers as other services than ours write them.
import Filter from "vek/ui/model/Filter";
import edmValues from "vek/ui/model/odata/client/edmValues";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { own } from "../../../../../show";
import { type Any, connect, next, outcome, rowsAt, textsOf, until } from "./shop";

/**
 * Parameters are spread after useBatch, so a caller can still turn $batch on. By default each
 * request goes out alone, which lets a rigged answer be plain JSON instead of a multipart body.
 */
function connectToOther(parameters?: object) {
  const connection = connect({ useBatch: false, ...parameters });
  // An object gets the wrapper {"d": ...} of version 2, while a string is sent as it stands. The
  // string form is for JSON that an object literal can't express, such as a member called
  // __proto__.
  const rig = (text: string, d: object | string) =>
    connection.service.call("rig", text, {
      status: 200,
      headers: { "Content-Type": "application/json" },
      body: typeof d === "string" ? d : JSON.stringify({ d }),
    });
  // Whatever entities the answer holds, it is given to a read of /Products. So a test can bring
  // Tags, Suppliers or Orders into the model without the service having such a set.
  const take = (d: object | string) => rig("Products", d).then(() => connection.read("/Products"));
  return { ...connection, rig, take };
}

/**
 * The quote in the host's path is deliberate: a key must be found in the address although a quote
 * comes before it. An undefined type vanishes in JSON.stringify, so the entity then comes without
 * any type.
 */
const entity = (key: string, members: object = {}, type?: string) => ({
  __metadata: { uri: `https://host/o'srv/${key}`, type },
  ...members,
});

test.each(["__proto__", "constructor", "toString"])("the key %s leads to no built-in object", async (key) => {
  const { model, take, submit, requests } = connectToOther();
  expect(model.getProperty(`/${key}`)).toBeUndefined();
  // This has to be text. In an object literal __proto__ would set the prototype and be lost in
  // JSON.stringify, whereas JSON.parse makes it an ordinary member, which is what the model must
  // cope with.
  await take(`{"d":{"__metadata":{"uri":"/s/${key}"},"Taken":1,"__proto__":{"Inherited":1}}}`);
  model.setProperty(`/${key}/Edited`, 2);
  const plain: Any = {};
  // These three are what the keys would lead to in a plain object: Object.prototype, seen through
  // plain, the constructor Object, and the function toString. A stray member would turn up in the
  // list; where there is none, flatMap drops the empty array.
  expect([plain, Object, plain.toString].flatMap((each) => each.Taken ?? each.Edited ?? [])).toEqual([]);
  // Inherited must not shine through from the member __proto__, nor constructor from
  // Object.prototype: a path reaches only what the entity itself was given.
  const values = ["Taken", "Edited", "Inherited", "constructor"].map((name) => model.getProperty(`/${key}/${name}`));
  expect(values).toEqual([1, 2, undefined, undefined]);
  submit();
  // The value read from the service stays out of the request; only the edited member is sent,
  // under the unchanged key.
  await until(async () => expect(String(await requests())).toContain(`${key} {"Edited":2}`));
});

test("signs that would end a path stay within the key", async () => {
  const { model, take } = connectToOther();
  // On the left is the key as the service writes it, on the right the path that must find it. A
  // doubled quote doesn't end a literal, so the bracket after it''s is still text. Quotes may come
  // as %27, and %2F that is already encoded must not become %252F.
  const keys = {
    "Tags('a/1')": "Tags('a%2F1')",
    "Tags('b/1')": "Tags('b%2F1')",
    "Tags(A='it''s/)',B='/#?')": "Tags(A='it''s%2F)',B='%2F%23%3F')",
    "Tags(%27c/1%27)": "Tags(%27c%2F1%27)",
    "Tags('d%2F1')": "Tags('d%2F1')",
  };
  await take({ results: Object.keys(keys).map((Name) => entity(Name, { Name })) });
  // Name holds the service's own spelling, so the values read through the right-hand paths must be
  // the left-hand keys, in the same order.
  expect(Object.values(keys).map((key) => model.getProperty(`/${key}/Name`))).toEqual(Object.keys(keys));
});

test("a key is the same, whatever the service and the application encode in it", async () => {
  const { model, take } = connectToOther();
  const keys = ["Tags('A B')", "Tags('Ö%20%26')", "Tags(datetime'2027-01-04T00:00:00')"];
  await take({ results: keys.map((Name) => entity(Name, { Name })) });
  // Decoding first makes the encoding complete without doing it twice: 'A B' becomes 'A%20B' and
  // 'Ö%20%26' becomes '%C3%96%20%26'. The quotes stay, since encodeURIComponent leaves them alone.
  const written = keys.map((key) =>
    key.replace(/\((.*)\)/, (_, literal) => `(${encodeURIComponent(decodeURIComponent(literal))})`),
  );
  expect(written.map((key) => model.getProperty(`/${key}/Name`))).toEqual(keys);
  for (const key of written) model.setProperty(`/${key}/Name`, "New");
  // Changes are filed under the spelling of the service, not that of the path. Otherwise one
  // entity could have two sets of changes.
  expect(Object.keys(model.mChangedEntities)).toEqual(keys);
});

// The offset counts minutes and is taken away from the time. 1577880000000 is 12:00 UTC, so +0060
// gives 11:00, and -330, which is five and a half hours, gives 17:30.
test.each([
  ["/Date(1577880000000)/", "12:00"],
  ["/Date(1577880000000+0060)/", "11:00"],
  ["/Date(1577880000000-330)/", "17:30"],
])("%s is %s UTC", (text, time) => {
  expect(edmValues.read(text, "Edm.DateTimeOffset").toISOString()).toBe(`2020-01-01T${time}:00.000Z`);
});

test.each(["shop.Supplier", "SHOP_SRV.SupplierType", undefined])("an entity whose type is called %s", async (type) => {
  const { model, take } = connectToOther();
  const Products = [entity("Products(1)", { Name: "P1" })];
  // Neither a strange type name nor a missing one may keep the nested products from being stored
  // on their own, with their keys left in the parent. Opens is converted too: PT1S is read as 1000
  // ms.
  await take([entity("Suppliers(1)", { Products, Opens: "PT1S" }, type), entity("Others(1)", { Products }, "x.Y")]);
  const paths = ["/Suppliers(1)/Products", "/Others(1)/Products", "/Products(1)/Name", "/Suppliers(1)/Opens/ms"];
  expect(paths.map((path) => model.getProperty(path))).toEqual([["Products(1)"], ["Products(1)"], "P1", 1000]);
});

// The L after a number only tells its type, so Orders(2L) and Orders(2) are one entity, also
// within a key of several parts. Inside quotes the same letter is part of the text, and two
// entities remain.
test.each([
  ["Orders(2L)", "Orders(2)", "one"],
  ["Orders(A=1,B=2)", "Orders(A=1,B=2L)", "one"],
  ["Tags('Tank(5)')", "Tags('Tank(5L)')", "two"],
])("what is named %s and then %s is %s", async (first, second, count) => {
  const { model, take } = connectToOther();
  await take([entity(first, { Name: "Old" })]);
  await take([entity(second, { Name: "New" })]);
  const names = [first, second].map((key) => model.getProperty(`/${key}/Name`));
  // With one entity the second answer replaces the first under both names. With two, the first
  // keeps its old name.
  expect(names).toEqual([count === "one" ? "New" : "Old", "New"]);
});

// Each row has a label, the act itself and the names of the first two stored products afterwards.
// After the deletion P1 is gone, so P2 moves to the front.
test.each<[string, (connection: Any) => Promise<unknown>, string[]]>([
  [
    "changed",
    async ({ create, model }) => {
      const form = create({ text: "{Name}" }).bindObject("/Products(1)");
      // The change is made while the entity is still on its way. Once ID has arrived, the Name
      // that came with it must not have replaced the one entered here.
      model.setProperty("/Products(1)/Name", "New");
      // ID is found under Products(1) although the answer's address says Products(1L). This is
      // also the sign that the answer has come, so that the save below has its ETag.
      await until(() => expect([model.getProperty("/Products(1)/ID"), form.getText()]).toEqual([1, "New"]));
      await model.submitChanges().completed;
      // The form is read again, as after any change.
      await until(() => expect(model.getProperty("/Products(1)/Price")).toBe("1.50"));
    },
    ["New", "P2"],
  ],
  ["deleted", ({ model }) => outcome((callbacks) => model.remove("/Products(1)", callbacks)), ["P2", "P3"]],
])(
  "an entity can be %s before it has come, though the service writes its key in another way",
  async (_, act, names) => {
    const connection = connectToOther();
    const { model, rig, service } = connection;
    await model.getMetaModel().loaded();
    // Rigged before the act, because the act itself sets off the read that gets this answer. Price
    // is left out on purpose: when it shows up later, it must stem from another read.
    await rig("GET Products(1)", { __metadata: { uri: "/s/Products(1L)", etag: 'W/"0"' }, ID: 1, Name: "" });
    await act(connection);
    expect((await service.call("stored", "Products")).slice(0, 2).map(({ Name }: Any) => Name)).toEqual(names);
  },
);

test("a collection of plain values, and a member called results, are data", async () => {
  const { model, take } = connectToOther();
  // The entity is the whole answer, so its member results lies directly in d, where a list would
  // have its records. Neither that nor the strings in Marks may be unwrapped or taken for
  // entities.
  await take(entity("Tests(1)", { Marks: { results: ["a", "b"] }, results: { Passed: 2 } }));
  expect(model.getObject("/Tests(1)")).toMatchObject({ Marks: { results: ["a", "b"] }, results: { Passed: 2 } });
});

test("a list that is sorted in the page gets all pages that the service makes of it", async () => {
  const { create, rig } = connectToOther({ defaultOperationMode: "Client", defaultCountMode: "None" });
  // S1 comes with a link to more, so S2 can only appear if the link is followed. In the mode
  // Client the page sorts and filters by itself and needs the complete list for that.
  await rig("Suppliers", { results: [entity("Suppliers(1)", { Name: "S1" })], __next: "more" });
  const list = create(rowsAt("/Suppliers"));
  await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
});

// Of 45 products the filter ID > 35 leaves 10, P36 to P45. That is above the threshold of 2, yet
// only two rows are shown, so the length has to come from a count that respects the filter.
test.each(["Request", "Inline", "Both"])(
  "the mode Auto counts what the server's filter leaves: %s",
  async (countMode) => {
    const parameters = { operationMode: "Auto", threshold: 2, countMode };
    // Goes up with dataRequested and down with dataReceived. It ends at 0 only if the two events
    // come in pairs, also where the mode needs more than one request.
    let open = 0;
    const events = { dataRequested: () => open++, dataReceived: () => open-- };
    const rows = { parameters, length: 2, filters: new Filter("ID", "GT", 35), events };
    const list = connect().create(rowsAt("/Products", rows));
    await until(() => expect([textsOf(list), list.getBinding("rows").getLength()]).toEqual([["P36", "P37"], 10]));
    await until(() => expect(open).toBe(0));
  },
);

const DATA = "http://schemas.microsoft.com/ado/2007/08/dataservices";
/**
 * The link is left empty for a plain entry. An expanded list is passed in as a link that holds a
 * feed, whose entries are made by this same function; declaring the namespaces again inside is
 * valid XML.
 */
const atomEntry = (key: string, content: string, link = "") =>
  `<entry xmlns="http://www.w3.org/2005/Atom" xmlns:m="${DATA}/metadata" xmlns:d="${DATA}"><id>/s/${key}</id>${link}
     <content><m:properties>${content}</m:properties></content></entry>`;

test("a form that is opened again long after shows its present list, though the service gives only a part of it along", async () => {
  const { create, rig, service } = connectToOther();
  const settings = { path: "/Suppliers(1)", parameters: { expand: "Products" } };
  // Only one product is given inline, the rest is left to the link. The list is therefore complete
  // only after a second read.
  const give = (id: number) =>
    rig("Suppliers(1)", entity("Suppliers(1)", { Products: { results: [entity(`Products(${id})`)], __next: "more" } }));
  await give(1);
  const form = create(rowsAt("Products")).bindObject(settings);
  await until(() => expect(textsOf(form)).toEqual(["P1", "P2"]));
  // Moves P1 to another supplier, so that P2 alone is the present list. A list kept from the first
  // opening, or one merged with it, would still show P1.
  await service.call("edit", "Products(1)", { SupplierID: 2 });
  await give(2);
  const now = Date.now();
  // Moves the clock on by a minute without waiting, and stops it there. Whatever judges the age of
  // data by Date.now takes the first answer for an old one.
  vi.spyOn(Date, "now").mockReturnValue(now + 60_000);
  // The path and parameters are the same as before, so this must count as opening the form anew
  // and not as a binding that is already satisfied.
  form.bindObject(settings);
  await until(() => expect(textsOf(form)).toEqual(["P2"]));
});

test.each([
  [
    "JSON",
    { d: entity("Suppliers(1)", { Products: { results: [entity("Products(1)", { Name: "P1" })], __next: "more" } }) },
  ],
  [
    "version 3's JSON",
    {
      "odata.metadata": "/s/$metadata",
      "odata.id": "/s/Suppliers(1)",
      "Products@odata.nextLink": "more",
      Products: [{ "odata.id": "/s/Products(1)", Name: "P1" }],
    },
  ],
  [
    "Atom",
    atomEntry(
      "Suppliers(1)",
      "<d:ID>1</d:ID>",
      `<link rel="${DATA}/related/Products" href="all"><m:inline><feed><link rel="next" href="more"/>
         ${atomEntry("Products(1)", "<d:Name>P1</d:Name>")}</feed></m:inline></link>`,
    ),
  ],
])("an expanded list that comes with a link to more is read as a whole: %s", async (_, answer) => {
  const { create, service } = connectToOther();
  // Atom is the one row given as text. The JSON rows bring their own wrapper or, in version 3,
  // have none, which is why they don't go through the helper rig.
  const isText = typeof answer === "string";
  await service.call("rig", "Suppliers(1)", {
    status: 200,
    headers: { "Content-Type": isText ? "application/atom+xml" : "application/json" },
    body: isText ? answer : JSON.stringify(answer),
  });
  const list = create(rowsAt("Products")).bindObject({ path: "/Suppliers(1)", parameters: { expand: "Products" } });
  // P1 is in each answer, P2 in none of them: it is there only if the format's own way of writing
  // the link has been understood and followed.
  await until(() => expect(textsOf(list)).toEqual(["P1", "P2"]));
});

test.each([
  [204, "Location"],
  [201, "OData-EntityId"],
])("an entity whose creation is answered by %i, and its address in %s, is created once", async (status, header) => {
  const { create, model, service, submit } = connect();
  await service.call("answerCreationsBy", status, header);
  await model.getMetaModel().loaded();
  const context = model.createEntry("/Products", { properties: { Name: "New" } });
  const form = create({ text: "{Name}", bindingContexts: context });
  await submit();
  // The shop starts with 45 products, so the new one gets 46. The entry was made without an ID,
  // which the model can learn only by way of the address in the header.
  await until(() => expect(model.getProperty("ID", context)).toBe(46));
  expect([context.getPath(), form.getText(), model.hasPendingChanges()]).toEqual(["/Products(46)", "New", false]);
  // Without the binding mode TwoWay the text isn't relied on to reach the model, so the property
  // is set as well. The old context must now lead to the stored entity.
  form.setText("Newer");
  model.setProperty("Name", "Newer", context);
  await submit();
  // Leaves out the 45 products that were there before. The lengths of the arrays must match too,
  // so a second creation would fail here.
  expect((await service.call("stored", "Products")).slice(45)).toMatchObject([{ ID: 46, Name: "Newer" }]);
});

// Without an ID the service gives the entity its key. Where it can't look for that, the user is told.
test.each([
  [204, true, { ID: 99 }, true],
  [201, true, {}, true],
  [200, false, { ID: 99 }, true],
  [200, false, {}, true],
  [201, true, {}, false],
  [200, false, {}, false],
])(
  "an entity whose creation is answered by %i and nothing more, with $batch %s, is created once: %j, found: %s",
  async (status, useBatch, key: { ID?: number }, isFound) => {
    const { create, model, service, submit } = connect({ useBatch, defaultBindingMode: "TwoWay" });
    await service.call("answerCreationsBy", status, "X-Other");
    // Refuses the search by which the model would find the new entity, as it has neither a body
    // nor an address to go by.
    if (!isFound) await service.call("rig", "$filter", { status: 501 });
    await model.getMetaModel().loaded();
    const ends: string[] = [];
    // Both callbacks write into one list, so it shows not only which was called but also how
    // often.
    const [success, error] = ["stored", "failed"].map((end) => () => ends.push(end));
    const context = model.createEntry("/Products", { properties: { Name: "New", ...key }, success, error });
    const form = create({ text: "{Name}", bindingContexts: context });
    await submit();
    // The creation counts as a success even where the entity can't be found afterwards, because
    // the service did store it. An error here would invite the user to enter it again.
    await until(() => expect(ends).toEqual(["stored"]));
    form.setText("Newer");
    await submit();
    const [created, ...others] = (await service.call("stored", "Products")).slice(45);
    // If the entity was not found, the model has no key to send a change to. The later text is
    // then not stored, and the form shows "New" again, as the service has it.
    const stored = isFound ? "Newer" : "New";
    expect([created.Name, others, form.getText()]).toEqual([stored, [], stored]);
    const messages: Any[] = vek.ui.getCore().getMessageManager().getMessageModel().getData();
    // The user is told once, and only where the search failed. Other messages may be there as
    // well, hence the filter.
    const told = messages.map(({ message }) => message).filter((message) => message.includes("has been saved"));
    expect(told).toHaveLength(isFound ? 0 : 1);
    // The second submit must not call the callbacks of the creation again.
    expect([model.hasPendingChanges(), ends]).toEqual([false, ["stored"]]);
  },
);

test.each([true, false])(
  "who changes an entity twice is in nobody's way, though no ETag comes with the first answer: $batch %s",
  async (useBatch) => {
    // Reading again after the save would bring the new ETag along and hide what is tested here.
    const { model, service, submit, read } = connect({ useBatch, refreshAfterChange: false });
    await read("/Products(1)");
    // This answer has no ETag. The edit below gives the stored record the name that this save
    // sends, so the second save meets a record that has changed since it was read, though by the
    // user's own doing.
    await service.call("rig", "MERGE Products(1)", { status: 204 });
    await service.call("edit", "Products(1)", { Name: "Al" });
    model.setProperty("/Products(1)/Name", "Al");
    await submit();
    model.setProperty("/Products(1)/Name", "Bo");
    await submit();
    expect([model.hasPendingChanges(), (await service.call("stored", "Products"))[0].Name]).toEqual([false, "Bo"]);
  },
);

test("what is entered while the model looks for a new entity is stored with the next save", async () => {
  const { create, model, service, submit } = connect({ defaultBindingMode: "TwoWay" });
  await service.call("answerCreationsBy", 204, "X-Other");
  await model.getMetaModel().loaded();
  const success = vi.fn();
  const context = model.createEntry("/Products", { properties: { Name: "New", ID: 99 }, success });
  const form = create({ text: "{Name}", bindingContexts: context });
  // Holds back the answer to the search, so that the text can be entered while the creation is
  // stored but its key is still unknown.
  await service.hold("$filter");
  // Not awaited yet: the test first has to see the search arrive, enter the text and release the
  // answer.
  const saved = submit();
  await until(async () => expect((await service.requests()).join()).toContain("$filter"));
  form.setText("Newer");
  await service.release();
  await saved;
  await until(() => expect(success).toHaveBeenCalled());
  // The first save sent "New". What was entered meanwhile must have stayed a pending change of the
  // same entity, so that this save changes it rather than creating another.
  await submit();
  expect([form.getText(), (await service.call("stored", "Products")).at(-1)]).toMatchObject([
    "Newer",
    { Name: "Newer" },
  ]);
});

test.each([{}, { operationMode: "Client" }, { countMode: "None" }])(
  "a list that its service pages by links alone has each record once: %o",
  async (parameters) => {
    const { create, model, service } = connect();
    await service.call("setPageSize", 10);
    const list = create(rowsAt("/Products", { parameters, length: 20 }));
    const names = (length: number) => Array.from({ length }, (_, index) => `P${index + 1}`);
    await until(() => expect(textsOf(list)).toEqual(names(20)));
    const binding = list.getBinding("rows");
    // Asks for more places than there are records. As until repeats the call, the list can go on
    // page by page; a page put in twice would show as a doubled name.
    const readOn = () => binding.getContexts(0, 100).map((context: Any) => model.getProperty("Name", context));
    await until(() => expect(readOn()).toEqual(names(45)));
  },
);

/**
 * Three ways to answer a request for a later place: with pages of 10 and a link, with a refusal of
 * $skip, or with records from the start as if $skip weren't there. In each case place 30 must hold
 * P31.
 */
const PAGING = {
  "links alone": (service: Any) => service.call("setPageSize", 10),
  "links alone, since it refuses $skip": async (service: Any) => {
    await service.call("setPageSize", 10);
    // Two refusals, as the test goes to place 30 twice, before and after a refresh.
    for (let count = 0; count < 2; count++) await service.call("rig", "$skip=30", { status: 501, body: "No $skip" });
  },
  "nothing, and passes over $skip": (service: Any) => service.behave("passOverSkip"),
};

test.each(Object.entries(PAGING))(
  "each place of a list has its record, where the service pages by %s",
  async (_, rig) => {
    const { create, model, service } = connect();
    await rig(service);
    const binding = create(rowsAt("/Products", { length: 10 })).getBinding("rows");
    const namesFrom = (start: number, length: number) =>
      binding.getContexts(start, length).map((context: Any) => model.getProperty("Name", context));
    // Places count from 0 and names from 1, so start 30 and length 10 give P31 to P40.
    const expected = (start: number, length: number) => Array.from({ length }, (_, index) => `P${start + index + 1}`);
    const shows = (start: number, length: number) =>
      until(() => expect(namesFrom(start, length)).toEqual(expected(start, length)));
    await shows(0, 10);
    // Jumps over the places 10 to 29, which haven't been read. The last step reads the whole list
    // and shows that the gap is filled with the right records.
    await shows(30, 10);
    binding.refresh();
    await shows(30, 10);
    await shows(0, 45);
  },
);

test("a list that is read anew changes at once, though its service gives it page by page", async () => {
  const { create, model, service } = connect();
  // Five rows then take three pages, so there are moments when only a part of the new list has
  // come.
  await service.call("setPageSize", 2);
  const list = create(rowsAt("/Products", { length: 5 }));
  const names = ["P1", "P2", "P3", "P4", "P5"];
  await until(() => expect(textsOf(list)).toEqual(names));
  await service.call("edit", "Products(1)", { Name: "New" });
  const seen = new Set<string>();
  // Notes what the list shows at each change. It is attached after the first loading, when a short
  // list would be normal, and before the refresh.
  list.getBinding("rows").attachChange(() => seen.add(String(textsOf(list))));
  model.refresh();
  await until(() => expect(textsOf(list)).toEqual(["New", ...names.slice(1)]));
  // The names hold no commas, so fewer than five parts mean that rows were missing for a moment.
  expect([...seen].filter((texts) => texts.split(",").length < 5)).toEqual([]);
});

test.each([true, false])(
  "entities without metadata are listed, created once, changed and deleted: $batch %s",
  async (useBatch) => {
    const { create, model, service, submit, fatal } = connect({ useBatch, defaultBindingMode: "TwoWay" });
    // Without __metadata no entity brings its address, type or ETag. Its key has to be made from
    // its own members.
    await service.behave("dropMetadata");
    const list = create(rowsAt("/Suppliers"));
    await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
    const context = model.createEntry("/Suppliers", { properties: { Name: "New" } });
    const form = create({ text: "{Name}", bindingContexts: context });
    await submit();
    // Two suppliers exist, so the new one becomes the third. The context must have moved to that
    // path before the next text is entered, or the change would have no stored entity to go to.
    await until(() => expect([context.getPath(), model.hasPendingChanges()]).toEqual(["/Suppliers(3)", false]));
    form.setText("Newer");
    await submit();
    await outcome((callbacks) => model.remove("/Suppliers(1)", callbacks));
    await until(() => expect(textsOf(list)).toEqual(["S2", "Newer"]));
    expect(await service.call("stored", "Suppliers")).toMatchObject([{ Name: "S2" }, { Name: "Newer" }]);
    expect(fatal).not.toHaveBeenCalled();
  },
);

test.each([true, false])("a change that is answered by a few words is stored: $batch %s", async (useBatch) => {
  const { model, service, read, submit } = connect({ useBatch });
  await service.behave("answerBriefly");
  await read("/Products(1)");
  model.setProperty("/Products(1)/Name", "Al");
  const error = vi.fn();
  await submit({ error });
  expect([model.hasPendingChanges(), model.getProperty("/Products(1)/Name")]).toEqual([false, "Al"]);
  // The spread comes first, so the spy takes the place of the given error callback and watches the
  // removal as it did the save.
  await outcome((callbacks) => model.remove("/Products(1)", { ...callbacks, error }));
  expect(error).not.toHaveBeenCalled();
});

test("what is changed without $batch reaches the service also where its session has ended", async () => {
  const { model, service, read, submit } = connect({ useBatch: false });
  await service.behave("signOnByRedirect");
  await read("/Suppliers");
  // Each round writes another name. If a save got lost on the way, the store would still have the
  // name of the round before.
  for (const name of ["Al", "Bo", "Cy", "Di", "Ed", "Flo"]) {
    model.setProperty("/Suppliers(1)/Name", name);
    await submit();
    expect([model.hasPendingChanges(), (await service.call("stored", "Suppliers"))[0].Name]).toEqual([false, name]);
  }
  model.createEntry("/Suppliers", { properties: { Name: "New" } });
  await submit();
  expect([model.hasPendingChanges(), (await service.call("stored", "Suppliers"))[2].Name]).toEqual([false, "New"]);
});

test("a list shows what has been saved, though the browser may keep the service's answers", async () => {
  const { create, model, service, submit } = connect({ useBatch: false, defaultBindingMode: "TwoWay" });
  await service.behave("allowCaching");
  const list = create(rowsAt("/Suppliers"));
  await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
  list.getRows()[0].setText("Al");
  // Counts only reads of the list, which have a query after the set's name. Reads of a single
  // supplier, such as Suppliers(1), don't match.
  const reads = async () => (await service.requests()).filter((each) => /GET Suppliers\?/.test(String(each))).length;
  const before = await reads();
  await submit();
  // The read after the save must arrive at the service. If the browser answered it from its cache,
  // the count would stay the same and the list could show the old name.
  await until(async () => expect(await reads()).toBeGreaterThan(before));
  await until(() => expect([textsOf(list), model.hasPendingChanges()]).toEqual([["Al", "S2"], false]));
});

test.each(["list of its own", "tree of rows"])(
  "a tree that its service pages by links alone has each node once: %s",
  async (how) => {
    const { model, service } = connect();
    await service.call("setPageSize", 2);
    await model.getMetaModel().loaded();
    const binding = own(model.bindTree("/Categories", null, [], { numberOfExpandedLevels: 0 }));
    binding.attachChange(() => {});
    const isFlat = how === "tree of rows";
    // Has to come before initialize. The flat run then works with getContexts and expand, the
    // other one walks from the roots with getNodeContexts.
    if (isFlat) binding.applyAdapterInterface();
    binding.initialize();
    const names = () => {
      const contexts = isFlat ? binding.getContexts(0, 20, 0) : binding.getRootContexts(0, 20);
      return contexts.map((context: Any) => context.getProperty("Name"));
    };
    await until(() => expect(names()).toEqual(["A", "B"]));
    if (isFlat) binding.expand(0);
    // In the flat form A is followed by its children and then by B, so cutting off the first and
    // the last row leaves what lies below A.
    const below = () => (isFlat ? names().slice(1, -1) : binding.getNodeContexts(binding.getRootContexts()[0]));
    await until(() => expect(below()).toHaveLength(2));
    // A limit rather than an exact number: it catches a tree that keeps asking for pages it
    // already has.
    expect((await service.requests()).length).toBeLessThan(12);
  },
);

test("a tree keeps its nodes while a level is read again, however many pages the service makes of that", async () => {
  const { model, service } = connect();
  // With one record to a page, even the two roots take more than one answer, so a half-read level
  // could show.
  await service.call("setPageSize", 1);
  await model.getMetaModel().loaded();
  const binding = own(model.bindTree("/Categories"));
  const shown: string[] = [];
  const look = () => shown.push(binding.getRootContexts().map((each: Any) => each.getProperty("Name")));
  binding.attachChange(look);
  binding.initialize();
  await until(() => expect(String(shown.at(-1))).toBe("A,B"));
  await service.call("edit", "Categories(6)", { Name: "Z" });
  // While the tree is first built up, a level of one node is no failure. Only what is shown from
  // the refresh on counts.
  shown.length = 0;
  binding.refresh();
  await until(() => expect(String(shown.at(-1))).toBe("A,Z"));
  // Each change after the refresh must have shown two roots, be it the old or the new ones. A 0 or
  // 1 in the set means that nodes vanished in between.
  expect(new Set(shown.map(({ length }) => length))).toEqual(new Set([2]));
});

test("a list goes on where its service cuts an answer without a word, but counts more", async () => {
  const { create, rig } = connectToOther({ defaultCountMode: "Inline" });
  const results = [1, 2, 3].map((ID) => entity(`Products(${ID})`, { ID, Name: `P${ID}` }));
  // Three records of 45, and no __next. The count is the only hint that the answer was cut, and P4
  // and P5 have to be asked for separately.
  await rig("Products?", { results, __count: "45" });
  const list = create(rowsAt("/Products", { length: 5 }));
  await until(() => expect(textsOf(list)).toEqual(["P1", "P2", "P3", "P4", "P5"]));
});

test("rows that nobody can tell apart are a failure, not an empty list", async () => {
  const { create, rig } = connectToOther({ defaultCountMode: "None" });
  const told = vi.spyOn(log, "error").mockImplementation(() => {});
  // The record has neither metadata nor an ID, so no key can be made for it.
  await rig("Products?", { results: [{ Name: "P1" }] });
  const failed = vi.fn();
  create(rowsAt("/Products", { events: { dataReceived: (event: Any) => failed(event.getParameter("error")) } }));
  // Whoever waits for dataReceived must get an error with a message, as an empty list would pass
  // for a true answer.
  await until(() => expect(failed).toHaveBeenCalledWith(expect.objectContaining({ message: expect.any(String) })));
  expect(told).toHaveBeenCalled();
});

test("a $batch may be answered with plain line ends and byte-order marks", async () => {
  const { read, service } = connect();
  // Lines end in \n instead of \r\n, and there is no Content-Length to tell where the body ends.
  // The byte-order mark has to be taken off, since JSON.parse refuses it.
  const part = `HTTP/1.1 200 OK\nContent-Type: application/json\n\n\uFEFF{"d":{"Name":"S9"}}\n`;
  const body = `--b\nContent-Type: application/http\n\n${part}--b--\n`;
  await service.call("rig", "$batch", {
    status: 202,
    headers: { "Content-Type": "multipart/mixed; boundary=b" },
    body,
  });
  expect(await read("/Suppliers(9)")).toMatchObject({ Name: "S9" });
});

test("a record whose ETag its own address alone tells can be saved after a save that got no answer", async () => {
  const { create, model, service, submit } = connect();
  await service.behave("dropMetadata");
  const list = create(rowsAt("/Suppliers"));
  await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
  model.setProperty("/Suppliers(1)/Name", "New");
  // A logon page with status 200 says nothing about the changes: they may or may not have been
  // stored, so the change must neither be dropped nor counted as saved.
  await service.call("rig", "$batch", { status: 200, headers: { "Content-Type": "text/html" }, body: "Log on" });
  await submit();
  // What has become of it is read together with the list.
  await until(() => expect(model.aPendingRequestHandles).toHaveLength(0));
  model.refresh();
  await next(list.getBinding("rows"), "dataReceived");
  await submit();
  expect((await service.call("stored", "Suppliers"))[0].Name).toBe("New");
});

test("a save that goes on once a record's ETag has been read has failed if that can't be read", async () => {
  const { create, model, service } = connect();
  await service.behave("dropMetadata");
  const list = create(rowsAt("/Suppliers"));
  await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
  model.setProperty("/Suppliers(1)/Name", "New");
  // Since the list brought no ETag, the save first has to read the record by itself, and this is
  // the request that gets no answer.
  await service.lose("GET Suppliers(1)");
  const told = vi.fn();
  await model.submitChanges({ success: () => told("success"), error: () => told("error") }).completed;
  // The error callback is called once and success not at all. The change stays pending, so the
  // user can save again.
  expect([told.mock.calls, model.hasPendingChanges()]).toEqual([[["error"]], true]);
});

test.each([true, false])(
  "a first save isn't in vain where the service wants ETags that its lists don't tell; $batch: %s",
  async (useBatch) => {
    const { create, model, service } = connect({ useBatch });
    await service.behave("dropMetadata");
    let open = 0;
    model.attachRequestSent(() => open++);
    model.attachRequestCompleted(() => open--);
    const list = create(rowsAt("/Suppliers"));
    await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
    const told = vi.fn();
    // A save tried without an ETag and then repeated would be noticed here, even if it succeeded
    // in the end.
    model.attachRequestFailed(() => told("of a failure"));
    for (const id of [1, 2]) model.setProperty(`/Suppliers(${id})/Name`, `New ${id}`);
    // A change set has __changeResponses, a single answer its statusCode, which must be below 400.
    // So the application sees no trace of a refusal in the result either.
    const success = ({ __batchResponses: answers }: Any) =>
      told(answers.every((one: Any) => one.__changeResponses ?? one.statusCode < 400));
    await model.submitChanges({ success, error: told }).completed;
    // One call in all: success with good answers, no error and no failed request.
    expect(told.mock.calls).toEqual([[true]]);
    expect((await service.call("stored", "Suppliers")).map(({ Name }: Any) => Name)).toEqual(["New 1", "New 2"]);
    // Requests that the model adds on its own to learn the ETags must also report both their start
    // and their end.
    await until(() => expect(open).toBe(0));
  },
);

test("what a service has created isn't created again, though it has refused the rest of the change set for an old ETag", async () => {
  const { model, read, requests, service, submit } = connect({ refreshAfterChange: false });
  await read("/Products(1)");
  model.createEntry("/Products", { properties: { Name: "Bolts" } });
  model.setProperty("/Products(1)/Name", "New");
  // Writes one answer of the change set as a MIME part. The length counts characters, which equals
  // bytes only as long as the body is plain ASCII, as it is here.
  const write = (status: string, body: string) =>
    [
      ...["--c", "Content-Type: application/http", "Content-Transfer-Encoding: binary", "", `HTTP/1.1 ${status}`],
      ...["Content-Type: application/json", `Content-Length: ${body.length}`, "", body],
    ].join("\r\n");
  const created = JSON.stringify({
    d: { __metadata: { uri: "Products(9)", type: "shop.Product" }, ID: 9, Name: "Bolts" },
  });
  // The boundary b encloses the whole answer and c the change set within it. The parts stand in
  // the order of the changes: the creation first, then the refused change of Products(1).
  const body = [
    ...["--b", "Content-Type: multipart/mixed; boundary=c", ""],
    ...[write("201 Created", created), write("412 Precondition Failed", "{}"), "--c--", "--b--", ""],
  ].join("\r\n");
  const headers = { "Content-Type": "multipart/mixed; boundary=b" };
  await service.call("rig", "$batch", { status: 202, headers, body });
  await service.call("edit", "Products(1)", {});
  await submit();
  const sent = (await requests()).flat(2).filter((one) => !String(one).startsWith("GET"));
  // Only the refused change may be sent again. A POST in this list would mean that Bolts was
  // created a second time, although its 201 had already come.
  expect([sent, model.hasPendingChanges()]).toEqual([['MERGE Products(1) {"Name":"New"}'], false]);
});
