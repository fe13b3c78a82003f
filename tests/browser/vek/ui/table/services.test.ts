/*
 * Runs tables and trees against a test service of OData version 2 or 4, or of the kind "plan", and
 * checks what users see and have selected while reads are slow, overlap or fail. A test starts a
 * service, binds a table through a model, and polls the page until the awaited texts are there.
 * Between hold() and release() the matching requests wait, which gives time to look at the table
 * in between; rig() makes a request fail. Records edited through service.call() change behind the
 * model's back, so the table learns of them by a later read. Selections are checked by index and
 * by context, since a selected record need not have a row at the moment.
 */
import ListColumn from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import Input from "vek/m/Input";
import MessageToast from "vek/m/MessageToast";
import ListTable from "vek/m/Table";
import Text from "vek/m/Text";
import Filter from "vek/ui/model/Filter";
import type Model from "vek/ui/model/Model";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type V4Context from "vek/ui/model/odata/v4/Context";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import Sorter from "vek/ui/model/Sorter";
import Table from "vek/ui/table/Table";
import TreeTable from "vek/ui/table/TreeTable";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { startService } from "../../../../odata/client";
import { draw, own, show } from "../../../show";
import { column, part, rowNodes, seen } from "./grid";

/**
 * Without batches each read is a request with a URL of its own, which tests can count, hold or let
 * fail by a part of its text. reads() keeps the lines with "$skip", so requests for metadata or a
 * mere count don't disturb the numbers. The inline count comes along with the rows.
 */
function connect() {
  const service = startService("v2");
  const model = own(new ODataModel(service.url, { useBatch: false, defaultCountMode: "Inline" }));
  const reads = async () => (await service.requests()).map(String).filter((line) => line.includes("$skip"));
  return { service, model, reads };
}

/**
 * Tests reach the columns by place: the first can be sorted, the second filtered. The threshold of
 * 5 makes the table read beyond its three visible rows, and some tests need those further rows to
 * be there before a read is held.
 */
function showProducts(model: ODataModel): Table {
  const columns = [column("Name", { sortProperty: "Name" }), column("Price", { filterProperty: "Price" })];
  return show(new Table({ visibleRowCount: 3, threshold: 5, columns, rows: { path: "/Products" } }).setModel(model));
}

test("a list is read in pages; an answer that comes late does not bring its rows back", async () => {
  const { service, model, reads } = connect();
  const table = showProducts(model);
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  expect(await reads()).toEqual(["GET Products?$skip=0&$top=9&$inlinecount=allpages"]);

  await service.hold("$skip");
  // Both jumps happen before any answer, and together they may cost one read: the count goes from
  // 1 to 2. The selection covers indices 39 to 41, P40 to P42, before their records are known. It
  // has to hold once the rows have come.
  table.setFirstVisibleRow(20).setFirstVisibleRow(40).addSelectionInterval(39, 41);
  await expect.poll(() => [seen(table), part(table, "grid").ariaBusy]).toEqual(["- - -", "true"]);
  await expect.poll(reads).toHaveLength(2);
  await service.release();
  await expect.poll(() => [seen(table), part(table, "grid").ariaBusy]).toEqual(["P41 P42 P43", null]);
  expect([table.getSelectedIndices(), table.getContextByIndex(0)?.getProperty("Name")]).toEqual([[39, 40, 41], "P1"]);

  await service.hold("$skip");
  // The answer is held, so the check right after this shows that a refresh leaves the former rows
  // on the page instead of emptying it.
  table.getBinding().refresh();
  expect(seen(table)).toBe("P41 P42 P43");
  await expect.poll(reads).toHaveLength(4);
  await service.release();
  await expect.poll(() => [seen(table), part(table, "grid").ariaBusy]).toEqual(["P41 P42 P43", null]);
  expect(table.getSelectedIndices()).toEqual([39, 40, 41]);

  table.setFirstVisibleRow(0);
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  await service.hold("$orderby");
  // Names are compared as texts, so descending order begins with P9, P8, P7 and not with the
  // highest number. Until the answer is released, the old order stays in view.
  table.sort(table.getColumns()[0], "Descending");
  expect(seen(table)).toBe("P1 P2 P3");
  await service.release();
  await expect.poll(() => seen(table)).toBe("P9 P8 P7");
});

// The two settings differ in how the count is fetched. In both cases the count is a request apart
// from the rows, so either of the two may be the last to answer.
test.each([
  ["apart from them", {}],
  ["before it decides where to filter them", { defaultOperationMode: "Auto" as const }],
])("rows stay while they are read anew, also if the service counts them %s", async (_, settings) => {
  const { url, hold, release } = startService("v2");
  const table = showProducts(own(new ODataModel(url, { useBatch: false, defaultCountMode: "Request", ...settings })));
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  // Holding first the rows and then the count tries both orders of arrival. A table that emptied
  // itself when just one of the two had come would fail in one of the rounds.
  for (const awaited of ["Products?", "$count"]) {
    await hold(awaited);
    table.getBinding().refresh();
    // The rows would have gone by now.
    await new Promise((resolve) => setTimeout(resolve, 100));
    // Forces a new rendering. Otherwise the old texts might be there merely because nothing had
    // been drawn since the refresh.
    table.invalidate();
    draw();
    expect(seen(table)).toBe("P1 P2 P3");
    await release();
    // The next round may begin only when this refresh has ended, or its hold would meet requests
    // of the former one.
    await expect.poll(() => part(table, "grid").ariaBusy).toBe(null);
  }
});

test.each([
  ["2", "Suppliers(1)", "Suppliers(2)", "Products"],
  ["4", "TEAMS('T1')", "TEAMS('T2')", "Members"],
])(
  "version %s: the next record's rows begin at the first one, and none of the former record's stay meanwhile",
  async (...given) => {
    const [version, first, second, rows] = given;
    const { url, hold, release } = startService(`v${version}`);
    const model =
      version === "4"
        ? new V4Model({ serviceUrl: url, synchronizationMode: "None" })
        : new ODataModel(url, { useBatch: false, defaultCountMode: "Inline" });
    // In version 4 the rows are expanded along with their record, so the name of the list is part
    // of the record's request. In version 2 it is part of the request for the rows. Thus
    // hold(rows) works for both.
    const parameters = version === "4" ? { $expand: rows } : undefined;
    // The path has no leading slash, so it is resolved against the record that bindObject() sets.
    // Binding another record exchanges the whole list without a new binding of the rows.
    const table = show(
      new Table({ visibleRowCount: 1, columns: [column("Name")], rows: { path: rows } }).setModel(own<Model>(model)),
    );
    table.bindObject({ path: `/${first}`, parameters });
    await expect.poll(() => seen(table)).toMatch(/\w/);
    const former = seen(table);
    // Leaves the first row before the record changes. At position 0 the test could not tell a
    // table that goes back to the start from one that stays where it was.
    table.setFirstVisibleRow(1);
    await expect.poll(() => seen(table)).not.toBe(former);
    const last = seen(table);
    await hold(rows);
    table.bindObject({ path: `/${second}`, parameters });
    await expect.poll(() => seen(table)).not.toBe(last);
    // Rows without a record read as "-", which has no word character. Any letter or digit here
    // would be a row of the former record under the new one.
    expect(seen(table)).not.toMatch(/\w/);
    await release();
    await expect.poll(() => seen(table)).toMatch(/\w/);
    // The new list must begin at row 0 with a text other than the former first row. The last row
    // seen was another one, so this rules out both rows of the first record.
    expect([table.getFirstVisibleRow(), seen(table)]).toEqual([0, expect.not.stringMatching(former)]);
  },
);

test("who fills in a column gets to the next fields also while all rows are read anew, as after a save", async () => {
  const { service, model } = connect();
  const columns = [column("Name", { template: new Input({ value: "{Name}" }) })];
  const table = show(
    new Table({ visibleRowCount: 3, threshold: 5, columns, rows: { path: "/Products" } }).setModel(model),
  );
  const fields = () => [...(table.getDomRef()?.querySelectorAll("input") ?? [])];
  await expect.poll(() => fields()[2]?.value).toBe("P3");
  await service.hold("$skip");
  table.getBinding().refresh();
  // The third field is the last visible one. Two times Enter lead to P4 and P5, which are read
  // ahead thanks to the threshold, so the table can scroll to them although the refresh is still
  // waiting.
  fields()[2].focus();
  await userEvent.keyboard("{Enter}{Enter}");
  expect(document.activeElement).toHaveProperty("value", "P5");
  await service.release();
  await expect.poll(() => part(table, "grid").ariaBusy).toBe(null);
  // The focus must also outlast the arrival of the new rows. A table that built its fields anew or
  // went back to its old position would lose P5 here.
  expect(document.activeElement).toHaveProperty("value", "P5");
});

