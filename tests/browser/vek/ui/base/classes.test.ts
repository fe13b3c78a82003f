// biome-ignore-all lint/suspicious/noExplicitAny: these classes are declared as applications do, without types.

import DataType from "vek/ui/base/DataType";
import type { Class } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import Metadata from "vek/ui/base/Metadata";
import BaseObject from "vek/ui/base/Object";
import log from "vek.util.log";
import objects from "vek.util.objects";
import { expect, test, vi } from "vitest";

test("public methods are inherited, and the facade shows only them", () => {
  const Base: Class = BaseObject.extend("test.Base", {
    metadata: { interfaces: ["test.IShape"], publicMethods: ["_listed"] },
    open: (value: number) => value + 1,
    ...Object.fromEntries(["_listed", "_hidden", "only", "init", "initialize"].map((name) => [name, () => {}])),
  });
  const Sub = Base.extend("test.Sub", { metadata: { final: true }, open: () => 0, close() {} });
  Base.getMetadata().addPublicMethods("late");

  const object = new Sub();
  expect(Object.keys(object.getInterface())).toEqual(["_listed", "close", "initialize", "open"]);
  expect(object.getInterface()).toBe(object.getInterface());
  expect(new Base().getInterface().open(1)).toBe(2);
  expect(["test.IShape", "test.Base"].map((name) => Sub.getMetadata().isInstanceOf(name))).toEqual([true, false]);
  expect(Sub.extend).toBeUndefined();
});

test("constructors refuse a plain call, pass arguments on, may give a facade and warn of deprecation", () => {
  const warning = vi.spyOn(log, "warning").mockImplementation(() => {});
  const Base: Class = BaseObject.extend("test.Base", {
    constructor: function (this: any, ...args: unknown[]) {
      BaseObject.call(this);
      this.read = () => args;
      return args.length ? this : this.getInterface();
    },
  });
  const Old = Base.extend("test.Old", { metadata: { deprecated: true } });

  expect(() => (BaseObject as any)()).toThrow('Cannot instantiate object: "new" is missing!');
  expect(new Base()).not.toBeInstanceOf(Base);
  expect(new Old(1, 2).read()).toEqual([1, 2]);
  expect(warning).toHaveBeenCalledExactlyOnceWith("Usage of deprecated class: test.Old");
});

test("an existing constructor can be described afterwards", () => {
  expect(() => new Metadata("test.Missing")).toThrow("constructor for class test.Missing must have been declared");
  objects.setObject("test.Legacy", class {});
  const metadata = BaseObject.defineClass("test.Legacy", { baseType: "vek.ui.base.Object" });
  expect(metadata.getParent()).toBe(BaseObject.getMetadata());
  expect(metadata.getClass().extend("test.Heir").getMetadata().getParent()).toBe(metadata);
});

test("a firing reaches those who listened when it began, and a one-time handler only once", () => {
  const provider = new EventProvider();
  const calls: unknown[] = [];
  const late = () => calls.push("late");
  provider.attachEventOnce("tick", () => provider.fireEvent("tick").attachEvent("tick", late));
  provider.attachEventOnce("tick", "data", (_, data) => calls.push(data));
  provider.fireEvent("tick");
  expect(calls).toEqual(["data"]);

  expect(provider.detachEvent("tick", late, {}).hasListeners("tick")).toBe(true);
  expect(provider.detachEvent("tick", late).hasListeners("tick")).toBe(false);
});

test.each([
  ["int", "12px", 12, [1, Infinity], [1.5, NaN, "1"]],
  ["boolean", "TRUE", false, [true], [0]],
  ["object", "", null, [null, {}, () => {}], ["{}"]],
  ["int[]", "1,2", [1, 2], [null, []], [[1.5], 1]],
  ["test.Size", "Small", "S", ["S", "B"], ["Small", "constructor"]],
  ["test.Code", "x1", "x1", ["x"], [1, "y"]],
])("the data type %s parses and checks", (name, text, parsed, valid, invalid) => {
  const isValid = (value: string) => value.startsWith("x");
  objects.setObject("test.Size", { Small: "S", Big: "B" });
  objects.setObject("test.Code", DataType.createType("test.Code", { isValid }, DataType.getType("string")));
  const type = DataType.getType(name) as DataType;
  expect(type.parseValue(text)).toEqual(parsed);
  expect([...valid, ...invalid].filter((value) => type.isValid?.(value))).toEqual(valid);
});
