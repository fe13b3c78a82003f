// biome-ignore-all lint/suspicious/noExplicitAny: the tests use the models as applications do.

import ClientTreeBindingAdapter from "vek/ui/model/ClientTreeBindingAdapter";
import JSONModel from "vek/ui/model/json/JSONModel";
import Sorter from "vek/ui/model/Sorter";
import XMLModel from "vek/ui/model/xml/XMLModel";
import { describe, expect, test } from "vitest";
import { own } from "../../../show";

interface Row {
  id?: number | string;
  name?: string;
  [member: string]: unknown;
}

const rows = (): Row[] => [
  { id: 1, name: "Ann", city: "Rome" },
  { id: 2, name: "Bob", city: "Rome" },
  { id: 3, name: "Cid", city: "Oslo" },
  { id: 4, name: "Dan", city: "Rome" },
];

/** A model with a list, and the context that a list binding has handed out for Bob. */
function start(list = rows(), key?: string | ((context: any) => unknown), index = 1) {
  const model = own(new JSONModel({ rows: list }));
  const binding: any = model.bindList("/rows");
  binding.attachChange(() => {});
  binding._identifyBy(key);
  const context = binding.getContexts()[index];
  const contextOf = (name: string) => binding.getContexts().find((each: any) => each.getProperty("name") === name);
  return { model, binding, context, contextOf };
}

describe("a context goes with its record", () => {
  test.each<[string, (list: Row[]) => Row[], string]>([
    ["one comes above it", (list) => [{ id: 9, name: "New" }, ...list], "/rows/2"],
    ["one above it goes", (list) => list.slice(1), "/rows/0"],
    ["all change places", (list) => list.toReversed(), "/rows/2"],
    ["several things happen", ([a, b, , d]) => [d, { id: 9 }, a, { id: 8 }, b], "/rows/4"],
    ["all are loaded anew", () => rows(), "/rows/1"],
    ["all are loaded anew in another order", () => rows().toReversed(), "/rows/2"],
    ["it is loaded anew with another name", () => rows().with(1, { id: 2, name: "Rob", city: "Rome" }), "/rows/1"],
    [
      "it comes renamed, after another",
      () => [rows()[3], { id: 2, name: "Rob", city: "Rome" }, rows()[2], rows()[0]],
      "/rows/1",
    ],
  ])("when %s", (_, change, path) => {
    const { model, context, binding } = start();
    const { id } = context.getObject();
    model.setProperty("/rows", change(model.getProperty("/rows")));
    expect([context.getPath(), context.getProperty("id")]).toEqual([path, id]);
    expect(binding.getContexts()).toContain(context);
    expect(model.setProperty("name", "Bea", context)).toBe(true);
    expect(model.getProperty(path)).toMatchObject({ id, name: "Bea" });
  });

  test("also before the model has been told of the change", () => {
    const { model, context } = start();
    model.getData().rows.unshift({ id: 9, name: "New" });
    model.setProperty("name", "Bea", context);
    expect(model.getData().rows.map(({ name }: Row) => name)).toEqual(["New", "Ann", "Bea", "Cid", "Dan"]);
  });

  test("when two records change places one after the other", () => {
    const { model, context, contextOf } = start();
    const ann = contextOf("Ann");
    const [a, b] = model.getProperty("/rows");
    model.setProperty("/rows/0", b);
    model.setProperty("/rows/1", a);
    expect([ann.getPath(), context.getPath()]).toEqual(["/rows/1", "/rows/0"]);
  });
});