test("a deleted record takes its row and its mark along at once, while the others are read anew", async () => {
  const { service, model } = connect();
  const table = showProducts(model);
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  table.addSelectionInterval(1, 1);
  // With the read held, P4 can move up only from what was read ahead. The grid is still busy when
  // the row and the selection of P2 are already gone, which shows that the table did not wait for
  // the answer.
  await service.hold("$skip");
  model.remove("/Products(2)");
  await expect.poll(() => seen(table)).toBe("P1 P3 P4");
  expect([part(table, "grid").ariaBusy, table.getSelectedIndices()]).toEqual(["true", []]);
  await service.release();
  await expect.poll(() => part(table, "grid").ariaBusy).toBe(null);
  expect(seen(table)).toBe("P1 P3 P4");
});

test("what is typed on in a row whose record has just been deleted keeps no later save from going through", async () => {
  const { model } = connect();
  model.setDefaultBindingMode("TwoWay");
  const columns = [column("Name", { template: new Input({ value: "{Name}" }) })];
  const table = show(new Table({ visibleRowCount: 3, columns, rows: { path: "/Products" } }).setModel(model));
  const field = () => table.getDomRef()?.querySelector("input") as HTMLInputElement;
  await expect.poll(() => field()?.value).toBe("P1");
  // The field keeps the focus after this. It is left only in the success callback of the removal,
  // when the record no longer exists, so the typed text comes too late to belong to anything.
  await userEvent.fill(field(), "Pen");
  // The row is still there.
  await new Promise((done) => model.remove("/Products(1)", { success: () => done(field().blur()), error: done }));
  await expect.poll(() => field().value).toBe("P2");
  // An error rejects the promise and fails the test. That would happen if the text typed for the
  // deleted record were still waiting as a change and went along with this save.
  await new Promise((success, error) => model.submitChanges({ success, error }));
});

test("a selected record that moves into a row yet to be read is selected there", async () => {
  const { service, model } = connect();
  const rows = { path: "/Categories" };
  const table = show(new Table({ visibleRowCount: 2, threshold: 1, columns: [column("Name")], rows }).setModel(model));
  await expect.poll(() => seen(table)).toBe("A A1");
  // Index 1 is A1, now the top row. When A is deleted, A1 moves to index 0, just above the view,
  // where the refreshed list has not read yet.
  table.setFirstVisibleRow(1).setSelectedIndex(1);
  await expect.poll(() => seen(table)).toBe("A1 A1x");
  // Deletes through a second model, so that the first one cannot know which record has gone and
  // must find out by its refresh.
  const others = own(new ODataModel(service.url, { useBatch: false }));
  await new Promise((success) => others.remove("/Categories(0)", { success }));
  model.refresh();
  // The empty list doesn't mean that the selection is lost: A1 has no known index until its row is
  // read. After scrolling back, it is found at index 0.
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["A1x A1x!", []]);
  table.setFirstVisibleRow(0);
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["A1 A1x", [0]]);
});

test("who types in the middle of a list goes on there while it is read anew twice at a time", async () => {
  const { service, model, reads } = connect();
  model.setDefaultBindingMode("TwoWay");
  const columns = [column("Name", { template: new Input({ value: "{Name}" }) })];
  const rows = { path: "/Products" };
  const table = show(new Table({ visibleRowCount: 3, threshold: 5, columns, rows }).setModel(model));
  const values = () => [...part(table, "body").querySelectorAll("input")].map(({ value }) => value);
  table.setFirstVisibleRow(20);
  await expect.poll(values).toContain("P21");
  // Position 20 shows P21 in the top row. The "x" is typed there without leaving the field, so it
  // is not yet a finished input when the reads begin.
  await userEvent.click(part(table, "body").querySelector("input") as Element);
  await userEvent.keyboard("x");
  const { length } = await reads();
  await service.hold("$skip");
  model.refresh();
  await expect.poll(reads).toHaveLength(length + 1);
  // The second refresh starts while the read of the first is held; the poll before makes sure of
  // that. Two answers then arrive for the same rows, and neither may replace the field or its
  // text. The "y" must follow the "x" in "P21xy".
  model.refresh();
  await service.release();
  await expect.poll(reads).toHaveLength(length + 2);
  await expect.poll(() => part(table, "grid").ariaBusy).toBe(null);
  await userEvent.keyboard("y");
  expect(values()).toContain("P21xy");
});

test("after many rows have been dealt with, the next one is in view, and none is passed over", async () => {
  const { service, model } = connect();
  const table = showProducts(model);
  table.getBinding().filter(new Filter("Currency", "EQ", "EUR"));
  table.setFirstVisibleRow(18);
  await expect.poll(() => seen(table)).toBe("P19 P20 P21");
  // The focus is in the row of P21, the last of the records that are about to leave the list. The
  // first one left, P22, has to take it over.
  rowNodes(table)[2].cells[1].focus();
  // The filter asks for EUR, so setting USD takes P1 to P21 out of the list. P22 is then at index
  // 0. If the table stayed at position 18, it would show a row far below and the user would miss
  // those between.
  for (let id = 1; id <= 21; id++) await service.call("edit", `Products(${id})`, { Currency: "USD" });
  table.getBinding().refresh();
  await expect.poll(() => seen(table)).toBe("P22 P23 P24");
  expect(document.activeElement?.textContent).toBe("P22");
});

test("rows that have been dealt with go, although the service doesn't tell how many are left above them", async () => {
  const service = startService("v2");
  // With no count, the table learns where the list ends only from the rows that come.
  const table = showProducts(own(new ODataModel(service.url, { defaultCountMode: "None" })));
  table.getBinding().filter(new Filter("Currency", "EQ", "EUR"));
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  table.setFirstVisibleRow(8);
  await expect.poll(() => seen(table)).toBe("P9 P10 P11");
  // P1 and P2 are left, while the table stands at position 8. A read there finds nothing, and
  // without a count that doesn't tell how far to go back. The table must still end up at the rows
  // that remain.
  for (let id = 3; id <= 45; id++) await service.call("edit", `Products(${id})`, { Currency: "USD" });
  table.getBinding().refresh();
  await expect.poll(() => seen(table)).toBe("P1 P2 -");
});

test("a failed read ends the wait and is not repeated; a column of numbers sends nothing else", async () => {
  const { service, model, reads } = connect();
  // Lets the request for rows fail. The checks below want the message in place of the rows, an end
  // of the busy state, and one read in total, so the table does not ask again by itself.
  await service.call("rig", "$skip", { status: 500 });
  const table = showProducts(model);
  await expect.poll(() => [seen(table), part(table, "noData").hidden]).toEqual(["- - -", false]);
  expect(part(table, "noData").textContent).toContain("The data could not be loaded");
  expect([part(table, "grid").ariaBusy, (await reads()).length]).toEqual([null, 1]);

  // This text is no number and must not reach the service. The next one does, as the decimal
  // literal 2.5M. The list of reads has two entries, the failed one and this filter, which shows
  // that nothing was sent in between.
  table.filter(table.getColumns()[1], "1 or true");
  table.filter(table.getColumns()[1], "2.50");
  await expect.poll(reads).toEqual([expect.any(String), expect.stringContaining("$filter=Price eq 2.5M&")]);
});

test.each([
  ["2", "Products", "Price", "2.50", "$filter=Price eq 2.5M"],
  ["4", "EMPLOYEES", "Age", "32", "$filter=Age eq 32"],
])("version %s: a column can be filtered by a number before the service is known", async (...given) => {
  const [version, list, name, text, expected] = given;
  const service = startService(`v${version}`);
  // Without metadata the type of the column is unknown, and so is the form of the number: version
  // 2 writes the price as 2.5M, version 4 the age as plain 32. The filter is set in this state and
  // must wait for the type.
  await service.hold("$metadata");
  const model =
    version === "4"
      ? new V4Model({ serviceUrl: service.url, synchronizationMode: "None", operationMode: "Server" })
      : new ODataModel(service.url, { useBatch: false });
  const columns = [column(name, { filterProperty: name })];
  const table = show(
    new Table({ visibleRowCount: 2, columns, rows: { path: `/${list}` } }).setModel(own<Model>(model)),
  );
  table.filter(columns[0], text);
  await service.release();
  // Requests are encoded, so they are decoded before they are compared with the readable filter.
  await expect.poll(async () => decodeURIComponent(String(await service.requests()))).toContain("$filter");
  expect(decodeURIComponent(String(await service.requests()))).toContain(expected);
  // The header keeps what the user typed, "2.50", although 2.5 was sent.
  expect(columns[0].getFilterValue()).toBe(text);
});

