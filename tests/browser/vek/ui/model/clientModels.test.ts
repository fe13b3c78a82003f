// biome-ignore-all lint/suspicious/noExplicitAny: the tests use the models as applications do.

import CustomListItem from "vek/m/CustomListItem";
import Input from "vek/m/Input";
import List from "vek/m/List";
import StandardListItem from "vek/m/StandardListItem";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import ClientTreeBindingAdapter from "vek/ui/model/ClientTreeBindingAdapter";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import ResourceModel from "vek/ui/model/resource/ResourceModel";
import Sorter from "vek/ui/model/Sorter";
import XMLModel from "vek/ui/model/xml/XMLModel";
import log from "vek.util.log";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { startService } from "../../../../odata/client";
import { own, show } from "../../../show";

const people = () => [
  { id: 1, name: "Otto", city: "İstanbul", age: 40 },
  { id: 2, name: "anna", city: "Hauptstraße", age: 3 },
  { id: 3, name: "Émile", city: null, age: 3 },
];
const namesOf = (contexts: any[], path = "name") => contexts.map((context) => context.getProperty(path));
const next = (source: any, event: string) => new Promise<any>((resolve) => source.attachEventOnce(event, resolve));

function listen(binding: any) {
  const heard = vi.fn();
  binding.attachChange(heard);
  return heard;
}

function urlOf(text: string): string {
  const url = URL.createObjectURL(new Blob([text]));
  onTestFinished(() => URL.revokeObjectURL(url));
  return url;
}

test.each([
  ["name", "/people/0", "/people/0/name"],
  ["name", "/", "/name"],
  ["", "/people/0", "/people/0"],
  ["/a/", "/people/0", "/a"],
  ["name", undefined, undefined],
])("%j under %j is %j", (path, base, resolved) => {
  const model = new JSONModel();
  expect(model.resolve(path, base === undefined ? base : model.getContext(base))).toBe(resolved);
});

test("asynchronous checks become one, with the first one's force and all changed keys", async () => {
  const model = new JSONModel();
  const checkUpdate = vi.fn();
  model.addBinding({ checkUpdate } as any);
  model.checkUpdate(false, true, { a: true });
  model.checkUpdate(true, true, { b: true });
  await expect.poll(() => checkUpdate.mock.calls).toEqual([[false, { a: true, b: true }]]);
});

test("a change reaches at once every binding of that record, under any path, and no other", async () => {
  const list = people();
  const model = own(new JSONModel({ list, chosen: list[1] }));
  const [row, alias, other] = ["/list/1/name", "/chosen/name", "/list/0/name"].map((path) => model.bindProperty(path));
  for (const binding of [row, alias, other]) listen(binding);
  const values = () => [row, alias, other].map((binding) => binding.getValue());
  list[0].name = "changed behind its back";
  model.setProperty("/chosen/name", "Ann");
  expect(values()).toEqual(["Ann", "Ann", "Otto"]);
  await expect.poll(() => other.getValue()).toBe("changed behind its back");

  model.setProperty("/chosen", list[0]);
  model.setProperty("/list/0/name", "Ott");
  expect(values()).toEqual(["Ann", "Ott", "Ott"]);
});

test("totals, counts and products follow what changes inside their list or record", async () => {
  const product = (row: any) => row && row.qty * row.price;
  const row = new Text({ text: { path: "", formatter: product } });
  const items = new List({ items: { path: "/rows", template: new CustomListItem({ content: [row] }) } });
  const sum = (rows: any[]) => rows.reduce((total, one) => total + product(one), 0);
  const total = new Text({ text: { path: "/rows", formatter: sum } });
  // biome-ignore lint/suspicious/noTemplateCurlyInString: an expression binding.
  const count = new Text({ text: "{= ${/rows}.length }" });
  const box = new VBox({ items: [items, total, count] });
  const rows = [
    { qty: 2, price: 10 },
    { qty: 1, price: 5 },
  ];
  const model = own(new JSONModel({ rows }));
  show(box.setModel(model));
  const shown = () =>
    [...(box.getDomRef()?.querySelectorAll(".vekMText") ?? [])].map((node) => node.textContent).join();
  expect(shown()).toBe("20,5,25,2");
  model.setProperty("/rows/1/qty", 3);
  await expect.poll(shown).toBe("20,15,35,2");
  rows.push({ qty: 1, price: 1 });
  model.refresh();
  await expect.poll(shown).toBe("20,15,1,36,3");
});

