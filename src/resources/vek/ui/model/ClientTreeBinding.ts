/*
 * Turns the nested objects and arrays of a client model into tree nodes, each one a context that
 * the model gives for a record. Filters are evaluated ahead: a walk over the whole tree collects
 * the contexts to show, and later reads of children look themselves up in that set. Child counts
 * are a by-product of reading children and are dropped with each evaluation. Sorting happens on
 * each read, and the last order per node is remembered. A change is fired after the new state is
 * in place, since listeners may read at once.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ChangeReason from "./ChangeReason";
import type ClientModel from "./ClientModel";
import type Context from "./Context";
import type Filter from "./Filter";
import FilterProcessor from "./FilterProcessor";
import FilterType from "./FilterType";
import type { EntryKey } from "./ListBinding";
import type Model from "./Model";
import type RecordContext from "./records/RecordContext";
import Sorter from "./Sorter";
import SorterProcessor from "./SorterProcessor";
import SteadyOrder from "./SteadyOrder";
import storeFilters from "./storeFilters";
import TreeBinding from "./TreeBinding";
import toList from "./toList";
import type { Filters, MaybeContext, Sorters, Value, Values } from "./types";

interface ClientTreeBinding extends Declared<typeof ClientTreeBinding> {
  oModel: ClientModel;
  /** Not set while there are no filters. */
  aAllFilters?: Filter[];
  /** The contexts that the filters leave, and the last one found to have a match below it. */
  filterInfo: { aFilteredContexts: Context[]; oParentContext?: Context };
  /** Set while the filters are evaluated, for which children are read unfiltered. */
  bIsFiltering: boolean;
  /** The number of children by the node's path, with a "/" at both ends. */
  _mLengthsCache: Record<string, number>;
  /**
   * The filtered contexts as a set. The lookup is by identity, so it relies on the model giving
   * the same context object for the same record.
   */
  _oVisible: Set<Context>;
  _vEntryKey?: EntryKey;
  _oOrder?: SteadyOrder;
  /** The children of each node as they were sorted last. */
  _mOrders: Map<Context, Context[]>;
}

/** Shows nested records as a tree. Filters keep the matching nodes and their ancestors. */
const ClientTreeBinding = defineClass("vek.ui.model.ClientTreeBinding").extends(
  TreeBinding,
  {},
  {
    constructor: function (
      this: ClientTreeBinding,
      model: Model,
      path: string,
      context?: MaybeContext,
      filters?: Filters,
      parameters?: Values,
      sorters?: Sorters,
    ) {
      TreeBinding.call(this, model, path, context || ("" as never), filters, parameters, sorters);
      this.bIsFiltering = false;
      this._mLengthsCache = {};
      this._mOrders = new Map();
      // Comes last: it evaluates the filters at once, and that walk reads the fields set above.
      takeFilters(this, filters, FilterType.Application);
    },

    _identifyBy(key?: EntryKey): void {
      this._vEntryKey = key;
    },

    _keepOrderWhile(isAtWork: () => boolean): void {
      this._oOrder = new SteadyOrder(isAtWork, () => this.hasListeners("change") && this.checkUpdate());
    },

    getRootContexts(start?: number, length?: number): Context[] {
      const root = rootOf(this);
      if (!root) return [];
      // A list has no node of its own to show, so its entries form the top level even if the root
      // is wanted.
      if (this.bDisplayRootNode && !this.oModel.isList(root.getPath())) return [root];
      return this.getNodeContexts(root, start, length);
    },

    getNodeContexts(context: Context, start?: number, length?: number): Context[] {
      const path = sanitize(context.getPath());
      let children = this._getChildNames(path).map((name) => this.oModel.contextOf(name, context) as Context);
      if (this._vEntryKey) for (const child of children) (child as RecordContext)._identifyBy?.(this._vEntryKey);
      // During an evaluation the set is still that of the time before, so it must not be asked.
      if (this.aAllFilters && !this.bIsFiltering) children = children.filter((child) => this._oVisible.has(child));
      SorterProcessor.apply(children, this.aSorters, getValue);
      // The walk of the filters sees unfiltered children. Remembering their order would overwrite
      // the one that is shown.
      if (this.aSorters.length && !this.bIsFiltering) children = inOrder(this, context, children);
      // Counted before the cut, so the cache holds the full number and not that of the page.
      this._mLengthsCache[path] = children.length;
      const first = start || 0;
      // With start 20 and length 10 this gives entries 20 to 29. A length of 0 counts as none
      // given, and the model's size limit applies.
      return children.slice(first, first + (length || this.oModel.iSizeLimit));
    },

    /** The paths of a node's children, relative to the node. */
    _getChildNames(path: string): string[] {
      const node = this.oModel._getObject(path);
      if (!isObject(node)) return [];
      if (Array.isArray(node)) return objectsIn(node);
      const entriesOf = (name: string) => objectsIn(node[name]).map((index) => `${name}/${index}`);
      const arrayNames = this.mParameters?.arrayNames;
      if (Array.isArray(arrayNames)) return arrayNames.filter((name) => isObject(node[name])).flatMap(entriesOf);
      // A node { title: "A", owner: {}, parts: [{}, {}] } gives "owner", "parts/0" and "parts/1".
      // With arrayNames ["parts"] the owner is left out.
      return objectsIn(node).flatMap((name) => (Array.isArray(node[name]) ? entriesOf(name) : name));
    },

    hasChildren(context?: MaybeContext): boolean {
      return !!context && (this.getChildCount(context) ?? 0) > 0;
    },

    /** The number of a node's children; without a context, that of the top level. */
    getChildCount(context?: MaybeContext): number | undefined {
      const node = context || rootOf(this);
      if (!node) return 0;
      const path = sanitize(node.getPath());
      // Compared with undefined because 0 is a valid count that need not be read again.
      if (this._mLengthsCache[path] === undefined) {
        if (context) this.getNodeContexts(context);
        else this.getRootContexts();
      }
      return this._mLengthsCache[path];
    },

    filter(filters?: Filters, type?: string): TreeBinding {
      takeFilters(this, filters, type);
      // Without a former order, the next read takes the sorted one even while the user is at work.
      this._mOrders.clear();
      this._fireChange({ reason: ChangeReason.Filter });
      this._fireFilter({ filters: this.aAllFilters ?? [] });
      return this;
    },

    applyFilter(): void {
      this.filterInfo = { aFilteredContexts: [], oParentContext: undefined };
      const root = rootOf(this);
      this.bIsFiltering = true;
      try {
        if (root && this.aAllFilters) collectMatches(this, root);
      } finally {
        // Must be reset even if a filter throws, or children would stay unfiltered. The counts go
        // too, as the walk has stored those of unfiltered children.
        this.bIsFiltering = false;
        this._oVisible = new Set(this.filterInfo.aFilteredContexts);
        this._mLengthsCache = {};
      }
    },

    sort(sorters?: Sorters): TreeBinding {
      this.aSorters = toList(sorters, Sorter);
      this._mOrders.clear();
      this._fireChange({ reason: ChangeReason.Sort });
      return this;
    },

    setContext(context: MaybeContext): void {
      if (!this._takeContext(context) || !this.isRelative()) return;
      this.applyFilter();
      this._fireChange({ reason: ChangeReason.Context });
    },

    /** Always reports a change: finding out whether there was one would cost as much. */
    checkUpdate(): void {
      if (this._isPaused()) return;
      this.applyFilter();
      this._fireChange();
    },
  },
);

