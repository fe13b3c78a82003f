import arrangements from "vek/ovp/app/page/arrangements";
import columns from "vek/ovp/ui/easyScan/columns";
import { expect, test } from "vitest";

const manifest = ["A", "B", "C"].map((id) => ({ id, visibility: true }));

/** Hidden cards in small letters, a selected tab after its card. */
const written = (cards: { id: string; visibility: boolean; selectedKey?: number }[]) =>
  cards.map(({ id, visibility, selectedKey = "" }) => (visibility ? id : id.toLowerCase()) + selectedKey).join("");

test.each<[unknown, string]>([
  [undefined, "ABC"],
  [
    [
      { id: "B", visibility: false },
      { id: "A", visibility: true, selectedKey: 2 },
    ],
    "bA2C",
  ],
  [
    [
      { id: "X", visibility: true },
      { id: "C", visibility: true },
      { id: "C", visibility: false },
    ],
    "CAB",
  ],
  [[null, 7, { id: "B" }], "BAC"],
  ["damaged", "ABC"],
])("the stored cards %j give %s", (cards, merged) => {
  expect(written(arrangements.mergeCards(manifest, { cards }))).toBe(merged);
});

test.each<[unknown, string, string]>([
  [undefined, "AbC", "manifest manifest"],
  [{ C3: { A: { visible: false } } }, "aBC", "layrep manifest"],
  [{ C5: { A: {} }, C4: null }, "ABC", "manifest manifest layrep"],
  [{ C4: { X: { col: 1, row: 1 } } }, "AbC", "manifest manifest"],
  ["damaged", "AbC", "manifest manifest"],
])("the stored dashboard %j gives %s", (dashboardLayout, merged, sources) => {
  const own = { C3: { __ovpDBLVarSource: "manifest" }, C4: { B: { visible: false }, __ovpDBLVarSource: "manifest" } };
  const { set, cards } = arrangements.mergeDashboard(manifest, own, { dashboardLayout });
  expect([
    written(cards),
    Object.values(set)
      .map((variant) => variant.__ovpDBLVarSource)
      .join(" "),
  ]).toEqual([merged, sources]);
});

test.each([
  [703, 1, "wide"],
  [704, 2, "narrow"],
  [864, 2, "wide"],
  [3599, 5, "wide"],
  [3600, 4, "narrow"],
])("%d pixels have %d %s columns", (width, columnCount, style) => {
  expect(columns.resolutionFor(width)).toMatchObject({ columnCount, styleClass: `columns-${style}` });
});

test("in a right-to-left drag the second column lies left of the first", () => {
  const boxes = columns.boxesOf([50, 20, 30], {
    top: 8,
    left: 110,
    width: 100,
    columnStep: -110,
    rowGap: 10,
    columnCount: 2,
  });
  expect(boxes.map(({ left, top }) => [left, top])).toEqual([
    [110, 8],
    [0, 8],
    [110, 68],
  ]);
});
