import type { FlatBinding } from "../ODataTreeBindingFlat";
import type { FlatNode } from "./nodes";

/** When the tree is read anew, the children of expanded nodes keep their rows until they have been read again, too. */
const flatRenewal = {
  /** Those among the nodes and their descendants that have children of their own, and those that were listed before. */
  _listFormerParents(this: FlatBinding, nodes: FlatNode["children"]): Map<string, FlatNode> {
    const parents = new Map(this._mFormerParents);
    const collect = (node?: FlatNode) => {
      if (!node?.childCount) return;
      parents.set(node.key, node);
      node.children.forEach(collect);
    };
    nodes.forEach(collect);
    return parents;
  },

  /** Gives a node that was read again the children that it had. @returns Whether there are any. */
  _adoptFormerChildren(this: FlatBinding, node: FlatNode): boolean {
    const former = node.childCount === undefined ? this._mFormerParents.get(node.key) : undefined;
    this._mFormerParents.delete(node.key);
    if (!former || !node.initiallyCollapsed) return false;
    const { oData } = this._getModel();
    node.children = former.children.filter((child) => !child || oData[child.key]);
    node.childCount = node.children.length;
    node.magnitude = 0;
    for (const [index, child] of node.children.entries()) {
      node.magnitude += 1 + (child?.nodeState.expanded ? child.magnitude : 0);
      if (child) Object.assign(child, { parent: node, positionInParent: index });
    }
    return node.childCount > 0;
  },

  /** Makes way for the children that have just been read. */
  _dropFormerChildren(this: FlatBinding, parent: FlatNode): void {
    this._mFormerParents = this._listFormerParents(parent.children);
    if (parent.nodeState.expanded) this._propagateMagnitudeChange(parent, -parent.magnitude);
    else parent.magnitude = 0;
    parent.children = [];
    parent.childCount = undefined;
  },
};

export default flatRenewal;
