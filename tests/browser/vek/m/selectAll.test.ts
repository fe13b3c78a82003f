import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import FacetFilter from "vek/m/FacetFilter";
import FacetFilterItem from "vek/m/FacetFilterItem";
import FacetFilterList from "vek/m/FacetFilterList";
import Table from "vek/m/Table";
import TableSelectDialog from "vek/m/TableSelectDialog";
import Text from "vek/m/Text";
import type Control from "vek/ui/core/Control";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import type Model from "vek/ui/model/Model";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Sorter from "vek/ui/model/Sorter";
import GridColumn from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { draw, own, show } from "../../show";

const json = (length: number) => () => new JSONModel({ Products: Array.from({ length }, (_, ID) => ({ ID })) });
const service = () => new ODataModel(startService("v2").url, { useBatch: false, defaultCountMode: "Inline" });

const template = () => new ColumnListItem({ cells: [new Text({ text: "{ID}" })] });
const columns = () => [new Column({ header: new Text({ text: "Order" }) })];

interface Kind {
  box: () => Element | null | undefined;
  rows: () => number;
  count: () => number;
}

const ofTable = (table: Table): Kind => ({
  box: () => table._getSelectAllCheckbox().getDomRef(),
  rows: () => table.getItems().length,
  count: () => table.getSelectedContexts(true).length,
});

function showTable(model: Model, length?: number): Kind {
  const items = { path: "/Products", length, template: template() };
  const table = new Table({ mode: "MultiSelect", growing: !length, columns: columns(), items });
  show(table.setModel(model));
  return ofTable(table);
}

function openDialog(model: Model): Kind {
  const items = { path: "/Products", template: template() };
  const dialog = own(new TableSelectDialog({ multiSelect: true, columns: columns(), items }));
  dialog.setModel(model).open();
  const table = dialog.findAggregatedObjects(true, (part) => part instanceof Table)[0] as Table;
  return ofTable(table);
}

function openFacet(model: Model): Kind {
  const items = { path: "/Products", template: new FacetFilterItem({ key: "{ID}", text: "Order {ID}" }) };
  const list = new FacetFilterList({ title: "Order", items });
  const filter: Control = show(new FacetFilter({ lists: [list] }).setModel(model));
  draw();
  filter.getDomRef()?.querySelector<HTMLElement>(".vekMBtn")?.click();
  return {
    box: () => list._oSelectAll?.getDomRef(),
    rows: () => list.getItems().length,
    count: () => Object.keys(list.getSelectedKeys()).length,
  };
}

function showGrid(model: Model): Kind {
  const cells = [new GridColumn({ label: "Order", template: new Text({ text: "{ID}" }) })];
  const grid = show(new Grid({ threshold: 5, columns: cells, rows: { path: "/Products" } }).setModel(model));
  return {
    box: () => grid.getDomRef("selectAll")?.querySelector("[role=checkbox]"),
    rows: () => grid.getBinding()?.getLength() ?? 0,
    count: () => grid.getSelectedContexts().length,
  };
}

test.each<[string, (model: Model) => Kind, () => Model, "true" | "mixed"]>([
  ["a table", (model) => showTable(model), json(20), "true"],
  ["a table that grows", (model) => showTable(model), json(200), "mixed"],
  ["a table that grows over a service", (model) => showTable(model), service, "mixed"],
  ["a table that shows just some on purpose", (model) => showTable(model, 5), json(30), "true"],
  ["a dialog", openDialog, json(20), "true"],
  ["a dialog whose table grows", openDialog, json(200), "mixed"],
  ["a facet", openFacet, json(20), "true"],
  ["a facet that grows", openFacet, json(200), "mixed"],
  ["a grid", showGrid, json(200), "true"],
  ["a grid over a service", showGrid, service, "true"],
])("%s: the box for all is full only if the app gets all", async (_, open, createModel, expected) => {
  const { box, rows, count } = open(own(createModel()));
  await expect.poll(() => box()?.checkVisibility()).toBe(true);
  await expect.poll(rows).toBeGreaterThan(0);
  await userEvent.click(box() as Element);
  await expect.poll(() => box()?.ariaChecked).toBe(expected);
  expect(count()).toBeGreaterThan(0);
  // The same box takes it back.
  await userEvent.click(box() as Element);
  expect([box()?.ariaChecked, count()]).toEqual(["false", 0]);
});

test.each(["Control", "Application"])("who takes all back keeps only what a search hides: %s", async (type) => {
  const items = { path: "/Products", template: template() };
  const table = new Table({ mode: "MultiSelect", growing: true, columns: columns(), items });
  show(table.setModel(own(json(200)())));
  const binding = table.getBinding<ListBinding>("items");
  const tickedAfter = async (change: () => void) => {
    table.getItems()[0].setSelected(true);
    change();
    draw();
    const box = table._getSelectAllCheckbox().getDomRef() as Element;
    await userEvent.click(box);
    await userEvent.click(box);
    return table.getSelectedContexts(true).map((context) => context.getProperty("ID"));
  };
  expect(await tickedAfter(() => binding?.sort(new Sorter("ID", true)))).toEqual([]);
  expect(await tickedAfter(() => binding?.filter(new Filter("ID", "LT", 99), type))).toEqual([199]);
  expect(await tickedAfter(() => binding?.sort(new Sorter("ID")))).toEqual([199]);
});
