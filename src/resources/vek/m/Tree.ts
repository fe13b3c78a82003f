import "./library";
import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import buildRow from "vek/ui/base/managed/buildRow";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { FlatTreeBinding } from "vek/ui/model/ClientTreeBindingAdapter";
import type Context from "vek/ui/model/Context";
import readAsRows from "vek/ui/model/readAsRows";
import log from "vek.util.log";
import ListBase from "./ListBase";
import TreeItemBase from "./TreeItemBase";

interface Tree extends Declared<typeof Tree> {}

/** Shows the visible nodes of a tree binding as indented rows. */
const Tree = defineClass("vek.m.Tree").extends(
  ListBase,
  { library: "vek.m" },
  {
    isTreeBinding: (name: string): boolean => name === "items",

    /** The binding of the items can be read as the list of its visible nodes. */
    getBinding<Found = FlatTreeBinding>(name = "items"): Found | undefined {
      const binding = this.getBindingInfo(name)?.binding;
      if (name === "items" && binding && !readAsRows(binding)) {
        log.error(`TreeBinding is not supported for the control ${this}`);
      }
      return binding;
    },

    validateAggregation<Given>(name: string, child: Given, multiple: boolean): Given {
      ListBase.prototype.validateAggregation.call(this, name, child, multiple);
      if (name !== "items" || child instanceof TreeItemBase) return child;
      throw new Error(
        `${child} is not a valid items aggregation of ${this}. Items aggregation in Tree control only supports TreeItemBase-based objects, e.g. StandardTreeItem.`,
      );
    },

    /** Rows stay in their places, and stand for whichever node is there now. */
    _showEntries(info: StoredBindingInfo, contexts: Context[]): void {
      for (const item of this.getItems()
        .slice(info.template ? contexts.length : 0)
        .reverse())
        item.destroy("KeepDom");
      const kept = this.getItems();
      contexts.forEach((context, index) => {
        if (kept[index]) kept[index].setBindingContext(context, info.model);
        else this.addItem(this._createItem(info, context, this.getId(String(index))));
      });
      this.invalidate();
    },

    /** A node whose row can't be built has an empty one: by their places, all others find their nodes. */
    _createItem(info: StoredBindingInfo, context: Context, id: string): TreeItemBase {
      const item = buildRow(this, "items", info, context, id);
      if (item) return item as TreeItemBase;
      // The factory may have left one half done.
      ElementRegistry.byId(id)?.destroy();
      return new TreeItemBase(id).setBindingContext(context, info.model);
    },

    /** @param expand Without it, the node is toggled. */
    onItemExpanderPressed(item: TreeItemBase, expand?: boolean): void {
      const binding = this.getBinding<FlatTreeBinding>("items");
      if (!binding || !item.getBindingContext(this.getBindingInfo("items")?.model)) return;
      const index = this.indexOfItem(item);
      if (expand === undefined) binding.toggleIndex(index);
      else if (expand) binding.expand(index);
      else binding.collapse(index);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Tree": Tree;
  }
}

export default Tree;
