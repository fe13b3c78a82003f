// biome-ignore-all lint/suspicious/noExplicitAny: lists and grids are asked alike.

import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import CustomListItem from "vek/m/CustomListItem";
import HBox from "vek/m/HBox";
import Input from "vek/m/Input";
import List from "vek/m/List";
import StandardTreeItem from "vek/m/StandardTreeItem";
import Table from "vek/m/Table";
import Text from "vek/m/Text";
import Tree from "vek/m/Tree";
import type Control from "vek/ui/core/Control";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import Sorter from "vek/ui/model/Sorter";
import GridColumn from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import TreeTable from "vek/ui/table/TreeTable";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { draw, own, show } from "../../show";

type Row = { id: number; name: string; note: string };

/**
 * The id is the character code of the name's first letter, so "a" gets 97 and "c" gets 99, and
 * ordering by id agrees with ordering by name. The note starts empty, so a filled one shows where
 * typed text has ended up.
 */
const row = (name: string): Row => ({ id: name.charCodeAt(0), name, note: "" });
const rows = (names: string) => [...names].map(row);

/**
 * Each call makes new controls, since a control can have just one parent and several templates are
 * built from the same content.
 */
const content = () => [new Text({ text: "{name}" }), new Input({ value: "{note}" })];
const columns = () => content().map((template) => new GridColumn({ template }));
const grid = { visibleRowCount: 9, selectionMode: "MultiToggle" } as const;

/**
 * The path is left to the caller: most tests pass the absolute "/rows", while the one with two
 * orders passes "rows", which resolves against the bound order.
 */
const CONTROLS: [name: string, create: (path: string) => Control][] = [
  [
    "List",
    (path) => new List({ mode: "MultiSelect", items: { path, template: new CustomListItem({ content: content() }) } }),
  ],
  [
    "Table",
    (path) =>
      new Table({
        mode: "MultiSelect",
        columns: [new Column(), new Column()],
        items: { path, template: new ColumnListItem({ cells: content() }) },
      }),
  ],
  [
    "Tree",
    (path) => new Tree({ mode: "MultiSelect", items: { path, template: new StandardTreeItem({ title: "{name}" }) } }),
  ],
  ["grid", (path) => new Grid({ ...grid, columns: columns(), rows: { path } })],
  ["TreeTable", (path) => new TreeTable({ ...grid, columns: columns(), rows: { path } })],
];

/**
 * The record "c" is at index 2 before each change and is still there afterwards, at index 3, 1, 2,
 * 2 and 1 in turn. The last two changes make new row objects, so neither the index nor the
 * object's identity is enough to find the record again. Every change returns a new array and
 * leaves the old one as it was.
 */
const CHANGES: [name: string, change: (list: Row[], model: JSONModel) => Row[]][] = [
  ["a row comes above", (list) => [row("x"), ...list]],
  ["a row above goes", (list) => list.slice(1)],
  ["the order changes", (list) => list.toReversed()],
  ["all are loaded anew", () => rows("abcde")],
  ["all are loaded anew, some others among them", () => rows("xcbaye")],
];

/** Lists and grids tell their selection differently. */
function selectionOf(control: any) {
  // Grids select by index and lists by item, so the presence of getSelectedIndices decides which
  // way is taken for reading and for selecting.
  const isGrid = "getSelectedIndices" in control;
  const contexts = (): any[] =>
    isGrid
      ? control.getSelectedIndices().map((index: number) => control.getContextByIndex(index))
      : control.getSelectedContexts(true);
  const select = (index: number) =>
    isGrid ? control.setSelectedIndex(index) : control.getItems()[index].setSelected(true);
  return { select, names: () => contexts().map((context) => context.getProperty("name")) };
}

