/*
 * Fills the flat tree page by page: list pages go into `_aNodes` at their server index, child
 * pages into `parent.children` at their position. Both readers hand `_readNodes` a filter, paging
 * options and callbacks. On success they settle the count where it is due, fill the holes, restore
 * expansion and clear the cached rows. Nodes come from createListNode or createChild, which share
 * createNode and apply the selection. A node's magnitude has to follow its count, as the walks
 * over rows and subtrees rely on it.
 */
import log from "vek.util.log";
import Filter from "../../Filter";
import type { Values } from "../../types";
import type { FlatBinding } from "../ODataTreeBindingFlat";
import type { FlatNode } from "./nodes";

/** Reads pages of the server's list and of a node's children. A node that is there stays, with its state. */
const flatLoading = {
  _loadData(this: FlatBinding, skip: number, top: number): void {
    const levels = this.getNumberOfExpandedLevels();
    this._readNodes({
      key: `level <= ${levels}-${skip}-${top}`,
      filter: new Filter(this.oTreeProperties["hierarchy-level-for"], "LE", levels),
      options: pageOptions(skip, top, !this._bLengthFinal || this._bIsOutdated),
      take: ({ results, __count }) => {
        if (this._bIsOutdated) this._dropNodes();
        // The length leaves a hole for each node still to come: "7" makes seven places, a missing
        // count none.
        if (!this._bLengthFinal) this._aNodes.length = Number.parseInt(__count ?? 0, 10);
        this._bLengthFinal = true;
        // The right side of `??=` isn't evaluated where a node is there, so no second one is
        // created, or selected in its stead.
        for (const [i, entry] of results.entries()) this._aNodes[skip + i] ??= createListNode(this, entry, skip + i);
        // The list has shrunk since it was counted; asking for the rest again would never end.
        if (!results.length) this._aNodes.length = Math.min(this._aNodes.length, skip);
        this._restoreExpansion(this._aNodes.slice(skip, skip + results.length));
        // _getRows keeps its result until this call, so without it the new nodes' expansion
        // wouldn't show in the rows.
        this._clearRows();
      },
      fail: () => {
        // The rows that have come stay good, and the others can be asked for again.
        this._bLengthFinal = true;
        // Has to precede the next line, which clears the flag that is read here.
        this._bIsFormer ||= this._bIsOutdated;
        this._bIsOutdated = false;
      },
    });
  },

  _loadChildren(this: FlatBinding, parent: FlatNode, skip: number, top: number): void {
    // Resizes the children and moves the magnitude by the difference: a first count of 5 adds 5,
    // and a later cut to 3 takes 2 away.
    const setCount = (count: number) => {
      const difference = count - (parent.childCount ?? 0);
      parent.children.length = parent.childCount = count;
      // What a collapsed node holds counts for nobody above it.
      if (parent.nodeState.expanded) this._propagateMagnitudeChange(parent, difference);
      else parent.magnitude += difference;
      this.cleanTreeStateMaps();
    };
    this._readNodes({
      key: `${parent.key}-${skip}-${top}`,
      filter: this._getChildFilter(parent.context),
      options: pageOptions(skip, top, parent.childCount === undefined || !!parent.isOutdated),
      take: ({ results, __count }) => {
        // Only the first page replaces former children. This comes before the count, because
        // dropping them makes childCount undefined and so lets the new count in.
        if (parent.isOutdated && skip === 0) {
          this._dropFormerChildren(parent);
          parent.isOutdated = false;
        }
        if (parent.childCount === undefined) setCount(Number.parseInt(__count ?? results.length, 10));
        else if (!results.length) setCount(Math.min(parent.childCount, skip));
        for (const [i, entry] of results.entries())
          parent.children[skip + i] ??= createChild(this, entry, parent, skip + i);
        this._restoreExpansion(parent.children.slice(skip, skip + results.length));
        this._clearRows();
      },
      // The node reads them when it is expanded again.
      fail: () => undefined,
    });
  },
};

function pageOptions(skip: number, top: number, withCount: boolean): string[] {
  return [`$skip=${skip}`, `$top=${top}`].concat(withCount ? "$inlinecount=allpages" : []);
}

function createListNode(binding: FlatBinding, entry: Values, serverIndex: number): FlatNode {
  const node = createNode(binding, entry, { serverIndex });
  const count = Number(binding._getRole(node.context, "node-descendant-count")) || 0;
  if (count < 0) {
    log.error(
      `The entry data with key '${node.key}' under binding path '${binding.getPath()}' has a negative ` +
        "'hierarchy-node-descendant-count-for' which isn't allowed.",
    );
  }
  // A negative count is logged and taken as 0, since _map adds the magnitude to its index and
  // would otherwise step backwards.
  node.magnitude = Math.max(count, 0);
  if (binding._bSelectAll && !binding._aExpandedAfterSelectAll.some((root) => binding._isInSubtree(root, node))) {
    binding.setNodeSelection(node, true);
  }
  return node;
}

function createChild(binding: FlatBinding, entry: Values, parent: FlatNode, positionInParent: number): FlatNode {
  const level = parent.level + 1;
  // The nearest list node above passes its index down: below server index 7, children and
  // grandchildren all get 7.
  const containingServerIndex = parent.serverIndex ?? parent.containingServerIndex;
  const place = { parent, level, originalLevel: level, isDeepOne: true, positionInParent, containingServerIndex };
  const node = createNode(binding, entry, place);
  // Children of a node that was expanded after all were selected weren't visible then, so they
  // stay unselected.
  if (binding._bSelectAll && !binding._aExpandedAfterSelectAll.includes(parent)) binding.setNodeSelection(node, true);
  return node;
}

function createNode(binding: FlatBinding, entry: Values, place: Partial<FlatNode>): FlatNode {
  const model = binding._getModel();
  const key = model.getKey(entry) as string;
  const context = model.getContext(`/${key}`);
  const drillState = binding._getRole(context, "drill-state");
  const isLeaf = drillState === "leaf";
  // A child comes without its descendants, whatever it says of itself.
  const expanded = drillState === "expanded" && !place.isDeepOne;
  // Any drill state other than "leaf" and "expanded" counts as collapsed, and so does an expanded
  // child.
  const collapsed = !isLeaf && !expanded;
  const level = Number(binding._getRole(context, "level"));
  // `place` is spread last, so a child's level, counted from its parent, wins over the level in
  // its entry.
  const node: FlatNode = {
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
  // Selecting it again puts the new object in place of the former one under the same key.
  if (binding._mSelected[key]) binding.setNodeSelection(node, true);
  return node;
}

export default flatLoading;
