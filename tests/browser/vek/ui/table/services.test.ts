import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type V4Context from "vek/ui/model/odata/v4/Context";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import Table from "vek/ui/table/Table";
import TreeTable from "vek/ui/table/TreeTable";
import { expect, test } from "vitest";
import { startService } from "../../../../odata/client";
import { own, show } from "../../../show";
import { column, part, seen } from "./grid";

function connect() {
  const service = startService("v2");
  const model = own(new ODataModel(service.url, { useBatch: false, defaultCountMode: "Inline" }));
  const reads = async () => (await service.requests()).map(String).filter((line) => line.includes("$skip"));
  return { service, model, reads };
}

function showProducts(model: ODataModel): Table {
  const columns = [column("Name"), column("Price", { filterProperty: "Price" })];
  return show(new Table({ visibleRowCount: 3, threshold: 5, columns, rows: { path: "/Products" } }).setModel(model));
}

test("a list is read in pages; an answer that comes late does not bring its rows back", async () => {
  const { service, model, reads } = connect();
  const table = showProducts(model);
  await expect.poll(() => seen(table)).toBe("P1 P2 P3");
  expect(await reads()).toEqual(["GET Products?$skip=0&$top=9&$inlinecount=allpages"]);

  await service.hold("$skip");
  table.setFirstVisibleRow(20).setFirstVisibleRow(40).addSelectionInterval(39, 41);
  await expect.poll(() => [seen(table), part(table, "grid").ariaBusy]).toEqual(["- - -", "true"]);
  await expect.poll(reads).toHaveLength(2);
  await service.release();
  await expect.poll(() => [seen(table), part(table, "grid").ariaBusy]).toEqual(["P41 P42 P43", null]);
  expect([table.getSelectedIndices(), table.getContextByIndex(0)?.getProperty("Name")]).toEqual([[39, 40, 41], "P1"]);

  await service.hold("$skip");
  table.getBinding().refresh();
  expect(seen(table)).toBe("P41 P42 P43");
  await expect.poll(reads).toHaveLength(4);
  await service.release();
  await expect.poll(() => [seen(table), part(table, "grid").ariaBusy]).toEqual(["P41 P42 P43", null]);
  expect(table.getSelectedIndices()).toEqual([39, 40, 41]);
});

test("a failed read ends the wait and is not repeated; a column of numbers sends nothing else", async () => {
  const { service, model, reads } = connect();
  await service.call("rig", "$skip", { status: 500 });
  const table = showProducts(model);
  await expect.poll(() => [seen(table), part(table, "noData").hidden]).toEqual(["- - -", false]);
  expect([part(table, "grid").ariaBusy, (await reads()).length]).toEqual([null, 1]);

  table.filter(table.getColumns()[1], "1 or true");
  table.filter(table.getColumns()[1], "2.50");
  await expect.poll(reads).toEqual([expect.any(String), expect.stringContaining("$filter=Price eq 2.50M&")]);
});

test("a tree reads children when their node opens, and closes them all", async () => {
  const { model } = connect();
  const rows = { path: "/Categories", parameters: { numberOfExpandedLevels: 0 } };
  const table = show(new TreeTable({ visibleRowCount: 4, columns: [column("Name")], rows }).setModel(model));
  await expect.poll(() => seen(table)).toBe("A B - -");
  table.setSelectedIndex(1).expand(0);
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["A A1 A2 B", [3]]);
  expect(seen(table.collapseAll())).toBe("A B - -");
  table.expandToLevel(1);
  await expect.poll(() => seen(table)).toBe("A A1 A1x A1y");
  table.setFirstVisibleRow(3);
  expect(seen(table)).toBe("A1y A2 B B1");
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
  await expect.poll(() => [seen(table), part(table, "grid").ariaRowCount]).toEqual(["Ada Ben", "-1"]);
  part(table, "vsb").scrollTop = 1e6;
  await expect.poll(() => [seen(table), part(table, "grid").ariaRowCount]).toEqual(["Eve O'Neil", "7"]);
  table.addSelectionInterval(2, 3);
  await (table.getContextByIndex(2) as V4Context).delete("$direct");
  await expect.poll(() => [seen(table), table.getSelectedIndices()]).toEqual(["Eve O'Neil", [2]]);
});
