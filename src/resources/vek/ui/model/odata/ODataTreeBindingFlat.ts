/*
 * Turns a tree binding into one that is read and changed by row number, by putting methods onto
 * the instance itself. They share one closure: a tree with the nodes and their state, a selection,
 * a page reader and the number of expanded levels. getContexts has the reader request rows and
 * then answers from the tree; adopt is the reader's way back, restoring selection and expansion.
 * Single nodes open and close through setExpanded, while a new number of levels refreshes the
 * whole binding.
 */
import ChangeReason from "../ChangeReason";
import type Context from "../Context";
import FlatTree, { type FlatNode, type NodeInfo } from "./tree/FlatTree";
import NodeSelection from "./tree/NodeSelection";
import TreePages from "./tree/TreePages";
import type ODataTreeBinding from "./v2/ODataTreeBinding";

export interface FlatBinding extends ODataTreeBinding {
  /**
   * Taken from the model's size limit once, for the first children of an expanded node;
   * getContexts looks the limit up at each call.
   */
  _iPageSize: number;
  /** Whether a node that is collapsed takes the selection from its descendants. */
  bCollapseRecursive: boolean;
  /** What has been read is read anew. */
  _dropNodes(): void;
}

/** A visitor sets `broken` to end the walk. */
type Visitor = (node: FlatNode, walk: { broken: boolean }) => void;

/**
 * Lets a V2 tree binding be read as rows: `ODataTreeBindingFlat.apply(binding)`. The top levels come page by page as
 * one list in which each node is followed by its descendants; what lies deeper is read when a node is expanded.
 */
export default function ODataTreeBindingFlat(this: ODataTreeBinding): void {
  // A second call does nothing; it would otherwise put an empty tree and selection in place of
  // those in use.
  if ("_aNodes" in this) return;
  const binding = Object.assign(this, {
    _iPageSize: this.oModel.iSizeLimit,
    bCollapseRecursive: this.mParameters?.collapseRecursive ?? !this._bKeepsBranches,
  }) as FlatBinding;
  // Copied as descriptors, since Object.assign would read each getter once and leave its first
  // value behind for good.
  Object.defineProperties(this, Object.getOwnPropertyDescriptors(rowOperations(binding)));
}