const getValue = (context: Context, key: EntryKey): Value =>
  typeof key === "function" ? key(context) : context.getProperty(key);
const isObject = (value: Value): boolean => typeof value === "object" && value !== null;
const objectsIn = (holder: Value): string[] => Object.keys(holder).filter((key) => isObject(holder[key]));
const sanitize = (path: string): string => (path.endsWith("/") ? path : `${path}/`);

function rootOf(binding: ClientTreeBinding): Context | undefined {
  const path = binding._getResolvedPath();
  return path ? (binding.oModel.contextOf(path) ?? undefined) : undefined;
}

/** They stay where they are while the user fills in the rows. */
function inOrder({ _mOrders: orders, _oOrder: order }: ClientTreeBinding, node: Context, sorted: Context[]): Context[] {
  const former = orders.get(node);
  // From [A, B, C] to [A, C, B] counts as moved, but a mere addition at the end, [A, B] to [A, B,
  // C], does not.
  const hasMoved = former?.some((context, index) => context !== sorted[index]);
  const children = (hasMoved && order?.isAtWork() && order.keep(former as Context[], sorted)) || sorted;
  orders.set(node, children);
  return children;
}

function takeFilters(binding: ClientTreeBinding, filters: Filters, type?: string): void {
  const all = storeFilters(binding, filters, type);
  // An empty array would be truthy and hide every node, as nothing would be in the visible set.
  binding.aAllFilters = all.length ? all : undefined;
  binding.applyFilter();
}

/** Notes what stays visible from the node downwards; true if anything below it matches. */
function collectMatches(binding: ClientTreeBinding, node: Context): boolean {
  // Without an explicit length the size limit would cut the children, and matches beyond it would
  // be missed.
  const children = binding.getNodeContexts(node, 0, Number.MAX_SAFE_INTEGER);
  const parents = children.filter((child) => collectMatches(binding, child));
  const matches = FilterProcessor.applyEach(children, [binding.aApplicationFilters, binding.aFilters], getValue);
  if (!parents.length && !matches.length) return false;
  // If only b in root/a/b matches, the call for a notes b and a, then the call for root notes
  // root. A node that matches and is also a parent is noted twice, which the set evens out.
  for (const context of [...matches, node]) binding.filterInfo.aFilteredContexts.push(context);
  // Children are walked first, so this ends up as the root whenever there is a match.
  binding.filterInfo.oParentContext = node;
  return true;
}

declare global {
  interface VekTypes {
    "vek.ui.model.ClientTreeBinding": ClientTreeBinding;
  }
}

export default ClientTreeBinding;