test("a text that no number reads like is refused aloud, at the latest once the service is known, and filters nothing", async () => {
  // Counts the messages without showing them. The spy is taken back at the end even if a check
  // fails, as other tests share the same object.
  const tell = vi.spyOn(MessageToast, "show").mockImplementation(() => {});
  onTestFinished(() => tell.mockRestore());
  const service = startService("v2");
  await service.hold("$metadata");
  const table = showProducts(own(new ODataModel(service.url, { useBatch: false })));
  // Nothing can be said against "cheap" while the type of the column is unknown, so the header
  // takes it for now. When the metadata has come, one message refuses it and the rows appear
  // unfiltered.
  table.filter(table.getColumns()[1], "cheap");
  expect(table.getColumns()[1].getFilterValue()).toBe("cheap");
  await service.release();
  await expect.poll(() => [seen(table), tell.mock.calls.length]).toEqual(["P1 P2 P3", 1]);
  // Now that the type is known, the same text is refused at once: the field is emptied and a
  // second message comes, with nothing to wait for.
  table.filter(table.getColumns()[1], "cheap");
  expect([table.getColumns()[1].getFilterValue(), tell.mock.calls.length]).toEqual(["", 2]);
});

test.each([
  ["a list of version 2", "v2", "/Products", "P1 P2", 20, "P21 P22"],
  ["a list of version 4", "v4", "/EMPLOYEES", "Ada Ben", 5, "Eve O'Neil"],
  ["a tree", "v2", "/Categories", "A A1", 5, "B B1"],
])("%s: a page that fails costs no other rows, and is read when the user comes back", async (...given) => {
  const [, kind, path, start, far, end] = given;
  const { url } = startService(kind);
  const model =
    kind === "v4"
      ? new V4Model({ serviceUrl: url, synchronizationMode: "None" })
      : new ODataModel(url, { useBatch: false, defaultCountMode: "Inline" });
  // With two levels open the tree has seven rows, A A1 A1x A1y A2 B B1, so position 5 shows "B
  // B1". The six employees end earlier: with two visible rows the last position is 4, hence "Eve
  // O'Neil" for 5, too.
  const parameters = path === "/Categories" ? { numberOfExpandedLevels: 2 } : undefined;
  const settings = { visibleRowCount: 2, threshold: 1, columns: [column("Name")], rows: { path, parameters } };
  const table = show((parameters ? new TreeTable(settings) : new Table(settings)).setModel(own<Model>(model)));
  await expect.poll(() => seen(table)).toBe(start);
  table.setSelectedIndex(0);

  const { open } = XMLHttpRequest.prototype;
  // While the spy is in place, whatever the model asks for goes to "/missing" instead. This works
  // alike for both versions, and the calls of the spy count the attempts.
  const failing = vi.spyOn(XMLHttpRequest.prototype, "open").mockImplementation(function (this: XMLHttpRequest) {
    open.call(this, "GET", "/missing", true);
  });
  onTestFinished(() => failing.mockRestore());
  table.setFirstVisibleRow(far);
  // Waits for the failure itself. Empty rows alone would not do, since they look the same while
  // the page is still on its way.
  await expect.poll(() => [table._oSource.hasFailed, part(table, "grid").ariaBusy]).toEqual([true, null]);
  expect(seen(table)).toContain("-");
  table.setFirstVisibleRow(0);
  await expect.poll(() => seen(table)).toBe(start);
  // One call means that the far page was tried once and that going back to the start read nothing:
  // the first rows, and the selection in them, were kept.
  expect([table.getSelectedIndices(), failing.mock.calls.length]).toEqual([[0], 1]);
  // From here on requests get through again. Scrolling to the same place must then start a new
  // read, so the failure may not be remembered as an answer.
  failing.mockRestore();
  table.setFirstVisibleRow(far);
  await expect.poll(() => seen(table)).toBe(end);
});

test.each([
  ["v2", "/Categories", "Name", "Parent eq", "A B - -", "A A1 A2 B"],
  ["plan", "/Resources", "name", "parentId eq", "Machining Finishing - -", "Machining Lathe 1 Lathe 2 Finishing"],
])("%s: a node whose children failed to come asks for them when it is opened again", async (...given) => {
  const [kind, path, name, text, closed, open] = given;
  const service = startService(kind);
  const model = own(new ODataModel(service.url, { useBatch: false }));
  const table = show(new TreeTable({ visibleRowCount: 4, columns: [column(name)], rows: { path } }).setModel(model));
  await expect.poll(() => seen(table)).toBe(closed);
  // The text stands in requests for the children of a node, not in that for the top level. So the
  // top rows have been read and only the opening of the node fails.
  await service.call("rig", text, { status: 500 });
  table.expand(0);
  // The closed look of the tree is also what one sees before the answer. Therefore this waits
  // until the request has been made and loading has ended, and compares the rows after that.
  await expect
    .poll(async () => [String(await service.requests()).includes(text), table._oSource.isLoading])
    .toEqual([true, false]);
  expect(seen(table)).toBe(closed);
  // The node counts as open although it shows no children, so it is closed first. Opening it must
  // ask again and not take the failed read for "no children".
  table.collapse(0).expand(0);
  await expect.poll(() => seen(table)).toBe(open);
});

// The last three texts are the rows before the sort, after the top level has come, and after the
// children have come. In the plan, Machining stands before Finishing in descending order, too, so
// its first two texts are the same and only the children change places.
test.each([
  ["v2", "/Categories", "Name", "Parent eq", "A A1 A2 B", "B A A1 A2", "B A A2 A1"],
  [
    "plan",
    "/Resources",
    "name",
    "parentId eq",
    ...Array(2).fill("Machining Lathe 1 Lathe 2 Finishing"),
    "Machining Lathe 2 Lathe 1 Finishing",
  ],
])(
  "%s: what is below open nodes looks former, and can't be ticked, until it has come in the new order",
  async (...given) => {
    const [kind, path, name, text, former, half, sorted] = given;
    const service = startService(kind);
    const model = own(new ODataModel(service.url, { useBatch: false }));
    const columns = [column(name, { sortProperty: name })];
    const table = show(new TreeTable({ visibleRowCount: 4, columns, rows: { path } }).setModel(model));
    await expect.poll(() => table._oSource.length).toBe(2);
    table.expand(0);
    const isOutdated = () => part(table, "body").matches(".vekUiTableOutdated");
    await expect.poll(() => [seen(table), isOutdated()]).toEqual([former, false]);
    // Holds the children alone, in the encoded form that the request has on its way. The new top
    // level gets through, which makes the state in between last long enough to be checked.
    await service.hold(encodeURIComponent(text));
    // Splitting gives one part more than there are matches. That doesn't matter, because the count
    // is compared with an earlier one: the sort must add one request for children.
    const count = async () => String(await service.requests()).split(text).length;
    const before = await count();
    table.sort(columns[0], "Descending");
    await expect.poll(count).toBe(before + 1);
    await expect.poll(() => seen(table)).toBe(half);
    // The top rows are already in the new order while the children are not. A click on "select
    // all" in this state must select nothing.
    await userEvent.click(part(table, "selectAll"));
    expect([isOutdated(), table.getSelectedIndices()]).toEqual([true, []]);
    await service.release();
    await expect.poll(() => [seen(table), isOutdated()]).toEqual([sorted, false]);
  },
);

test("a tree reads children when their node opens, and closes them all", async () => {
  const { model } = connect();
  const rows = { path: "/Categories", parameters: { numberOfExpandedLevels: 0 } };
  const table = show(new TreeTable({ visibleRowCount: 4, columns: [column("Name")], rows }).setModel(model));
  await expect.poll(() => seen(table)).toBe("A B - -");
  // Index 1 is B as long as A is closed. When A1 and A2 have come between them, the selection has
  // to follow B to index 3.
  table.setSelectedIndex(1).expand(0);
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["A A1 A2 B", [3]]);
  expect(seen(table.collapseAll())).toBe("A B - -");
  const onSelect = vi.fn();
  // Opening two levels puts A1, A1x, A1y and A2 before B, which moves from index 1 to 5. The same
  // node is selected as before, so the change of its index may not fire a selection event.
  table.attachRowSelectionChange(onSelect).expandToLevel(1);
  await expect.poll(() => seen(table)).toBe("A A1 A1x A1y");
  expect([table.getSelectedIndices(), onSelect.mock.calls]).toEqual([[5], []]);
  table.setFirstVisibleRow(3);
  // Read without polling: B1 is there at once because the nodes of both levels have been read
  // already.
  expect(seen(table)).toBe("A1y A2 B B1");
});

