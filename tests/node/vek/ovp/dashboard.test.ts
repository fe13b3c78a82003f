import mergeDashboards from "vek/ovp/app/page/mergeDashboards";
import DashboardLayoutModel from "vek/ovp/ui/DashboardLayoutModel";
import grids, { type GridCard, type LayoutVariant } from "vek/ovp/ui/dashboard/grid";
import metrics from "vek/ovp/ui/dashboard/metrics";
import { describe, expect, test } from "vitest";

// A grid is drawn as its rows, with "/" between them: a letter for each cell of a card, a dot for a free one.

function variantOf(picture: string): LayoutVariant {
  const entries: Record<string, { col: number; row: number; colSpan: number; rowSpan: number }> = {};
  for (const [y, row] of picture.split("/").entries()) {
    for (const [x, id] of [...row].entries()) {
      if (id === ".") continue;
      entries[id] ??= { col: x + 1, row: y + 1, colSpan: 1, rowSpan: 1 };
      Object.assign(entries[id], { colSpan: x + 2 - entries[id].col, rowSpan: y + 2 - entries[id].row });
    }
  }
  return entries;
}

function pictureOf(model: DashboardLayoutModel): string {
  const cell = (x: number, y: number) =>
    model
      .getCardsByGrid({ x1: x, y1: y, x2: x, y2: y })
      .map(({ id }) => id)
      .join("+") || ".";
  const row = (y: number) => Array.from({ length: model.iColCount }, (_, x) => cell(x + 1, y)).join("");
  return Array.from({ length: grids.lastRow(model.aCards) }, (_, y) => row(y + 1)).join("/");
}

function build(columns: number, cards: (string | Partial<GridCard>)[], dashboardLayout?: object): DashboardLayoutModel {
  const data = {
    "/cards": cards.map((card) => (typeof card === "string" ? { id: card } : card)),
    "/dashboardLayout": dashboardLayout,
  };
  const model = new DashboardLayoutModel({ getProperty: (path) => data[path as keyof typeof data] });
  model.getCards(columns);
  return model;
}

function draw(picture: string): DashboardLayoutModel {
  const columns = picture.split("/")[0].length;
  const variant = variantOf(picture);
  return build(columns, Object.keys(variant).sort(), { [`C${columns}`]: variant });
}

const sized = (id: string, cols: number, rows: number) => ({ id, settings: { defaultSpan: { cols, rows } } });

describe("building", () => {
  test.each<[string, number, (string | Partial<GridCard>)[], object | undefined, string]>([
    [
      "in reading order, below the tallest stack",
      3,
      [sized("A", 1, 2), sized("B", 2, 1), sized("C", 1, 1), sized("D", 2, 1)],
      undefined,
      "ABB/ADD/C..",
    ],
    [
      "by sequence position, where 0 is none",
      3,
      [
        { id: "A", sequencePos: 0 },
        { id: "B", sequencePos: 2 },
        { id: "C", sequencePos: 1 },
      ],
      undefined,
      "CBA",
    ],
    ["no wider than the grid", 2, ["A", sized("B", 5, 1)], undefined, "A./BB"],
    ["by a variant with a free key", 2, ["A", "B"], { "col2.5": variantOf("BA"), C3: null }, "BA"],
    [
      "with the spans of the nearest smaller variant",
      4,
      ["A", "B"],
      { C1: variantOf("A/B"), C3: variantOf("BAA"), C5: variantOf("BBBBA") },
      "AAB.",
    ],
    ["with the spans of the first variant", 2, ["A", "B"], { wide: variantOf("BAA"), C5: variantOf("BBBBA") }, "AA/B."],
    ["without a hidden card's cells", 2, ["A", "B"], { C3: { A: { colSpan: 2, rowSpan: 2, visible: false } } }, "B."],
    ["an unlisted card at the end", 2, ["A", "B", "C"], { C2: variantOf("BC/.C") }, "BC/.C/A."],
    ["what lies outside at the end", 2, ["A", "B", "C"], { C2: variantOf("C.A/.BB") }, "C./A./BB"],
    ["the later of two tenants at the end", 2, ["A", "B"], { C2: { ...variantOf("AA"), ...variantOf(".B") } }, "AA/B."],
    [
      "from a damaged variant",
      2,
      ["A", "B", "id"],
      { C2: { A: { col: "x", row: -3, colSpan: {} }, B: 7 } },
      "A./B./id.",
    ],
  ])("%s", (_title, columns, cards, layouts, picture) => {
    expect(pictureOf(build(columns, cards, layouts))).toBe(picture);
  });

  test("each column count keeps its own variant, and a reset goes back to the manifest's", () => {
    const model = draw("AB./CC.");
    model.moveCardToGrid("A", { column: 3, row: 1 });
    model.getCards(2);
    expect(pictureOf(model)).toBe("A./CC/B.");
    model.getCards(3);
    expect(pictureOf(model)).toBe(".BA/CC.");
    expect(model.getLayoutVariants4Pers()).toMatchObject({
      C2: { __ovpDBLVarSource: "auto", __ovpDBLVarId: "C2" },
      C3: { __ovpDBLVarSource: "manifest", A: { col: 3, row: 1, colSpan: 1, rowSpan: 1, visible: true } },
    });
    model._readVariants();
    model.build(3);
    expect([pictureOf(model), Object.keys(model.getLayoutVariants4Pers())]).toEqual(["AB./CC.", ["C3"]]);
  });

  test("a hidden card leaves every variant, and comes back at the end", () => {
    const model = build(2, ["A", "B"], { C2: variantOf("AB/A."), C3: variantOf("A.B") });
    model.updateCardVisibility([{ id: "A", visibility: false }]);
    expect([pictureOf(model), model.getCardByGridPos({ column: 0, row: 1 })]).toEqual([".B", undefined]);
    model.updateCardVisibility([{ id: "A", visibility: true }]);
    expect(pictureOf(model)).toBe(".B/A./A.");
    model.getCards(3);
    expect(pictureOf(model)).toBe("..B/A..");
  });
});