describe.each(CONTROLS)("%s: tick, form and half-typed text stay with their record", (_, create) => {
  // Selects the record "c" at index 2 and binds a separate form to the same context. What is
  // ticked and what the form shows must then agree after any change of the rows.
  function start() {
    const model = new JSONModel({ rows: rows("abcde") });
    const control: any = create("/rows");
    const form = new HBox({ items: [new Text({ text: "{name}" }), new Input({ value: "{note}" })] });
    show(new HBox({ items: [control, form] }).setModel(model));
    const selection = selectionOf(control);
    selection.select(2);
    const shown = control.getItems?.() ?? control.getRows();
    form.setBindingContext(shown[2].getBindingContext());
    return { model, control, form, selection };
  }

  test.each(CHANGES)("when %s", async (_name, change) => {
    const { model, control, form, selection } = start();
    // Check boxes have a type attribute and are left out, so index 2 is the note field of the
    // third row. The tree's items have no such field, which leaves fields[2] undefined and skips
    // the typing.
    const fields = [...control.getDomRef().querySelectorAll("input:not([type])")] as HTMLInputElement[];
    if (fields[2]) await userEvent.type(fields[2], "typed");
    // The typed text is still in the field and not yet in the model, because nothing has taken the
    // focus away.
    model.setProperty("/rows", change(model.getProperty("/rows"), model));
    draw();
    // Leaving the field writes its text to the model. This comes after the first draw, when the
    // control has already taken the new rows, so the text would land in a wrong record if the
    // field had stayed with its index.
    (document.activeElement as HTMLElement).blur();
    draw();
    // Rows with an empty note yield an empty array and vanish in flatMap. What remains is name and
    // note joined, so "c" with "typed" gives "ctyped", and text in a neighbouring row would show
    // under that row's name.
    const notes = model.getProperty("/rows").flatMap(({ name, note }: Row) => (note ? name + note : []));
    expect(notes).toEqual(fields[2] ? ["ctyped"] : []);
    expect([selection.names(), form.getDomRef()?.textContent]).toEqual([["c"], "c"]);
  });

  test("when the list is sorted, and filtered for a while", () => {
    const { control, form, selection } = start();
    const binding = control.getBinding(control.getItems ? "items" : "rows");
    binding.sort(new Sorter("name", true));
    draw();
    expect([selection.names(), form.getDomRef()?.textContent]).toEqual([["c"], "c"]);
    binding.filter(new Filter("name", "EQ", "a"));
    draw();
    // The filter for "a" has taken "c" out of the binding. With no filter all five rows are back,
    // and now the tick has to return in a list while the form has kept its record throughout.
    binding.filter([]);
    draw();
    // A grid's selection is that of the rows it has.
    expect([selection.names(), form.getDomRef()?.textContent]).toEqual([control.getItems ? ["c"] : [], "c"]);
  });

  // The relative path resolves to /orders/0/rows first and to /orders/1/rows after the page is
  // bound anew. The first order's tick is at index 0, where the second order has "x", so a
  // selection kept by index would wrongly tell "x".
  test("and what is ticked of one order isn't told with the next one's", () => {
    const orders = ["ab", "xy"].map((names) => ({ rows: rows(names) }));
    const control: any = create("rows");
    const page = show(new HBox({ items: [control] }).setModel(new JSONModel({ orders })).bindObject("/orders/0"));
    const { select, names } = selectionOf(control);
    select(0);
    expect(names()).toEqual(["a"]);
    page.bindObject("/orders/1");
    draw();
    expect(names()).toEqual([]);
    select(1);
    expect(names()).toEqual(["y"]);
  });

  // The form's record vanishes with the list and its text becomes empty. When "c" comes back it is
  // at index 3 instead of 2, so the form has to find it by what it is and not by where it was.
  test("when the list is emptied before it is loaded anew", () => {
    const { model, form } = start();
    model.setProperty("/rows", []);
    draw();
    expect(form.getDomRef()?.textContent).toBe("");
    model.setProperty("/rows", rows("xabc"));
    draw();
    expect(form.getDomRef()?.textContent).toBe("c");
  });
});

