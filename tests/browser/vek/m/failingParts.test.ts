import CustomListItem from "vek/m/CustomListItem";
import GroupHeaderListItem from "vek/m/GroupHeaderListItem";
import HBox from "vek/m/HBox";
import Input from "vek/m/Input";
import List from "vek/m/List";
import StandardListItem from "vek/m/StandardListItem";
import StandardTreeItem from "vek/m/StandardTreeItem";
import Text from "vek/m/Text";
import Tree from "vek/m/Tree";
import VBox from "vek/m/VBox";
import ObjectStream from "vek/ovp/ui/ObjectStream";
import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import ODataModel from "vek/ui/model/odata/v4/ODataModel";
import SimpleType from "vek/ui/model/SimpleType";
import Sorter from "vek/ui/model/Sorter";
import { beforeEach, describe, expect, type Mock, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { draw, own, show } from "../../show";

let reported: Mock;

beforeEach(() => {
  reported = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
});

/** Does for "b" what an app's code does for a value that nobody has thought of. */
function take(note: unknown): string {
  if (note === "b") throw new TypeError("Unthought of");
  return `${note}`;
}

const Touchy = SimpleType.extend("test.Touchy", {
  formatValue: take,
  parseValue: (value: string) => value,
  validateValue() {},
});
const Picky = Text.extend("test.Picky", {
  renderer: "vek.m.TextRenderer",
  setText(text: string) {
    return Text.prototype.setText.call(this as unknown as Text, take(text));
  },
});
const badge = (members: object) =>
  Control.extend("test.Badge", {
    metadata: { properties: { text: "string" } },
    renderer: (output: RenderManager, control: Control) =>
      void output
        .open("span", { root: control })
        .renderControl(control.data("inner"))
        .writeEscaped(take(control.getProperty("text")))
        .close("span"),
    ...members,
  }) as unknown as new (
    settings: object,
  ) => Control;
const Badge = badge({});
const Preparing = badge({
  onBeforeRendering(this: Control) {
    take(this.getProperty("text"));
  },
});

const PARTS: [what: string, create: () => Control][] = [
  ["a formatter", () => new Text({ text: { path: "note", formatter: take } })],
  ["one of two values", () => new Text({ text: { parts: ["note", "note"], formatter: take } })],
  ["a type", () => new Text({ text: { path: "note", type: new Touchy() } })],
  ["a setter", () => new Picky({ text: "{note}" } as object) as unknown as Control],
  ["a renderer", () => new Badge({ text: "{note}" })],
  ["a control's preparation", () => new Preparing({ text: "{note}" })],
];

const entries = (notes: string) => [...notes].map((note) => ({ note }));
const textOf = (control: Control) => control.getDomRef()?.textContent;

describe.each(PARTS)("%s that fails for one record", (_, create) => {
  const parts = () => [new Text({ text: "<{note}" }), create(), new Text({ text: "{note}>" })];

  test("leaves its place in a form empty, and all others show the record", () => {
    const model = new JSONModel({ rows: entries("abc") });
    const form = show(new VBox({ items: parts() }).setModel(model).bindObject("/rows/0"));
    expect(textOf(form)).toBe("<aaa>");
    for (const [path, text] of [
      ["/rows/1", "<bb>"],
      ["/rows/2", "<ccc>"],
      ["/rows/1", "<bb>"],
    ]) {
      form.bindObject(path);
      draw();
      expect(textOf(form)).toBe(text);
    }
    expect(reported.mock.lastCall?.[0].message).toMatch(/^Unthought of, for /);
    model.setData({ rows: entries("dce") });
    draw();
    expect(textOf(form)).toBe("<ccc>");
  });

  test("costs a list no row", () => {
    const model = new JSONModel({ rows: entries("abbc") });
    const template = new CustomListItem({ content: new HBox({ items: parts() }) });
    const list = show(new List({ items: { path: "/rows", template } }).setModel(model));
    expect(list.getItems().map(textOf)).toEqual(["<aaa>", "<bb>", "<bb>", "<ccc>"]);
    expect(reported).toHaveBeenCalledOnce();
  });
});

test("a row that can't be built is missing until its record can be shown", () => {
  const model = new JSONModel({ rows: entries("abc") });
  const factory = (id: string, context: { getProperty(path: string): unknown }) =>
    new StandardListItem(id, { title: take(context.getProperty("note")) });
  const list = show(new List({ items: { path: "/rows", factory } as never }).setModel(model));
  const titles = () => list.getItems().map((item) => (item as StandardListItem).getTitle());
  expect(titles()).toEqual(["a", "c"]);
  model.setProperty("/rows", entries("dabce"));
  expect(titles()).toEqual(["d", "a", "c", "e"]);
  model.setProperty("/rows", entries("daxce"));
  expect(titles()).toEqual(["d", "a", "x", "c", "e"]);
});

test("a node whose row can't be built has an empty one, so that all others open and close their own", () => {
  const model = new JSONModel([{ note: "b" }, { note: "a", below: entries("b") }, { note: "c", below: entries("d") }]);
  const factory = (id: string, context: { getProperty(path: string): unknown }) =>
    new StandardTreeItem(id).setTitle(take(context.getProperty("note")));
  const tree = show(new Tree({ items: { path: "/", factory } as never }).setModel(model));
  const press = (row: number) => {
    tree.getItems()[row].getDomRef("expander")?.click();
    draw();
    return tree.getItems().map(textOf);
  };
  expect([press(2), press(1)]).toEqual([
    ["", "a", "c", "d"],
    ["", "a", "", "c", "d"],
  ]);
  model.setProperty("/0/note", "x");
  draw();
  expect(press(1)).toEqual(["x", "a", "c", "d"]);
});

test("a stream of cards goes without one that can't be built", () => {
  const model = new JSONModel(entries("abc"));
  const factory = (id: string, context: { getProperty(path: string): unknown }) =>
    new Text(id, { text: take(context.getProperty("note")) });
  const stream = own(new ObjectStream({ content: { path: "/", factory } as never }).setModel(model));
  expect(stream.getContent().map((card) => (card as Text).getText())).toEqual(["a", "c"]);
});

test("a list whose groups can't all be told or named has all its rows, each under its own header", () => {
  const model = new JSONModel(entries("abcd"));
  const template = new StandardListItem({ title: "{note}" });
  const sorter = new Sorter("note", false, (context) => take(context.getProperty("note")).toUpperCase());
  const groupHeaderFactory = ({ key }: { key: string }) => {
    if (key === "C") throw new Error("Unthought of");
    return new GroupHeaderListItem({ title: `<${key}>` });
  };
  const list = show(new List({ items: { path: "/", template, sorter, groupHeaderFactory } as never }).setModel(model));
  expect(list.getItems().map(textOf)).toEqual(["<A>", "a", "<>", "b", "C", "c", "<D>", "d"]);
});

test("a filter that fails for new data keeps them from no other control", () => {
  const model = new JSONModel({ rows: entries("a") });
  const filters = [new Filter({ path: "note", test: (note: string) => Boolean(take(note)) } as never)];
  const template = new StandardListItem({ title: "{note}" });
  const list = new List({ items: { path: "/rows", template, filters } });
  const page = show(new VBox({ items: [list, new Text({ text: "{/rows/0/note}" })] }).setModel(model));
  model.setData({ rows: entries("b") });
  draw();
  expect(textOf(page.getItems()[1])).toBe("b");
});

test("a listener or delegate that fails keeps neither the others from theirs, nor an entry from its model", async () => {
  const model = new JSONModel({ note: "" });
  const heard = vi.fn();
  const fail = () => take("b");
  const field = show(new Input({ value: "{/note}", liveChange: fail, change: fail }).setModel(model));
  field.attachChange(heard).addEventDelegate({ onfocusin: fail }).addEventDelegate({ onfocusin: heard });
  await userEvent.type(field.getFocusDomRef() as Element, "x{Enter}");
  expect([model.getProperty("/note"), heard.mock.calls.length, reported.mock.calls.length]).toEqual(["x", 2, 3]);
});

test("a control whose end fails leaves the page nevertheless", () => {
  const Clinging = Text.extend("test.Clinging", { renderer: "vek.m.TextRenderer", exit: () => take("b") });
  const clinging = new Clinging({ text: "x" } as object) as unknown as Text;
  const box = show(new VBox({ items: [clinging] }));
  clinging.destroy();
  draw();
  expect([textOf(box), box.getItems()]).toEqual(["", []]);
});

test("over OData V4, a record with a value that can't be shown has been read all the same", async () => {
  const { url } = startService("v4");
  const model = own(new ODataModel({ serviceUrl: url, synchronizationMode: "None", operationMode: "Server" } as never));
  const formatter = (name?: string) => {
    if (name) throw new Error("Unthought of");
  };
  const dataReceived = vi.fn();
  const form = show(new VBox({ items: [new Text({ text: { path: "Name", formatter } }), new Text({ text: "{ID}" })] }));
  form.setModel(model).bindObject({ path: "/EMPLOYEES('2')", events: { dataReceived } });
  await expect.poll(() => dataReceived.mock.lastCall?.[0].getParameter("error") ?? "none").toBe("none");
  await expect.poll(() => textOf(form)).toBe("2");
  expect(dataReceived).toHaveBeenCalled();
});