test("a row's absolute path is told where only its record has what it names", async () => {
  vi.spyOn(log, "error").mockImplementation(() => {});
  const show = (path: string, child: any, model: any) =>
    own(
      new List({ items: { path, template: new CustomListItem({ content: child }), templateShareable: false } }),
    ).setModel(model);
  const rows = [{ name: "Ann", zip: 1, city: "Ghent", places: [{}] }];
  const model = own(new JSONModel({ zip: 9000, city: undefined, rows }));
  // Of the other paths the model has something, or gets it yet, or the record has nothing either.
  for (const text of ["{/zip}", "{/city}", "{/nobody}", "{name}", "{/name}"]) show("/rows", new Text({ text }), model);
  const items = { path: "/places", template: new StandardListItem(), templateShareable: false };
  show("/rows", new List({ items }), model);
  const xml = own(new XMLModel());
  xml.setXML("<all><row><place>Lyon</place></row></all>");
  show("/row", new Text({ text: "{/place}" }), xml);

  const told = () => vi.mocked(log.error).mock.calls.map(([message]) => String(message).replace(/ of \w+ .*#\S+/, ""));
  const faultOf = (name: string, setting: string) =>
    `The record has a "${name}", and the model no "/${name}", which "${setting}" is bound with`;
  const faults = [faultOf("name", "text"), faultOf("places", "items"), faultOf("place", "text")];
  await expect.poll(told).toEqual(faults);
});

test("a listener that writes into the list that it hears of is not called again for that", async () => {
  const model = own(new JSONModel({ rows: [3, 1, 2] }));
  const heard = vi.fn(() => model.setProperty("/rows", model.getProperty("/rows").sort()));
  const binding = model.bindProperty("/rows");
  binding.attachChange(heard);
  model.setProperty("/rows/0", 4);
  await expect.poll(() => heard.mock.calls.length).toBe(1);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect([heard.mock.calls.length, model.getProperty("/rows")]).toEqual([1, [1, 2, 4]]);
});

test("nothing is written where a path leads nowhere, or to a prototype", () => {
  const model = new JSONModel({ a: 1 });
  for (const path of ["a", "/b/c", "/a/c", "/__proto__/c", "/constructor/prototype/c"]) {
    expect([path, model.setProperty(path, 2)]).toEqual([path, false]);
  }
  expect([model.getData(), ({} as any).c]).toEqual([{ a: 1 }, undefined]);
});

test("what is entered for a record that isn't there stays marked in its field, and reaches it once it is", async () => {
  const order: any = { customer: null };
  const model = own(new JSONModel(order));
  const input = new Input({ value: "{/customer/name}" });
  const form = show(new VBox({ items: [input] }).setModel(model));
  const manager = vek.ui.getCore().getMessageManager();
  manager.registerObject(form, true);
  onTestFinished(() => manager.removeAllMessages());
  const enter = async (text: string) => {
    await userEvent.fill(input.getFocusDomRef() as HTMLElement, text);
    await userEvent.tab();
    return [input.getValue(), input.getValueState()];
  };
  expect(await enter("Ann")).toEqual(["Ann", "Error"]);
  expect(await enter("")).toEqual(["", "None"]);
  await enter("Ann");
  order.customer = {};
  model.refresh();
  await expect.poll(() => [order.customer.name, input.getValueState()]).toEqual(["Ann", "None"]);
});

const eq = (path: string, value: unknown) => new Filter(path, "EQ", value);
test.each<[string, Filter[], string[]]>([
  ["alternatives on one path", [eq("name", "ANNA"), eq("name", "otto")], ["Otto", "anna"]],
  ["several paths", [eq("name", "anna"), eq("name", "otto"), eq("age", "3")], ["anna"]],
  ["composed letters", [new Filter("name", "StartsWith", "e\u0301")], ["Émile"]],
  ["letters that grow, and null", [new Filter("city", "EndsWith", "straße")], ["anna"]],
  ["Turkish letters", [new Filter("city", "StartsWith", "istan")], ["Otto"]],
  ["bounds", [new Filter("id", "BT", 2, 3)], ["anna", "Émile"]],
  ["nested groups", [new Filter([eq("age", 3), new Filter([eq("id", 1), eq("id", 3)], false)], true)], ["Émile"]],
  ["an empty or", [new Filter([], false)], []],
  ["a missing value", [new Filter({ path: "size", test: () => true })], []],
])("filtering with %s", (_, filters, names) => {
  expect(namesOf(new JSONModel(people()).bindList("/", null, [], filters).getContexts())).toEqual(names);
});

test("a list stays sorted and filtered as its entries change, and keeps both kinds of filters", () => {
  const model = own(new JSONModel({ people: people() }));
  const list = model.bindList("/people", null, [new Sorter("age", false, true), new Sorter("name", true)]);
  const heard = listen(list);
  listen(model.bindProperty("/people/0/age"));
  expect(namesOf(list.getContexts())).toEqual(["Émile", "anna", "Otto"]);
  model.setProperty("/people/0/city", "Oslo");
  expect(heard).not.toHaveBeenCalled();
  model.setProperty("/people/0/age", 1);
  expect([heard.mock.calls.length, list.getGroup(list.getContexts()[0])]).toEqual([1, { key: 1 }]);

  list.filter(eq("age", 3), "Application").filter(new Filter("id", "LT", 3), "Control");
  expect(namesOf(list.getContexts())).toEqual(["anna"]);
  expect(list.filter([]).getLength()).toBe(3);
});

test("what a list leaves out stays out, whatever the user filters by", () => {
  const own: Filter[][] = [[new Filter([eq("id", 1), eq("id", 2)], false)], [eq("id", 1), eq("id", 2)]];
  const users: Filter[][] = [[new Filter([eq("id", 2), eq("id", 3)], false)], [eq("id", 2), eq("id", 3)]];
  const model = new JSONModel(people());
  for (const [index, filters] of own.entries()) {
    const list = model.bindList("/", null, [], filters);
    const tree = model.bindTree("/", null, filters);
    for (const binding of [list, tree]) binding.filter(users[index], "Control");
    expect([list.getContexts().length, tree.getRootContexts().length]).toEqual([1, 1]);
  }
});

test.each([
  ["numbers, some of them typed", [10, "9", "", 2.5, "100"], [2.5, "9", 10, "100", ""]],
  ["numbers that were all typed", ["10", "9", "100"], ["9", "10", "100"]],
  ["codes", ["10", "0010", "9"], ["0010", "10", "9"]],
  ["texts, one of them a number", ["10 kg", "9", "a"], ["10 kg", "9", "a"]],
])("%s are sorted as people would", (_, values, sorted) => {
  const list = own(new JSONModel(values.map((size) => ({ size })))).bindList("/", null, new Sorter("size"));
  expect(list.getContexts().map((context) => context.getProperty("size"))).toEqual(sorted);
});

test("extended change detection tells insertions by key, and changes by content", () => {
  const model = own(new JSONModel(people()));
  const [byKey, byContent] = [false, true].map((detectUpdates) => {
    const list = model.bindList("/");
    list.enableExtendedChangeDetection(detectUpdates, "id");
    listen(list);
    expect(list.getContexts().diff).toBeUndefined();
    return list;
  });
  model.getData()[2].name = "Emil";
  model.getData().unshift({ id: 4 });
  model.refresh();
  expect(byKey.getContexts().diff).toEqual([{ index: 0, type: "insert" }]);
  expect(byContent.getContexts().diff?.map(({ index, type }) => type + index)).toEqual([
    "insert0",
    "delete3",
    "insert3",
  ]);
});

const folders = () => ({
  top: [
    {
      name: "a",
      owner: { name: "x" },
      sub: [{ name: "a1", sub: [{ name: "hit" }, { name: "miss" }] }, { name: "a2" }],
    },
    { name: "b" },
  ],
});

function flatTree(model: any, path: string, parameters?: object, context?: object) {
  const tree = model.bindTree(path, context, [], parameters);
  ClientTreeBindingAdapter.apply(tree);
  return tree;
}

test("a filtered tree keeps the matches and their ancestors, also below a relative path", () => {
  const model = new JSONModel({ root: folders() });
  const tree = flatTree(model, "top", { arrayNames: ["sub"], numberOfExpandedLevels: 9 }, model.getContext("/root"));
  expect(namesOf(tree.getContexts())).toEqual(["a", "a1", "hit", "miss", "a2", "b"]);
  expect(namesOf(tree.filter(eq("name", "hit")).getContexts())).toEqual(["a", "a1", "hit"]);
});

test("the nodes of a flat tree keep their state while they are hidden", () => {
  const tree = flatTree(new JSONModel(folders()), "/");
  const heard = listen(tree);
  tree.expandToLevel(1);
  tree.toggleIndex(2);
  tree.setSelectedIndex(3);
  tree.collapse(0);
  expect([namesOf(tree.getContexts()), tree.getSelectedIndices()]).toEqual([["a", "b"], []]);
  tree.expand(0);
  tree.expand(3);
  expect([namesOf(tree.getContexts()), tree.getSelectedIndices()]).toEqual([
    ["a", "x", "a1", "hit", "miss", "a2", "b"],
    [3],
  ]);
  expect(tree.getNodeByIndex(3)).toMatchObject({ level: 2, isLeaf: true, parent: { nodeState: { expanded: true } } });
  expect(heard.mock.calls.map(([event]) => event.getParameter("reason"))).toEqual([
    "expand",
    "expand",
    "collapse",
    "expand",
  ]);
});

test("an XML model offers texts, attributes, lists and trees", () => {
  const model = own(new XMLModel());
  model.setXML(
    '<r xmlns:n="urn:n"><item id="b"><n:name>B</n:name></item><note/><item id="a"><n:name>A</n:name></item></r>',
  );
  model.setNameSpace("urn:n", "mine");
  const list = model.bindList("/item", null, new Sorter("@id"));
  listen(list);
  expect(namesOf(list.getContexts(), "mine:name")).toEqual(["A", "B"]);
  model.setProperty("/item/1/@id", "c");
  model.setProperty("/item/1/n:name", "<C>");
  expect(namesOf(list.getContexts(), "n:name/text()")).toEqual(["B", "<C>"]);
  expect(model.bindTree("/").getRootContexts().map(String)).toEqual(["/item/0", "/note/0", "/item/1"]);
});

test.each([
  ["/city", "<city>Lyon</city>"],
  ["/address/city", "<address><city>Lyon</city></address>"],
  ["/address/@city", '<address city="Lyon"/>'],
  ["/n:city", "<n:city>Lyon</n:city>"],
  ["/mine:city/text()", "<n:city>Lyon</n:city>"],
  ["/x:city", undefined],
  ["/item/1/city", undefined],
])("what is entered at %s is added to an XML document that lacks it", (path, added) => {
  const model = own(new XMLModel());
  model.setXML('<r xmlns="urn:r" xmlns:n="urn:n"><item/></r>');
  model.setNameSpace("urn:n", "mine");
  const binding = model.bindProperty(path);
  binding.setValue("Lyon");
  expect(model.getXML()).toBe(`<r xmlns="urn:r" xmlns:n="urn:n"><item/>${added ?? ""}</r>`);
  expect(model.getProperty(path)).toBe(added && "Lyon");
});

test("loading tells success from an unreadable or missing answer, and a failure keeps the data", async () => {
  vi.spyOn(log, "error").mockImplementation(() => {});
  const model = own(new JSONModel(urlOf('{"a":1}')));
  expect(model.getData()).toEqual({});
  await next(model, "requestCompleted");
  model.loadData(urlOf('{"b":2}'), null, false, "GET", true);
  for (const url of [urlOf("<html>"), `${urlOf("")}x`]) {
    model.loadData(url);
    const [completed] = await Promise.all([next(model, "requestCompleted"), next(model, "requestFailed")]);
    expect(completed.getParameter("success")).toBe(false);
  }
  expect(model.getData()).toEqual({ a: 1, b: 2 });
});

test("of two loads the later one counts, whichever is answered last, and only one that adds waits for another", async () => {
  const model = own(new JSONModel());
  const completed: boolean[] = [];
  model.attachRequestCompleted((event: any) => completed.push(event.getParameter("success")));
  model.loadData(urlOf('{"order":1}'));
  model.loadData(urlOf('{"order":2}'));
  model.loadData(urlOf('{"note":"x"}'), null, true, "GET", true);
  await expect.poll(() => completed).toEqual([false, true, true]);
  expect(model.getData()).toEqual({ order: 2, note: "x" });
});

test("what is to be added waits for data that come late", async () => {
  const service = startService("v4");
  const model = own(new JSONModel());
  await service.hold("TEAMS('T1')");
  model.loadData(`${service.url}TEAMS('T1')`);
  const [late, added] = [{ Name: "Team T1" }, { note: "x" }];
  model.loadData(urlOf(JSON.stringify(added)), null, true, "GET", true);
  await fetch(`${service.url}TEAMS('T2')`);
  await service.release();
  await expect.poll(() => model.getData()).toMatchObject({ ...late, ...added });
});

test("keys that are longer than numbers can be keep their digits", () => {
  const model = own(new JSONModel());
  model.setJSON('{"id":9007199254740993,"share":0.1}');
  expect(model.getData()).toEqual({ id: "9007199254740993", share: 0.1 });
});

test("a list over data that could not be loaded says so, also one that comes later, until there are some", async () => {
  vi.spyOn(log, "error").mockImplementation(() => {});
  const model = own(new JSONModel(`${urlOf("")}x`));
  const create = () => show(new List({ items: { path: "/", template: new StandardListItem() } }).setModel(model));
  const lists = [create()];
  await next(model, "requestFailed");
  lists.push(create());
  const texts = () => lists.map((list) => list.getDomRef("nodata-text")?.textContent);
  const failed = expect.stringContaining("could not be");
  await expect.poll(texts).toEqual([failed, failed]);
  model.setData([]);
  await expect.poll(texts).toEqual(["No data", "No data"]);
});

test.each([false, true])("a resource model (async: %s) follows enhancements and the language", async (async) => {
  const folder = "/tests/browser/vek/ui/model/texts";
  const model = own(new ResourceModel({ bundleUrl: `${folder}/app.properties`, async }));
  const title = model.bindProperty("TITLE");
  listen(title);
  expect(title.getValue()).toBe(async ? null : "Orders");
  await model.enhance({ bundleUrl: `${folder}/custom.properties` });
  const warn = vi.spyOn(log, "warning").mockImplementation(() => {});
  expect([title.getValue(), model.getProperty("NO_KEY"), model.getProperty("NO_KEY")]).toEqual([
    "My orders",
    "NO_KEY",
    "NO_KEY",
  ]);
  expect(warn.mock.calls).toEqual([[expect.stringMatching(/^There is no text "NO_KEY" in .*\/app\.properties$/)]]);

  vi.spyOn(vek.ui.getCore().getConfiguration(), "getLanguage").mockReturnValue("de");
  model._handleLocalizationChange();
  await model.getResourceBundle();
  expect(title.getValue()).toBe("Aufträge");
  expect(() => model.setDefaultBindingMode("TwoWay")).toThrow("Binding mode TwoWay is not supported by this model.");
});
