/*
 * Checks what controls and bindings show after the reads of an OData model, and which requests
 * those reads cost. connect supplies the model and its service; a test then builds controls with
 * create and waits with until for their texts, or drives a bare binding through bindProducts or
 * bindTree. The log of requests() is emptied as it is read, so a call whose result is dropped
 * marks the start of what the next one measures. In that log the requests of one $batch form an
 * inner array, while one sent alone is a plain string. To change data behind the model's back or
 * to disturb an answer, tests talk to the service itself.
 */
import userPress from "vek/ui/base/userPress";
import Filter from "vek/ui/model/Filter";
import OlderModel from "vek/ui/model/odata/ODataModel";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Sorter from "vek/ui/model/Sorter";
import { expect, test, vi } from "vitest";
import { own } from "../../../../../show";
import { type Any, connect, next, outcome, Row, rowsAt, textsOf, until } from "./shop";

const names = (contexts: Any[]) => contexts.map((context) => context.getProperty("Name"));

/** A list binding that has started, and a way to have a window read. */
async function bindProducts(model: Any, parameters: object = {}, path = "/Products") {
  const binding = model.bindList(path, undefined, undefined, undefined, parameters);
  binding.attachChange(() => {});
  // The binding is initialized after the metadata have come, so a caller can ask for a window as
  // soon as this function resolves.
  await model.oMetadata.loaded();
  binding.initialize();
  const window = async (...range: number[]) => {
    // getContexts returns what is held and sends for what is missing, with dataRequested telling
    // that a read is under way. Asking again after an answer covers ranges that one answer doesn't
    // complete; the loop ends once nothing more had to be requested.
    while (binding.getContexts(...range).dataRequested) await next(binding, "dataReceived");
    return names(binding.getContexts(...range));
  };
  return { binding, window };
}

test("the reads of one run share a $batch; the server sorts and filters, and counts again", async () => {
  const { create, requests } = connect({ serviceUrlParams: { client: "1" } });
  // Two lists with the same path and length need the same reads, which the expected log shows just
  // once: one count and one page for both, next to the supplier's record.
  const [list, twin] = [0, 1].map(() => create(rowsAt("/Products", { length: 2 })));
  const title = create({ text: "{Name}", objectBindings: { path: "/Suppliers(2)" } });
  await until(() => expect([title.getText(), ...textsOf(list), ...textsOf(twin)].join()).toBe("S2,P1,P2,P1,P2"));
  expect(await requests()).toEqual([
    ["GET Products/$count?client=1", "GET Products?client=1&$skip=0&$top=2", "GET Suppliers(2)?client=1"],
  ]);

  // Sorting drops the page that is held and counts anew. By descending ID the 45 products begin
  // with P45.
  const binding = list.getBinding("rows").sort(new Sorter("ID", true));
  await until(() => expect(textsOf(list)).toEqual(["P45", "P44"]));
  expect(await requests()).toEqual([
    ["GET Products/$count?client=1", "GET Products?client=1&$skip=0&$top=2&$orderby=ID desc"],
  ]);

  // The first filter's reads are given up before they leave, which must not disturb the second's.
  binding.filter(new Filter("Name", "EQ", "P9")).filter(new Filter("Name", "EQ", "P7"));
  await until(() => expect(textsOf(list)).toEqual(["P7"]));
  // The length of 1 is P7 alone. Flattening the batches leaves 2 requests, the count and the page
  // for P7, so nothing was sent for P9.
  expect([binding.getLength(), (await requests()).flat().length]).toEqual([1, 2]);
});

test("what others have added pushes nothing out of a list that is sorted", async () => {
  const { model, service } = connect();
  const { binding, window } = await bindProducts(model);
  expect(await window()).toHaveLength(45);
  // The entry is made through a second model, so the first one isn't told and still takes the list
  // to have 45 entries.
  const other = own<Any>(new ODataModel(service.url));
  await outcome((callbacks) => other.create("/Products", { Name: "New" }, callbacks));
  binding.sort(new Sorter("ID", true));
  // There are 46 entries now. Had the sort kept the old count of 45, New would come first and the
  // window would end at P2, with P1 cut off.
  const shown = await window();
  expect([shown[0], shown.at(-1)]).toEqual(["New", "P1"]);
});

