import ChangeReason from "../ChangeReason";
import type Context from "../Context";
import flatLoading from "./tree/flatLoading";
import flatRenewal from "./tree/flatRenewal";
import flatSelection from "./tree/flatSelection";
import flatWalks from "./tree/flatWalks";
import type { FlatNode, FlatState, NodeInfo } from "./tree/nodes";
import type ODataTreeBinding from "./v2/ODataTreeBinding";

type Rows = typeof rows;
type Loading = typeof flatLoading;
type Renewing = typeof flatRenewal;
type Selecting = typeof flatSelection;
type Walks = typeof flatWalks;
type Base = Omit<ODataTreeBinding, "resetData" | "_getKeys">;
export interface FlatBinding extends Base, FlatState, Rows, Loading, Renewing, Selecting, Walks {}

/**
 * Lets a V2 tree binding be read as rows: `ODataTreeBindingFlat.apply(binding)`. The top levels come page by page as
 * one list in which each node is followed by its descendants; what lies deeper is read when a node is expanded.
 */
export default function ODataTreeBindingFlat(this: ODataTreeBinding): void {
  if ("_aNodes" in this) return;
  Object.assign(this, rows, flatLoading, flatRenewal, flatSelection, flatWalks, {
    _iNumberOfExpandedLevels: this.mParameters?.numberOfExpandedLevels ?? 0,
    _iPageSize: this.oModel.iSizeLimit,
    _mSelected: {},
    _mTurned: {},
    _bSelectAll: false,
    bCollapseRecursive: this.mParameters?.collapseRecursive !== false,
  }).resetData();
}