describe("a context whose record is gone is empty, and writes to nobody", () => {
  test.each<[string, (list: Row[]) => Row[]]>([
    ["removed", (list) => list.toSpliced(1, 1)],
    ["the last one left", () => []],
    ["replaced by another record", (list) => list.with(1, { id: 9, name: "Eve", city: "Rome" })],
    ["missing among copies", () => rows().toSpliced(1, 1)],
    ["in another list that is numbered alike", () => ["w", "x", "y", "z"].map((name, at) => ({ id: at + 1, name }))],
    ["in a list that was numbered anew", () => ["New", "Ann", "Bob"].map((name, at) => ({ id: at + 1, name }))],
  ])("%s", (_, change) => {
    const { model, context } = start();
    model.setProperty("/rows", change(model.getProperty("/rows")));
    const after = structuredClone(model.getData());
    expect([context.getObject(), context.getProperty("name")]).toEqual([undefined, undefined]);
    expect([model.setProperty("name", "?", context), model.setProperty("", {}, context)]).toEqual([false, false]);
    expect(model.getData()).toEqual(after);
  });

  test("one of two equal records does not pass for the other", () => {
    const twin = { name: "Bob" };
    const { model, context } = start([{ name: "Ann" }, { ...twin }, { ...twin }]);
    model.setProperty("/rows", model.getProperty("/rows").toSpliced(1, 1));
    expect(context.getObject()).toBeUndefined();
  });

  test("one that has only a place in common does not pass for it either", () => {
    const bob = { id: 2, name: "Bob", city: "Oslo" };
    const { model, context } = start([{ id: 1, name: "Ann", city: "Rome" }, bob], undefined, 0);
    model.setProperty("/rows", [{ id: 3, name: "Eve", city: "Rome" }, { ...bob }]);
    expect(context.getObject()).toBeUndefined();
  });

  test("until it is there again, as itself or loaded anew", () => {
    const { model, context } = start();
    const former = model.getProperty("/rows");
    for (const list of [former, rows()]) {
      model.setProperty("/rows", []);
      expect(context.getObject()).toBeUndefined();
      model.setProperty("/rows", [{ id: 7, name: "New" }, ...list]);
      expect([context.getPath(), context.getProperty("name")]).toEqual(["/rows/2", "Bob"]);
    }
  });
});

describe("with a declared key", () => {
  const poll = (id: unknown) => [3, 1, id, 4].map((each, at) => ({ id: each, name: `v${at}`, city: "Bonn" }) as Row);
  test.each<[string, any, unknown, string | undefined]>([
    ["a changed record is known again", "id", 2, "v2"],
    ["so it is by a function", (context: any) => `#${context.getProperty("id")}`, 2, "v2"],
    ["a record with another key is another one", "id", 5, undefined],
  ])("%s", (_, key, id, name) => {
    const { model, context } = start(rows(), key);
    model.setProperty("/rows", poll(id));
    expect(context.getProperty("name")).toBe(name);
  });

  test("missing and repeated ones lose no rows", () => {
    const list = () => [{ id: 1, name: "a" }, { id: 1, name: "b" }, { name: "c" }, { id: null, name: "d" }] as Row[];
    const { model, binding } = start(list(), "id");
    const before = binding.getContexts();
    model.setProperty("/rows", [{ id: 5, name: "e" }, ...list()]);
    const names = binding.getContexts().map((each: any) => each.getProperty("name"));
    expect(names).toEqual(["e", "a", "b", "c", "d"]);
    expect(binding.getContexts().slice(1)).toEqual(before);
  });
});

test("a record takes with it what lies in it", () => {
  const orders = () => [1, 2].map((id) => ({ id, customer: { name: `c${id}` }, items: [{ pos: 1 }, { pos: 2, id }] }));
  const model = own(new JSONModel({ orders: orders() }));
  const order = model.bindList("/orders").getContexts()[1];
  const item = model.bindList("items", order).getContexts()[1];
  const customer: any = model.bindContext("customer", order).getBoundContext();
  const same = [model.contextOf("/orders/1/items/1"), model.contextOf("items/1", order), model.contextOf("/orders/1")];
  expect(same).toEqual([item, item, order]);
  model.setProperty("/orders", [{ id: 3, items: [{ pos: 1 }] }, ...orders()]);
  expect([item.getPath(), customer.getPath()]).toEqual(["/orders/2/items/1", "/orders/2/customer"]);
  model.setProperty("items", [{ pos: 3 }, ...item.getModel().getProperty("items", order)], order);
  expect([item.getPath(), item.getProperty("id"), customer.getProperty("name")]).toEqual([
    "/orders/2/items/2",
    2,
    "c2",
  ]);
  model.setProperty("/orders", []);
  expect([item.getObject(), customer.getObject()]).toEqual([undefined, undefined]);
});

