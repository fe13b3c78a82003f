import ChangeReason from "./ChangeReason";
import type Context from "./Context";
import type TreeBinding from "./TreeBinding";
import type { Values } from "./types";

export interface NodeState {
  expanded: boolean;
  selected: boolean;
}

/** A visible node. Nodes of the top level have level 0 and no parent. */
export interface TreeNode {
  context: Context;
  level: number;
  isLeaf: boolean;
  nodeState: NodeState;
  parent?: TreeNode;
}

export type FlatTreeBinding = TreeBinding & ReturnType<typeof rowOperations>;

/** Lets a tree binding be read as the list of its visible nodes: `ClientTreeBindingAdapter.apply(binding)`. */
export default function ClientTreeBindingAdapter(this: TreeBinding): void {
  if (!("getNodeByIndex" in this)) Object.assign(this, rowOperations(this));
}

function rowOperations(binding: TreeBinding) {
  /** A node keeps its state while it is hidden. */
  const states = new Map<Context, NodeState>();
  const levels = new Map<Context, number>();
  let expandedLevels: number = binding.mParameters?.numberOfExpandedLevels ?? 0;
  let visible: TreeNode[] | undefined;

  function rows(): TreeNode[] {
    if (!visible) {
      visible = [];
      addNodes(visible, binding.getRootContexts(0, Number.MAX_SAFE_INTEGER));
    }
    return visible;
  }

  function addNodes(nodes: TreeNode[], contexts: Context[], parent?: TreeNode): void {
    const level = parent ? parent.level + 1 : 0;
    for (const context of contexts) {
      const isLeaf = !binding.hasChildren(context);
      const nodeState = states.get(context) ?? {
        expanded: !isLeaf && level < expandedLevels,
        selected: false,
      };
      const node = { context, level, isLeaf, nodeState, parent };
      nodes.push(node);
      if (nodeState.expanded) addNodes(nodes, binding.getNodeContexts(context, 0, Number.MAX_SAFE_INTEGER), node);
    }
  }

  function changeState({ context, level, nodeState }: TreeNode, change: Partial<NodeState>): void {
    levels.set(context, level);
    states.set(context, Object.assign(nodeState, change));
  }

  function setExpanded(index: number, expanded: boolean): void {
    const node = rows()[index];
    if (!node || node.nodeState.expanded === expanded || (expanded && node.isLeaf)) return;
    changeState(node, { expanded });
    binding._fireChange({ reason: expanded ? ChangeReason.Expand : ChangeReason.Collapse });
  }

  function setSelected(from: number, to: number, selected: boolean): void {
    for (const node of rows().slice(Math.max(Math.min(from, to), 0), Math.max(from, to) + 1)) {
      changeState(node, { selected });
    }
  }

  const fireChange = binding._fireChange;

  return {
    _fireChange(parameters?: Values): void {
      visible = undefined;
      fireChange.call(binding, parameters);
    },

    getLength: (): number => rows().length,

    getContexts: (start = 0, length = binding.oModel.iSizeLimit): Context[] =>
      rows()
        .slice(start, start + length)
        .map((node) => node.context),

    getContextByIndex: (index: number): Context | undefined => rows()[index]?.context,
    getNodeByIndex: (index: number): TreeNode | undefined => rows()[index],
    findNode: (index: number): TreeNode | undefined => rows()[index],

    isExpanded: (index: number): boolean => !!rows()[index]?.nodeState.expanded,
    expand: (index: number): void => setExpanded(index, true),
    collapse: (index: number): void => setExpanded(index, false),
    toggleIndex: (index: number): void => setExpanded(index, !rows()[index]?.nodeState.expanded),

    /** Opens all nodes whose level is below the given one. */
    expandToLevel(level: number): void {
      expandedLevels = Math.max(expandedLevels, level);
      const open = (contexts: Context[], depth: number) => {
        for (const context of depth < level ? contexts : []) {
          const state = states.get(context);
          if (state) state.expanded = binding.hasChildren(context);
          open(binding.getNodeContexts(context, 0, Number.MAX_SAFE_INTEGER), depth + 1);
        }
      };
      open(binding.getRootContexts(0, Number.MAX_SAFE_INTEGER), 0);
      binding._fireChange({ reason: ChangeReason.Expand });
    },

    /** Closes all nodes of this level and below. */
    collapseToLevel(level: number): void {
      expandedLevels = Math.min(expandedLevels, level);
      for (const [context, state] of states) if ((levels.get(context) ?? 0) >= level) state.expanded = false;
      binding._fireChange({ reason: ChangeReason.Collapse });
    },

    isIndexSelected: (index: number): boolean => !!rows()[index]?.nodeState.selected,
    getSelectedIndices: (): number[] => rows().flatMap((node, index) => (node.nodeState.selected ? index : [])),
    addSelectionInterval: (from: number, to: number): void => setSelected(from, to, true),
    removeSelectionInterval: (from: number, to: number): void => setSelected(from, to, false),

    /** Selects this row alone; -1 selects none. */
    setSelectedIndex(index: number): void {
      for (const state of states.values()) state.selected = false;
      setSelected(index, index, true);
    },
  };
}
