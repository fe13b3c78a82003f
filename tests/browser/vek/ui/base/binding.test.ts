import FormatException from "vek/ui/model/FormatException";
import JSONModel from "vek/ui/model/json/JSONModel";
import ParseException from "vek/ui/model/ParseException";
import SimpleType from "vek/ui/model/SimpleType";
import ValidateException from "vek/ui/model/ValidateException";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import Box from "./Box";

const KeyedBox = Box.extend("test.KeyedBox", { bUseExtendedChangeDetection: true });
const entries = (names: string) => [...names].map((name) => ({ name }));

let unit = "";
SimpleType.extend("test.Amount", {
  formatValue(this: { unit?: string }, value: number) {
    if (typeof value !== "number") throw new FormatException("no amount");
    return `${value}${this.unit ?? ""}`;
  },
  parseValue(text: string) {
    if (Number.isNaN(Number.parseInt(text, 10))) throw new ParseException("no number");
    return Number.parseInt(text, 10);
  },
  validateValue(value: number) {
    if (value < 0) throw new ValidateException("too small");
  },
  _handleLocalizationChange(this: { unit?: string }) {
    this.unit = unit;
  },
});

test("bindings wait for their models and follow when these are replaced or taken away", async () => {
  const [first, second] = ["Ann", "Bo"].map((name) => new JSONModel({ user: { name } }));
  const child = new Box({ text: "{name} {other>/mark}" });
  const root = new Box({ boxes: [new Box({ objectBindings: "/user", boxes: [child] })] }).setModel(first);
  expect([child.isBound("text"), child.getBinding("text")]).toEqual([true, undefined]);

  expect(root.setModel(new JSONModel({ mark: "!" }), "other") && child.getText()).toBe("Ann !");
  expect(root.setModel(second) && child.getText()).toBe("Bo !");
  expect(first.aBindings).toEqual([]);

  root.removeAllBoxes();
  await expect.poll(() => second.aBindings).toEqual([]);
});

test("a context holds below its object, but not for another model", () => {
  const model = new JSONModel({ a: { name: "A", sub: { name: "Sub" } }, b: { name: "B" } });
  const [plain, nested, foreign] = [1, 2, 3].map(() => new Box({ text: "{name}" }));
  const root = new Box({ models: model, boxes: [plain, nested.bindObject("sub"), foreign] }).bindObject("/a");
  foreign.setModel(new JSONModel({ a: { name: "Foreign" } }));
  expect(root.texts()).toEqual(["A", "Sub", ""]);
  expect(root.bindObject("/b").texts()).toEqual(["B", "", ""]);
  expect(root.bindObject("unresolved").texts()).toEqual(["", "", ""]);
  expect(root.setBindingContext(model.getContext("/a")).unbindObject().texts()).toEqual(["A", "Sub", ""]);
});

test.each([
  ["07", "validationSuccess", 7, "7"],
  ["x", "parseError", 1, "x"],
  ["-1", "validationError", 1, "-1"],
])("entering %s fires %s up the tree", (input, eventId, stored, shown) => {
  const model = new JSONModel({ amount: 1 });
  const field = new Box({ text: { path: "/amount", type: "test.Amount" } });
  const heard = vi.fn();
  new Box({ models: model, boxes: [field] }).attachEvent(eventId, (event) => heard(event.getParameters()));
  field.setText(input);
  expect([model.getProperty("/amount"), field.getText()]).toEqual([stored, shown]);
  expect(heard).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ newValue: input, oldValue: "1" }));
});

test("a type given by name hears of a new language, and its failure empties the property but not the model", () => {
  const model = new JSONModel({ amount: 1 });
  const formatError = vi.fn();
  const box = new Box({ models: model, formatError, text: { path: "/amount", type: "test.Amount" } });
  unit = " €";
  box._handleLocalizationChange(2);
  expect(box.getText()).toBe("1 €");

  model.setProperty("/amount", "lots");
  expect([box.getText(), model.getProperty("/amount"), formatError.mock.calls.length]).toEqual(["", "lots", 1]);
  expect(() => box.bindText({ path: "/amount", type: "test.None" })).toThrow('Cannot find type "test.None" used in');
});

test("a formatter binds one way, and a one-time binding ends with its first resolved value", () => {
  const model = new JSONModel({ row: { name: "a" } });
  const box = new Box({ models: model, note: { path: "name", mode: "OneTime" }, title: "{name}" });
  box.bindText({ path: "name", mode: "TwoWay", formatter: (name) => `<${name}>` }).bindObject("/row");
  box.setText("typed");
  expect(model.getProperty("/row/name")).toBe("a");
  model.setProperty("/row/name", "b");
  expect([box.getText(), box.getNote(), box.getTitle()]).toEqual(["<b>", "a", "b"]);
});