describe("changing", () => {
  test.each([
    ["AB.", "A", 3, 1, false, ".BA"],
    ["AB.", "A", 0, 1, false, "AB."],
    ["AAB", "A", 3, 2, false, "AAB"],
    ["A./../B.", "A", 2, 9, false, "B./../.A"],
    ["ABBC./.BB..", "A", 2, 1, true, ".ABBC/..BB."],
    ["ABBC./.BB..", "A", 2, 1, false, ".A.C./.BB../.BB.."],
    ["AB.C.", "A", 2, 1, true, ".ABC."],
    ["ABC/..D", "A", 2, 1, true, ".AB/..C/..D"],
    ["ABC/..C", "A", 2, 1, true, ".AB/..C/..C"],
    ["AB./.CC/..D", "A", 2, 1, false, ".A./.B./.CC/..D"],
  ])("%s: %s to column %d, row %d, pushing sideways %s", (before, id, column, row, isSideways, after) => {
    const model = draw(before);
    model.moveCardToGrid(id, { column, row }, isSideways);
    expect(pictureOf(model)).toBe(after);
    model.undoLastChange();
    expect(pictureOf(model)).toBe(before);
  });

  test.each([
    ["A/B/./C", 1, 3, "A/A/A/B/C"],
    ["AB.", 2, 1, "AAB"],
    ["AB", 2, 1, "AA/.B"],
    ["AB", 2, 2, "AA/AA/.B"],
    ["AAB/AA./AA./C..", 1, 1, "A.B/.../C.."],
    [".A", 3, 0, ".A"],
  ])("%s: A to %d by %d", (before, colSpan, rowSpan, after) => {
    const model = draw(before);
    model.resizeCard("A", { colSpan, rowSpan });
    expect(pictureOf(model)).toBe(after);
  });

  test("only a real resize by the user ends the auto span", () => {
    const model = build(2, ["A"]);
    const resize = (rowSpan: number, isManual: boolean) =>
      model.resizeCard("A", { colSpan: 1, rowSpan }, isManual).resizeCard?.dashboardLayout.autoSpan;
    expect([resize(2, false), resize(2, true), resize(3, true)]).toEqual([true, true, false]);
  });

  test("hardly any change of a crowded grid has to be taken back, and taking it back mends the grid", () => {
    let seed = 1;
    const upTo = (most: number) => {
      seed = (seed * 48271) % 2147483647;
      return (seed % most) + 1;
    };
    const model = build(
      4,
      [..."ABCDEFGH"].map((id) => sized(id, upTo(2), upTo(4))),
    );
    let undone = 0;
    for (let round = 0; round < 2000; round++) {
      const id = "ABCDEFGH"[upTo(8) - 1];
      if (round % 2) model.moveCardToGrid(id, { column: upTo(4), row: upTo(10) }, upTo(2) === 1);
      else model.resizeCard(id, { colSpan: upTo(3), rowSpan: upTo(4) }, true);
      if (model.validateGrid()) continue;
      undone++;
      model.undoLastChange();
      expect(model.validateGrid()).toBe(true);
    }
    expect(undone).toBeLessThan(20);
  });
});

