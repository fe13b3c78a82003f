import log from "vek.util.log";
import Filter from "../../Filter";
import type { Values } from "../../types";
import type { FlatBinding } from "../ODataTreeBindingFlat";
import type FlatTree from "./FlatTree";
import type { FlatNode, NodeEntry } from "./FlatTree";

/** Reads a tree from its service: pages of the server's list, and of a node's children. */
export default class TreePages {
  /** After a failure, nodes that were due to be read again are "former": they may be in another order than now. */
  private state: "unread" | "current" | "outdated" | "former" = "unread";
  /** By the key of the read: the node whose children are to come. */
  private readonly parents = new Map<string, FlatNode>();
  /** How many rows were asked for last. */
  private rowsInView = 0;

  constructor(
    private readonly binding: FlatBinding,
    private readonly tree: FlatTree,
    private readonly getLevels: () => number,
    private readonly adopt: (nodes: FlatNode[]) => void,
  ) {}

  isCounted(): boolean {
    return this.state !== "unread";
  }

  clear(): void {
    this.state = "unread";
    this.giveUpVain();
  }

  /** Nodes have been read again, and what is still to come is for the former ones. The new ones ask for their own children. */
  private giveUpVain(): void {
    for (const [name, parent] of this.parents) {
      if (this.tree.holds(parent)) continue;
      this.parents.delete(name);
      this.binding._oReads.giveUp([name]);
    }
  }

  /** Has all nodes read again. Until then they keep their places. */
  outdate(): void {
    if (this.isCounted()) this.state = "outdated";
  }

  /** Asks for the rows that are missing, and for more than these where the pages are larger. */
  request(start: number, length: number, threshold: number): void {
    const gaps = this.tree.getGaps(start, start + length + threshold);
    // A page in the present order doesn't fit among nodes in a former one.
    if (this.state === "former" && gaps.size) this.outdate();
    const { _iPageSize } = this.binding;
    this.rowsInView = length;
    if (this.isListDue()) this.readList(start, Math.min(length, _iPageSize) + threshold);
    else {
      for (const [parent, [first, last]] of gaps) {
        if (parent) this.readChildren(parent, first, Math.max(last - first + 1, _iPageSize));
        else this.readList(first, last - first + 1);
      }
    }
  }

  private isListDue(): boolean {
    return this.state === "unread" || this.state === "outdated";
  }

  readList(skip: number, top: number): void {
    const levels = this.getLevels();
    this.binding._readNodes({
      ...{ name: `level <= ${levels}-${skip}-${top}`, start: skip, length: top, withCount: this.isListDue() },
      endFor: () => this.endFor(skip, top),
      filter: new Filter(this.binding.oTreeProperties["hierarchy-level-for"], "LE", levels),
      take: (entries, start, _hasMore, count) => {
        if (this.state === "outdated") this.binding._dropNodes();
        if (this.state === "unread") {
          this.tree.nodes.length = Number.parseInt(count ?? "0", 10);
          this.state = "current";
        }
        const page = entries.map((entry) => this.countedEntryOf(entry));
        this.adopt(this.tree.addPage(start, page));
      },
      fail: () => {
        // The rows that have come stay good, and the others can be asked for again.
        if (this.isListDue()) this.state = this.isCounted() ? "former" : "current";
      },
    });
  }

  readChildren(parent: FlatNode, skip: number, top: number): void {
    const name = `${parent.key}-${skip}-${top}`;
    this.parents.set(name, parent);
    this.binding._readNodes({
      ...{ name, list: parent.key, start: skip, length: top },
      withCount: parent.childCount === undefined || !!parent.isOutdated,
      endFor: () => this.endFor(skip, top),
      filter: this.binding._getChildFilter(parent.context),
      take: (entries, start, _hasMore, count) => {
        this.parents.delete(name);
        if (parent.isOutdated && start === 0) {
          this.tree.dropFormerChildren(parent);
          this.giveUpVain();
        }
        const page = entries.map((entry) => this.entryOf(entry));
        this.adopt(this.tree.addChildren(parent, start, page, count ? Number.parseInt(count, 10) : undefined));
      },
      // The node reads them when it is expanded again.
      fail: () => undefined,
    });
  }

  /** Of what is in view. Nodes that are read anew change all at once. */
  private endFor(skip: number, top: number): number {
    return skip + Math.min(this.rowsInView, top);
  }

  private entryOf(entry: Values): NodeEntry {
    const model = this.binding.oModel;
    const key = model.getKey(entry) as string;
    const context = model.getContext(`/${key}`);
    const level = Number(this.binding._getRole(context, "level"));
    return { key, context, level, drillState: this.binding._getRole(context, "drill-state") };
  }

  private countedEntryOf(entry: Values): NodeEntry & { magnitude: number } {
    const node = this.entryOf(entry);
    const count = Number(this.binding._getRole(node.context, "node-descendant-count")) || 0;
    if (count < 0) {
      log.error(
        `The entry data with key '${node.key}' under binding path '${this.binding.getPath()}' has a negative ` +
          "'hierarchy-node-descendant-count-for' which isn't allowed.",
      );
    }
    return { ...node, magnitude: Math.max(count, 0) };
  }
}
