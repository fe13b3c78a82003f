import type { FlatBinding } from "../ODataTreeBindingFlat";
import type { FlatNode } from "./nodes";

/** The selected nodes, which are known by their keys and so stay selected when the tree is read again. */
const flatSelection = {
  setNodeSelection(this: FlatBinding, node: FlatNode, selected: boolean): void {
    node.nodeState.selected = selected;
    if (selected) this._mSelected[node.key] = node;
    else delete this._mSelected[node.key];
  },

  isIndexSelected(this: FlatBinding, row: number): boolean {
    return !!this.findNode(row)?.nodeState.selected;
  },

  getSelectedIndices(this: FlatBinding): number[] {
    return this._getRows().flatMap((_info, row) => (this.isIndexSelected(row) ? row : []));
  },

  addSelectionInterval(this: FlatBinding, from: number, to: number): void {
    selectRows(this, from, to, true);
  },

  removeSelectionInterval(this: FlatBinding, from: number, to: number): void {
    selectRows(this, from, to, false);
  },

  /** Selects this row alone; -1 selects none. */
  setSelectedIndex(this: FlatBinding, row: number): void {
    this._bSelectAll = false;
    this._deselect(() => true);
    selectRows(this, row, row, true);
  },

  /** Selects the visible rows, and those among them that are read later. */
  selectAll(this: FlatBinding): void {
    this._bSelectAll = true;
    this._aExpandedAfterSelectAll = [];
    this._map((node) => node && this.setNodeSelection(node, true));
  },

  _deselect(this: FlatBinding, isMeant: (node: FlatNode) => boolean): void {
    for (const node of Object.values(this._mSelected).filter(isMeant)) this.setNodeSelection(node, false);
  },
};

function selectRows(binding: FlatBinding, from: number, to: number, selected: boolean): void {
  const last = Math.min(Math.max(from, to), binding.getLength() - 1);
  for (let row = Math.min(from, to); row <= last; row++) {
    const node = binding.findNode(row);
    if (node) binding.setNodeSelection(node, selected);
  }
}

export default flatSelection;