test.each([
  ["2", "Products", (id: number) => `Products(${id})`, [1, 10, 11, 12, 13]],
  ["4", "EMPLOYEES", (id: number) => `EMPLOYEES('${id}')`, [1, 2, 3, 4, 5]],
])("version %s: what somebody else closes is ticked no more, but what moves to the next page is", async (...given) => {
  // The ids are listed in the order of their names. The first three fill the page of
  // growingThreshold 3, and the others follow on the next page.
  const [version, list, pathOf, [first, closed, kept, ...others]] = given;
  const service = startService(`v${version}`);
  const model =
    version === "4"
      ? new V4Model({ serviceUrl: service.url, synchronizationMode: "None", operationMode: "Server" })
      : new ODataModel(service.url, { useBatch: false, defaultCountMode: "Inline" });
  const template = new ColumnListItem({ cells: [new Text({ text: "{ID}" })] });
  const items = { path: `/${list}`, template, filters: [new Filter("Name", "GT", "A")], sorter: new Sorter("Name") };
  const growing = { growing: true, growingThreshold: 3 };
  const table: any = show(new Table({ mode: "MultiSelect", columns: [new Column()], ...growing, items }));
  table.setModel(own<any>(model));
  const shown = () => table.getItems().map((item: any) => +item.getCells()[0].getText());
  const ticked = () => table.getSelectedContexts(true).map((context: any) => +context.getProperty("ID"));
  // The change goes straight to the service and not through the table's model, as if somebody else
  // had made it. The table learns of it from the refresh.
  const rename = async (id: number, Name: string) => {
    await service.call("edit", pathOf(id), { Name });
    table.getBinding("items").refresh();
  };
  await expect.poll(shown).toEqual([first, closed, kept]);
  for (const item of table.getItems().slice(1)) item.setSelected(true);

  // The name "0" sorts below "A", so the record no longer fits the filter. The first of the others
  // moves up into the page, and the tick of the record that has gone must go too.
  await rename(closed, "0");
  await expect.poll(shown).toEqual([first, kept, others[0]]);
  expect(ticked()).toEqual([kept]);

  // Names such as "A12" still fit the filter and sort before the remaining ones. They push the
  // kept record from the third place to the fourth, behind the page's end, where it has no item
  // but must remain ticked.
  for (const id of others) await rename(id, `A${id}`);
  await expect.poll(shown).toEqual([...others, first]);
  expect(ticked()).toEqual([kept]);

  // The last item is now the first record, which is ticked and then closed. That makes room for
  // the kept record to come back into the page, and its tick has to be the one that is left.
  table.getItems().at(-1).setSelected(true);
  await rename(first, "0");
  await expect.poll(shown).toEqual([...others, kept]);
  // Without a count, the record itself has yet to tell whether it has only moved on.
  await expect.poll(ticked).toEqual([kept]);

  // Now there is no further page that it could be on.
  table.setGrowingThreshold(100);
  await rename(kept, "0");
  await expect.poll(shown).not.toContain(kept);
  expect(ticked()).toEqual([]);

  // Who opens it again later doesn't mean the next approval.
  await rename(others[0], "0");
  await expect.poll(shown).not.toContain(others[0]);
  // "B" fits the filter again, so the record is listed once more. Its earlier tick was dropped
  // when it left and must not come back with it.
  await rename(kept, "B");
  await expect.poll(shown).toContain(kept);
  expect(ticked()).toEqual([]);
});

/**
 * Renames a V2 record through the model's own function call, unlike a change made at the service.
 * The name "0" sorts below letters, which takes the record out of a filter above "A" or to the end
 * of a descending order. The promise has no way to reject, so a failed call shows as a test that
 * runs out of time.
 */
const rename = (context: any) =>
  new Promise((success) => {
    const urlParameters = { ID: context.getProperty("ID"), Name: "0" };
    context.getModel().callFunction("/Rename", { method: "POST", urlParameters, success });
  });
/**
 * The "(...)" marks a deferred operation, which is sent by execute and not when it is bound. A
 * parameter of -100 years takes the record below an age filter such as greater than 9, and to the
 * end of a descending order by age.
 */
const rejuvenate = (context: any) =>
  context.getModel().bindContext("hr.Celebrate(...)", context).setParameter("Years", -100).execute("$auto");

/** Two rows of a list with further pages. */
function open(control: string, version: string, entries: { path: string; filters?: Filter[]; sorter?: Sorter }) {
  const { url, call } = startService(`v${version}`);
  const model =
    version === "4"
      ? new V4Model({ serviceUrl: url, synchronizationMode: "None", operationMode: "Server" })
      : new ODataModel(url, { useBatch: false, defaultCountMode: "Inline" });
  const template = new Text({ text: "{ID}" });
  // This is a function so that a list item is made for the table alone. For the grid the same Text
  // is the column's template, and it can't belong to two parents.
  const items = () => ({ ...entries, template: new ColumnListItem({ cells: [template] }) });
  const table: any =
    control === "grid"
      ? new Grid({ visibleRowCount: 2, threshold: 1, columns: [new GridColumn({ template })], rows: entries })
      : new Table({ mode: "MultiSelect", growing: true, growingThreshold: 2, columns: [new Column()], items: items() });
  show(table.setModel(own<any>(model)));
  // Draws before it reads, so polling it also brings pending changes to the screen. The ids come
  // back as text, which is why the tests compare with "1" and not with 1.
  const seen = () => {
    draw();
    return [...table.getDomRef().querySelectorAll("tbody .vekMText")].map((node) => node.textContent);
  };
  return { table, seen, call };
}

