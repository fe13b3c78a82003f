import type Context from "../../Context";

/** What the service tells of a node. */
export interface NodeEntry {
  key: string;
  context: Context;
  level: number;
  drillState: string;
}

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

/**
 * A hierarchy that is read page by page, and the rows that show it. The server's list holds the top levels, each node
 * followed by its descendants; what lies deeper hangs below its parent. A node that has been read keeps its state.
 */
export default class FlatTree {
  /** The server's list, with holes for the pages that are missing. */
  nodes: (FlatNode | undefined)[] = [];
  /** By key: whether the user left the node expanded. This outlasts `clear`. */
  private turned = new Map<string, boolean>();
  /** By key: nodes of a former read, for their children. */
  private formerParents = new Map<string, FlatNode>();
  private rows?: NodeInfo[];

  clear(): void {
    this.nodes = [];
    this.formerParents.clear();
    this.forgetRows();
  }

  /** As `clear`, but the children of expanded nodes get their rows back until they have been read again, too. */
  renew(): void {
    const parents = this.listFormerParents(this.nodes);
    this.clear();
    this.formerParents = parents;
  }

  /** Those among the nodes and their descendants that have children of their own, and those that were listed before. */
  private listFormerParents(nodes: FlatNode["children"]): Map<string, FlatNode> {
    const parents = new Map(this.formerParents);
    for (const node of this.getAll(nodes)) if (node.childCount) parents.set(node.key, node);
    return parents;
  }

  /** Takes out the nodes that no longer exist, with all below them. */
  dropGone(isThere: (key: string) => boolean): void {
    const find = () => this.getAll().find(({ key }) => !isThere(key));
    for (let node = find(); node; node = find()) {
      if (node.parent) this.dropChild(node.parent, node);
      else this.dropListed(node, node.serverIndex as number);
    }
    this.forgetRows();
  }

  private dropChild(parent: FlatNode, child: FlatNode): void {
    parent.children.splice(child.positionInParent as number, 1);
    parent.childCount = parent.children.length;
    for (const [index, other] of parent.children.entries()) if (other) other.positionInParent = index;
    const count = 1 + (child.nodeState.expanded ? child.magnitude : 0);
    // What a collapsed node holds counts for nobody above it.
    for (let above: FlatNode | null = parent; above; above = above.nodeState.expanded ? above.parent : null) {
      above.magnitude -= count;
    }
  }

  private dropListed(node: FlatNode, index: number): void {
    const count = 1 + (node.initiallyCollapsed ? 0 : node.magnitude);
    for (const other of this.nodes.slice(0, index)) if (other && this.contains(other, node)) other.magnitude -= count;
    this.nodes.splice(index, count);
    for (const [serverIndex, other] of this.nodes.entries()) if (other) Object.assign(other, { serverIndex });
  }

  /** Gives a node that was read again the children that it had, if there are any. */
  adoptFormerChildren(node: FlatNode, isThere: (key: string) => boolean): void {
    const former = node.childCount === undefined ? this.formerParents.get(node.key) : undefined;
    this.formerParents.delete(node.key);
    if (!former || !node.initiallyCollapsed) return;
    node.children = former.children.filter((child) => !child || isThere(child.key));
    node.childCount = node.children.length;
    node.magnitude = 0;
    for (const [index, child] of node.children.entries()) {
      node.magnitude += 1 + (child?.nodeState.expanded ? child.magnitude : 0);
      if (child) Object.assign(child, { parent: node, positionInParent: index });
    }
    node.isOutdated = node.childCount > 0;
  }

  /** Makes way for the children that have just been read. */
  dropFormerChildren(parent: FlatNode): void {
    this.formerParents = this.listFormerParents(parent.children);
    if (parent.nodeState.expanded) this.addMagnitude(parent, -parent.magnitude);
    else parent.magnitude = 0;
    parent.children = [];
    parent.childCount = undefined;
    parent.isOutdated = false;
  }

  /** The service's own state of the nodes holds again for those that are read from now on. */
  forgetTurned(): void {
    this.turned.clear();
  }

  /** @returns The nodes that are new. */
  addPage(start: number, page: (NodeEntry & { magnitude: number })[]): FlatNode[] {
    const added = page.flatMap((entry, i) => {
      const serverIndex = start + i;
      if (this.nodes[serverIndex]) return [];
      const node = createNode(entry, entry.drillState === "expanded", { magnitude: entry.magnitude, serverIndex });
      this.nodes[serverIndex] = node;
      return node;
    });
    // The list has shrunk since it was counted; asking for the rest again would never end.
    if (!page.length) this.nodes.length = Math.min(this.nodes.length, start);
    this.forgetRows();
    return added;
  }

  /** @returns The nodes that are new. */
  addChildren(parent: FlatNode, start: number, page: NodeEntry[], count = page.length): FlatNode[] {
    if (parent.childCount === undefined) this.setChildCount(parent, count);
    else if (!page.length) this.setChildCount(parent, Math.min(parent.childCount, start));
    const level = parent.level + 1;
    const containingServerIndex = parent.serverIndex ?? parent.containingServerIndex;
    const added = page.flatMap((entry, i) => {
      const positionInParent = start + i;
      if (parent.children[positionInParent]) return [];
      const place = { parent, level, originalLevel: level, isDeepOne: true, positionInParent, containingServerIndex };
      // A child comes without its descendants, whatever it says of itself.
      const node = createNode(entry, false, place);
      parent.children[positionInParent] = node;
      return node;
    });
    this.forgetRows();
    return added;
  }

