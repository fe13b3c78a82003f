/*
 * Reads a row's level, parent and expansion from the node that the tree's `items` binding has at
 * the row's index, so the row keeps no copy of them. Pressing the expander or the plus and minus
 * keys changes no node here: `informTree` sends `ExpanderPressed` to the tree. Left and right do
 * the same or move the focus, depending on whether the row is expanded. The key handlers act only
 * once `take` has claimed the event.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import type { FlatTreeBinding, TreeNode } from "vek/ui/model/ClientTreeBindingAdapter";
import type { ControlEvent } from "vek.util.events";
import ListItemBase from "./ListItemBase";
import type Tree from "./Tree";

interface TreeItemBase extends Declared<typeof TreeItemBase> {}

/** Base class of the rows of a tree. Level and state are those of the binding's node in the row's place. */
const TreeItemBase = defineClass("vek.m.TreeItemBase").extends(
  ListItemBase,
  { library: "vek.m" },
  {
    getTree(): Tree | undefined {
      // Calls the base method directly, because `getList` below is overridden to call `getTree`
      // and would recurse without end.
      const list = ListItemBase.prototype.getList.call(this);
      return list?.isTreeBinding("items") ? (list as Tree) : undefined;
    },

    getList(): Tree | undefined {
      return this.getTree();
    },

    informTree(notice: string, argument?: unknown): void {
      this.informList(notice, argument);
    },

    getItemNodeContext(): TreeNode | undefined {
      const tree = this.getTree();
      // The row's position among the tree's items serves as the node index, so the two must run in
      // step. A binding without `getNodeByIndex` gives undefined.
      return tree?.getBinding<FlatTreeBinding>("items")?.getNodeByIndex?.(tree.indexOfItem(this));
    },

    getParentNodeContext(): TreeNode | undefined {
      return this.getItemNodeContext()?.parent;
    },

    getParentNode(): TreeItemBase | undefined {
      const level = this.getLevel();
      // Ends for level 0 and for an unknown level, so the search below runs only when a tree was
      // found.
      if (!level) return undefined;
      const items = this.getTree()?.getItems() as TreeItemBase[];
      // The nearest earlier row one level up is the parent: with levels 0, 1, 2, 2, the last row
      // passes over its sibling and gets the row at index 1.
      return items.slice(0, items.indexOf(this)).findLast((item) => item.getLevel() === level - 1);
    },

    getLevel(): number | undefined {
      return this.getItemNodeContext()?.level;
    },

    isTopLevel(): boolean {
      return this.getLevel() === 0;
    },

    isLeaf(): boolean | undefined {
      return this.getItemNodeContext()?.isLeaf;
    },

    getExpanded(): boolean {
      return this.getItemNodeContext()?.nodeState?.expanded ?? false;
    },

    /** In rem. */
    _getLevelIndentCSS(): number {
      return this.getLevel() ?? 0;
    },

    _getExpanderControl(): Icon {
      const expander = this._getControl("Expander", () =>
        new Icon(`${this.getId()}-expander`, {
          useIconTooltip: false,
          noTabStop: true,
          // Passes no state, whereas the keys pass true to expand and false to collapse.
          press: () => this.informTree("ExpanderPressed"),
        }).addStyleClass("vekMTreeItemBaseExpander"),
      );
      const name = this.getExpanded() ? "navigation-down-arrow" : "navigation-right-arrow";
      return expander.setProperty("src", this.isLeaf() ? "" : IconPool.getIconURI(name), true);
    },

    setSelected<This>(this: This, selected?: boolean | null): This {
      const item = this as TreeItemBase;
      ListItemBase.prototype.setSelected.call(item, selected);
      const tree = item.getTree();
      const binding = tree?.getBinding<FlatTreeBinding>("items");
      // The binding's selection goes by index, so without node access only the base setter has
      // run.
      if (!tree || !binding?.getNodeByIndex) return this;
      const index = tree.indexOfItem(item);
      if (tree.getMode() === "SingleSelect") binding.setSelectedIndex(index);
      if (tree.getMode() !== "MultiSelect") return this;
      // Both ends are the same index, so the interval covers just this row.
      if (selected) binding.addSelectionInterval(index, index);
      else binding.removeSelectionInterval(index, index);
      return this;
    },

    onvekplus(event: ControlEvent): void {
      if (take(this, event)) this.informTree("ExpanderPressed", true);
    },

    onvekminus(event: ControlEvent): void {
      if (take(this, event)) this.informTree("ExpanderPressed", false);
    },

    onvekright(event: ControlEvent): void {
      // The leaf test comes first, so that a leaf leaves the event unclaimed.
      if (this.isLeaf() || !take(this, event)) return;
      const items = this.getTree()?.getVisibleItems() ?? [];
      if (this.getExpanded()) items[items.indexOf(this) + 1]?.focus();
      else this.informTree("ExpanderPressed", true);
    },

    onvekleft(event: ControlEvent): void {
      // On a collapsed row or a leaf, the event is passed on unclaimed, since `onvekbackspace`
      // calls `take` itself and a marked event would be refused.
      if (!this.getExpanded()) this.onvekbackspace(event);
      else if (take(this, event)) this.informTree("ExpanderPressed", false);
    },

    onvekbackspace(event: ControlEvent): void {
      if (!this.isTopLevel() && take(this, event)) this.getParentNode()?.focus();
    },
  },
);

/** Keys that are typed into a field of the row are the field's. */
function take(item: TreeItemBase, event: ControlEvent): boolean {
  if (event.isMarked() || event.target !== item.getDomRef()) return false;
  event.preventDefault();
  event.setMarked();
  return true;
}

declare global {
  interface VekTypes {
    "vek.m.TreeItemBase": TreeItemBase;
  }
}

export default TreeItemBase;