test("what takes another record's place is told apart from that record loaded anew", () => {
  const order = (id: number) => ({
    id,
    note: "",
    items: [
      { pos: 1, text: `${id}a` },
      { pos: 2, text: `${id}b` },
    ],
  });
  const first = order(1);
  const model = own(new JSONModel({ chosen: first, orders: [first, order(2)] }));
  const place = model.getContext("/chosen");
  const items = model.bindList("/chosen/items");
  items._identifyBy?.("pos");
  const item = items.getContexts()[1];
  const keys = () => [model.keyOf(place), model.recordAt("/chosen/note")];
  const former = keys();
  const choose = (chosen: unknown) => {
    model.setProperty("/chosen", chosen);
    return [keys()[0] === former[0], keys()[1] === former[1], item.getProperty("text")];
  };
  expect(choose({ ...order(1), note: "newer" })).toEqual([true, true, "1b"]);
  expect(choose(order(2))).toEqual([false, false, undefined]);
  expect(choose(structuredClone(order(2)))).toEqual([false, false, undefined]);
});

test("an entry that is a plain value stays the same while it is edited", () => {
  const model = own(new JSONModel({ names: ["a", "b"] }));
  const list = model.bindList("/names");
  const [, second] = list.getContexts();
  const text = model.bindProperty("", second);
  text.attachChange(() => {});
  text.setValue("bb");
  model.setProperty("/names", ["new", ...model.getProperty("/names")]);
  expect([second.getPath(), text.getValue()]).toEqual(["/names/2", "bb"]);
});

test("a path means a place, and a binding to it tells when another record is there", () => {
  const { model, contextOf } = start();
  const binding = model.bindContext("/rows/1");
  const heard: unknown[] = [];
  binding.attachChange(() => heard.push(binding.getBoundContext()?.getProperty("name")));
  model.setProperty("/rows/1/name", "Bea");
  model.setProperty("/rows", model.getProperty("/rows").slice(1));
  expect(heard).toEqual(["Cid"]);
  expect(model.keyOf(model.getContext("/rows/1"))).toBe(contextOf("Cid"));
  expect(model.recordAt("/rows/1/name")).toBe(contextOf("Cid"));
});

test("a sorted list hands out the same contexts, and so does a tree with its open nodes", () => {
  const { model, context } = start();
  const sorted = model.bindList("/rows", null, new Sorter("name", true));
  expect(sorted.getContexts()[2]).toBe(context);

  const tree: any = model.bindTree("/rows", undefined, [], { arrayNames: ["sub"] });
  ClientTreeBindingAdapter.apply(tree);
  model.setProperty("/rows/1/sub", [{ name: "x" }]);
  tree.attachChange(() => {});
  tree.expand(1);
  const names = () => tree.getContexts().map((each: any) => each.getProperty("name"));
  expect(names()).toEqual(["Ann", "Bob", "x", "Cid", "Dan"]);
  for (const list of [model.getProperty("/rows").toReversed(), [], structuredClone(model.getProperty("/rows"))]) {
    model.setProperty("/rows", list);
  }
  expect(names()).toEqual(["Ann", "Bob", "x", "Cid", "Dan"]);
});

test("the same holds for the elements of an XML model", () => {
  const items = (...names: string[]) => `<r>${names.map((name) => `<i n="${name}"><t>${name}!</t></i>`).join("")}</r>`;
  const model = own(new XMLModel());
  model.setXML(items("a", "b", "c"));
  const list = model.bindList("/i");
  const context = list.getContexts()[1];
  model.setXML(items("c", "x", "b"));
  expect([context.getPath(), context.getProperty("t")]).toEqual(["/i/2", "b!"]);
  model.getData().documentElement.firstChild.remove();
  model.refresh();
  expect([context.getPath(), model.setProperty("@n", "B", context)]).toEqual(["/i/1", true]);
  expect(model.getXML()).toContain('<i n="B"><t>b!</t></i>');
  model.setXML(items("a"));
  expect([context.getObject(), model.setProperty("@n", "?", context)]).toEqual([undefined, false]);
});
