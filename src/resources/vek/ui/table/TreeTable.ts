import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Table from "./Table";

interface TreeTable extends Declared<typeof TreeTable> {}

/** A grid table whose rows are the visible nodes of a tree binding. Its first column shows the levels. */
const TreeTable = defineClass("vek.ui.table.TreeTable").extends(
  Table,
  {
    library: "vek.ui.table",
    events: {
      /** The user has opened or closed a node. */
      toggleOpenState: {
        parameters: { rowIndex: { type: "int" }, rowContext: { type: "object" }, expanded: { type: "boolean" } },
      },
    },
  },
  {
    renderer: "vek.ui.table.TableRenderer",

    isTreeBinding: (name: string): boolean => name === "rows",

    isExpanded(index: number): boolean {
      return !!this._oSource.tree?.isExpanded(index);
    },

    expand<This>(this: This, index: number): This {
      (this as TreeTable)._oSource.tree?.expand(index);
      return this;
    },

    collapse<This>(this: This, index: number): This {
      (this as TreeTable)._oSource.tree?.collapse(index);
      return this;
    },

    /** Opens the nodes down to this depth, and with it: 0 opens those at the top. */
    expandToLevel<This>(this: This, depth: number): This {
      (this as TreeTable)._oSource.tree?.expandToLevel(depth + 1);
      return this;
    },

    collapseAll<This>(this: This): This {
      const table = this as TreeTable;
      const { tree } = table._oSource;
      table._oViewport.position = 0;
      tree?.collapseToLevel(0);
      // What was opened below the levels that a service sends at once is no level to its binding.
      for (let index = table._oSource.length - 1; index >= 0; index--) tree?.collapse(index);
      return this;
    },

    _turnNode(index: number, expand?: boolean): boolean {
      const node = this._oSource.tree?.findNode(index);
      const expanded = !this.isExpanded(index);
      if (!node || node.isLeaf || expand === !expanded) return false;
      if (expanded) this.expand(index);
      else this.collapse(index);
      this.fireToggleOpenState({ rowIndex: index, rowContext: node.context, expanded });
      return true;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.table.TreeTable": TreeTable;
  }
}

export default TreeTable;
