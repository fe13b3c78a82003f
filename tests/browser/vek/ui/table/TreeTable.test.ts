/*
 * Puts a tree table over JSON data in a browser page and checks how nodes open and close, what
 * becomes of the selection meanwhile, and how a filter works. Nested node() calls make the data,
 * showTree() binds it to a table of five rows, and each test compares the texts that seen() reads
 * from the page. No service is involved, so results are read right after a call, without polling.
 */
import JSONModel from "vek/ui/model/json/JSONModel";
import TreeTable from "vek/ui/table/TreeTable";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../../show";
import { cellAt, column, focused, rowNodes, seen } from "./grid";

const node = (name: string, ...children: object[]) => ({ name, children });

function showTree(...children: object[]): TreeTable {
  const rows = { path: "/", parameters: { arrayNames: ["children"] } };
  const columns = [column("name", { filterProperty: "name" }), column("name")];
  const table = new TreeTable({ visibleRowCount: 5, selectionMode: "Multi", columns, rows });
  return show(table.setModel(new JSONModel({ children })));
}

test("pointer and keys open and close nodes, and the selection stays with its node", async () => {
  const table = showTree(node("A", node("A1", node("A1x"))), node("B"));
  const toggles: unknown[] = [];
  table.attachToggleOpenState((event) =>
    toggles.push([event.getParameter("rowIndex"), event.getParameter("expanded")]),
  );
  // While A is closed, index 1 is B. Opening A puts A1 above it, so the same selection then reads
  // as index 2.
  table.setSelectedIndex(1);
  await userEvent.click(cellAt(table, 0, 0).querySelector(".vekUiTableTreeIcon") as Element);
  expect([seen(table), table.getSelectedIndices()]).toEqual(["A A1 B - -", [2]]);
  // The first right arrow opens A1, the second toggles nothing. The header counts as row 1, so
  // "3/2" is still A1, and the up arrow then leads to A, which "-" closes.
  await userEvent.keyboard("{ArrowDown}{ArrowRight}{ArrowRight}");
  expect([seen(table), focused()]).toEqual(["A A1 A1x B -", "3/2"]);
  expect(
    rowNodes(table)
      .map((row) => `${row.ariaLevel} ${row.ariaExpanded}`)
      .slice(0, 4),
  ).toEqual(["1 true", "2 true", "3 null", "1 null"]);
  await userEvent.keyboard("{ArrowUp}-");
  expect([seen(table), toggles]).toEqual([
    "A B - - -",
    [
      [0, true],
      [1, true],
      [0, false],
    ],
  ]);
});

test("the selection does not pass to a node that takes the place of its own", () => {
  const table = showTree(node("A"), node("B"), node("C")).addSelectionInterval(0, 1);
  const model = table.getModel<JSONModel>() as JSONModel;
  // Without A, B moves from index 1 to 0 and C to 1. Were the indices kept, C would be selected.
  model.setProperty("/children", model.getProperty("/children").slice(1));
  expect([seen(table), table.getSelectedIndices()]).toEqual(["B C - - -", [0]]);
});

test("what is selected in a branch stays so while the branch is closed, and ends with its record", () => {
  const table = showTree(node("A", node("A1"), node("A2")), node("B"))
    .expand(0)
    .addSelectionInterval(2, 2);
  const selected = () => table.getSelectedContexts().map((context) => context.getProperty("name"));
  expect([seen(table.collapse(0)), table.getSelectedIndices(), selected()]).toEqual(["A B - - -", [], ["A2"]]);
  expect([seen(table.expand(0)), table.getSelectedIndices()]).toEqual(["A A1 A2 B -", [2]]);
  // A is closed here, so A2 has to lose its selection without a row that could show it.
  (table.collapse(0).getModel() as JSONModel).setProperty("/children/0/children", []);
  expect([seen(table), selected()]).toEqual(["A B - - -", []]);
});

test("levels open down to a depth, and all close, hidden ones too", () => {
  const table = showTree(node("A", node("A1", node("A1x", node("A1x!")))), node("B"));
  expect(seen(table.expandToLevel(1))).toBe("A A1 A1x B -");
  // Row 2 is A1x. After collapseAll() A1 must be closed although it was hidden then, or opening A
  // would show A1x, too.
  expect(seen(table.expand(2).collapse(0).collapseAll().expand(0))).toBe("A A1 B - -");
  expect(seen(table.expand(1))).toBe("A A1 A1x B -");
});

test("a filter finds nodes beyond the model's size limit", () => {
  const table = showTree(...Array.from({ length: 300 }, (_, index) => node(`n${index}`)));
  table.filter(table.getColumns()[0], "n250");
  expect(seen(table)).toBe("n250 - - - -");
});
