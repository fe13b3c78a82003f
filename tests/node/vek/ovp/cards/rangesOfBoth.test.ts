import rangesOfBoth from "vek/ovp/cards/generic/rangesOfBoth";
import { expect, test } from "vitest";

/** "I EQ West", "E BT 1 5" */
const read = (text: string) =>
  text.split(", ").flatMap((range) => {
    const [Sign, Option, Low, High = null] = range.split(" ");
    return Sign ? { Sign, Option, Low, High } : [];
  });
const write = (ranges: ReturnType<typeof read>) =>
  ranges.map(({ Sign, Option, Low, High }) => [Sign, Option, Low, High ?? []].flat().join(" ")).join(", ");

test.each([
  ["I EQ West, I EQ South", "I EQ South, I EQ North", "Edm.String", "I EQ South"],
  ["I EQ West", "", "Edm.String", "I EQ West"],
  ["I EQ West", "I NE South", "Edm.String", "I EQ West, E EQ South"],
  ["I EQ West", "I EQ South", "Edm.String", "I EQ West, E EQ West"],
  ["I CP W*", "I EQ West, I EQ South", "Edm.String", "I EQ West"],
  ["I GT 9", "I LE 100, I EQ 5", "Edm.Int32", "I BT 9 100, E EQ 9"],
  ["I GE 9.50", "I GT 9.5", "Edm.Decimal", "I GT 9.5"],
  ["I BT 1 5", "I BT 5 9", "Edm.Int32", "I EQ 5"],
  [
    "I BT 2026-06-01T00:00:00.000Z 2026-09-01T00:00:00.000Z",
    "I GE 2026-08-01T00:00:00",
    "Edm.DateTime",
    "I BT 2026-08-01T00:00:00 2026-09-01T00:00:00.000Z",
  ],
])("both %s and %s", (one, other, type, expected) => {
  expect(write(rangesOfBoth(read(one), read(other), type))).toBe(expected);
});
