import filters from "vek/ovp/cards/annotations/filters";
import type { CardProperties } from "vek/ovp/cards/annotations/vocabulary";
import sizes from "vek/ovp/cards/linklist/sizes";
import barLength from "vek/ovp/cards/list/barLength";
import { expect, test } from "vitest";

test.each([
  [
    [10, 50, 100],
    [10, 50, 100],
  ],
  [
    ["0.3", "100.00"],
    [0.5, 100],
  ],
  [
    ["-50", "0", "50"],
    [0.5, 50, 100],
  ],
  [
    [0, 0],
    [0.5, 0.5],
  ],
  [
    [null, 8],
    [0.5, 100],
  ],
])("the values %j get bars of %j percent", (values, lengths) => {
  expect(values.map((value) => barLength.among(value, values))).toEqual(lengths);
});

test.each<[Partial<CardProperties>, number | undefined]>([
  [{ listFlavor: "grid", cardLayout: { items: 5 } }, 5],
  [{ listFlavor: "standard", densityStyle: "cozy", cardLayout: { rowSpan: 2, colSpan: 3 } }, 12],
  [{ listFlavor: "standard", densityStyle: "compact", cardLayout: { rowSpan: 2, colSpan: 3 } }, 15],
  [{ listFlavor: "carousel", cardLayout: { rowSpan: 2, colSpan: 3 } }, 10],
  [{ listFlavor: "grid", cardLayout: { rowSpan: 2, colSpan: 3 } }, 12],
  [{ listFlavor: "standard", cardLayout: { rowSpan: 2, colSpan: 3, autoSpan: true } }, undefined],
])("a link list with %j first reads %s entries", (card, length) => {
  expect(sizes.firstLength(card)).toBe(length);
});

test("an exclusion that no filter can express is refused, not dropped", () => {
  expect(() => filters.forBinding([{ path: "Name", operator: "Contains", value1: "a", sign: "E" }])).toThrow("Name");
});
