import "./library";
import type { Factory, StoredBindingInfo } from "vek/ui/base/bindingInfo";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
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
        const item = kept[index] ?? (info.factory as Factory)(this.getId(String(index)), context);
        item.setBindingContext(context, info.model);
        if (!kept[index]) this.addItem(item);
      });
      this.invalidate();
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
