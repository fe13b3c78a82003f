import ManagedObject from "vek/ui/base/ManagedObject";
import stash from "vek/ui/base/stash";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import Box from "./Box";

const boxes = (...texts: string[]) => texts.map((text) => new Box({ text }));

test("properties have defaults, convert what they can and announce real changes only", () => {
  const box = new Box("box");
  const changes: unknown[] = [];
  box.attachEvent("_change", (event) => changes.push(event.getParameter("newValue")));
  box.getTags().push("not kept");
  expect([box.getText(), box.getNote(), box.getCount(), box.getTags()]).toEqual(["", null, 0, []]);

  box.setProperty("text", 5).setText("5").setProperty("tags", "a,b", true).setTags(["a", "b"]).setText(null);
  expect(changes).toEqual(["5", ["a", "b"], ""]);
  expect(box.invalidations).toBe(2);
  expect(() => box.setCount(1.5)).toThrow(
    '"1.5" is of type number, expected int for property "count" of ManagedObject test.Box#box',
  );
});

test("settings build a tree from records, and a view may map their ids", () => {
  const listener = { close: vi.fn((event) => event.preventDefault()) };
  const described = {
    Type: "test.Box",
    id: "root",
    boxes: [{ id: "first", text: "\\{a\\}" }, null, boxes("b")],
    title: "Title",
    labels: ["x", "y"],
    close: [listener.close, listener],
  };
  const root: Box = ManagedObject.runWithPreprocessors(() => ManagedObject.create(described), {
    id: (id) => `v--${id}`,
  });

  expect([root.getId(), root.getBoxes()[0].getId()]).toEqual(["v--root", "v--first"]);
  expect([root.texts(), root.getTitle(), root.getLabels()]).toEqual([["{a}", "b"], "Title", ["x", "y"]]);
  expect(root.fireClose()).toBe(false);
  expect(listener.close.mock.contexts).toEqual([listener]);
  expect(() => new Box('a"b')).toThrow("is not a valid ID");
});

test("a failed construction frees its id", () => {
  const deregister = vi.fn();
  const Registered = Box.extend("test.Registered", { deregister });
  // @ts-expect-error: no number
  expect(() => new Registered({ count: "many" })).toThrow();
  expect(deregister).toHaveBeenCalledOnce();
});

test("a refused child changes nothing", () => {
  const box = new Box("box", { boxes: boxes("a"), title: new Box() });
  const before = box.findAggregatedObjects();
  const dead = new Box("dead");
  dead.destroy();
  const refusals: [() => unknown, string][] = [
    [() => box.addAggregation("nope", new Box()), 'Aggregation "nope" does not exist in'],
    [() => box.setAggregation("boxes", new Box()), "used with wrong cardinality (declared as 0..n)"],
    [() => box.setAggregation("title", 5), '"5" is not valid for aggregation "title" of'],
    [() => box.insertBox(dead, 0), "The object with ID dead was destroyed and cannot be used anymore."],
    [() => box.setTitle(dead), "was destroyed"],
  ];
  for (const [change, message] of refusals) expect(change).toThrow(message);
  expect(box.findAggregatedObjects(false, (child) => child.getParent() === box)).toEqual(before);
});

test("what a class writes into its maps by itself is its own", () => {
  const [box, other] = boxes("box", "other");
  box.mAggregations.title = "written";
  box.mSkipPropagation.boxes = true;
  expect([box.getTitle(), other.getTitle(), other.mSkipPropagation]).toEqual(["written", null, {}]);
});

test.each([
  [0, 2, "bca", false],
  [2, 0, "cab", false],
  [1, 1, "abc", false],
  [0, 3, "bca", false],
  [0, 7, "bca", true],
  [1, -1, "bac", true],
])("inserting child %i again at %i gives %s", (child, index, expected, warns) => {
  const warning = vi.spyOn(log, "warning").mockImplementation(() => {});
  const box = new Box({ boxes: boxes("a", "b", "c") });
  box.insertBox(box.getBoxes()[child], index);
  expect(box.texts().join("")).toBe(expected);
  expect(box.getBoxes().every((entry) => entry.getParent() === box)).toBe(true);
  expect(warning.mock.calls.length > 0).toBe(warns);
});

test("moving and destroying children is announced, and invalidates unless suppressed above", () => {
  const [root, from, to, a, b] = boxes("root", "from", "to", "a", "b");
  root.addBox(from.addBox(a)).addBox(to.addBox(b));
  const heard: string[] = [];
  for (const parent of [from, to]) {
    parent.invalidations = 0;
    parent._attachModifyAggregation("boxes", null, ({ mParameters: { type, object } }) =>
      heard.push(`${parent.getText()} ${type} ${object.getText()}`),
    );
  }
  to.addAggregation("boxes", a, true);
  expect([from.invalidations > 0, to.invalidations]).toEqual([true, 0]);

  root.destroyAggregation("boxes", true);
  expect(heard).toEqual(["from remove a", "to insert a", "to remove a", "to remove b"]);
  expect([to.invalidations, root.iSuppressInvalidate]).toEqual([0, 0]);
});

test("a destroyed object takes its children and placeholders along and leaves only its own place", () => {
  const [parent, child, inner, title, guest] = boxes("parent", "child", "inner", "title", "guest");
  const placeholder = { sParentId: child.getId(), clone: vi.fn(), destroy: vi.fn(() => stash.remove(placeholder)) };
  stash.add(placeholder);
  parent.addBox(child.setAggregation("_inner", inner)).setTitle(title);
  child.destroy();
  guest.setParent(parent, "title").destroy();

  expect([inner.bIsDestroyed, parent.getBoxes(), parent.getTitle()]).toEqual([true, [], title]);
  expect(placeholder.destroy).toHaveBeenCalledOnce();
});

test("a clone copies values as they are, public children, references and listeners", () => {
  const close = vi.fn();
  const file = { path: "/no/binding" };
  const source = new Box("source", { boxes: [new Box("child")], friend: "child", labels: ["outside"], close });
  source.setText("{a} \\{").setTitle("{b}").setValue(file).setAggregation("_inner", new Box());
  const clone = source.clone("x");
  source.detachClose(close);
  clone.fireClose();

  expect([clone.getText(), clone.getTitle(), clone.getValue()]).toEqual(["{a} \\{", "{b}", { path: "/no/binding" }]);
  expect(clone.findAggregatedObjects(true).map((child) => child.getId())).toEqual(["child-x"]);
  expect([clone.getId(), clone.getFriend(), clone.getLabels()]).toEqual(["source-x", "child-x", ["outside"]]);
  expect(close).toHaveBeenCalledOnce();
  expect(source.clone("y", undefined, {}).getBoxes()).toEqual([]);
});