test.each([
  ["table", "2", "/Products", new Filter("Name", "GT", "A"), rename],
  ["table", "4", "/EMPLOYEES", new Filter("Age", "GT", 9), rejuvenate],
  ["grid", "2", "/Products", new Filter("Name", "GT", "A"), rename],
])("%s, version %s: what has left the list by an approval is ticked no more, also out of view", async (...given) => {
  const [control, version, path, filter, approve] = given;
  const { table, seen } = open(control, version, { path, filters: [filter] });
  await expect.poll(seen).toContain("1");
  if (control === "grid") {
    // The selection is repeated with each poll until both contexts are there, because rows that
    // are still being read have none to tell.
    await expect.poll(() => table.addSelectionInterval(0, 1).getSelectedContexts().length).toBe(2);
    table.setFirstVisibleRow(4);
  } else {
    // Descending order puts the first two records far behind the two that are shown, so they leave
    // the view while they stay ticked. The grid gets there by scrolling.
    table.selectAll().getBinding("items").sort(new Sorter("ID", true));
  }
  await expect.poll(seen).not.toContain("1");
  const ticked = table.getSelectedContexts(true);
  expect(ticked.map((context: any) => +context.getProperty("ID"))).toEqual([1, 2]);
  // Both ticked records are changed while they are out of view, and the refresh that follows has
  // to find out that neither fits the filter any more.
  await Promise.all(ticked.map(approve));
  table.getBinding(control === "grid" ? "rows" : "items").refresh();
  await expect.poll(() => table.getSelectedContexts(true)).toEqual([]);

  // Without the filter the approved records are listed again, and the order by ID brings them to
  // the front. Being visible once more must not restore their ticks.
  table
    .getBinding(control === "grid" ? "rows" : "items")
    .filter([], "Application")
    .sort(new Sorter("ID"));
  await expect.poll(seen).toContain("1");
  expect(table.getSelectedContexts(true)).toEqual([]);
});

test.each([
  ["table", "2", "/Products", "Name", rename],
  ["table", "4", "/EMPLOYEES", "Age", rejuvenate],
  ["grid", "2", "/Products", "Name", rename],
  ["grid", "4", "/EMPLOYEES", "Age", rejuvenate],
])("%s, version %s: what its user moves to a page that is yet to be read stays ticked", async (...given) => {
  const [control, version, path, property, change] = given;
  const { table, seen } = open(control, version, { path, sorter: new Sorter(property, true) });
  // The first cell can be empty while the rows are being read, so a digit in it tells that they
  // have come.
  await expect.poll(() => seen()[0]).toMatch(/\d/);
  const [, moved] = seen();
  if (control === "grid") table.addSelectionInterval(1, 1);
  else table.getItems()[1].setSelected(true);
  const ticked = table.getSelectedContexts(true);
  expect(ticked).toHaveLength(1);
  // The order is descending, so the new name "0" or an age lowered by 100 sends the second row
  // towards the end, beyond the rows that have been read. Its tick has to outlast the refresh
  // although the list doesn't contain it yet.
  await change(ticked[0]);
  table.getBinding(control === "grid" ? "rows" : "items").refresh();
  await expect.poll(seen).not.toContain(moved);
  expect(table.getSelectedContexts(true).map((context: any) => `${context.getProperty("ID")}`)).toEqual([moved]);
});