test("who sorts a list while it is being counted doesn't have it counted once more", async () => {
  const { create, model, requests, service } = connect();
  // Answers to the count are withheld until release, so that the sort below surely falls into the
  // time of counting.
  await service.hold("$count");
  const list = create(rowsAt("/Products", { length: 3 }));
  await model.oMetadata.loaded();
  const binding = list.getBinding("rows");
  // A defined handle tells that the count is on its way. Sorting sooner would test a list that
  // hasn't begun to count.
  await until(() => expect(binding.oCountHandle).toBeDefined());
  binding.sort(new Sorter("Name", true));
  await service.release();
  // Names are sorted as texts, so P9 is the highest of 45. The length is final although the count
  // was asked for before the sort, which changes the order but not the number.
  await until(() => expect([textsOf(list)[0], binding.isLengthFinal(), binding.getLength()]).toEqual(["P9", true, 45]));
  expect((await requests()).flat(2).filter((request) => String(request).includes("$count"))).toHaveLength(1);
});

test("without a count the length is open until a page comes short", async () => {
  const { binding, window } = await bindProducts(connect().model, { countMode: "None" });
  const lengths = [];
  for (const start of [0, 20, 40]) {
    await window(start, 20);
    lengths.push([binding.getLength(), binding.isLengthFinal()].join());
  }
  // While pages come full, the length is what is known plus one more page: 20 + 20 = 40, then 40 +
  // 20 = 60. The page from 40 brings 5 of 20, which settles it at 45.
  expect(lengths).toEqual(["40,false", "60,false", "45,true"]);
});

test("a threshold reads ahead, and what is held is not read again", async () => {
  const { model, requests } = connect({ useBatch: false });
  const { window } = await bindProducts(model, { countMode: "Inline" });
  // Five entries and a threshold of ten make $top=15. The next window ends at 10 with just 5
  // entries held beyond it, less than the threshold, so ten more are read from 15. The count came
  // with the first page and isn't repeated, and going back to the start sends nothing.
  await window(0, 5, 10);
  expect(await window(5, 5, 10)).toEqual(["P6", "P7", "P8", "P9", "P10"]);
  await window(0, 5, 10);
  expect(await requests()).toEqual([
    "GET Products?$skip=0&$top=15&$inlinecount=allpages",
    "GET Products?$skip=15&$top=10",
  ]);
});

// The service has 45 products. A threshold of 45 holds them all, so Auto works like Client and
// filters without a request; with 44 or 10 the list is too long, and filtering is left to the
// server.
test.each([
  [{ operationMode: "Client" }, false],
  [{ operationMode: "Auto", threshold: 45 }, false],
  [{ operationMode: "Auto", threshold: 45, countMode: "Inline" }, false],
  [{ operationMode: "Auto", threshold: 44 }, true],
  [{ operationMode: "Auto", threshold: 10, countMode: "InlineRepeat" }, true],
])("with %o the server filters: %s", async (parameters, onServer) => {
  const { create, requests } = connect();
  const list = create(rowsAt("/Products", { length: 3, parameters }));
  await until(() => expect(textsOf(list)).toEqual(["P1", "P2", "P3"]));
  await requests();
  list.getBinding("rows").filter(new Filter("ID", "GT", 8));
  await until(() => expect(textsOf(list)).toEqual(["P9", "P10", "P11"]));
  expect((await requests()).length > 0).toBe(onServer);
  // What follows holds for entries that are all in the client: sort and filter take effect within
  // the call, so the texts are compared without waiting.
  if (onServer) return;
  // As texts, "9.50" would come first.
  list.getBinding("rows").sort(new Sorter("Price", true));
  expect(textsOf(list)).toEqual(["P45", "P44", "P43"]);
  // As a text, "9.50" would be more than "44.00".
  list.getBinding("rows").filter(new Filter([new Filter("Price", "GT", "44.00"), new Filter("Price", "LT", "9.5")]));
  // P8 is back, so this filter has replaced the one on ID, while the sort by price still holds. No
  // price is both above 44 and below 9.5, so the two conditions are joined by "or".
  expect(textsOf(list)).toEqual(["P45", "P44", "P8"]);
});

test("whoever waits for a list's data hears of them, also where the service has counted nothing", async () => {
  const { model, service } = connect({ useBatch: false });
  // The service is made to answer the count with 0, which leaves no entries to fetch. The event
  // must come all the same, or whoever shows a busy state until dataReceived would wait forever.
  await service.call("rig", "$count", { status: 200, headers: { "Content-Type": "text/plain" }, body: "0" });
  const { binding } = await bindProducts(model, { operationMode: "Auto" });
  // Contexts are asked for again at a change, as a control does that shows the list.
  binding.attachChange(() => binding.getContexts());
  binding.getContexts();
  expect((await next(binding, "dataReceived")).data).toEqual({});
});

