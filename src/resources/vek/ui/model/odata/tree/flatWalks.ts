/*
 * Turns the stored tree into rows and answers questions about ancestry and order. Two structures
 * are joined here: the server's list, where a node's descendants follow it and are counted by its
 * magnitude, and children read separately, which are linked by `parent`. _map walks both
 * downwards, and _getRows keeps its result for findNode until _clearRows is called. Upward walks
 * follow the parents first, then search the list backwards.
 */
import type { FlatBinding } from "../ODataTreeBindingFlat";
import type { FlatNode, NodeInfo, Walk } from "./nodes";

type Visitor = (node: FlatNode, walk: Walk) => void;

/** Ways through the tree: down the visible rows, and up a node's ancestors. */
const flatWalks = {
  /** Visits the rows in their order, those whose node is not read yet too. */
  _map(this: FlatBinding, visit: (node: FlatNode | undefined, walk: Walk, info: NodeInfo) => void): void {
    // One object serves all levels of the recursion, so a visitor that sets `broken` ends the
    // whole walk.
    const walk = { broken: false };
    const visitAll = (nodes: FlatNode["children"], parent?: FlatNode) => {
      for (let index = 0; index < nodes.length && !walk.broken; index++) {
        const node = nodes[index];
        visit(node, walk, { parent, index });
        // A collapsed list node's descendants still follow it in the list and are skipped: at
        // index 2 with magnitude 3, the next one visited is index 6.
        if (node?.nodeState.expanded) visitAll(node.children, node);
        else if (node && !node.initiallyCollapsed && !node.isDeepOne) index += node.magnitude;
      }
    };
    visitAll(this._aNodes);
  },

  _getRows(this: FlatBinding): NodeInfo[] {
    if (this._aRows) return this._aRows;
    const rows: NodeInfo[] = [];
    this._map((_node, _walk, info) => rows.push(info));
    this._aRows = rows;
    return rows;
  },

  _clearRows(this: FlatBinding): void {
    this._aRows = undefined;
    this._aNodeCache = [];
  },

  getNodeInfoByRowIndex(this: FlatBinding, row: number): NodeInfo | undefined {
    return this._getRows()[row];
  },

  findNode(this: FlatBinding, row: number): FlatNode | undefined {
    const info = this.isInitial() ? undefined : this.getNodeInfoByRowIndex(row);
    // A hole isn't kept by `??=`, so it is looked up again on the next call.
    if (info) this._aNodeCache[row] ??= (info.parent?.children ?? this._aNodes)[info.index];
    return info && this._aNodeCache[row];
  },

  _getParent: (node: FlatNode): FlatNode | null => node.parent,

  _isInSubtree(root: FlatNode, node: FlatNode): boolean {
    let top = node;
    // Climbs to the list node above, unless the root is met on the way.
    for (; top.parent; top = top.parent) if (top.parent === root) return true;
    if (root.isDeepOne || root.initiallyCollapsed) return false;
    // A root at index 4 with magnitude 3 holds 5 to 7; neither 8 nor the root itself is in its
    // subtree.
    const distance = (top.serverIndex as number) - (root.serverIndex as number);
    return distance > 0 && distance <= root.magnitude;
  },

  /** Visits a node's ancestors, nearest first. In the server's list only those that the user has touched count. */
  _up(this: FlatBinding, node: FlatNode, visit: Visitor): void {
    const parent = this._getParent(node);
    if (parent) this.structrualUp(parent, visit, { broken: false });
    else this.flatUp(node, visit, { broken: false });
  },

  structrualUp(this: FlatBinding, node: FlatNode, visit: Visitor, walk: Walk): void {
    visit(node, walk);
    if (walk.broken) return;
    const parent = this._getParent(node);
    if (parent) this.structrualUp(parent, visit, walk);
    else this.flatUp(node, visit, walk);
  },

  flatUp(this: FlatBinding, node: FlatNode, visit: Visitor, walk: Walk): void {
    // Ancestors precede their descendants in the list, so going backwards meets the nearest first.
    for (let index = (node.serverIndex as number) - 1; index >= 0 && !walk.broken; index--) {
      const candidate = this._aNodeChanges[index] && this._aNodes[index];
      if (candidate && this._isInSubtree(candidate, node)) visit(candidate, walk);
    }
  },

  /** The magnitudes that the server gave stay as they are. */
  _propagateMagnitudeChange(start: FlatNode | null, difference: number): void {
    // Starts with the node itself and stops at the first one whose descendants are in the server's
    // list.
    for (let node = start; node && (node.initiallyCollapsed || node.isDeepOne); node = node.parent) {
      node.magnitude += difference;
    }
  },

  /** Into the order of the tree. */
  _sortNodes(nodes: FlatNode[]): void {
    const placeOf = (node: FlatNode): number[] =>
      node.parent ? [...placeOf(node.parent), node.positionInParent as number] : [node.serverIndex as number];
    nodes.sort((a, b) => {
      const [left, right] = [placeOf(a), placeOf(b)];
      const at = left.findIndex((position, i) => position !== right[i]);
      // An ancestor goes first: [4] against [4, 0] gives -1, and the reverse 0 - (-1) = 1. Without
      // the -1 in place of a missing position, the reverse would not be a number.
      return at < 0 ? left.length - right.length : left[at] - (right[at] ?? -1);
    });
  },
};

export default flatWalks;