// The first four cases rename the second row itself, and "Z" sends it to the end. In the last two
// another record is named to sort directly behind the first one: "P1!" comes after "P1" but before
// "P10", so the second row is pushed out without being changed.
test.each([
  ["table", "2", "/Products", "Products(10)", "Z"],
  ["table", "4", "/EMPLOYEES", "EMPLOYEES('2')", "Z"],
  ["grid", "2", "/Products", "Products(10)", "Z"],
  ["grid", "4", "/EMPLOYEES", "EMPLOYEES('2')", "Z"],
  // Another one gets its place.
  ["table", "2", "/Products", "Products(5)", "P1!"],
  ["table", "4", "/EMPLOYEES", "EMPLOYEES('5')", "Ada!"],
])("%s, version %s: what gets behind the last row that was read stays ticked: %s, %s is named %s", async (...given) => {
  const [control, version, path, address, name] = given;
  const { table, seen, call } = open(control, version, { path, sorter: new Sorter("Name") });
  await expect.poll(() => seen()[0]).toMatch(/\d/);
  const [, moved] = seen();
  if (control === "grid") table.addSelectionInterval(1, 1);
  else table.getItems()[1].setSelected(true);
  const ticked = () => table.getSelectedContexts(true).map((context: any) => `${context.getProperty("ID")}`);
  expect(ticked()).toEqual([moved]);
  const refresh = () => table.getBinding(control === "grid" ? "rows" : "items").refresh();
  await call("edit", address, { Name: name });
  refresh();
  await expect.poll(seen).not.toContain(moved);
  await expect.poll(ticked).toEqual([moved]);
  // The tick has to survive a second reading as well, and this time nothing has changed in
  // between.
  refresh();
  await new Promise((resolve) =>
    table.getBinding(control === "grid" ? "rows" : "items").attachEventOnce("dataReceived", resolve),
  );
  draw();
  expect(ticked()).toEqual([moved]);
});

// Both filters still hold after the change: "/" is the character just before "0", so the name "0"
// is greater, and an age lowered by 100 remains below 99. The record has a new value but hasn't
// left the list.
test.each([
  ["2", "/Products", new Filter("Name", "GT", "/"), rename],
  ["4", "/EMPLOYEES", new Filter("Age", "LT", 99), rejuvenate],
])("grid, version %s: what still fits the filter with another value stays ticked out of view", async (...given) => {
  const [version, path, filter, change] = given;
  const { table, seen } = open("grid", version, { path, filters: [filter] });
  await expect.poll(seen).toContain("1");
  await change(table.addSelectionInterval(0, 0).getSelectedContexts()[0]);
  const refresh = () =>
    new Promise((resolve) => {
      table.getBinding().attachEventOnce("dataReceived", resolve).refresh();
      draw();
    });
  await refresh();
  expect(seen()).toContain("1");
  // The first refresh happened with the changed record in view. Now it is scrolled away, so the
  // second one has to keep its tick without a visible row.
  table.setFirstVisibleRow(4);
  await expect.poll(seen).toContain("5");
  await refresh();
  expect(table.getSelectedContexts()).toHaveLength(1);
});

test("what has been deleted is handed to the app no more, and its row doesn't wait for the list to be read anew", async () => {
  const service = startService("v2");
  const model = own<any>(new ODataModel(service.url, { useBatch: false, defaultCountMode: "Inline" }));
  const items = { path: "/Products", template: new ColumnListItem({ cells: [new Text({ text: "{Name}" })] }) };
  const table: any = show(new Table({ mode: "MultiSelect", columns: [new Column()], items })).setModel(model);
  await expect.poll(() => table.getItems().length).toBe(45);
  for (const item of table.getItems().slice(0, 2)) item.setSelected(true);
  const ticked = () => table.getSelectedContexts().map((context: any) => context.getPath());
  // With the list's requests held, a new reading can't bring the row count down. The 44 items and
  // the single remaining tick therefore have to come from the deletion itself.
  await service.hold("$skip");
  model.remove("/Products(1)");
  await expect.poll(ticked).toEqual(["/Products(2)"]);
  expect(table.getItems()).toHaveLength(44);
  await service.release();
});

test("of a client's data, what still fits the list's filter after a change stays ticked while a search hides it", () => {
  const model = new JSONModel({ rows: rows("abc") });
  const filters = [new Filter("name", "GT", "9")];
  const items = { path: "/rows", filters, template: new ColumnListItem({ cells: [new Text({ text: "{name}" })] }) };
  const table: any = show(new Table({ mode: "MultiSelect", columns: [new Column()], items }).setModel(model));
  table.selectAll();
  // Digits sort before letters, so "0" fails the filter above "9" and loses its tick, while
  // "changed" passes and keeps it.
  model.setProperty("/rows/1/name", "0");
  model.setProperty("/rows/0/name", "changed");
  // The ids start at 97, so a search for 0 hides every row. The selection is then told for records
  // that have no item at all, "changed" and "c".
  table.getBinding("items").filter([...filters, new Filter("id", "EQ", 0)]);
  const ticked = table.getSelectedContexts(true);
  expect(ticked.map((context: any) => context.getProperty("name"))).toEqual(["changed", "c"]);
});

