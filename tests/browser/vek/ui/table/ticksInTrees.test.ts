// biome-ignore-all lint/suspicious/noExplicitAny: trees and their grids are asked alike.
import StandardTreeItem from "vek/m/StandardTreeItem";
import Tree from "vek/m/Tree";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type Model from "vek/ui/model/Model";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import TreeTable from "vek/ui/table/TreeTable";
import { expect, test } from "vitest";
import { startService } from "../../../../odata/client";
import { draw, own, show } from "../../../show";
import { column } from "./grid";

/**
 * Each case names one tree: the binding path, the property that is shown and filtered, and in done
 * the absolute path of the name that is later overwritten. In the JSON case done points to "b",
 * the first child of "a", which is row 1 once "a" is open.
 */
const CASES = {
  JSON: { path: "/", name: "name", done: "/nodes/0/nodes/0/name", read: ["a", "b", "c", "d"] },
  // Without counts of descendants, a tree is read level by level.
  plan: { path: "/Resources", name: "name", done: "/Resources('M00')/name", read: ["Machining", "Lathe 1"] },
  v2: { path: "/Categories", name: "Name", done: "/Categories(1)/Name", read: ["A", "A1"] },
};

test.each([
  ["JSON", "Tree"],
  ["plan", "Tree"],
  ["v2", "Tree"],
  ["JSON", "TreeTable"],
  ["plan", "TreeTable"],
  ["v2", "TreeTable"],
] as const)(
  "what users have closed, so that a filter takes it out of a tree, isn't selected any more: %s, %s",
  async (kind, control) => {
    const { path, name, done } = CASES[kind];
    const model: Model =
      kind === "JSON"
        ? new JSONModel({ nodes: [{ name: "a", nodes: [{ name: "b" }, { name: "c" }] }, { name: "d" }] })
        : own(new ODataModel(startService(kind).url, { useBatch: false, defaultBindingMode: "TwoWay" }));
    // Names starting with a letter sort after "9" and pass. The "0" written later sorts before it,
    // so that one write is enough to drop a node.
    const filters = [new Filter(name, "GT", "9")];
    // With no level expanded, only the roots are rows at first: "a" and "d" for JSON, hence the
    // length of 2 below.
    const info = { path, filters, parameters: { numberOfExpandedLevels: 0 } };
    const tree =
      control === "Tree"
        ? new Tree({ mode: "MultiSelect", items: { ...info, template: new StandardTreeItem({ title: `{${name}}` }) } })
        : new TreeTable({ visibleRowCount: 6, columns: [column(name)], rows: info });
    show(tree.setModel(model));
    const binding = () => tree.getBinding(control === "Tree" ? "items" : "rows") as any;
    // A row can be counted before its context is there, hence the optional call.
    const names = () =>
      Array.from({ length: binding().getLength() }, (_, row) => binding().getContextByIndex(row)?.getProperty(name));
    await expect.poll(() => names().length).toBe(2);
    binding().expand(0);
    // Opening row 0 adds its two children; for JSON the rows are now a, b, c, d.
    await expect.poll(() => names().length).toBe(4);
    draw();
    if (tree instanceof Tree) tree.getItems()[1].setSelected(true);
    else tree.addSelectionInterval(1, 1);
    // Without this check, the final expectation of no selection would also pass if nothing had
    // ever been selected.
    expect(tree.getSelectedContexts(true)).toHaveLength(1);
    (model as any).setProperty(done, "0");
    if (model instanceof ODataModel) {
      // The OData model holds the new name as a pending change. It has to reach the service before
      // the refresh, or the filter would be applied to the old name.
      await new Promise((success, error) => model.submitChanges({ success, error }));
      binding().refresh();
    }
    // Four rows less the one filtered out.
    await expect.poll(() => names()).toHaveLength(3);
    draw();
    expect(tree.getSelectedContexts(true)).toHaveLength(0);
  },
);

test("who renames a ticked part and closes its branch hands it on, too", () => {
  const model = new JSONModel({ nodes: [{ name: "a", nodes: [{ name: "b" }] }] });
  // One expanded level shows "b" as row 1 from the start, so it can be selected without expanding
  // first.
  const parameters = { numberOfExpandedLevels: 1 };
  const rows = { path: "/", filters: [new Filter("name", "GT", "9")], parameters };
  const tree = show(new TreeTable({ visibleRowCount: 3, columns: [column("name")], rows }).setModel(model));
  tree.addSelectionInterval(1, 1);
  // "renamed" still passes the filter, so here only the collapse takes the row away.
  model.setProperty("/nodes/0/nodes/0/name", "renamed");
  draw();
  tree.collapse(0);
  // The selected context outlives its row, and its name is read from the model now, so it gives
  // the new value.
  expect(tree.getSelectedContexts().map((context) => context.getProperty("name"))).toEqual(["renamed"]);
});