  private setChildCount(parent: FlatNode, count: number): void {
    const difference = count - (parent.childCount ?? 0);
    parent.children.length = parent.childCount = count;
    // What a collapsed node holds counts for nobody above it.
    if (parent.nodeState.expanded) this.addMagnitude(parent, difference);
    else parent.magnitude += difference;
  }

  /** From a node upwards. The magnitudes that the server gave stay as they are. */
  addMagnitude(start: FlatNode | null, difference: number): void {
    for (let node = start; node && (node.initiallyCollapsed || node.isDeepOne); node = node.parent) {
      node.magnitude += difference;
    }
  }

  /** The visible nodes in their order, those not read yet too. */
  getRows(): readonly NodeInfo[] {
    if (this.rows) return this.rows;
    const rows: NodeInfo[] = [];
    const addAll = (nodes: FlatNode["children"], parent?: FlatNode) => {
      for (let index = 0; index < nodes.length; index++) {
        rows.push({ parent, index });
        const node = nodes[index];
        if (node?.nodeState.expanded) addAll(node.children, node);
        else if (node && !node.initiallyCollapsed && !node.isDeepOne) index += node.magnitude;
      }
    };
    addAll(this.nodes);
    this.rows = rows;
    return rows;
  }

  forgetRows(): void {
    this.rows = undefined;
  }

  nodeAt(row: number): FlatNode | undefined {
    const info = this.getRows()[row];
    return info && (info.parent?.children ?? this.nodes)[info.index];
  }

  /** Of some rows, the first and the last that are not read yet, for each parent. */
  getGaps(start: number, end: number): Map<NodeInfo["parent"], [first: number, last: number]> {
    const gaps = new Map<NodeInfo["parent"], [number, number]>();
    for (const [offset, { parent, index }] of this.getRows().slice(start, end).entries()) {
      if (!this.nodeAt(start + offset)) gaps.set(parent, [gaps.get(parent)?.[0] ?? index, index]);
    }
    return gaps;
  }

  /** Expands or collapses a node for the user. */
  turn(node: FlatNode, expanded: boolean): void {
    Object.assign(node.nodeState, { expanded, collapsed: !expanded });
    this.turned.set(node.key, expanded);
    this.addMagnitude(node.parent, expanded ? node.magnitude : -node.magnitude);
    this.forgetRows();
  }

  /** How the user left the node, even if it has been read again since. */
  wasExpanded(node: FlatNode): boolean | undefined {
    return this.turned.get(node.key);
  }

  /** Whether the node has its place here. Once it has been read again, another one stands there. */
  holds(node: FlatNode): boolean {
    const { parent, positionInParent = 0, serverIndex = 0 } = node;
    return parent ? parent.children[positionInParent] === node && this.holds(parent) : this.nodes[serverIndex] === node;
  }

  /** All nodes that have been read, in the order of the tree. */
  getAll(nodes: FlatNode["children"] = this.nodes): FlatNode[] {
    return nodes.flatMap((node) => (node ? [node, ...this.getAll(node.children)] : []));
  }

  /** Whether a node of a former read may be among those that have not been read again. */
  mayHold({ parent, level }: FlatNode, listedLevels: number): boolean {
    const above = parent && this.getAll().find(({ key }) => key === parent.key);
    if (parent && !above) return this.mayHold(parent, listedLevels);
    if (above?.isLeaf) return false;
    // The others have their children in the server's list.
    if (above?.isDeepOne || above?.initiallyCollapsed) {
      return above.childCount === undefined || !!above.isOutdated || above.children.includes(undefined);
    }
    return level > listedLevels || !this.nodes.length || this.nodes.includes(undefined);
  }

  contains(root: FlatNode, node: FlatNode): boolean {
    let top = node;
    for (; top.parent; top = top.parent) if (top.parent === root) return true;
    if (root.isDeepOne || root.initiallyCollapsed) return false;
    const distance = (top.serverIndex as number) - (root.serverIndex as number);
    return distance > 0 && distance <= root.magnitude;
  }

  /** Nearest first. */
  *ancestorsOf(node: FlatNode): Generator<FlatNode> {
    let top = node;
    while (top.parent) {
      top = top.parent;
      yield top;
    }
    yield* this.listAncestorsOf(top);
  }

  /** In the server's list only those that the user has expanded or collapsed count. */
  *listAncestorsOf(node: FlatNode): Generator<FlatNode> {
    for (let index = (node.serverIndex as number) - 1; index >= 0; index--) {
      const candidate = this.nodes[index];
      if (candidate && this.turned.has(candidate.key) && this.contains(candidate, node)) yield candidate;
    }
  }
}

function createNode(
  { key, context, level, drillState }: NodeEntry,
  expanded: boolean,
  place: Partial<FlatNode>,
): FlatNode {
  const isLeaf = drillState === "leaf";
  const collapsed = !isLeaf && !expanded;
  return {
    key,
    context,
    magnitude: 0,
    level,
    originalLevel: level,
    initiallyCollapsed: collapsed,
    isLeaf,
    nodeState: { isLeaf, expanded, collapsed, selected: false },
    children: [],
    addedSubtrees: [],
    parent: null,
    isDeepOne: false,
    ...place,
  };
}