test.each([
  ["was", "id"],
  ["has gone", "name"],
])("what %s behind a long list's end and still fits its filter after a change stays ticked (client)", (_, order) => {
  const model = new JSONModel({ rows: rows("abc") });
  const template = new ColumnListItem({ cells: [new Text({ text: "{name}" })] });
  const items = { path: "/rows", filters: new Filter("name", "GT", "9"), sorter: new Sorter("name"), template };
  const settings = { mode: "MultiSelect", growing: true, growingThreshold: 1, columns: [new Column()], items } as const;
  const table: any = show(new Table(settings).setModel(model));
  const ticked = () => table.getSelectedContexts(true).map((context: any) => context.getProperty("name"));
  table.selectAll();
  // With a threshold of 1 just "a" is shown and ticked. Descending ids put it last, so it is
  // already behind the end before it changes. Otherwise the order by name stays, and the new name
  // "later" moves it there, behind "b" and "c".
  if (order === "id") table.getBinding("items").sort(new Sorter("id", true));
  for (const [name, expected] of [
    ["later", ["later"]],
    ["0", []],
  ] as const) {
    draw();
    // "later" passes the filter above "9" and keeps the tick behind the list's end, while "0"
    // fails it and drops the tick there.
    model.setProperty("/rows/0/name", name);
    draw();
    expect(ticked()).toEqual(expected);
  }
});

test("what still fits the list's filter with another value stays ticked while a search hides it", async () => {
  const { url } = startService("v2");
  const model = own(new ODataModel(url, { useBatch: false, defaultCountMode: "Inline" }));
  const template = new ColumnListItem({ cells: [new Text({ text: "{Name}" })] });
  // "/" comes just before "0", so the record still fits after its name becomes "0".
  const filters = [new Filter("Name", "GT", "/")];
  const items = { path: "/Products", filters, template, templateShareable: false };
  const table: any = show(new Table({ mode: "MultiSelect", columns: [new Column()], items }).setModel(model));
  const names = (contexts: any[]) => contexts.map((context) => context.getProperty("Name"));
  const shown = () => names(table.getItems().map((item: any) => item.getBindingContext()));
  await expect.poll(shown).toContain("P1");
  table.getItems()[0].setSelected(true);
  // The model reads the list anew by itself, and the list takes the new values as it comes to rest.
  const read = new Promise((resolve) => {
    table.getBinding("items").attachEventOnce("dataReceived", () => setTimeout(resolve));
  });
  await rename(table.getItems()[0].getBindingContext());
  await read;
  expect(shown()).toContain("0");
  // The search for ID 2 hides the renamed record, yet it fits the list's own filter, so its tick
  // has to remain.
  table.getBinding("items").filter([...filters, new Filter("ID", "EQ", 2)]);
  await expect.poll(shown).toEqual(["P2"]);
  expect(names(table.getSelectedContexts(true))).toEqual(["0"]);
});

test("what a search has found, and the user has changed, stays ticked while he searches for another", async () => {
  const { url } = startService("v4");
  const model = own(new V4Model({ serviceUrl: url, synchronizationMode: "None", operationMode: "Server" }));
  const template = new ColumnListItem({ cells: [new Input({ value: "{Name}" })] });
  const items = { path: "/EMPLOYEES", filters: [new Filter("Name", "EQ", "Ada")], template };
  const table: any = show(new Table({ mode: "MultiSelect", columns: [new Column()], items }).setModel(own<any>(model)));
  const names = (contexts: any[]) => contexts.map((context) => context.getProperty("Name"));
  const shown = () => names(table.getItems().map((item: any) => item.getBindingContext()));
  await expect.poll(shown).toEqual(["Ada"]);
  // The name changes through the cell's own binding, as an entry by the user would. "Adele" fits
  // neither the search for "Ada" nor the next one for "Ben", and the record stays ticked all the
  // same.
  table.getItems()[0].setSelected(true).getCells()[0].getBinding("value").setValue("Adele");
  table.getBinding("items").filter([new Filter("Name", "EQ", "Ben")]);
  await expect.poll(shown).toEqual(["Ben"]);
  expect(names(table.getSelectedContexts(true))).toEqual(["Adele"]);
});
