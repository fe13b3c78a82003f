import Input from "vek/m/Input";
import List from "vek/m/List";
import StandardListItem from "vek/m/StandardListItem";
import StandardTreeItem from "vek/m/StandardTreeItem";
import Text from "vek/m/Text";
import Tree from "vek/m/Tree";
import VBox from "vek/m/VBox";
import Filter from "vek/ui/model/Filter";
import Sorter from "vek/ui/model/Sorter";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { own, show } from "../../../../../show";
import { type Any, connect, next, until } from "./shop";

const titles = (list: Any): string[] => list.getItems().map((item: Any) => item.getDomRef()?.textContent);

test("a growing list reads page after page, keeps its rows through a save, and starts over for a filter", async () => {
  const { model, requests, submit } = connect();
  const items = { path: "/Products", template: new StandardListItem({ title: "{Name}" }), templateShareable: false };
  const list: Any = show(new List({ growing: true, growingThreshold: 20, items, models: model }));
  const lastIs = (title?: string) => until(() => expect(titles(list).at(-1)).toBe(title));
  const grow = () => userEvent.click(list.getDomRef("trigger"));

  await lastIs("P20");
  const [first] = list.getItems();
  await grow();
  await lastIs("P40");
  await grow();
  await lastIs("P45");
  expect(list.getDomRef("trigger")?.checkVisibility()).toBeFalsy();
  expect((await requests()).flat()).toEqual([
    "GET Products/$count",
    "GET Products?$skip=0&$top=20",
    "GET Products?$skip=20&$top=20",
    "GET Products?$skip=40&$top=5",
  ]);

  model.setProperty("/Products(1)/Name", "First");
  await Promise.all([submit(), next(list, "updateFinished")]);
  expect(list.getItems()[0]).toBe(first);
  expect([titles(list)[0], titles(list).length]).toEqual(["First", 45]);

  list.getBinding("items").filter(new Filter("ID", "GT", 10));
  await lastIs("P30");
  list.getBinding("items").filter(new Filter("ID", "GT", 99));
  await lastIs(undefined);
  await until(() => expect(list.getDomRef("nodata")).toBeTruthy());
});

test("a record that a growing list has read twice is ticked in both rows", async () => {
  const { model, service } = connect();
  const template = new StandardListItem({ title: "{Name}" });
  const items = { path: "/Products", template, templateShareable: false, sorter: new Sorter("ID", true) };
  const list: Any = show(new List({ mode: "MultiSelect", growing: true, growingThreshold: 3, items, models: model }));
  await until(() => expect(titles(list)).toEqual(["P45", "P44", "P43"]));
  await service.call("fill", "Products", [{ ID: 46, Name: "P46" }]);
  await userEvent.click(list.getDomRef("trigger"));
  await until(() => expect(titles(list)).toEqual(["P45", "P44", "P43", "P43", "P42", "P41"]));
  const ticks = () => list.getItems().flatMap((item: Any, index: number) => (item.getSelected() ? index : []));
  list.getItems()[3].setSelected(true);
  expect([ticks(), list.getSelectedContexts().length]).toEqual([[2, 3], 1]);
  list.getItems()[2].setSelected(false);
  expect(ticks()).toEqual([]);
});

test("a refresh leaves half-typed text alone, and Escape shows what it has brought", async () => {
  const { model, read, service } = connect();
  await read("/Products(1)");
  const field: Any = show(
    new Input({ value: "{Name}", models: model, bindingContexts: model.getContext("/Products(1)") } as object),
  );
  const refresh = async () => {
    model.refresh(true);
    await read("/Products(1)");
    await new Promise((resolve) => setTimeout(resolve));
    return field.getDomRef("inner").value;
  };
  await userEvent.type(field.getDomRef("inner"), "0");
  expect(await refresh()).toBe("0P1");
  await service.call("edit", "Products(1)", { Name: "Theirs" });
  expect(await refresh()).toBe("0P1");
  await userEvent.keyboard("{Escape}");
  expect(field.getValue()).toBe("Theirs");
});

test("what is half typed for a new record is discarded with it, and the record is not created when its form closes", async () => {
  const { model, requests, submit } = connect({ defaultBindingMode: "TwoWay" });
  await model.oMetadata.loaded();
  const context = model.createEntry("/Suppliers", { properties: { Name: "S3" } });
  const showField = (bindingContexts: Any): Any => show(new Input({ value: "{Name}", models: model, bindingContexts }));
  const input = showField(context);
  const type = async (text: string, field = input) => {
    field.focus();
    await userEvent.keyboard(`{Control>}a{/Control}${text}`);
  };
  await type("Three");
  model.resetChanges();
  expect([input.getValue(), model.hasPendingChanges()]).toEqual(["S3", false]);
  await type("Drei");
  model.resetChanges([context.getPath()]);
  input.destroy();
  const other = model.createEntry("/Suppliers", { properties: { Name: "S4" } });
  const product = showField(model.createEntry("Products", { context: other, properties: { Name: "P" } }));
  await type("Its product", product);
  model.resetChanges([other.getPath()]);
  product.destroy();
  await submit();
  expect([model.hasPendingChanges(), await requests()]).toEqual([false, []]);
});

test("a tree shows a hierarchy, reads the children of a node that is opened, and keeps it open through a refresh", async () => {
  const items = { path: "/Categories", template: new StandardTreeItem({ title: "{Name}" }), templateShareable: false };
  const tree: Any = show(new Tree({ items, models: connect().model }));
  const rows = () => tree.getItems().map((item: Any) => `${item.getLevel()}${item.getTitle()}`);

  await until(() => expect(rows()).toEqual(["0A", "0B"]));
  tree.getBinding("items").expand(0);
  await until(() => expect(rows()).toEqual(["0A", "1A1", "1A2", "0B"]));
  tree.getBinding("items").expand(1);
  tree.getModel().refresh();
  await until(() => expect(rows()).toEqual(["0A", "1A1", "2A1x", "2A1y", "1A2", "0B"]));
});

test.each([{ useBatch: true, expand: "Supplier" }, { useBatch: true }, { useBatch: false }])(
  "what stands below a product's supplier is the new one's once the product has got another (%o)",
  async ({ useBatch, ...parameters }) => {
    const { model, submit } = connect({ useBatch });
    const list: Any = new VBox({ items: { path: "Supplier/Products", template: new Text({ text: "{Name}" }) } });
    const part: Any = new Text({ text: "{Name}" }).bindElement("Supplier");
    const form: Any = own(new VBox({ items: [list, part], models: model } as Any));
    form.bindElement({ path: "/Products(1)", parameters });
    const shown = () => [part.getText(), ...list.getItems().map((each: Any) => each.getText())];
    await until(() => expect(shown()).toEqual(["S1", "P1", "P2"]));
    model.setProperty("/Products(1)/SupplierID", 2);
    await submit();
    await until(() => expect(shown()).toEqual(["S2", "P1", "P3"]));
  },
);
