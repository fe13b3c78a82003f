import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import log from "vek.util.log";
import arrangement, { type Arrangement } from "../../arrangement";
import ChangeReason from "../../ChangeReason";
import ClientTreeBindingAdapter from "../../ClientTreeBindingAdapter";
import type Context from "../../Context";
import Filter from "../../Filter";
import FilterType from "../../FilterType";
import type { Rows } from "../../ListBinding";
import type { ChangedKeys } from "../../Model";
import Sorter from "../../Sorter";
import TreeBinding from "../../TreeBinding";
import toList from "../../toList";
import type { Filters, MaybeContext, Sorters, Values } from "../../types";
import type { Handle } from "../client/records";
import ODataTreeBindingFlat from "../ODataTreeBindingFlat";
import ODataUtils from "../ODataUtils";
import type ODataModel from "./ODataModel";
import readingBinding, { type ReadingState } from "./readingBinding";
import SectionReads, { type Section } from "./SectionReads";

/** Nodes that are to be read. */
export interface NodeSection extends Omit<Section, "path" | "queryFor" | "order"> {
  path?: string;
  /** Says which nodes of the hierarchy are meant; the binding's filters must hold too. */
  filter?: Filter;
  withCount?: boolean;
}

/** The children of a node. Those that are "outdated" are due to be read again, and keep their places until then. */
interface Level {
  keys: string[];
  state: "read" | "outdated" | "failed";
}

interface ODataTreeBinding extends Declared<typeof ODataTreeBinding>, ReadingState {
  oModel: ODataModel;
  /** By which the nodes on show have come. */
  _oShown: Arrangement;
  /** By which they are to be read again. */
  _oNext?: Arrangement;
  sCustomParams: string;
  /** For each role in the hierarchy, such as "hierarchy-level-for", the property that plays it. */
  oTreeProperties: Record<string, string | undefined>;
  _oReads: SectionReads;
  readonly mRequestHandles: Record<string, Handle | undefined>;
  /** By the path of the parent; the top level stands under "". */
  _oLevels: Map<string, Level>;
  _bAdapted?: boolean;
  /** Set by who shows the rows to people: what they have selected in a branch stays so when they close it. */
  _bKeepsBranches?: boolean;
}

/**
 * Reads a hierarchy level by level. Either the entity type's properties are annotated with their roles in it, or the
 * parameter `navigation` names, for each entity set, the navigation property that leads to the children.
 */