test("what is selected in a branch stays so while the branch is closed, and ends with its record", async () => {
  const { service, model } = connect();
  const rows = { path: "/Categories", parameters: { numberOfExpandedLevels: 0 } };
  const table = show(new TreeTable({ visibleRowCount: 4, columns: [column("Name")], rows }).setModel(model));
  const selected = () => table.getSelectedContexts().map((context) => context.getProperty("Name"));
  await expect.poll(() => seen(table)).toBe("A B - -");
  table.expand(0);
  await expect.poll(() => seen(table)).toBe("A A1 A2 B");
  // Selects A1, A2 and B, then hides the first two. B is now at index 1, while A1 and A2 have no
  // index and are found through their contexts alone.
  table.addSelectionInterval(1, 3).collapse(0);
  expect([seen(table), table.getSelectedIndices(), selected()]).toEqual(["A B - -", [1], ["A1", "A2", "B"]]);
  // The new name of B makes the end of the refresh visible. A1 and A2 are in the closed branch
  // meanwhile and must still be selected afterwards.
  await service.call("edit", "Categories(6)", { Name: "B!" });
  model.refresh();
  await expect.poll(() => seen(table)).toBe("A B! - -");
  expect(selected().sort()).toEqual(["A1", "A2", "B!"]);
  table.expand(0);
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["A A1 A2 B!", [1, 2, 3]]);

  // As if someone had taken it out of this tree.
  await service.call("edit", "Categories(1)", { Parent: 99, Level: 9 });
  model.refresh();
  await expect.poll(() => seen(table)).toBe("A A2 B! -");
  expect(selected()).toEqual(["A2", "B!"]);
  // The interval covers A and B!. A2 lies in the closed branch of A and has no row of its own, yet
  // it is let go with A. Otherwise it would stay selected where the user can't see it.
  table.collapse(0).removeSelectionInterval(0, 1);
  expect(selected()).toEqual([]);
});

test("what users have done with a node in a closed branch, so that it leaves the tree, ends its selection", async () => {
  const { service, model } = connect();
  // The names in the data begin with a letter and pass this filter. The name "0" does not, so
  // renaming a node to it takes the node out of the tree while its record lives on.
  const filters = [new Filter("Name", "GT", "9")];
  const rows = { path: "/Categories", filters, parameters: { numberOfExpandedLevels: 0 } };
  const table = show(new TreeTable({ visibleRowCount: 6, columns: [column("Name")], rows }).setModel(model));
  const selected = () => table.getSelectedContexts().map((context) => context.getProperty("Name"));
  await expect.poll(() => seen(table)).toBe("A B - - - -");
  table.expand(1).expand(0);
  await expect.poll(() => seen(table)).toBe("A A1 A2 B B1 -");
  // The rows are A A1 A2 B B1, so this selects the four below A. Closing A then hides A1 and A2,
  // while B and B1 stay in view.
  table.addSelectionInterval(1, 4).collapse(0);
  // A1 leaves by a change of the user's own, B1 by somebody else's. Both must lose their selection
  // after the refresh, the first although it is hidden. A2, hidden as well but unchanged, has to
  // keep it.
  model.setProperty("/Categories(1)/Name", "0");
  await new Promise((success, error) => model.submitChanges({ success, error }));
  // The last one below its parent.
  await service.call("edit", "Categories(7)", { Parent: 99, Level: 9 });
  model.refresh();
  await expect.poll(() => seen(table)).toBe("A B - - - -");
  expect(selected()).toEqual(["B", "A2"]);
});

test("a tree that is read again keeps its rows in their places, so that nobody types into another one", async () => {
  const service = startService("plan");
  const model = own(new ODataModel(service.url, { useBatch: false }));
  const table = new TreeTable({ visibleRowCount: 4, columns: [column("name")], rows: { path: "/Resources" } });
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("Machining Finishing - -");
  table.expand(0);
  await expect.poll(() => seen(table)).toBe("Machining Lathe 1 Lathe 2 Finishing");
  await service.call("edit", "Resources('S1')", { name: "Painting" });
  await service.call("edit", "Resources('M00')", { name: "Mill" });
  // The top level comes anew at once, the children of Machining have to wait. If the node lost its
  // children meanwhile, Painting would jump from the fourth row to the second, under the hands of
  // whoever is typing there.
  await service.hold("parentId");
  model.refresh();
  await expect.poll(() => seen(table)).toBe("Machining Lathe 1 Lathe 2 Painting");
  await service.release();
  await expect.poll(() => seen(table)).toBe("Machining Mill Lathe 2 Painting");
});

test("what is typed into a child stays in its row while a tree that comes in pages is read again", async () => {
  const { service, model } = connect();
  model.setDefaultBindingMode("TwoWay");
  const columns = [column("Name", { template: new Input({ value: "{Name}" }) })];
  const rows = { path: "/Categories", parameters: { numberOfExpandedLevels: 0 } };
  const table = show(new TreeTable({ visibleRowCount: 6, columns, rows }).setModel(model));
  const inputs = () => [...part(table, "body").querySelectorAll<HTMLInputElement>("input.vekMInputBaseInner")];
  // Leaves out the empty fields of rows without a record, so the lists below hold just the names
  // that are there.
  const texts = () => inputs().flatMap(({ value }) => value || []);
  await expect.poll(texts).toEqual(["A", "B"]);
  table.expand(0);
  await expect.poll(texts).toEqual(["A", "A1", "A2", "B"]);
  table.expand(1);
  await expect.poll(texts).toEqual(["A", "A1", "A1x", "A1y", "A2", "B"]);
  // The fourth field belongs to A1y. Record 2 is A1x, right above it, and record 5 is A2, right
  // below, so the edits change its neighbours on both sides.
  const field = inputs()[3];
  await userEvent.fill(field, "mine");
  for (const [ID, Name] of [
    [2, "new"],
    [5, "newer"],
  ]) {
    await service.call("edit", `Categories(${ID})`, { Name });
    model.refresh();
    await expect.poll(() => texts().includes(String(Name))).toBe(true);
  }
  await expect.poll(texts).toEqual(["A", "A1", "new", "mine", "newer", "B"]);
  // Compares the element itself: the focus must be in the very same field, not in a new one with
  // the same text. "mine" has not been handed to the model, as the field was not left, so there is
  // no pending change.
  expect([document.activeElement, model.hasPendingChanges()]).toEqual([field, false]);
});

test("a tree that is sorted while it reads children reads all of its rows anew", async () => {
  const columns = [column("Name", { sortProperty: "Name" })];
  const table = new TreeTable({ visibleRowCount: 4, columns, rows: { path: "/Categories" } });
  show(table.setModel(connect().model));
  await expect.poll(() => seen(table)).toBe("A B - -");
  // The sort follows while the children of A are still being read in the old order. If that answer
  // were used, A1 would stand before A2 in the end.
  table.expand(0).sort(columns[0], "Descending");
  await expect.poll(() => seen(table)).toBe("B A A2 A1");
});

test("a tree shows its new order as soon as that has come, so that a tick meets the row that is seen", async () => {
  const { service, model } = connect();
  const columns = [column("Name", { sortProperty: "Name" })];
  const table = new TreeTable({ visibleRowCount: 4, columns, rows: { path: "/Categories" } });
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("A B - -");
  table.expand(0);
  await expect.poll(() => seen(table)).toBe("A A1 A2 B");
  // Holds the children back, so that the new order of the top level can be seen on its own.
  await service.hold("Parent");
  table.sort(columns[0], "Descending");
  await expect.poll(() => seen(table)).toBe("B A A1 A2");
  // The first row now shows B, so index 0 must mean B. It must also stay so when the children of A
  // arrive. If the table showed the old order until then, the tick would go to another record than
  // the one in view.
  table.setSelectedIndex(0);
  await service.release();
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["B A A2 A1", [0]]);
});

test("an order that a tree can't be read by is taken back, by the tree and by its header", async () => {
  const { service, model } = connect();
  const columns = [column("Name", { sortProperty: "Name" })];
  const table = show(new TreeTable({ visibleRowCount: 3, columns, rows: { path: "/Categories" } }).setModel(model));
  await expect.poll(() => seen(table)).toBe("A B -");
  // Lets the first request that carries an order fail. The header must then lose its mark without
  // any further action of the user.
  await service.call("rig", "$orderby", { status: 500 });
  table.sort(columns[0], "Descending");
  await expect.poll(() => columns[0].getSorted()).toBe(false);
  // The header alone doesn't prove that the tree has given up the order. The refresh brings a new
  // request, and that one must not contain the order that failed.
  const { length } = await service.requests();
  table.getBinding().refresh();
  await expect.poll(async () => (await service.requests()).length).toBeGreaterThan(length);
  expect([seen(table), String((await service.requests()).at(-1))]).toEqual([
    "A B -",
    expect.not.stringMatching("order"),
  ]);
});