test.each([
  [false, 45],
  [true, 5],
])(
  "after a failed read a list that is fault tolerant (%s) keeps its entries, and ends at %i",
  async (faultTolerant, length) => {
    const { model, service } = connect();
    const { binding, window } = await bindProducts(model, { faultTolerant });
    await window(0, 5);
    // The first window was read with $skip=0 and isn't touched. The next request needs entries 5
    // to 9, begins with $skip=5 and so meets the failure.
    await service.call("rig", "$skip=5", { status: 500 });
    binding.getContexts(0, 10);
    await next(binding, "dataReceived");
    // The five entries read before stay in both cases. The length is the 45 of the count, or with
    // fault tolerance the 5 that are held; either way it is final, so the list doesn't go on
    // asking.
    expect([names(binding._getContexts(0, 10)).at(-1), binding.getLength(), binding.isLengthFinal()]).toEqual([
      "P5",
      length,
      true,
    ]);
  },
);

test("a suspended list owes its refresh, whatever else the model does meanwhile", async () => {
  const { create, model, service, submit } = connect();
  const list = create(rowsAt("/Suppliers"));
  await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
  // The name changes in the service alone, so the list can show it only after a read of its own.
  await service.call("edit", "Suppliers(1)", { Name: "New" });
  list.getBinding("rows").suspend();
  // The refresh meets a suspended list and has to be remembered. Creating and submitting another
  // entry gives the model a reason to update its bindings in between, which must neither wake the
  // list nor make it forget.
  model.refresh();
  model.createEntry("/Products", { properties: { Name: "Other" } });
  await submit();
  expect(textsOf(list)).toEqual(["S1", "S2"]);
  // No further refresh is called: the new name appears because resuming makes up for the one that
  // was missed.
  list.getBinding("rows").resume();
  await until(() => expect(textsOf(list)).toEqual(["New", "S2"]));
});

test("what came expanded needs no request, and outlasts a read that has only a deferred link", async () => {
  const { create, model, read, requests } = connect();
  const page = create({
    ...rowsAt("Products"),
    objectBindings: { path: "/Suppliers(1)", parameters: { expand: "Products" } },
  });
  await until(() => expect(textsOf(page)).toEqual(["P1", "P2"]));
  // This read has no expand, so it brings Products as a mere link. Were that to replace the two
  // keys held from the expanded read, the list would lose its entries.
  await read("/Suppliers");
  expect(model.getProperty("/Suppliers(1)/Products")).toEqual(["Products(1)", "Products(2)"]);

  // Without expand nothing is held for this supplier's products, so the list sends its own count
  // and page, in one batch with the record.
  page.bindObject("/Suppliers(2)");
  await until(() => expect(textsOf(page)).toEqual(["P3"]));
  expect(await requests()).toEqual([
    ["GET Suppliers(1)?$expand=Products"],
    ["GET Suppliers"],
    ["GET Suppliers(2)/Products/$count", "GET Suppliers(2)/Products?$skip=0&$top=100", "GET Suppliers(2)"],
  ]);
});

test("a form that is opened again shows whom its record has belonged to since, also if the record alone was read meanwhile", async () => {
  const { create, model, read, submit } = connect();
  const product = (id: number) => ({ path: `/Products(${id})`, parameters: { expand: "Supplier" } });
  const form = create({ text: "{Supplier/Name}", objectBindings: product(1) });
  await until(() => expect(form.getText()).toBe("S1"));
  // The foreign key changes here, while the model still holds the link to supplier 1 from the
  // expanded read.
  model.setProperty("/Products(1)/SupplierID", 2);
  form.bindObject(product(2));
  await submit();
  // The record comes without its supplier. It is newer than the link, but says nothing of where
  // the link leads now, so its mere presence must not let the form do without the expanded read.
  await read("/Products(1)");
  form.bindObject(product(1));
  await until(() => expect(form.getText()).toBe("S2"));
});

