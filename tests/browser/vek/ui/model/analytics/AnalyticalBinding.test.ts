import AnalyticalBinding from "vek/ui/model/analytics/AnalyticalBinding";
import ODataModelAdapter from "vek/ui/model/analytics/ODataModelAdapter";
import Filter from "vek/ui/model/Filter";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Sorter from "vek/ui/model/Sorter";
import { expect, test } from "vitest";
import { startService } from "../../../../../odata/client";
import { own } from "../../../../show";

const columns = (...names: string[]) => names.map((name) => ({ name, visible: true }));
const either = (path: string, ...values: string[]) =>
  new Filter(
    values.map((value) => new Filter(path, "EQ", value)),
    false,
  );

async function start() {
  const service = startService("analytics");
  const model = own(new ODataModel(service.url));
  await model.oMetadata.loaded();
  ODataModelAdapter.apply(model);
  const bind = (names: string[], filter?: Filter) => {
    const parameters = { analyticalInfo: columns(...names), noPaging: true };
    const binding = own(model.bindList("/Sales", null, new Sorter("Region"), filter, parameters) as AnalyticalBinding);
    binding.initialize();
    return binding;
  };
  const orders = (await service.call("stored", "Sales")) as Record<string, string | number>[];
  const sum = (counts: (order: (typeof orders)[0]) => boolean) =>
    orders.filter(counts).reduce((total, order) => total + Number(order.Quantity), 0);
  return { model, bind, sum };
}

async function read(binding: AnalyticalBinding, name: string) {
  binding.getContexts();
  await expect.poll(() => binding.getTotalSize()).not.toBe(-1);
  return binding.getContexts(0, binding.getTotalSize()).map((context) => context.getProperty(name));
}

test("results with the same key stay apart under different filters, and go with their binding", async () => {
  const { model, bind, sum } = await start();
  const [all, narrow] = [bind(["Region", "Quantity"]), bind(["Region", "Quantity"], either("Quarter", "Q1", "Q2"))];
  narrow.filter(either("Category", "Pumps"));
  await read(all, "Quantity");
  expect((await read(narrow, "Quantity"))[0]).toBe(
    sum(({ Region, Quarter, Category }) => Region === "Central" && Quarter < "Q3" && Category === "Pumps"),
  );
  expect((await read(all, "Quantity"))[0]).toBe(sum(({ Region }) => Region === "Central"));
  const context = all.getContextByIndex(0);
  all.destroy();
  expect(model.getProperty("Quantity", context)).toBeUndefined();
});

test("other columns are another query, which is not ordered by what it lacks and comes whole", async () => {
  const { bind } = await start();
  const binding = bind(["Region", "Quantity"]);
  expect(await read(binding, "Region")).toEqual(["Central", "North", "South", "West"]);
  binding.updateAnalyticalInfo([...columns("Customer"), { name: "Day" }]);
  expect(binding.getTotalSize()).toBe(-1);
  expect(new Set(await read(binding, "Customer")).size).toBe(1500);
  expect(binding.getSortablePropertyNames()).not.toContain("ID");
});

test("results that come in pages are all there after a refresh, too", async () => {
  const service = startService("v2");
  await service.call("setPageSize", 10);
  const model = own(new ODataModel(service.url));
  const parameters = { analyticalInfo: columns("ID", "Name") };
  const binding = own(new AnalyticalBinding(model, "/Products", null, [], [], parameters));
  const shown = () => binding.getContexts(0, 30).map((context) => context.getProperty("Name"));
  binding.attachChange(shown);
  binding.attachRefresh(shown);
  await model.oMetadata.loaded();
  binding.initialize();
  const all = Array.from({ length: 30 }, (_, index) => `P${index + 1}`);
  await expect.poll(shown).toEqual(all);
  await service.call("edit", "Products(1)", { Name: "New" });
  binding.refresh();
  await expect.poll(shown).toEqual(["New", ...all.slice(1)]);
});
