import arrangement, { type Arrangement } from "../../arrangement";
import TickedRecords from "../../TickedRecords";
import type FlatTree from "./FlatTree";
import type { FlatNode } from "./FlatTree";

/**
 * The selected nodes of a tree, which are known by their keys and so stay selected when the tree is read again. Where others
 * insert some while pages are read, a record can have two nodes: they are selected together, and count once.
 */
export default class NodeSelection {
  readonly nodes: Record<string, FlatNode> = {};
  /** The nodes that were expanded since all were selected; absent while the user selects single ones. */
  expandedSinceAll?: FlatNode[];
  /** The keys of those that have been taken out since then. They stay out when the tree is read again. */
  private readonly leftOut = new Set<string>();
  /** By key. */
  private readonly ticked = new TickedRecords(() => undefined);

  constructor(
    private readonly tree: FlatTree,
    private readonly binding: Arrangement,
  ) {}

  set(node: FlatNode, selected: boolean): void {
    if (selected) {
      this.nodes[node.key] = node;
      this.ticked.see(node.key, node.context);
    } else {
      delete this.nodes[node.key];
      this.ticked.drop(node.key);
    }
    if (!selected && this.expandedSinceAll) this.leftOut.add(node.key);
    else this.leftOut.delete(node.key);
  }

  has(node: FlatNode | undefined): boolean {
    return !!node && node.key in this.nodes;
  }

  setRows(from: number, to: number, selected: boolean): void {
    const end = this.tree.getRows().length - 1;
    const last = Math.min(Math.max(from, to), end);
    // Who takes all of them back doesn't mean to keep those in closed branches.
    if (!selected && Math.min(from, to) <= 0 && last >= end) this.remove(() => true);
    for (let row = Math.min(from, to); row <= last; row++) {
      const node = this.tree.nodeAt(row);
      if (node) this.set(node, selected);
    }
  }

  /** Selects this row alone; -1 selects none. */
  setRow(row: number): void {
    this.expandedSinceAll = undefined;
    this.remove(() => true);
    this.setRows(row, row, true);
  }

  /** Selects the visible rows, and those among them that are read later. */
  setAll(): void {
    this.expandedSinceAll = [];
    this.leftOut.clear();
    this.setRows(0, Number.POSITIVE_INFINITY, true);
  }

  remove(isMeant: (node: FlatNode) => boolean): void {
    for (const node of Object.values(this.nodes).filter(isMeant)) this.set(node, false);
  }

  getRows(): number[] {
    return this.tree.getRows().flatMap((_info, row) => (this.has(this.tree.nodeAt(row)) ? row : []));
  }

  /** Those in closed branches too, in the order of the tree as far as they have been read. */
  getNodes(listedLevels: number): FlatNode[] {
    const selected = this.tree.getAll().filter((node) => this.has(node));
    const read = new Map(selected.map((node) => [node.key, node]));
    const others = Object.values(this.nodes).filter((node) => !read.has(node.key));
    const mayBeListed = (node: FlatNode) => this.ticked.isListed(node.key) && this.tree.mayHold(node, listedLevels);
    return [...read.values(), ...others.filter(mayBeListed)];
  }

  /** Before the nodes of a page that has just been read are adopted. */
  beginPage(): void {
    this.ticked.takeRules(arrangement.of(this.binding));
  }

  /** Decides on a node that has just been read. */
  adopt(node: FlatNode): void {
    Object.defineProperty(node.nodeState, "selected", { get: () => this.has(node), enumerable: true });
    const expanded = this.expandedSinceAll;
    const wasVisible =
      expanded &&
      !this.leftOut.has(node.key) &&
      !(node.parent ? expanded.includes(node.parent) : expanded.some((root) => this.tree.contains(root, node)));
    if (wasVisible || this.nodes[node.key]) this.set(node, true);
  }

  onTurn(node: FlatNode, expanded: boolean): void {
    if (expanded) this.expandedSinceAll?.push(node);
    else this.expandedSinceAll = this.expandedSinceAll?.filter((other) => other !== node);
  }

  /** The tree is read again. */
  onClear(): void {
    if (this.expandedSinceAll) this.expandedSinceAll = [];
  }
}