test.each([
  ["a template", Box, {}, "abc", "cxb", "2-1"],
  ["a factory", Box, { template: undefined }, "abc", "cb", "--"],
  ["keys", KeyedBox, { key: "name" }, "abcd", "dxbay", "3-10-"],
  ["keys that repeat", KeyedBox, { key: "name" }, "aab", "baaa", "201-"],
  ["a factory's contents", KeyedBox, { template: undefined }, "abc", "cxa", "2-0"],
  ["keys and nothing in common", KeyedBox, { key: "name" }, "ab", "c", "-"],
])("rows made with %s are kept where they can be", (_, Class, more, before, after, origins) => {
  const model = new JSONModel(entries(before));
  const factory = (id: string) => new Box(id, { text: "{name}" });
  const list: Box = new Class({ models: model, boxes: { path: "/", template: factory(""), factory, ...more } });
  const old = list.getBoxes();
  model.setData(entries(after));

  const rows = list.getBoxes();
  expect(list.texts().join("")).toBe(after);
  expect(rows.map((row) => (old.includes(row) ? old.indexOf(row) : "-")).join("")).toBe(origins);
  expect(old.filter((row) => !row.bIsDestroyed && !rows.includes(row))).toEqual([]);
  expect(new Set([...old, ...rows].map((row) => row.getId())).size).toBe(new Set([...old, ...rows]).size);
});

test("without a key, a row that is being edited stays, also once its entry was read anew", () => {
  const model = new JSONModel(entries("ab"));
  const list: Box = new KeyedBox({ models: model, boxes: { path: "/", template: new Box({ text: "{name}" }) } });
  const rows = list.getBoxes();
  model.setData(entries("ab"));
  rows[0].setText("edited");
  model.setData([...entries("c"), ...model.getData()]);
  expect(list.getBoxes().slice(1)).toEqual(rows);
  expect(rows[0].bIsDestroyed).toBeUndefined();
});

test("a binding without a template is refused before the old one ends; an owned template ends with its binding", () => {
  const template = new Box({ text: "{name}" });
  const info = { path: "/", template, templateShareable: false };
  const list = new Box({ models: new JSONModel(entries("ab")), boxes: info });
  expect(() => list.bindBoxes({ path: "/" })).toThrow("Missing template or factory function for aggregation boxes of");
  expect(list.texts()).toEqual(["a", "b"]);

  expect(list.bindBoxes(info).texts()).toEqual(["a", "b"]);
  expect([list.unbindBoxes().texts(), template.bIsDestroyed]).toEqual([[], true]);
});

test("a template of undeclared ownership is marked when it is let go, and warned of when it comes back", () => {
  const warning = vi.spyOn(log, "warning").mockImplementation(() => {});
  const template = new Box();
  const list = new Box().bindBoxes("/", template).unbindBoxes();
  expect(template._vekui_candidateForDestroy).toBe(true);
  list.bindBoxes("/", template);
  expect([warning.mock.calls.length, template._vekui_candidateForDestroy]).toEqual([1, undefined]);
});

test("a clone binds anew, with its own model and a copy of an owned template, and leaves nothing behind", () => {
  const model = new JSONModel({ team: { name: "T", members: entries("ab") } });
  const boxes = { path: "m>members", template: new Box({ text: "{m>name}" }), templateShareable: false };
  const source = new Box({ text: "{m>name}", boxes }).setModel(model, "m").bindObject("m>/team");
  const clone = source.clone();
  source.destroy();
  model.setProperty("/team/members", entries("xyz"));
  expect([clone.getText(), clone.texts()]).toEqual(["T", ["x", "y", "z"]]);

  clone.destroy();
  expect(model.aBindings).toEqual([]);
});

test("objects that are given the same records each get bindings of their own", () => {
  const settings = { text: { path: "name" }, boxes: { path: "pets", template: new Box({ text: "{name}" }) } };
  const element = { path: "/person" };
  const model = new JSONModel({ person: { name: "Ada", pets: entries("ab") } });
  const boxes = [new Box(settings), new Box(settings)].map((box) => box.bindObject(element));
  for (const box of boxes) box.setModel(model);
  expect(boxes.map((box) => [box.getText(), ...box.texts()])).toEqual(Array(2).fill(["Ada", "a", "b"]));
  boxes[1].destroy();
  model.setProperty("/person", { name: "Eve", pets: entries("c") });
  expect([boxes[0].getText(), ...boxes[0].texts()]).toEqual(["Eve", "c"]);
});