const ODataTreeBinding = defineClass("vek.ui.model.odata.v2.ODataTreeBinding").extends(
  TreeBinding,
  {},
  {
    constructor: function (this: ODataTreeBinding, ...given: ConstructorParameters<typeof TreeBinding>) {
      TreeBinding.apply(this, given);
      this.sCustomParams = this.oModel.createCustomParams(this.mParameters);
      this._oShown = arrangement.of(this);
      this.oTreeProperties = {};
      this._oReads = new SectionReads(this);
      this._oLevels = new Map();
      this.bInitial = true;
    },

    ...readingBinding,

    initialize(): void {
      this._bAwaitsParent = !this.isResolved() || this._isBelowCreated();
      if (!this.bInitial || this._bAwaitsParent || !this.oModel._requireMetadata()) return;
      this.bInitial = false;
      this._oShown = arrangement.of(this);
      const type = this.oModel.oMetadata._getEntityTypeByPath(this._getResolvedPath());
      for (const { name, extensions = [] } of type?.property ?? []) {
        for (const role of extensions) if (role.name.startsWith("hierarchy-")) this.oTreeProperties[role.name] = name;
      }
      if (!isAnnotated(this) && !this.mParameters?.navigation) {
        log.error(`The tree at ${this.sPath} has neither hierarchy annotations nor the parameter "navigation"`);
      }
      if (this._bAdapted) this.applyAdapterInterface();
      this._fireChange({ reason: ChangeReason.Change });
    },

    /** Lets the binding be read as the list of its visible nodes: page by page, where the service counts descendants. */
    applyAdapterInterface(): void {
      this._bAdapted = true;
      const isFlat = isAnnotated(this) && this.oTreeProperties["hierarchy-node-descendant-count-for"];
      (isFlat ? ODataTreeBindingFlat : ClientTreeBindingAdapter).apply(this);
    },

    getRootContexts(start?: number, length?: number): Context[] {
      return childrenOf(this, undefined, start, length);
    },

    getNodeContexts(parent: Context, start?: number, length?: number): Context[] {
      return this.hasChildren(parent) ? childrenOf(this, parent, start, length) : [];
    },

    hasChildren(node?: MaybeContext): boolean {
      const level = node && this._oLevels.get(node.getPath());
      if (!node || (level?.state === "read" && !level.keys.length)) return false;
      return isAnnotated(this) ? this._getRole(node, "drill-state") !== "leaf" : !!navigationOf(this, node);
    },

    /** Nothing until the children are read. */
    getChildCount(node?: MaybeContext): number | undefined {
      return this._oLevels.get(node?.getPath() ?? "")?.keys.length;
    },

    /** Until somebody asks for the nodes, none are on their way. */
    _getRows(): Rows {
      return { shown: this._oShown, next: this._oArrival?.isOpen ? this._oNext : undefined };
    },

    filter(filters?: Filters, type?: string): ODataTreeBinding {
      this[type === FilterType.Application ? "aApplicationFilters" : "aFilters"] = toList(filters, Filter);
      startOver(this, ChangeReason.Filter);
      this._fireFilter({ filters: toList(filters, Filter) });
      return this;
    },

    sort(sorters?: Sorters): ODataTreeBinding {
      this.aSorters = toList(sorters, Sorter);
      startOver(this, ChangeReason.Sort);
      return this;
    },

    setContext(context: MaybeContext): void {
      if (!this._takeContext(context) || !this.isRelative()) return;
      if (this.bInitial && this._bAwaitsParent) this.initialize();
      else startOver(this, ChangeReason.Context);
    },

    _refresh(force?: boolean, changedKeys?: ChangedKeys, createdTypes?: ChangedKeys): void {
      const isDue =
        !changedKeys ||
        this._getKeys().some((key) => key in changedKeys) ||
        this._isOfChangedType(this._oReads.isPending ? changedKeys : undefined, createdTypes);
      if (force || isDue) startOver(this, ChangeReason.Refresh);
    },

    _removeGone(): void {
      if (this._getKeys().some((key) => !this.oModel.oData[key])) startOver(this, ChangeReason.Refresh);
    },

    /** Of another branch. */
    _mayLackMore: () => true,

    _getKeys(): string[] {
      return [...this._oLevels.values()].flatMap(({ keys }) => keys);
    },

    resetData(): void {
      this._oLevels.clear();
    },

    /** Has all nodes read again. */
    _outdate(): void {
      for (const parent of this._oLevels.keys()) outdate(this, parent);
    },

    /** Closing and opening a node asks again for children that failed to come. */
    _fireChange(parameters?: Values): void {
      if (parameters?.reason === ChangeReason.Collapse)
        for (const [parent, { state }] of this._oLevels) if (state === "failed") outdate(this, parent);
      TreeBinding.prototype._fireChange.call(this, parameters);
    },

    /** What a node says for a role such as "level". */
    _getRole(node: Context, role: string): string {
      return node.getProperty(this.oTreeProperties[`hierarchy-${role}-for`] ?? role);
    },

    _getChildFilter(parent: Context): Filter {
      return new Filter(this.oTreeProperties["hierarchy-parent-node-for"], "EQ", this._getRole(parent, "node"));
    },

    _readNodes({ filter, withCount, ...section }: NodeSection): void {
      const { path = this._getResolvedPath() } = section;
      if (this.bInitial || !path || this._isBelowCreated()) return;
      const { oMetadata: metadata } = this.oModel;
      const filters = [filter ? [filter] : [], this.aApplicationFilters, this.aFilters];
      const type = metadata._getEntityTypeByPath(path);
      const filterOption = ODataUtils.createJoinedFilterParams(filters, metadata, type);
      const order = ODataUtils.createSortParams(this.aSorters);
      const count = withCount ? "$inlinecount=allpages" : undefined;
      this._oReads.read({
        ...{ ...section, path, order },
        queryFor: (place) => [place, count, this.sCustomParams, filterOption, order],
        take: (...answer) => {
          section.take(...answer);
          if (!this._oReads.isPending) [this._oShown, this._oNext] = [this._oNext ?? this._oShown, undefined];
          this._fireChange({ reason: ChangeReason.Change });
        },
        fail: (failure) => {
          section.fail(failure);
          // As in a list, nodes that stay on show do so with the order and the filters that they have come by.
          if (this._oNext && this._getKeys().length) Object.assign(this, this._oShown);
          else this._oShown = this._oNext ?? this._oShown;
          this._oNext = undefined;
          this._fireChange({ reason: ChangeReason.Change });
        },
      });
    },
  },
);