describe("pixels", () => {
  test.each([
    [312, true, 0, 296, 1],
    [1016, true, 8, 1000, 3],
    [1016, false, 8, 1008, 3],
    [1017, true, 40, 977, 3],
    [1900, true, 40, 1860, 5],
  ])("%d wide beside a margin of 8, on a desktop %s", (width, isDesktop, marginPx, contentWidthPx, colCount) => {
    expect(metrics.measure(width, 8, 16, isDesktop)).toMatchObject({ marginPx, contentWidthPx, colCount });
  });

  const data = { ...metrics.measure(0, 0, 16, false), colCount: 4, colWidthPx: 100, rowHeightPx: 100 };

  test.each([
    ["level with a card", 90, 0, { left: 100, top: 0 }, "B", true],
    ["a little above its cell", 0, 190, { left: 0, top: 200 }, "", true],
    ["well above its cell", 0, 180, { left: 0, top: 200 }, "", false],
    ["below the top of a card", 100, 80, { left: 100, top: 100 }, "B", true],
    ["over the last edge", 390, -300, { left: 200, top: 0 }, "B", false],
  ])("a card dropped %s", (_title, left, top, cellPos, ids, pushHorizontal) => {
    const model = draw("AAB./..B.");
    const drop = metrics.simulateDrop(data, { cards: model.aCards, columns: 4 }, model.getCardById("A"), { left, top });
    expect({ ...drop, covered: drop.covered.map(({ id }) => id).join("") }).toEqual({
      cellPos,
      covered: ids,
      pushHorizontal,
    });
  });

  test.each([
    ["list", 140, 20, 1, 3],
    ["list", 900, 460, 3, 5],
    ["charts.analytical", -50, 20, 1, 4],
    ["linklist", 160, 40, 2, 0],
    ["linklist", 160, -400, 2, 0],
  ])("a %s card in the second column, drawn out to %d by %d", (kind, width, height, colSpan, rowSpan) => {
    const card = { ...(draw(".A..").getCardById("A") as GridCard), template: `vek.ovp.cards.${kind}` };
    expect(metrics.snapSize(data, card, width, height)).toEqual({ colSpan, rowSpan });
  });
});

test.each([
  ["own move", "ab./c..", "ba./c..", "ab./c..", "ba./c.."],
  ["their move", "ab./c..", "ab./c..", "ba./c..", "ba./c.."],
  ["both move", "ab./c..", "ba./c..", "a.b/c..", "ba./c.."],
  ["own move, they hide", "ab./c..", "ba./c..", "ab./...", "ba."],
  ["own hiding, they move", "ab./c..", "a../c..", "ba./c..", ".a./c.."],
  ["own move, they widen", "ab./c..", "b.a/c..", "ab./cc.", "b.a/cc."],
  ["own widening pushes, they move", "abc", "aabc", "cba", "aabc"],
  ["own hiding, they show", "ab.", "a..", "ab./c..", "a../c.."],
])("dashboards in two windows: %s", (_, ...pictures) => {
  const ids = [...new Set(pictures.join("").replace(/[./]/g, ""))];
  const [former, own, theirs] = pictures.map((picture) => {
    const hidden = ids.map((id) => [id, { colSpan: 1, rowSpan: 1, visible: false }]);
    return { C4: { ...Object.fromEntries(hidden), ...variantOf(picture) } };
  });
  const merged = build(4, ids, mergeDashboards(former, own, theirs));
  expect(pictureOf(merged)).toBe(pictures[3].replace(/[^/]+/g, (row) => row.padEnd(4, ".")));
});