test("who refreshes a form has its lists read, too, and an app that does so whenever one has come gets to rest", async () => {
  const { create, service, requests } = connect({ useBatch: false });
  const form = create({ text: "{Name}" }).bindObject("/Suppliers(1)");
  // The sorter makes the second list's read differ from the first's, so the two can't share one
  // request.
  const lists = [{}, { sorter: new Sorter("Name") }].map((more) => create(rowsAt("Products", more)));
  for (const list of lists) list.bindObject("/Suppliers(1)");
  // The edited product stays first in the sorted list too, as "New" comes before "P2".
  const areShown = (name: string) => until(() => expect(lists.map((list) => textsOf(list)[0])).toEqual([name, name]));
  await areShown("P1");
  await service.call("edit", "Products(1)", { Name: "New" });
  // The last answers can come once the test has ended.
  const refresh = () => form.getObjectBinding()?.refresh(true);
  // One comes behind the form's answer to the other.
  for (const [index, list] of lists.entries())
    list.getBinding("rows").attachDataReceived(() => setTimeout(refresh, index * 100));
  const countReads = async () => {
    await requests();
    userPress.note(false);
    refresh();
    // That nothing more is sent can't be waited for as an event, so half a second is given for
    // further rounds to show up.
    await new Promise((end) => setTimeout(end, 500));
    // $skip occurs in the reads of list pages, which leaves out the counts and the form's own
    // record. Two is thus one page for each list.
    return (await requests()).filter((request) => String(request).includes("$skip")).length;
  };
  expect(await countReads()).toBe(2);
  await areShown("New");
  // A refused read also ends in dataReceived, so a failure must not start the circle either.
  await service.call("refuse", "Suppliers(1)/Products", { status: 500, headers: {}, body: "Out of order" });
  expect(await countReads()).toBe(2);
});

test("a context binding ignores an overtaken answer, and remembers that a link leads nowhere", async () => {
  const { create, model, read, service, requests } = connect({ useBatch: false });
  // With the products held, moving the page to another one costs no read of the product, and the
  // log shows just those of suppliers.
  await read("/Products");
  const supplier = new Row({ text: "{Name}", objectBindings: { path: "Supplier" } });
  const page = create({ rows: [supplier] });
  const binding: Any = supplier.getObjectBinding();
  const show = (id: number) => page.setBindingContext(model.getContext(`/Products(${id})`));

  await service.hold("Products(1)/Supplier");
  // The answer for product 1 is withheld, so the one for product 3 overtakes it.
  show(1);
  show(3);
  await next(binding, "dataReceived");
  // The wait for the event begins before the release, so the late answer can't slip by unheard. It
  // brings S1, and the text must stay with product 3's S2.
  await Promise.all([next(binding, "dataReceived"), service.release()]);
  expect(supplier.getText()).toBe("S2");

  show(4);
  await next(binding, "dataReceived");
  await requests();
  // The overtaken answer wasn't wasted: S1 is there at once, without a wait.
  show(1);
  expect(supplier.getText()).toBe("S1");
  show(4);
  // Product 4 has no supplier. This was learnt at the first visit, so the second gives null and
  // asks nothing.
  expect([binding.getBoundContext(), await requests()]).toEqual([null, []]);
});

test("a form whose fields show more than its select names reads all of its record, now and at each refresh", async () => {
  const { create, requests } = connect();
  const form = create({ text: "{Name}", objectBindings: { path: "/Products(1)", parameters: { select: "ID,Name" } } });
  await until(() => expect(form.getText()).toBe("P1"));
  // A key user adds fields to a page that is on show.
  const [price, link] = ["{Price}", "{Supplier/Name}"].map((text) => new Row({ text } as Any));
  form.addRow(price).addRow(link);
  await until(() => expect(price.getText()).toBeTruthy());
  form.getObjectBinding().refresh();
  await next(form.getObjectBinding(), "dataReceived");
  const whole = ["GET Products(1)"];
  expect(await requests()).toEqual([["GET Products(1)?$select=ID,Name"], whole, whole]);
  // Reading the whole record adds no expand, so the supplier's name stays empty and no request is
  // made for it.
  expect(link.getText()).toBe("");
});

test.each([{}, { status: 500, body: "" }])(
  "an order that a list has just brought is there at once, whatever becomes of the read for its total: %o",
  async (answer: Any) => {
    const { create, requests, service } = connect();
    const list = create(rowsAt("/Suppliers"));
    await until(() => expect(textsOf(list)).toEqual(["S1", "S2"]));
    await requests();
    if (answer.status) await service.call("rig", "GET Suppliers(1)", answer);
    // One listener serves both events, so an empty list of calls means that neither was fired,
    // though the log below has a read for the record.
    const heard = vi.fn();
    const form = create({ text: "{Name}", ...rowsAt("Products") });
    const events = { dataRequested: heard, dataReceived: heard };
    // ID and Name are held from the list of suppliers, so the form can show S1 without waiting for
    // its own read, even if that fails.
    form.bindObject({ path: "/Suppliers(1)", parameters: { select: "ID,Name" }, events });
    await until(() => expect(textsOf(form)).toEqual(["P1", "P2"]));
    expect([form.getText(), heard.mock.calls]).toEqual(["S1", []]);
    // The list below shows more than the form's record.
    expect((await requests()).flat()).toContain("GET Suppliers(1)?$select=ID,Name");
  },
);

