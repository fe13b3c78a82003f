// Types only: the state of a tree that is read as one flat list.
import type Context from "../../Context";

export interface FlatNode {
  key: string;
  context: Context;
  /** How many descendants follow the node: in the server's list, or read below it and visible. */
  magnitude: number;
  level: number;
  originalLevel: number;
  /** Its children are not in the server's list, and are read when it is expanded. */
  initiallyCollapsed: boolean;
  isLeaf: boolean;
  nodeState: { isLeaf: boolean; expanded: boolean; collapsed: boolean; selected: boolean };
  /** Those read separately, with holes for the pages that are missing. */
  children: (FlatNode | undefined)[];
  childCount?: number;
  /** The children are those of a former read. */
  isOutdated?: boolean;
  addedSubtrees: FlatNode[];
  /** For the nodes of the server's list, which have no parent. */
  serverIndex?: number;
  parent: FlatNode | null;
  /** For the nodes that were read separately. */
  isDeepOne: boolean;
  positionInParent?: number;
  containingServerIndex?: number;
}

/** Where a row's node stands, or will once it is read. */
export interface NodeInfo {
  /** Absent for the server's list. */
  parent?: FlatNode;
  index: number;
}

export interface Walk {
  /** A visitor sets this to end the walk. */
  broken: boolean;
}

export interface FlatState {
  _aNodes: (FlatNode | undefined)[];
  _bLengthFinal: boolean;
  /** The nodes are due to be read again. */
  _bIsOutdated: boolean;
  /** That has failed, so they may be in a former order. */
  _bIsFormer: boolean;
  _iNumberOfExpandedLevels: number;
  _iPageSize: number;
  /** The nodes that the user has expanded and collapsed, in the order of the tree. */
  _aExpanded: FlatNode[];
  _aCollapsed: FlatNode[];
  /** By server index: whether the user has done either. */
  _aNodeChanges: boolean[];
  /** By key: whether the user left the node expanded. This outlasts a refresh. */
  _mTurned: Record<string, boolean | undefined>;
  /** By key: nodes of a former read, for their children. */
  _mFormerParents: Map<string, FlatNode>;
  /** By row; both are thrown away when rows move. */
  _aRows?: NodeInfo[];
  _aNodeCache: (FlatNode | undefined)[];
  _mSelected: Record<string, FlatNode>;
  _bSelectAll: boolean;
  _aExpandedAfterSelectAll: FlatNode[];
  bCollapseRecursive: boolean;
}
