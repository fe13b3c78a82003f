import Version from "vek.util.Version";
import script, { type DiffStep } from "vek.util.script";
import { describe, expect, test } from "vitest";

const nested = (depth: number): unknown => (depth ? { inner: nested(depth - 1) } : 1);

test.each<[unknown, unknown, number | boolean | undefined, boolean]>([
  [{ a: [1, new Date(5)] }, { a: [1, new Date(5)] }, undefined, true],
  [new Date(5), new Date(6), undefined, false],
  [1, "1", undefined, false],
  [{}, [], undefined, false],
  [{ a: undefined }, { a: undefined }, undefined, true],
  [{ a: 1 }, { a: 1, b: 2 }, undefined, false],
  [{ a: [1] }, { a: [1, 2], b: 2 }, true, true],
  [[1, 2], [1], true, false],
  [nested(11), nested(11), undefined, false],
  [nested(11), nested(11), 20, true],
])("equal(%j, %j, %j) is %j", (a, b, option, expected) => {
  expect(script.equal(a, b, option)).toBe(expected);
});

describe.each(["arraySymbolDiff", "arrayDiff"] as const)("%s", (name) => {
  const stepsFor = (from: string, to: string) => script[name]([...from], [...to]);
  const asText = (steps: DiffStep[]) => steps.map(({ type, index }) => `${type} ${index}`).join(", ");

  test.each([
    ["ABC", "ABC", ""],
    ["ABC", "AC", "delete 1"],
    ["AB", "BA", "insert 0, delete 2"],
    ["", "AB", "insert 0, insert 1"],
    ["AB", "", "delete 0, delete 0"],
    ["XAAY", "XAAZY", "insert 3"],
  ])("%s becomes %s by: %s", (from, to, expected) => {
    expect(asText(stepsFor(from, to))).toBe(expected);
  });

  test("the steps lead to the new list, for all short lists", () => {
    const lists = [""];
    for (const list of lists) if (list.length < 4) lists.push(...[..."ABCD"].map((entry) => list + entry));
    const leadsAstray = (from: string, to: string) => {
      const list = [...from];
      for (const { type, index } of stepsFor(from, to)) {
        if (type === "insert") list.splice(index, 0, to[index]);
        else list.splice(index, 1);
      }
      return list.join("") !== to;
    };
    expect(lists.flatMap((from) => lists.filter((to) => leadsAstray(from, to)).map((to) => [from, to]))).toEqual([]);
  });
});

test("texts with the same hash code are different entries", () => {
  expect(script.arraySymbolDiff(["Aa"], ["BB"])).toHaveLength(2);
});

test("query parameters", () => {
  const parameters = script.getUriParameters("page?a=1&a=x%20y+z&b&=5&constructor=c=d#e=1");
  expect(["a", "b", "constructor", "e"].map((name) => parameters.get(name))).toEqual(["1", null, "c", null]);
  expect(parameters.get("a", true)).toEqual(["1", "x y z"]);
  expect(() => script.getUriParameters("?a=%")).toThrow(URIError);
});

test("a deep merge shares nothing with its sources and leaves prototypes alone", () => {
  const source = JSON.parse('{"a": {"list": [{}]}, "__proto__": {"x": 1}, "constructor": {"prototype": {"x": 1}}}');
  const merged = script.deepExtend({ a: { kept: true } }, source);
  expect(merged.a).toEqual({ kept: true, list: [{}] });
  expect(merged.a.list[0]).not.toBe(source.a.list[0]);
  expect("x" in merged).toBe(false);
});

test("versions compare by number, with and without new", () => {
  const sorted = ["1.16", "1.9.2", "2", "1.9.10"].sort((a, b) => new Version(a).compareTo(Version(b)));
  expect(sorted).toEqual(["1.9.2", "1.9.10", "1.16", "2"]);
  expect(`${Version("1.42.7-SNAPSHOT")}`).toBe("1.42.7-SNAPSHOT");
});
