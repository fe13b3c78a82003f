import log from "vek.util.log";
import Filter from "../../Filter";
import type { Values } from "../../types";
import queryOfLink from "../client/queryOfLink";
import type { FlatBinding } from "../ODataTreeBindingFlat";
import type FlatTree from "./FlatTree";
import type { FlatNode, NodeEntry } from "./FlatTree";

/** Reads a tree from its service: pages of the server's list, and of a node's children. */
export default class TreePages {
  /** After a failure, nodes that were due to be read again are "former": they may be in another order than now. */
  private state: "unread" | "current" | "outdated" | "former" = "unread";
  /** By the parent's key and the position: the query with which the service goes on from there. */
  private readonly ways = new Map<string, string>();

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
    this.ways.clear();
  }

  /** Has all nodes read again. Until then they keep their places. */
  outdate(): void {
    if (this.isCounted()) this.state = "outdated";
    this.ways.clear();
  }

  /** Asks for the rows that are missing, and for more than these where the pages are larger. */
  request(start: number, length: number, threshold: number): void {
    const gaps = this.tree.getGaps(start, start + length + threshold);
    // A page in the present order doesn't fit among nodes in a former one.
    if (this.state === "former" && gaps.size) this.outdate();
    const { _iPageSize } = this.binding;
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
      key: `level <= ${levels}-${skip}-${top}`,
      filter: new Filter(this.binding.oTreeProperties["hierarchy-level-for"], "LE", levels),
      options: pageOptions(skip, top, this.isListDue()),
      way: this.ways.get(`/${skip}`),
      take: ({ results, __count, __next }) => {
        this.noteWay("", skip + results.length, __next);
        if (this.state === "outdated") this.binding._dropNodes();
        if (this.state === "unread") {
          this.tree.nodes.length = Number.parseInt(__count ?? 0, 10);
          this.state = "current";
        }
        const page = results.map((entry: Values) => this.countedEntryOf(entry));
        this.adopt(this.tree.addPage(skip, page));
      },
      fail: () => {
        // The rows that have come stay good, and the others can be asked for again.
        if (this.isListDue()) this.state = this.isCounted() ? "former" : "current";
      },
    });
  }

  readChildren(parent: FlatNode, skip: number, top: number): void {
    this.binding._readNodes({
      key: `${parent.key}-${skip}-${top}`,
      filter: this.binding._getChildFilter(parent.context),
      options: pageOptions(skip, top, parent.childCount === undefined || !!parent.isOutdated),
      way: this.ways.get(`${parent.key}/${skip}`),
      take: ({ results, __count, __next }) => {
        this.noteWay(parent.key, skip + results.length, __next);
        if (parent.isOutdated && skip === 0) this.tree.dropFormerChildren(parent);
        const page = results.map((entry: Values) => this.entryOf(entry));
        this.adopt(this.tree.addChildren(parent, skip, page, __count && Number.parseInt(__count, 10)));
      },
      // The node reads them when it is expanded again.
      fail: () => undefined,
    });
  }

  /** Many services pass over `$skip`, or refuse it. */
  private noteWay(parentKey: string, position: number, link?: string): void {
    const way = queryOfLink(link);
    if (way) this.ways.set(`${parentKey}/${position}`, way);
  }

  private entryOf(entry: Values): NodeEntry {
    const model = this.binding._getModel();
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

function pageOptions(skip: number, top: number, withCount: boolean): string[] {
  return [`$skip=${skip}`, `$top=${top}`].concat(withCount ? "$inlinecount=allpages" : []);
}