test("a list of version 4 tells no count, yet its end is found; a deleted record passes its selection to none", async () => {
  const model = own(new V4Model({ serviceUrl: startService("v4").url, synchronizationMode: "None" }));
  const table = new Table({
    visibleRowCount: 2,
    threshold: 2,
    columns: [column("Name")],
    rows: { path: "/EMPLOYEES" },
  });
  show(table.setModel(model));
  // A row count of -1 tells screen readers that the total is unknown. Once the end has been found
  // it is 7, six employees and the header.
  await expect.poll(() => [seen(table), part(table, "grid").ariaRowCount]).toEqual(["Ada Ben", "-1"]);
  // The browser limits the value to the greatest possible one, so this scrolls to the end of what
  // is known.
  part(table, "vsb").scrollTop = 1e6;
  await expect.poll(() => [seen(table), part(table, "grid").ariaRowCount]).toEqual(["Eve O'Neil", "7"]);
  // Selects Cy and Dee. When Cy is deleted, Dee moves from index 3 to 2 and Eve to 3. Just index 2
  // may be left, as Eve was not selected.
  table.addSelectionInterval(2, 3);
  await (table.getContextByIndex(2) as V4Context).delete("$direct");
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["Eve O'Neil", [2]]);
});

/**
 * The table is returned without its model and not yet shown, so that a test can still change it;
 * the test then has to call setModel() and show(). Sorting and filtering are left to the service.
 * Changes are collected in the group "edit" and not sent by themselves. Entries in "rows" replace
 * the default ones, even the path.
 */
function showEmployees(rows: object = {}) {
  const service = startService("v4");
  const parameters = { serviceUrl: service.url, synchronizationMode: "None", operationMode: "Server" };
  const model = own(new V4Model({ ...parameters, updateGroupId: "edit" }));
  const columns = [column("Name", { sortProperty: "Name" }), column("Age", { filterProperty: "Age" })];
  const table = new Table({ visibleRowCount: 3, columns, rows: { path: "/EMPLOYEES", ...rows } });
  return { service, model, columns, table };
}

test.each(["grid", "growing table"])(
  "over version 4, a %s hands the app no record that was ticked and deleted before",
  async (control) => {
    const { model, table: grid } = showEmployees();
    const template = new ColumnListItem({ cells: [new Text({ text: "{Name}" })] });
    const items = { path: "/EMPLOYEES", template, templateShareable: false };
    const list = own(
      new ListTable({ growing: true, growingThreshold: 2, mode: "MultiSelect", columns: [new ListColumn()], items }),
    );
    // Both controls are created, but only one is shown. With one row and a threshold of 1 the grid
    // reads little at a time, as the list does with its growing threshold of 2.
    const table = control === "grid" ? grid.setVisibleRowCount(1).setThreshold(1) : list;
    // The grid is registered by itself, since it is not shown in the round for the list.
    own(grid);
    show(table.setModel(model));
    const boxes = () => [...(table.getDomRef()?.querySelectorAll("tbody [role=checkbox]") ?? [])];
    const names = () => table.getSelectedContexts(true).map((context) => context.getProperty("Name"));
    await expect.poll(() => table.getDomRef()?.textContent).toContain("Ada");
    await userEvent.click(boxes()[0]);
    expect(names()).toEqual(["Ada"]);
    await (table.getSelectedContexts()[0] as V4Context).delete("$direct");
    await expect.poll(() => table.getDomRef()?.textContent).not.toContain("Ada");
    // The first row is now Ben. The result must be Ben alone: if the deleted record were still
    // kept among the selected ones, the app would get Ada along with him.
    await userEvent.click(boxes()[0]);
    expect(names()).toEqual(["Ben"]);
  },
);

test("over version 4, rows that were out of view go on paper with what they hold", async () => {
  // Ends the print state after the test, also if a check fails before.
  onTestFinished(() => void dispatchEvent(new Event("afterprint")));
  const { model, table } = showEmployees();
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("Ada Ben Cy");
  dispatchEvent(new Event("beforeprint"));
  // Takes the texts from the nodes, as seen() leaves out rows beyond the visible area. There is no
  // polling either: the page goes to the printer right after the event, so the six rows must be
  // filled by then.
  const names = rowNodes(table).map((row) => row.querySelector(".vekMText")?.textContent);
  expect(names).toEqual(["Ada", "Ben", "Cy", "Dee", "Eve", "O'Neil"]);
});

test("a list of version 4 says when it is empty, and when it could not be read", async () => {
  const { service, model, table } = showEmployees({ filters: new Filter("Age", "GT", 90) });
  show(table.setModel(model));
  // Joins rows and message, because empty rows look alike in both cases. Only the text tells an
  // empty list from one that failed.
  const notice = () => [seen(table), part(table, "noData").hidden, part(table, "noData").textContent];
  await expect.poll(notice).toEqual(["- - -", false, "No data"]);
  await service.call("rig", "GET EMPLOYEES", 500);
  table.bindRows({ path: "/EMPLOYEES" });
  await expect.poll(notice).toEqual(["- - -", false, expect.stringContaining("could not be loaded")]);
  table.getBinding().refresh();
  // Rows are back and the message is hidden. What its text says then doesn't matter, hence
  // expect.anything().
  await expect.poll(notice).toEqual(["Ada Ben Cy", true, expect.anything()]);
});

test("a list is read anew after a failure, though the answer to what was asked for before comes first", async () => {
  const { service, model, table } = showEmployees();
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("Ada Ben Cy");
  await service.call("rig", "GET EMPLOYEES", 500);
  table.getBinding().refresh();
  await expect.poll(() => table._oSource.hasFailed).toBe(true);
  // The changed name tells the new answer from the rows that have been on the page since before
  // the failure.
  await service.call("edit", "EMPLOYEES('1')", { Name: "Al" });
  // This read is still on its way when the event below is fired. The table must not take that
  // event for the end of its own read, or it would stay with the old rows.
  table.getBinding().refresh();
  // As the model tells of a read that nobody wants any more.
  table.getBinding().fireEvent("dataReceived");
  await expect.poll(() => seen(table)).toBe("Al Ben Cy");
});

test("a list of version 4 can be sorted with an unsaved change; its header goes back with an order that fails", async () => {
  const { service, model, columns, table } = showEmployees();
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("Ada Ben Cy");
  // The change is not submitted, so the service still knows the record as Ada. The sort has to go
  // through in spite of it, and the new name must survive until the last check.
  (table.getContextByIndex(0) as V4Context).updateValue(undefined, "Name", "Al");
  await expect.poll(() => seen(table)).toBe("Al Ben Cy");
  table.sort(columns[0], "Descending");
  await expect.poll(() => seen(table)).toBe("O'Neil Eve Dee");
  // What the headers say: whether and how the first column is sorted, and what the second is
  // filtered by.
  const marks = () => [columns[0].getSorted(), columns[0].getSortOrder(), columns[1].getFilterValue()];

  // Each round asks for something else and fails. The rows and both headers must then be as they
  // were after the last request that worked: descending by name, without a filter.
  for (const arrange of [() => table.sort(columns[0]), () => table.filter(columns[1], "31")]) {
    await service.call("rig", "GET EMPLOYEES", 500);
    arrange();
    await expect.poll(() => table._oSource.hasFailed).toBe(true);
    expect([seen(table), ...marks()]).toEqual(["O'Neil Eve Dee", true, "Descending", ""]);
    // Clears the failure. Without it, the next round would find hasFailed already true and check
    // before its own request had been answered.
    table.getBinding().refresh();
    await expect.poll(() => table._oSource.hasFailed).toBe(false);
  }
  table.filter(columns[1], "30");
  await expect.poll(() => seen(table)).toBe("Al - -");
});

test("a record that has been read twice, since it has moved between two pages, is selected in both rows, and counts once", async () => {
  const service = startService("v4");
  const model = own(new V4Model({ serviceUrl: service.url, synchronizationMode: "None", operationMode: "Server" }));
  const rows = { path: "/EMPLOYEES", sorter: new Sorter("Age") };
  const table = new Table({ visibleRowCount: 2, threshold: 2, columns: [column("Name")], rows });
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("Ada Ben");
  // Ben moves to the end of the order by age, but the first page has been read already. The last
  // page brings him again, so the same record stands at index 1 and at index 5.
  await service.call("edit", "EMPLOYEES('2')", { Age: 90 });
  part(table, "vsb").scrollTop = 1e6;
  await expect.poll(() => seen(table)).toBe("Eve Ben");
  const state = () => [
    seen(table),
    ...rowNodes(table)
      .slice(0, 2)
      .map((row) => row.ariaSelected),
  ];
  const tap = (slot: number) => userEvent.click(rowNodes(table)[slot].cells[0]);

  await tap(1);
  // The click was on index 5, yet the selection is told as index 1, the first of the record's two
  // rows. An app that goes through the indices thus meets Ben once.
  expect([state(), table.getSelectedIndices()]).toEqual([["Eve Ben", "false", "true"], [1]]);
  table.setFirstVisibleRow(0);
  expect(state()).toEqual(["Ada Ben", "false", "true"]);
  // Ben is taken out by his other row, and index 5 must follow.
  await tap(1);
  expect([table.getSelectedIndices(), table.isIndexSelected(5)]).toEqual([[], false]);
  table.selectAll();
  // Six rows hold five records, so there are five indices, while index 5 is still selected for the
  // eye. The header must nevertheless show that everything is selected, though the numbers differ.
  expect([table.getSelectedIndices(), table.isIndexSelected(5)]).toEqual([[0, 1, 2, 3, 4], true]);
  expect(part(table, "selectAll").querySelector("[role=checkbox]")?.ariaChecked).toBe("true");
});