const rows = {
  resetData(this: FlatBinding): void {
    this._aNodes = [];
    this._bLengthFinal = this._bIsOutdated = this._bIsFormer = false;
    this._aExpanded = [];
    this._aCollapsed = [];
    this._aExpandedAfterSelectAll = [];
    this._aNodeChanges = [];
    this._mFormerParents = new Map();
    this._clearRows();
  },

  _dropNodes(this: FlatBinding): void {
    const parents = this._listFormerParents(this._aNodes);
    this.resetData();
    this._mFormerParents = parents;
  },

  _outdate(this: FlatBinding): void {
    const { oData } = this._getModel();
    if (this._getKeys().every((key) => oData[key])) this._bIsOutdated = true;
    else this._dropNodes();
  },

  _getKeys(this: FlatBinding): string[] {
    const keysOf = (nodes: FlatNode["children"]): string[] =>
      nodes.flatMap((node) => (node ? [node.key, ...keysOf(node.children)] : []));
    return keysOf(this._aNodes);
  },

  getLength(this: FlatBinding): number {
    return this._getRows().length;
  },

  /** False while the service has still to tell. */
  isLengthFinal(this: FlatBinding): boolean {
    return this._bLengthFinal || !this.isResolved();
  },

  /** The rows up to the first that is not read yet; the missing ones, and a threshold after them, are asked for. */
  getContexts(this: FlatBinding, start = 0, givenLength?: number, threshold = 0): Context[] {
    const length = givenLength || this.oModel.iSizeLimit;
    if (!this._bLengthFinal || this._bIsOutdated)
      this._loadData(start, Math.min(length + threshold, this._iPageSize + threshold));
    const contexts: Context[] = [];
    const missing = new Map<NodeInfo["parent"], number[]>();
    for (const [offset, { parent, index }] of this._getRows()
      .slice(start, start + length + threshold)
      .entries()) {
      const node = this.findNode(start + offset);
      if (!node) missing.set(parent, [missing.get(parent)?.[0] ?? index, index]);
      else if (offset < length && !missing.size) contexts.push(node.context);
    }
    if (this._bIsOutdated) return contexts;
    if (this._bIsFormer && missing.size) {
      // A page in the present order doesn't fit among nodes in a former one.
      this._bIsOutdated = true;
      this._loadData(start, Math.min(length + threshold, this._iPageSize + threshold));
      return contexts;
    }
    for (const [parent, [first, last]] of missing) {
      if (parent) this._loadChildren(parent, first, Math.max(last - first + 1, this._iPageSize));
      else this._loadData(first, last - first + 1);
    }
    return contexts;
  },

  getContextByIndex(this: FlatBinding, row: number): Context | undefined {
    return this.findNode(row)?.context;
  },

  getNodeByIndex(this: FlatBinding, row: number): FlatNode | undefined {
    return this.findNode(row);
  },

  isExpanded(this: FlatBinding, row: number): boolean {
    return !!this.findNode(row)?.nodeState.expanded;
  },

  toggleIndex(this: FlatBinding, row: number): void {
    if (this.isExpanded(row)) this.collapse(row);
    else this.expand(row);
  },

  expand(this: FlatBinding, target: number | FlatNode, silently?: boolean): void {
    const node = typeof target === "number" ? this.findNode(target) : target;
    if (!node?.nodeState.collapsed) return;
    this._aCollapsed = this._aCollapsed.filter((other) => other !== node);
    this._aExpanded.push(node);
    if (this._bSelectAll) this._aExpandedAfterSelectAll.push(node);
    turn(this, node, true);
    if (node.initiallyCollapsed && (node.childCount === undefined || node.isOutdated))
      this._loadChildren(node, 0, this._iPageSize);
    if (!silently) this._fireChange({ reason: ChangeReason.Expand });
  },

  collapse(this: FlatBinding, target: number | FlatNode, silently?: boolean): void {
    const node = typeof target === "number" ? this.findNode(target) : target;
    if (!node?.nodeState.expanded) return;
    this._aExpanded = this._aExpanded.filter((other) => other !== node);
    this._aExpandedAfterSelectAll = this._aExpandedAfterSelectAll.filter((other) => other !== node);
    this._aCollapsed.push(node);
    turn(this, node, false);
    if (this.bCollapseRecursive) this._deselect((selected) => this._isInSubtree(node, selected));
    if (!silently) this._fireChange({ reason: ChangeReason.Collapse });
  },

  /** Expands and collapses nodes that were read again as the user had left them. */
  _restoreExpansion(this: FlatBinding, nodes: FlatNode["children"]): void {
    for (const node of nodes) {
      const wasExpanded = node && this._mTurned[node.key];
      if (!node || wasExpanded === undefined) continue;
      if (wasExpanded) node.isOutdated = this._adoptFormerChildren(node);
      this[wasExpanded ? "expand" : "collapse"](node, true);
    }
  },

  cleanTreeStateMaps(this: FlatBinding): void {
    this._sortNodes(this._aExpanded);
    this._sortNodes(this._aCollapsed);
  },

  getNumberOfExpandedLevels(this: FlatBinding): number {
    return this._iNumberOfExpandedLevels;
  },

  /** The server's list is another one then, and is read anew. */
  setNumberOfExpandedLevels(this: FlatBinding, levels: number): void {
    this._iNumberOfExpandedLevels = Math.max(levels, 0);
    this._mTurned = {};
    this._refresh(true);
  },

  expandToLevel(this: FlatBinding, level: number): void {
    if (level > this.getNumberOfExpandedLevels()) this.setNumberOfExpandedLevels(level);
  },

  collapseToLevel(this: FlatBinding, level: number): void {
    if (level >= this.getNumberOfExpandedLevels()) return;
    if (this.bCollapseRecursive) this._deselect((node) => node.level > level);
    this.setNumberOfExpandedLevels(level);
  },
};

function turn(binding: FlatBinding, node: FlatNode, expanded: boolean): void {
  Object.assign(node.nodeState, { expanded, collapsed: !expanded });
  binding._mTurned[node.key] = expanded;
  if (node.serverIndex !== undefined) binding._aNodeChanges[node.serverIndex] = true;
  binding._propagateMagnitudeChange(node.parent, expanded ? node.magnitude : -node.magnitude);
  binding.cleanTreeStateMaps();
  binding._clearRows();
}