test("fields that a key user has added come at once with the next record", async () => {
  const { create, requests } = connect();
  const form = create({ text: "{Name}", rows: [new Row({ text: "{Price}" } as Any)] });
  const show = async (id: number) => {
    form.bindObject({ path: `/Products(${id})`, parameters: { select: "ID,Name" } });
    await until(() => expect(form.getText()).toBe(`P${id}`));
    return form.getRows()[0].getText();
  };
  await show(1);
  // With the first record the price comes later than the name, as the select doesn't name it and a
  // second read has to bring it.
  await until(() => expect(form.getRows()[0].getText()).toBeTruthy());
  await requests();
  // show takes the price the moment the name is there, so both must have come in the same answer.
  expect(await show(2)).toBeTruthy();
  // It names nothing that the service may have dropped since the page was opened.
  expect(await requests()).toEqual([["GET Products(2)"]]);
});

test("getObject gives copies, shaped by select and expand, with dates and times as objects", async () => {
  const { model, read, fatal } = connect();
  await read("/Products(1)", { urlParameters: { $expand: "Supplier" } });
  // These three changes hit copies. The comparison below would find a width of 9 or the year 1999
  // if one of them had reached the model's data.
  model.getObject("/Products(1)").Size.Width = 9;
  model.getObject("/Products(1)").Released.setFullYear(1999);
  model.getProperty("/Products(1)/Released").setFullYear(1999);
  const __metadata = expect.anything();

  // Supplier/Opens keeps just that property of the expanded supplier. Its time is 30,600,000 ms,
  // which is 8:30, and the date is one day after the start of 1970.
  expect(model.getObject("/Products(1)", { select: "Released,Size,Supplier/Opens", expand: "Supplier" })).toEqual({
    __metadata,
    Released: new Date(86_400_000),
    Size: { Width: 1, Height: 2 },
    Supplier: { __metadata, Opens: { ms: 30_600_000, __edmType: "Edm.Time" } },
  });
  // Without expand the supplier is given as its link, although its data are held.
  expect(model.getObject("/Products(1)", { select: "Supplier" }).Supplier.__deferred.uri).toMatch(/\(1\)\/Supplier$/);

  await read("/Products(2)", { urlParameters: "$select=Name" });
  // The second product was read with its name alone. A selected property that isn't loaded makes
  // the whole result undefined, rather than an object with a gap.
  expect(model.getObject("/Products(2)", { select: "Price" })).toBeUndefined();
  expect(fatal).toHaveBeenCalledWith("No data loaded for select property: Price of entry: Products(2)");
  // The order of the values given doesn't matter for the key, and the slash is encoded so that it
  // can't be taken for a part of the path.
  expect(model.createKey("Stocks", { Shelf: 5, Place: "A/1" })).toBe("Stocks(Place='A%2F1',Shelf=5)");
  // Names of key properties depend on case: "place" doesn't count as Place.
  model.createKey("Stocks", { Shelf: 5, place: "A/1" });
  expect(fatal).toHaveBeenLastCalledWith(expect.stringMatching(/"Stocks" needs a value for Place$/));
});

test("the older model sends alone, and both kinds of filters must hold", async () => {
  const { create, requests } = connect({ defaultCountMode: "None" }, OlderModel);
  const list = create(rowsAt("/Products", { filters: new Filter("ID", "LE", 3) }));
  await until(() => expect(textsOf(list)).toHaveLength(3));
  await requests();
  // The filter given with the binding is kept beside this one. IDs up to 3 and above 2 leave P3,
  // and the query joins both with "and".
  list.getBinding("rows").filter(new Filter("ID", "GT", 2));
  await until(() => expect(textsOf(list)).toEqual(["P3"]));
  expect(await requests()).toEqual(["GET Products?$skip=0&$top=100&$filter=(ID gt 2) and (ID le 3)"]);
});