test("a record that a tree has read twice is selected in both rows, counts once, and is let go with the others", async () => {
  const { service, model } = connect();
  // Moves A1, A2 and B1 to the top level, which then has five nodes: A A1 A2 B B1.
  for (const id of [1, 5, 7]) await service.call("edit", `Categories(${id})`, { Parent: -1, Level: 0 });
  const rows = { path: "/Categories", sorter: new Sorter("Name") };
  const table = new TreeTable({ visibleRowCount: 1, threshold: 1, columns: [column("Name")], rows });
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("A");
  // As "Z" the first node sorts last. Row 0 was read before and still shows it as A, while row 4
  // now brings it again.
  await service.call("edit", "Categories(0)", { Name: "Z" });
  table.setFirstVisibleRow(4);
  await expect.poll(() => seen(table)).toBe("Z");
  const state = () => [
    table.getSelectedIndices(),
    table.getSelectedContexts().length,
    [0, 1, 4].map((row) => table.isIndexSelected(row)),
  ];
  await userEvent.click(rowNodes(table)[0].cells[0]);
  // The click was on row 4, and the node is told by its first row, 0. Both rows count as selected,
  // but there is one context.
  expect(state()).toEqual([[0], 1, [true, false, true]]);
  table.setFirstVisibleRow(0).addSelectionInterval(1, 1);
  // Letting the node go by row 0 has to free row 4 as well, while A1 at index 1 stays selected.
  await userEvent.click(rowNodes(table)[0].cells[0]);
  expect(state()).toEqual([[1], 1, [false, true, false]]);
  table.selectAll().clearSelection();
  expect(state()).toEqual([[], 0, [false, false, false]]);
});

test("who takes a node out after an app has selected a whole tree finds it so when that is read again", async () => {
  const { service, model } = connect();
  const rows = { path: "/Categories", sorter: new Sorter("Name") };
  const table = new TreeTable({ visibleRowCount: 2, columns: [column("Name")], rows });
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("A B");
  table.selectAll();
  // After everything has been selected, B is taken out by hand. The tree must remember this
  // exception and not just that all was selected, or B would be ticked again after the refresh.
  await userEvent.click(rowNodes(table)[1].cells[0]);
  expect(table.getSelectedIndices()).toEqual([0]);
  await service.call("edit", "Categories(0)", { Name: "A0" });
  model.refresh(true);
  await expect.poll(() => seen(table)).toBe("A0 B");
  expect(table.getSelectedIndices()).toEqual([0]);
});

test("an order or a filter by which version 2 gives no rows is taken back, by the list and by its header", async () => {
  const { service, model, reads } = connect();
  const columns = [column("Name", { sortProperty: "Name" }), column("ID", { filterProperty: "ID" })];
  const [name, id] = columns;
  const table = show(new Table({ visibleRowCount: 3, columns, rows: { path: "/Products" } }).setModel(model));
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  // Gives the list a state to return to that differs from the initial one: filtered by 2 and not
  // sorted.
  table.filter(id, "2");
  await expect.poll(() => seen(table)).toBe("P2 - -");
  for (const arrange of [() => table.sort(name, "Descending"), () => table.filter(id, "3")]) {
    const { length } = await reads();
    await service.call("rig", "$skip", { status: 500 });
    arrange();
    // The rows look the same before and after, so the test waits for one more read and the end of
    // loading before it compares.
    await expect.poll(async () => [(await reads()).length, table._oSource.isLoading]).toEqual([length + 1, false]);
    expect([seen(table), name.getSorted(), id.getFilterValue()]).toEqual(["P2 - -", false, "2"]);
  }
  table.getBinding().refresh();
  // The expression has the filter directly after $top, with no order before it, and the value 2.
  // So neither the failed order nor the failed filter 3 is sent again.
  await expect.poll(async () => (await reads()).at(-1)).toMatch(/\?\$skip=0&\$top=\d+&\$filter=ID eq 2&/);
});

test("ticked rows that a refresh has yet to read again can still be worked with", async () => {
  const { model } = connect();
  const table = showProducts(model);
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  // Selects P1 and P2 and leaves them far above the view. The refresh then reads what is around
  // row 31, so these two have not been read anew when they are asked for.
  table.addSelectionInterval(0, 1).setFirstVisibleRow(30);
  await expect.poll(() => seen(table)).toBe("P31 P32 P33");
  model.refresh();
  await expect.poll(() => [seen(table), part(table, "grid").ariaBusy]).toEqual(["P31 P32 P33", null]);
  // An index without a context would be of no use to an app that wants to work with the selected
  // rows, so both must still lead to their records.
  const byIndex = table.getSelectedIndices().map((index) => table.getContextByIndex(index)?.getPath());
  expect(byIndex).toEqual(["/Products(1)", "/Products(2)"]);
  await new Promise((success) => model.remove("/Products(1)", { success }));
  await expect.poll(() => table.getSelectedContexts().map((context) => context.getPath())).toEqual(["/Products(2)"]);
});

// The numbers are the IDs of the first four rows by name. As texts, P10, P11 and P12 follow P1,
// which gives 1, 10, 11 and 12.
test.each([
  ["2", "Products", (id: number) => `Products(${id})`, [1, 10, 11, 12]],
  ["4", "EMPLOYEES", (id: number) => `EMPLOYEES('${id}')`, [1, 2, 3, 4]],
])("version %s: what somebody else closes is ticked no more, also if it was out of view then", async (...given) => {
  const [version, list, pathOf, [first, closed, kept, last]] = given;
  const service = startService(`v${version}`);
  const model =
    version === "4"
      ? new V4Model({ serviceUrl: service.url, synchronizationMode: "None", operationMode: "Server" })
      : new ODataModel(service.url, { useBatch: false, defaultCountMode: "Inline" });
  // The filter lets names above "A" through. Renaming a record to "0" therefore takes it out of
  // the list, and "A0" brings it back.
  const rows = { path: `/${list}`, filters: [new Filter("Name", "GT", "A")], sorter: new Sorter("Name") };
  const settings = { visibleRowCount: 2, threshold: 1, columns: [column("ID")], rows };
  const table = show(new Table(settings).setModel(own<Model>(model)));
  const ticked = () => table.getSelectedContexts().map((context) => +context.getProperty("ID"));
  const rename = async (id: number, Name: string) => {
    await service.call("edit", pathOf(id), { Name });
    table.getBinding().refresh();
  };
  await expect.poll(() => seen(table)).toBe(`${first} ${closed}`);
  table.addSelectionInterval(1, 2);
  await expect.poll(ticked).toEqual([closed, kept]);

  await rename(closed, "0");
  await expect.poll(() => seen(table)).toBe(`${first} ${kept}`);
  expect(ticked()).toEqual([kept]);
  // "A0" sorts before the others, so the record returns at index 0. Its selection returns with it,
  // which is why it is told first.
  await rename(closed, "A0");
  await expect.poll(ticked).toEqual([closed, kept]);

  // The order is now closed, first, kept, last, so position 3 begins with the last one. The closed
  // record has been scrolled out of view and leaves the list from there.
  table.setFirstVisibleRow(3);
  await expect.poll(() => seen(table)).toContain(`${last} `);
  await rename(closed, "0");
  await expect.poll(() => seen(table)).not.toContain(`${last} `);
  // Back at the start, the rows have been read without the record, and its tick must be gone
  // although it was not in view when it left.
  table.setFirstVisibleRow(0);
  await expect.poll(() => seen(table)).toBe(`${first} ${kept}`);
  expect(ticked()).toEqual([kept]);
});

