import type Context from "vek/ui/model/Context";
import FlatTree, { type FlatNode } from "vek/ui/model/odata/tree/FlatTree";
import NodeSelection from "vek/ui/model/odata/tree/NodeSelection";
import { expect, test } from "vitest";

// "A:2" is expanded in the server's list and has two descendants there, "B+" is collapsed, "C" a leaf.
function page(text: string) {
  return text.split(" ").map((node) => {
    const [key, magnitude] = node.replace("+", "").split(":");
    const drillState = magnitude ? "expanded" : node.endsWith("+") ? "collapsed" : "leaf";
    return { key, drillState, magnitude: Number(magnitude ?? 0), level: 0, context: {} as Context };
  });
}

function read(list: string, start = 0, total = start + page(list).length) {
  const tree = new FlatTree();
  tree.nodes.length = total;
  tree.addPage(start, page(list));
  const at = (key: string) => tree.getAll().find((node) => node.key === key) as FlatNode;
  const rows = () =>
    tree
      .getRows()
      .map((_, row) => tree.nodeAt(row)?.key ?? "?")
      .join(" ");
  return { tree, at, rows };
}

test("rows follow what is expanded, and tell which pages are missing", () => {
  const { tree, at, rows } = read("A:3 A1:1 A1x A2+ B+", 1, 7);
  expect([rows(), [...tree.getGaps(0, 7)]]).toEqual(["? A A1 A1x A2 B ?", [[undefined, [0, 6]]]]);
  tree.turn(at("A1"), false);
  tree.turn(at("A2"), true);
  tree.addChildren(at("A2"), 0, page("c+ d"), 4);
  expect(rows()).toBe("? A A1 A2 c d ? ? B ?");
  expect([...tree.getGaps(4, 9)]).toEqual([[at("A2"), [2, 3]]]);

  tree.turn(at("c"), true);
  tree.addChildren(at("c"), 0, page("e"));
  expect([rows(), at("A2").magnitude]).toEqual(["? A A1 A2 c e d ? ? B ?", 5]);
  expect([...tree.ancestorsOf(at("e"))].map(({ key }) => key)).toEqual(["c", "A2"]);
  tree.turn(at("A"), false);
  expect([rows(), tree.contains(at("A"), at("e")), tree.contains(at("A"), at("B"))]).toEqual(["? A B ?", true, false]);

  // Others have deleted the rest meanwhile.
  tree.addPage(6, []);
  tree.addChildren(at("A2"), 2, []);
  tree.turn(at("A"), true);
  expect(rows()).toBe("? A A1 A2 c e d B");
});

test("nodes that are gone leave with all below them, and the others keep their places", () => {
  const { tree, at, rows } = read("A:4 A1:2 A1x A1y+ A2+ B+ C", 0, 8);
  for (const key of ["A1y", "B"]) {
    tree.turn(at(key), true);
    tree.addChildren(at(key), 0, page(`${key}1+ ${key}2`));
    tree.turn(at(`${key}1`), true);
    tree.addChildren(at(`${key}1`), 0, page(`${key}11 ${key}12`));
  }
  tree.dropGone((key) => !["A1x", "A1y2", "B1"].includes(key));
  expect(rows()).toBe("A A1 A1y A1y1 A1y11 A1y12 A2 B B2 C ?");
  expect([at("A").magnitude, at("A1y").magnitude, at("B").magnitude]).toEqual([3, 3, 1]);
  tree.turn(at("A1"), false);
  expect(rows()).toBe("A A1 A2 B B2 C ?");
  tree.dropGone((key) => key !== "A");
  expect(rows()).toBe("B B2 C ?");
});

test("a node keeps its selection when it is read again, and all that are selected include those read later", () => {
  const { tree, at } = read("A:1 A1+ B+", 0, 4);
  const selection = new NodeSelection(tree, { aSorters: [], aFilters: [] });
  const turn = (key: string) => {
    tree.turn(at(key), true);
    selection.onTurn(at(key), true);
  };
  const take = (nodes: FlatNode[]) => {
    for (const node of nodes) selection.adopt(node);
    return Object.keys(selection.nodes).join(" ");
  };
  turn("A1");
  selection.setAll();
  turn("B");
  expect(take(tree.addChildren(at("A1"), 0, page("a")))).toBe("A A1 B a");
  expect(take(tree.addChildren(at("B"), 0, page("b")))).toBe("A A1 B a");
  expect(take(tree.addPage(3, page("C")))).toBe("A A1 B a C");

  selection.setRow(0);
  tree.clear();
  expect(take(tree.addPage(0, page("B A")))).toBe("A");
  expect(selection.getRows()).toEqual([1]);
});