function rowOperations(binding: FlatBinding) {
  const tree = new FlatTree();
  const selection = new NodeSelection(tree, binding);
  let expandedLevels: number = binding.mParameters?.numberOfExpandedLevels ?? 0;
  // The levels are handed over as a function, so the reader sees the number that setExpandedLevels
  // has set last.
  const pages = new TreePages(binding, tree, () => expandedLevels, adopt);

  const isThere = (key: string) => Boolean(binding.oModel.oData[key]);

  /** Nodes that are read again get the state in which the user left them. */
  function adopt(nodes: FlatNode[]): void {
    // The selection takes up the whole page before any node is turned, because turning a node
    // changes the selection, too.
    selection.beginPage();
    for (const node of nodes) selection.adopt(node);
    for (const node of nodes) {
      // There are three answers: true, false, and undefined for a node without a remembered state,
      // which stays as it came. Former children are put back before the node is expanded, as
      // setExpanded then judges by childCount and isOutdated whether to read. No change event is
      // fired for it.
      const wasExpanded = tree.wasExpanded(node);
      if (wasExpanded) tree.adoptFormerChildren(node, isThere);
      if (wasExpanded !== undefined) setExpanded(node, wasExpanded, true);
    }
  }

  function setExpanded(target: number | FlatNode | undefined, expanded: boolean, silently?: boolean): void {
    const node = typeof target === "number" ? tree.nodeAt(target) : target;
    // Only a node in the opposite state goes on. A row without a node, a node that is neither
    // expanded nor collapsed, and one already as wanted all end here, without an event.
    if (!node?.nodeState[expanded ? "collapsed" : "expanded"]) return;
    tree.turn(node, expanded);
    selection.onTurn(node, expanded);
    // This happens for silent calls as well; only the event depends on that flag.
    if (!expanded && binding.bCollapseRecursive) selection.remove((selected) => tree.contains(node, selected));
    // Only nodes that came collapsed need a request of their own, and only while their children
    // are unknown or outdated. Expanding such a node again later reads nothing.
    if (expanded && node.initiallyCollapsed && (node.childCount === undefined || node.isOutdated)) {
      pages.readChildren(node, 0, binding._iPageSize);
    }
    if (!silently) binding._fireChange({ reason: expanded ? ChangeReason.Expand : ChangeReason.Collapse });
  }

  /** The server's list is another one then, and is read anew. */
  function setExpandedLevels(levels: number): void {
    // Negative numbers count as 0. The turned nodes are forgotten before the refresh, or adopt
    // would give them their old state in the new list.
    expandedLevels = Math.max(levels, 0);
    tree.forgetTurned();
    binding._refresh(true);
  }

  function startOver(): void {
    selection.onClear();
    pages.clear();
  }

  function dropNodes(): void {
    tree.renew();
    startOver();
  }

  return {
    // Differs from _dropNodes only in clearing the tree instead of renewing it; selection and
    // pages start over in both.
    resetData(): void {
      tree.clear();
      startOver();
    },

    _dropNodes: dropNodes,

    _outdate(): void {
      // Nodes whose records have left the model's data go at once; the pages are then marked as
      // outdated.
      tree.dropGone(isThere);
      pages.outdate();
    },

    _getKeys: (): string[] => tree.getAll().map(({ key }) => key),

    getLength: (): number => tree.getRows().length,

    /** False while the service has still to tell. */
    isLengthFinal: (): boolean => pages.isCounted() || !binding.isResolved(),

    /** The rows up to the first that is not read yet; the missing ones, and a threshold after them, are asked for. */
    getContexts(start = 0, givenLength?: number, threshold = 0): Context[] {
      // A length of 0 also means the model's limit.
      const length = givenLength || binding.oModel.iSizeLimit;
      pages.request(start, length, threshold);
      const contexts: Context[] = [];
      // With start 20, length 10 and 25 rows, the end is 25, so rows 20 to 24 are looked at. If
      // row 23 has no node yet, the loop stops there and three contexts come back.
      const end = Math.min(start + length, tree.getRows().length);
      for (let row = start, node = tree.nodeAt(row); node && row < end; node = tree.nodeAt(++row)) {
        contexts.push(node.context);
      }
      return contexts;
    },

    getContextByIndex: (row: number): Context | undefined => tree.nodeAt(row)?.context,
    getNodeByIndex: (row: number): FlatNode | undefined => tree.nodeAt(row),
    findNode: (row: number): FlatNode | undefined => tree.nodeAt(row),
    getNodeInfoByRowIndex: (row: number): NodeInfo | undefined => tree.getRows()[row],

    isExpanded: (row: number): boolean => !!tree.nodeAt(row)?.nodeState.expanded,
    // A row without a node asks to be expanded, which setExpanded ignores.
    toggleIndex: (row: number): void => setExpanded(row, !tree.nodeAt(row)?.nodeState.expanded),
    expand: (target: number | FlatNode, silently?: boolean): void => setExpanded(target, true, silently),
    collapse: (target: number | FlatNode, silently?: boolean): void => setExpanded(target, false, silently),

    getNumberOfExpandedLevels: (): number => expandedLevels,
    setNumberOfExpandedLevels: setExpandedLevels,

    expandToLevel(level: number): void {
      // Can only raise the number, as collapseToLevel can only lower it. An equal level therefore
      // causes no refresh, whereas setNumberOfExpandedLevels refreshes even then.
      if (level > expandedLevels) setExpandedLevels(level);
    },

    collapseToLevel(level: number): void {
      if (level >= expandedLevels) return;
      // With level 1, selected nodes of level 2 and deeper are deselected, before the refresh
      // starts.
      if (binding.bCollapseRecursive) selection.remove((node) => node.level > level);
      setExpandedLevels(level);
    },

    isIndexSelected: (row: number): boolean => selection.has(tree.nodeAt(row)),
    getSelectedIndices: (): number[] => selection.getRows(),
    /** Those of nodes in closed branches too. */
    _getSelectedContexts: (): Context[] =>
      selection
        .getNodes(expandedLevels)
        .filter(({ key }) => isThere(key))
        .map(({ context }) => context),
    addSelectionInterval: (from: number, to: number): void => selection.setRows(from, to, true),
    removeSelectionInterval: (from: number, to: number): void => selection.setRows(from, to, false),
    setSelectedIndex: (row: number): void => selection.setRow(row),
    setNodeSelection: (node: FlatNode, selected: boolean): void => selection.set(node, selected),
    selectAll: (): void => selection.setAll(),

    // For apps that look into the tree or derive their own:
    _loadData: (skip: number, top: number): void => pages.readList(skip, top),
    _loadChildren: (parent: FlatNode, skip: number, top: number): void => pages.readChildren(parent, skip, top),
    _isInSubtree: (root: FlatNode, node: FlatNode): boolean => tree.contains(root, node),
    _propagateMagnitudeChange: (start: FlatNode | null, difference: number): void =>
      tree.addMagnitude(start, difference),
    _up: (node: FlatNode, visit: Visitor): void => visitEach(tree.ancestorsOf(node), visit),
    // Begins with the node itself, unlike _up, which begins with its parent.
    structrualUp: (node: FlatNode, visit: Visitor): void => visitEach([node, ...tree.ancestorsOf(node)], visit),
    flatUp: (node: FlatNode, visit: Visitor): void => visitEach(tree.listAncestorsOf(node), visit),

    get _aNodes() {
      return tree.nodes;
    },
    // Built anew at each access, so changing this array leaves the tree as it is. Rows without a
    // node yet give undefined.
    get _aNodeCache() {
      return tree.getRows().map((_info, row) => tree.nodeAt(row));
    },
    get _bLengthFinal() {
      return pages.isCounted();
    },
    get _aExpanded() {
      return tree.getAll().filter((node) => tree.wasExpanded(node));
    },
    // Compared with false, because a node without a remembered state gives undefined and belongs
    // neither here nor in _aExpanded.
    get _aCollapsed() {
      return tree.getAll().filter((node) => tree.wasExpanded(node) === false);
    },
    // Follows the places of tree.nodes: true for a node with a remembered state, false for one
    // without, and nothing where no node is.
    get _aNodeChanges() {
      return tree.nodes.map((node) => node && tree.wasExpanded(node) !== undefined);
    },
    get _mSelected() {
      return selection.nodes;
    },
    // An empty list counts as true: everything was selected and nothing has been expanded since.
    // Only a missing list gives false.
    get _bSelectAll() {
      return !!selection.expandedSinceAll;
    },
    get _aExpandedAfterSelectAll() {
      return selection.expandedSinceAll ?? [];
    },
  };
}

/**
 * The flag is looked at after each visit, so the node at which a visitor sets it is the last one
 * visited.
 */
function visitEach(nodes: Iterable<FlatNode>, visit: Visitor): void {
  const walk = { broken: false };
  for (const node of nodes) {
    visit(node, walk);
    if (walk.broken) return;
  }
}