test("a ticked record that somebody else has sorted onto a page above stays ticked", async () => {
  const { service, model } = connect();
  const rows = { path: "/Products", sorter: new Sorter("Name") };
  const table = show(new Table({ visibleRowCount: 2, threshold: 1, columns: [column("Name")], rows }).setModel(model));
  table.setFirstVisibleRow(4);
  await expect.poll(() => seen(table)).toBe("P13 P14");
  // Names sort as texts: P1, P10, P11, P12, P13, P14. So indices 4 and 5 are P13 and P14.
  table.addSelectionInterval(4, 5);
  // As "A" the record goes to index 0 and pushes P13 to 5. The start of the list has not been read
  // anew, so the table can't find P14 there yet and must not take it for deleted.
  await service.call("edit", "Products(14)", { Name: "A" });
  model.refresh();
  await expect.poll(() => seen(table)).toBe("P12 P13");
  expect(table.getSelectedContexts().map((context) => context.getPath())).toEqual(["/Products(13)", "/Products(14)"]);
  table.setFirstVisibleRow(0);
  // Once the first page has come, the record is found at index 0, next to P13 at 5.
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["A P1", [0, 5]]);
});

test("all rows of version 4 count as selected only once the last one has come", async () => {
  const { table, model } = showEmployees();
  table.setVisibleRowCount(2).setThreshold(2);
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("Ada Ben");
  const state = () => part(table, "selectAll").querySelector("[role=checkbox]")?.ariaChecked;
  // selectAll() returns the table, so the second state() runs after it. The service gives no
  // count, and as long as the end isn't known there may be rows that are not selected: the box is
  // mixed.
  expect([state(), table.selectAll() && state()]).toEqual(["false", "mixed"]);
  part(table, "vsb").scrollTop = 1e6;
  await expect.poll(() => [seen(table), state()]).toEqual(["Eve O'Neil", "true"]);
});

/**
 * This and startEmployees return the same shape, so that one test can run over both versions.
 */
const startProducts = () => {
  const { service, model } = connect();
  return { service, table: showProducts(model) };
};
const startEmployees = () => {
  const { service, model, table } = showEmployees();
  return { service, table: show(table.setModel(model)) };
};

test.each([
  ["2", startProducts, "P1 P2 P3", "P9 P8 P7", "ID", "9", "P9 - -"],
  ["4", startEmployees, "Ada Ben Cy", "O'Neil Eve Dee", "Age", "31", "Ben - -"],
])(
  "version %s: while a sort or a filter is on its way, the former rows look so, and can't be ticked",
  async (...given) => {
    const [, start, first, sorted, property, sought, found] = given;
    const { service, table } = start();
    await expect.poll(() => seen(table)).toBe(first);
    const tickAll = () => userEvent.click(part(table, "selectAll"));
    const isOutdated = () => part(table, "body").matches(".vekUiTableOutdated");
    for (const [ask, awaited, answer] of [
      [() => table.sort(table.getColumns()[0], "Descending"), "$orderby", sorted],
      [() => table.filter(table.getColumns()[1].setFilterProperty(property), sought), "$filter", found],
    ] as const) {
      // In the second round the former rows are the sorted ones, as the filter comes on top of the
      // sort. So the text is taken anew each time.
      const former = seen(table);
      await service.hold(awaited);
      ask();
      await expect.poll(() => [seen(table), isOutdated()]).toEqual([former, true]);
      // Tries both ways to tick, the header and a single row. A tick on the former rows could
      // belong to records that the answer no longer contains, so neither may have an effect.
      await tickAll();
      await userEvent.click(rowNodes(table)[0].cells[0]);
      expect(table.getSelectedIndices()).toEqual([]);
      await service.release();
      await expect.poll(() => [seen(table), isOutdated()]).toEqual([answer, false]);
    }
    // The last answer has a single row. Ticking works again now that the rows are up to date, and
    // selects index 0.
    await tickAll();
    expect(table.getSelectedIndices()).toEqual([0]);
  },
);

test.each([
  ["2", startProducts, "P1 P2 P3", "ID"],
  ["4", startEmployees, "Ada Ben Cy", "Age"],
])(
  "version %s: if a sort or a filter fails, what is ticked stays so with its rows",
  async (_, start, rows, property) => {
    const { service, table } = start();
    await expect.poll(() => seen(table)).toBe(rows);
    table.addSelectionInterval(0, 1);
    for (const [ask, awaited] of [
      [() => table.sort(table.getColumns()[0], "Descending"), "$orderby"],
      [() => table.filter(table.getColumns()[1].setFilterProperty(property), "9"), "$filter"],
    ] as const) {
      await service.lose(awaited);
      // Listens before the request is made, so that the event can't be missed. The rows look the
      // same before and after the failure, so the event is what tells that the attempt is over.
      const end = new Promise((resolve) => table.getBinding().attachEventOnce("dataReceived", resolve));
      ask();
      await end;
      await expect.poll(() => part(table, "body").matches(".vekUiTableOutdated")).toBe(false);
      // The former order is valid again, so the two ticks still belong to the rows they were set
      // on. Dropping them when the sort began would show here.
      expect([seen(table), table.getSelectedIndices()]).toEqual([rows, [0, 1]]);
    }
  },
);

test("of a range over rows that have yet to be read, the pressed one is selected at once, and the others when all are there", async () => {
  const { service, model } = connect();
  const table = showProducts(model);
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  const state = () => [table.getSelectedIndices().length, table.getSelectedContexts().length];
  const pick = (slot: number, modifiers: "Shift"[] = []) =>
    userEvent.click(rowNodes(table)[slot].cells[0], { modifiers });
  // Sets the start of the range at index 1. The click with Shift comes at index 30, with rows
  // between them that have not been read.
  await pick(1);
  table.setFirstVisibleRow(30);
  await expect.poll(() => seen(table)).toBe("P31 P32 P33");
  await service.hold("$skip");
  await pick(0, ["Shift"]);
  await expect.poll(() => part(table, "body").matches(".vekUiTableOutdated")).toBe(true);
  // Just the two ends are selected so far, since a context can be given only for a record that is
  // there. The missing rows make it 30, indices 1 to 30.
  expect(state()).toEqual([2, 2]);
  await service.release();
  await expect.poll(state).toEqual([30, 30]);
  expect([seen(table), part(table, "body").matches(".vekUiTableOutdated")]).toEqual(["P31 P32 P33", false]);
});

test("who selects all rows of version 4 gets those that have yet to be read, too", async () => {
  const { table, model } = showEmployees();
  show(table.setVisibleRowCount(1).setThreshold(1).setModel(model));
  await expect.poll(() => seen(table)).toBe("Ada");
  // Makes sure that the last row has really not been read. Otherwise the test would pass without
  // any reading.
  expect(table.getContextByIndex(5)).toBeUndefined();
  await userEvent.click(part(table, "selectAll"));
  await expect.poll(() => table.getSelectedContexts().length).toBe(6);
  expect(part(table, "selectAll").querySelector("[role=checkbox]")?.ariaChecked).toBe("true");
});

test("who selects a range or all rows of a tree gets those that have yet to be read, too, also if all are read anew", async () => {
  const { service, model } = connect();
  const rows = { path: "/Categories", parameters: { numberOfExpandedLevels: 3 } };
  const table = new TreeTable({ visibleRowCount: 1, threshold: 1, columns: [column("Name")], rows });
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("A");
  const selected = () => [table.getSelectedIndices().length, table.getSelectedContexts().length];
  const pick = (modifiers: "Shift"[] = []) => userEvent.click(rowNodes(table)[0].cells[0], { modifiers });
  await pick();
  // With three levels open the eight rows are A A1 A1x A1x! A1y A2 B B1. Position 6 is B, so the
  // range from A holds seven rows.
  table.setFirstVisibleRow(6);
  await expect.poll(() => seen(table)).toBe("B");
  await pick(["Shift"]);
  await expect.poll(selected).toEqual([7, 7]);

  table.clearSelection().setFirstVisibleRow(0);
  model.refresh();
  // The refresh has dropped what was read further down, so there are rows left for "select all" to
  // fetch.
  await expect.poll(() => [seen(table), table.getContextByIndex(7)]).toEqual(["A", undefined]);
  await service.hold("$skip");
  await userEvent.click(part(table, "selectAll"));
  // This refresh overtakes the read that "select all" has started. The wish to have all rows must
  // outlive it and be met by the new read.
  model.refresh();
  await service.release();
  await expect.poll(selected).toEqual([8, 8]);
});

