import defineClass, { type Declared } from "vek/ui/base/defineClass";
import arrangement from "./arrangement";
import Binding from "./Binding";
import type Context from "./Context";
import Filter from "./Filter";
import type { EntryKey, Rows } from "./ListBinding";
import type Model from "./Model";
import Sorter from "./Sorter";
import toList from "./toList";
import type { Filters, Handler, MaybeContext, Sorters, Values } from "./types";

interface TreeBinding extends Declared<typeof TreeBinding> {
  aSorters: Sorter[];
  /** The control's filters. */
  aFilters: Filter[];
  aApplicationFilters: Filter[];
  bDisplayRootNode: boolean;
  /** Says what tells the nodes apart, for models that have to recognise them in new data. */
  _identifyBy?(key?: EntryKey): void;
  /** As in a list. */
  _keepOrderWhile?(isAtWork: () => boolean): void;
  getRootContexts(start?: number, length?: number): Context[];
  getNodeContexts(context: Context, start?: number, length?: number): Context[];
  hasChildren(context?: MaybeContext): boolean;
  getChildCount(context?: MaybeContext): number | undefined;
  filter(filters?: Filters, type?: string): TreeBinding;
  sort(sorters?: Sorters): TreeBinding;
}

/** The base of the bindings that hand out contexts level by level. */
const TreeBinding = defineClass("vek.ui.model.TreeBinding").extends(
  Binding,
  { abstract: true },
  {
    constructor: function (
      this: TreeBinding,
      model: Model,
      path: string,
      context?: MaybeContext,
      filters?: Filters,
      parameters?: Values,
      sorters?: Sorters,
    ) {
      Binding.call(this, model, path, context, parameters);
      this.aSorters = toList(sorters, Sorter);
      this.aFilters = [];
      this.aApplicationFilters = toList(filters, Filter);
      this.bDisplayRootNode = parameters?.displayRootNode === true;
    },

    /** As in a list. */
    _getRows(): Rows {
      return { shown: arrangement.of(this) };
    },

    attachFilter(handler: Handler, listener?: object): void {
      this.attachEvent("filter", handler, listener);
    },

    detachFilter(handler: Handler, listener?: object): void {
      this.detachEvent("filter", handler, listener);
    },

    _fireFilter(parameters?: Values): void {
      this.fireEvent("filter", parameters);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.TreeBinding": TreeBinding;
  }
}

export default TreeBinding;