function bindTree(model: Any, path: string, parameters: object) {
  const binding = model.bindTree(path, undefined, undefined, parameters);
  const rows = () => names(binding.getContexts(0, Number.MAX_SAFE_INTEGER)).join(" ");
  // Reading the rows at each change makes the tree ask for the pages that are still missing, until
  // the range is complete.
  binding.attachChange(rows);
  binding.initialize();
  // This equips the binding with the methods for rows, such as expand and getContexts, so it comes
  // before the first look at the rows.
  binding.applyAdapterInterface();
  return { binding, shows: (expected: string) => until(() => expect(rows()).toBe(expected)) };
}

test("an annotated tree reads its top levels as one list, and deeper nodes once, page by page", async () => {
  const { model, requests } = connect({ useBatch: false });
  // The first page of each group of nodes thus has one entry, and its inline count tells how many
  // are left: 5 in the top levels make the next read $skip=1&$top=4.
  model.setSizeLimit(1);
  const { binding, shows } = bindTree(model, "/Categories", { numberOfExpandedLevels: 1 });
  await shows("A A1 A2 B B1");
  binding.expand(1);
  await shows("A A1 A1x A1y A2 B B1");
  binding.toggleIndex(2);
  await shows("A A1 A1x A1x! A1y A2 B B1");
  expect(await requests()).toEqual([
    "GET Categories?$skip=0&$top=1&$inlinecount=allpages&$filter=Level le 1",
    "GET Categories?$skip=1&$top=4&$filter=Level le 1",
    "GET Categories?$skip=0&$top=1&$inlinecount=allpages&$filter=Parent eq 1",
    "GET Categories?$skip=1&$top=1&$filter=Parent eq 1",
    "GET Categories?$skip=0&$top=1&$inlinecount=allpages&$filter=Parent eq 2",
  ]);
  // Row 3 is A1x!, three levels deep. The server index 1 is that of A1, its ancestor in the list
  // of the top levels.
  expect(binding.findNode(3)).toMatchObject({ level: 3, isLeaf: true, containingServerIndex: 1 });

  // The magnitude counts the visible rows below a node: A1x, A1x! and A1y make 3 for A1, and
  // closing A1x takes one away.
  const magnitudes = [binding.findNode(1).magnitude];
  // Rows 3 to 6 are A1x!, A1y, A2 and B. Collapsing a node deselects what it hides: first A1x!,
  // then A1y and A2. B is left, at index 5 once A is open again, and opening it costs no request.
  binding.addSelectionInterval(3, 6);
  binding.collapse(2);
  expect([...magnitudes, binding.findNode(1).magnitude]).toEqual([3, 2]);
  binding.collapse(0);
  await shows("A B B1");
  binding.expand(0);
  await shows("A A1 A1x A1y A2 B B1");
  expect([binding.getSelectedIndices(), await requests()]).toEqual([[5], []]);

  const above = vi.fn();
  // Row 3 is A1y by now. Its ancestors are handed over from the nearest to the root.
  binding._up(binding.findNode(3), above);
  expect(names(above.mock.calls.map(([node]) => node.context))).toEqual(["A1", "A"]);
  binding.collapseToLevel(0);
  await shows("A B");
});

test("nodes that are opened while their tree is read anew show their children", async () => {
  const { binding, shows } = bindTree(connect().model, "/Categories", {});
  await shows("A B");
  binding.refresh();
  // The node is opened before the refresh has its answer, so this must be kept and applied to the
  // new nodes.
  binding.expand(0);
  await shows("A A1 A2 B");
  binding.refresh();
  // Row 1 is A1, as A stays open across the refresh.
  binding.expand(1);
  await shows("A A1 A1x A1y A2 B");
});

test("a tree that is filtered by two values of a property shows the nodes that have either", async () => {
  const { binding, shows } = bindTree(connect().model, "/Categories", {});
  await shows("A B");
  const named = (name: string) => new Filter("Name", "EQ", name);
  // Conditions on the same property are joined by "or", those on different ones by "and". Both
  // names match, but the ID of B is above 0, so A remains.
  binding.filter([named("A"), named("B"), new Filter("ID", "LE", 0)]);
  await shows("A");
  binding.filter([named("A"), named("B")]);
  await shows("A B");
});

test("a tree can follow navigation properties", async () => {
  // Navigation maps an entity set to the property that leads to its children. Products has no
  // entry there, so its nodes are leaves.
  const { binding, shows } = bindTree(connect().model, "/Suppliers", { navigation: { Suppliers: "Products" } });
  await shows("S1 S2");
  binding.expand(0);
  await shows("S1 P1 P2 S2");
  expect(binding.getNodeByIndex(1)).toMatchObject({ level: 1, isLeaf: true });
});