test.each(["tree", "list"])("who holds Shift and Down in a %s gets the rows that come later, too", async (kind) => {
  const { service, model } = connect();
  const settings = { visibleRowCount: 1, threshold: 1, columns: [column("Name")] };
  const parameters = { numberOfExpandedLevels: 3 };
  const table =
    kind === "tree"
      ? new TreeTable({ ...settings, rows: { path: "/Categories", parameters } })
      : new Table({ ...settings, rows: { path: "/Products" } });
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toMatch(/\w/);
  await service.hold("$skip");
  rowNodes(table)[0].cells[1].focus();
  // Seven steps down reach index 7, one step up takes it back to 6. Indices 0 to 6 are seven rows.
  // The range moves over rows that are not there yet, so the step back must shorten it before they
  // come.
  await userEvent.keyboard(`{Shift>}${"{ArrowDown}".repeat(7)}{ArrowUp}{/Shift}`);
  await service.release();
  await expect.poll(() => [table.getSelectedIndices().length, table.getSelectedContexts().length]).toEqual([7, 7]);
  // After the rows have come, the range must still know its start: one more step up leaves indices
  // 0 to 5.
  await userEvent.keyboard("{Shift>}{ArrowUp}{/Shift}");
  expect(table.getSelectedIndices()).toHaveLength(6);
});

test("a row that is taken out of a range stays out when the others have come", async () => {
  const { service, model } = connect();
  const table = new Table({ visibleRowCount: 3, threshold: 1, columns: [column("Name")], rows: { path: "/Products" } });
  show(table.setModel(model));
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  await service.hold("$skip");
  rowNodes(table)[0].cells[1].focus();
  await userEvent.keyboard(`{Shift>}${"{ArrowDown}".repeat(7)}{/Shift}`);
  table.setFirstVisibleRow(0);
  expect(seen(table)).toBe("P1 P2 P3");
  // Takes P2 out while the other rows of the range are still awaited. When they come, the range
  // from 0 to 7 must be filled without index 1, which leaves seven of eight.
  await userEvent.click(rowNodes(table)[1].cells[0]);
  await service.release();
  await expect.poll(() => table.getSelectedContexts().length).toBe(7);
  expect(table.getSelectedIndices()).toEqual([0, 2, 3, 4, 5, 6, 7]);
});

test.each([
  ["list", Table, "Products", 1],
  ["tree", TreeTable, "Categories", 0],
] as const)("who selects all rows of an empty %s selects none that come later", async (_, Control, set, id) => {
  const { service, model, reads } = connect();
  const rows = { path: `/${set}`, filters: new Filter("Name", "EQ", "New") };
  const table = show(new Control({ visibleRowCount: 1, columns: [column("Name")], rows }).setModel(model));
  await expect.poll(() => [seen(table), part(table, "noData").hidden]).toEqual(["-", false]);
  // There is nothing to select at this time. The click must not be kept as a wish that is met by
  // the record coming next.
  await userEvent.click(part(table, "selectAll"));
  await service.call("edit", `${set}(${id})`, { Name: "New" });
  model.refresh();
  await expect.poll(() => seen(table)).toBe("New");
  // Two reads are the first one and the refresh, so the click on an empty table has asked for
  // nothing.
  expect([table.getSelectedIndices(), (await reads()).length]).toEqual([[], 2]);
});

test("what is typed for rows that have yet to be read reaches each of them", async () => {
  const { service, model } = connect();
  model.setDefaultBindingMode("TwoWay");
  const field = (path: string) => column(path, { template: new Input({ value: `{${path}}` }) });
  const columns = [field("Name"), field("Price")];
  const table = new Table({ visibleRowCount: 3, threshold: 1, columns, rows: { path: "/Products" } });
  show(table.setModel(model));
  const names = () => [...part(table, "body").querySelectorAll("input")].flatMap(({ value }) => value || []);
  await expect.poll(names).toContain("P3");
  await service.hold("$skip");
  let read = 3;
  // Finds out how many rows have been read, whatever the size of a page is. Afterwards "read" is
  // the index of the first missing row and also the number of the last record that is there.
  while (table.getContextByIndex(read)) read++;
  table.setFirstVisibleRow(read - 3);
  // Each row has two fields, name and price, so the last name is the second from the end.
  await expect.poll(() => names().at(-2)).toBe(`P${read}`);
  const fields = [...part(table, "body").querySelectorAll("input")];
  await userEvent.click(fields.find(({ value }) => value === `P${read}`) as Element);
  const entered = () =>
    Array.from({ length: 4 }, (_, at) => {
      const context = table.getContextByIndex(read - 1 + at);
      return `${context?.getProperty("Name")} ${context?.getProperty("Price")}`;
    });
  // Begins in the last row that has been read: "a" and 7. Tab leads on to the next row, which has
  // no record yet: "be" loses its last letter there, then comes 8. Enter goes down in the price
  // column, where 9 is typed, and once more down, where nothing is typed.
  await userEvent.keyboard("{Control>}a{/Control}a{Tab}7{Tab}be{Backspace}{Tab}8{Enter}9{Enter}");
  expect(part(table, "body").contains(document.activeElement)).toBe(true);
  await service.release();
  // Four rows must come out: "a 7", "b 8", the third with its own name and 9, the fourth
  // unchanged. So what was typed has to wait for its record, correction included, and an untouched
  // field must not overwrite anything.
  await expect.poll(entered).toEqual(["a 7", "b 8", `P${read + 2} 9`, `P${read + 3} ${read + 3}.50`]);
});

test("who types on behind the last row reaches no record that somebody else adds there meanwhile", async () => {
  const { service, model } = connect();
  model.setDefaultBindingMode("TwoWay");
  const columns = [column("Name", { template: new Input({ value: "{Name}" }) })];
  const rows = { path: "/Products", filters: [new Filter("Currency", "EQ", "USD")] };
  const add = (id: number) => service.call("edit", `Products(${id})`, { Currency: "USD" });
  // The filter asks for USD, so these two calls put P1 and P2 into the list. The third row of the
  // table stays empty.
  await add(1);
  await add(2);
  const table = show(new Table({ visibleRowCount: 3, columns, rows }).setModel(model));
  const fields = () => [...part(table, "body").querySelectorAll("input")];
  const names = () => fields().flatMap(({ value }) => value || []);
  await expect.poll(names).toEqual(["P1", "P2"]);
  await userEvent.click(fields()[1]);
  await userEvent.keyboard("{Control>}a{/Control}a");
  // P3 comes to the place behind the last row while the user is still typing in the second. The
  // "a" must survive the refresh.
  await add(3);
  table.getBinding().refresh();
  await expect.poll(names).toEqual(["P1", "a", "P3"]);
  // When the typing began, there was nothing behind the second row. Whoever types on blindly
  // doesn't mean P3, so "b" may not change its name.
  await userEvent.keyboard("{Enter}b{Enter}");
  expect(names()).toEqual(["P1", "a", "P3"]);
});

test("what is typed for a row that somebody else deletes before it is read reaches no other one", async () => {
  const { service, model } = connect();
  model.setDefaultBindingMode("TwoWay");
  const columns = [column("Name", { template: new Input({ value: "{Name}" }) })];
  const rows = { path: "/Products", filters: [new Filter("ID", "LE", 9)] };
  const table = show(new Table({ visibleRowCount: 3, threshold: 1, columns, rows }).setModel(model));
  const fields = () => [...part(table, "body").querySelectorAll("input")];
  const names = () => fields().flatMap(({ value }) => value || []);
  await expect.poll(names).toContain("P3");
  await service.delay("$skip");
  let read = 3;
  // Counts the rows that have been read, so that the typing can begin in the last of them and go
  // on into one that is missing.
  while (table.getContextByIndex(read)) read++;
  table.setFirstVisibleRow(read - 3);
  await expect.poll(() => names().at(-1)).toBe(`P${read}`);
  await userEvent.click(fields().find(({ value }) => value === `P${read}`) as Element);
  // "a" goes to the last record that is there, "b" to the row below, whose record has yet to come.
  await userEvent.keyboard("{Control>}a{/Control}a{Enter}b");
  const others = own(new ODataModel(service.url, { useBatch: false }));
  for (let id = read + 1; id <= 9; id++) {
    // The ETag "*" matches any state of the record, so the deletion doesn't depend on what this
    // model has read. It removes everything behind the last row that was read, including the
    // record that "b" was meant for.
    await new Promise((success, error) => others.remove(`/Products(${id})`, { eTag: "*", success, error }));
  }
  await service.release();
  // The list now ends with the row that holds "a". Waiting for this length makes sure that the
  // table has learned of the deletions before the typing goes on.
  await expect.poll(() => table.getBinding().getLength()).toBe(read);
  await expect.poll(() => part(table, "grid").ariaBusy).toBe(null);
  await userEvent.keyboard("{Enter}c{Enter}");
  // Neither "b" nor the later "c" may turn up in a row that is left. Without its record the text
  // has no place to go, and moving it to a neighbour would change the wrong one.
  expect(names()).toEqual([`P${read - 2}`, `P${read - 1}`, "a"]);
});
