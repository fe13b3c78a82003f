/*
 * Opens and closes the nodes of a small tree and checks what is shown, focused and selected. Each
 * tree has a and d at the top, with b and c under a, and its rows come from a template or from a
 * factory, since both ways have to behave alike. The rows shift whenever a node opens, so an index
 * means another node before and after.
 */
import StandardTreeItem from "vek/m/StandardTreeItem";
import Tree from "vek/m/Tree";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";

const MAKERS = {
  template: () => ({ template: new StandardTreeItem({ title: "{name}" }) }),
  factory: () => ({ factory: (id: string) => new StandardTreeItem(id, { title: "{name}" }) }),
};

function showTree(maker: keyof typeof MAKERS, mode?: VekTypes["vek.m.ListMode"]): Tree {
  const model = new JSONModel([{ name: "a", nodes: [{ name: "b" }, { name: "c" }] }, { name: "d" }]);
  return show(new Tree({ mode, items: { path: "/", ...MAKERS[maker]() } }).setModel(model));
}

test.each(["template", "factory"] as const)("the keys open, enter, leave and close nodes: %s", async (maker) => {
  const tree = showTree(maker);
  tree.getItems()[0].focus();
  // The second text is the whole tree, the third the focused row's title and level: b2 is b on
  // level 2. Right first opens and then enters; Left first goes to the parent and then closes it.
  for (const [key, shown, focused] of [
    ["{ArrowRight}", "abcd", "a1"],
    ["{ArrowRight}", "abcd", "b2"],
    ["{ArrowDown}", "abcd", "c2"],
    ["{ArrowLeft}", "abcd", "a1"],
    ["{ArrowLeft}", "ad", "a1"],
    ["{ArrowDown}", "ad", "d1"],
  ]) {
    await userEvent.keyboard(key);
    draw();
    const row = document.activeElement;
    expect([tree.getDomRef()?.textContent, `${row?.textContent}${row?.ariaLevel}`], key).toEqual([shown, focused]);
  }
});

test.each([
  ["template", "MultiSelect"],
  ["template", "SingleSelectMaster"],
  ["factory", "SingleSelect"],
] as const)("the selection follows its node: %s, %s", (maker, mode) => {
  const tree = showTree(maker, mode);
  const toggle = () => {
    tree.getItems()[0].getDomRef("expander")?.click();
    draw();
    return tree.$().find(".vekMLIBSelected").text();
  };
  // Index 1 is d while a is closed, and b once it is open. So the selection has to move with d to
  // index 3 instead of staying at its position.
  tree.getItems()[1].setSelected(true);
  expect(toggle()).toBe("d");
  tree.removeSelections().getItems()[1].setSelected(true);
  expect(toggle()).toBe("");
  // Closing a hides b but does not deselect it: its context is still reported, and reopening shows
  // it selected.
  expect(tree.getSelectedContexts(true).map((context) => context.getProperty("name"))).toEqual(["b"]);
  expect(toggle()).toBe("b");
  // A node that stays in sight needs no remembering.
  tree.removeSelections(true).setRememberSelections(false).getItems()[3].setSelected(true);
  expect(toggle()).toBe("d");
});