function isAnnotated({ oTreeProperties: roles }: ODataTreeBinding): boolean {
  return ["node", "parent-node", "level", "drill-state"].every((role) => roles[`hierarchy-${role}-for`]);
}

function navigationOf(binding: ODataTreeBinding, node: Context): string | undefined {
  return binding.mParameters?.navigation?.[node.getPath().slice(1).split("(")[0]];
}

function outdate({ oModel: { oData }, _oLevels: levels }: ODataTreeBinding, parent: string): void {
  const keys = levels.get(parent)?.keys.filter((key) => oData[key]) ?? [];
  // A parent without any may have some now.
  if (keys.length) levels.set(parent, { keys, state: "outdated" });
  else levels.delete(parent);
}

function childrenOf(binding: ODataTreeBinding, parent?: Context, start = 0, length?: number): Context[] {
  const level = binding._oLevels.get(parent?.getPath() ?? "");
  if (!level || level.state === "outdated") readChildren(binding, parent);
  const window = level?.keys.slice(start, start + (length || binding.oModel.iSizeLimit)) ?? [];
  return window.map((key) => binding.oModel.getContext(`/${key}`));
}

/** Reads all children. The first ones are shown as they come; those that are read again change at once. */
function readChildren(binding: ODataTreeBinding, parent?: Context): void {
  const id = parent?.getPath() ?? "";
  const topLevel = () =>
    new Filter(binding.oTreeProperties["hierarchy-level-for"], "EQ", binding.mParameters?.rootLevel ?? 0);
  const where = isAnnotated(binding)
    ? { filter: parent ? binding._getChildFilter(parent) : topLevel() }
    : { path: parent?.getPath(navigationOf(binding, parent)) };
  const end = binding._oLevels.get(id) ? Number.POSITIVE_INFINITY : 0;
  binding._readNodes({
    ...{ name: id, list: id, start: 0, endFor: () => end, ...where },
    take(entries) {
      const keys = [...new Set(entries.flatMap((entry) => binding.oModel._getKey(entry) ?? []))];
      binding._oLevels.set(id, { keys, state: "read" });
    },
    fail() {
      binding._oLevels.set(id, { keys: binding._oLevels.get(id)?.keys ?? [], state: "failed" });
    },
  });
}

function startOver(binding: ODataTreeBinding, reason: ChangeReason): void {
  if (binding.bInitial) return;
  binding._oReads.giveUp();
  binding._oReads.forgetWays();
  binding._oNext = arrangement.of(binding);
  if (reason === ChangeReason.Context) binding.resetData();
  else binding._outdate();
  binding._fireChange({ reason });
}

defineGetters<ODataTreeBinding>(ODataTreeBinding.prototype, {
  mRequestHandles: (binding) => binding._oReads.handles,
});

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v2.ODataTreeBinding": ODataTreeBinding;
  }
}

export default ODataTreeBinding;
