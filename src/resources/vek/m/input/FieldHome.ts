import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import type Binding from "vek/ui/model/Binding";
import ClientListBinding from "vek/ui/model/ClientListBinding";
import type Context from "vek/ui/model/Context";
import type Filter from "vek/ui/model/Filter";
import FilterProcessor from "vek/ui/model/FilterProcessor";
import type { EntryKey } from "vek/ui/model/ListBinding";
import type Model from "vek/ui/model/Model";
import type { MaybeContext } from "vek/ui/model/types";

interface Source {
  model?: Model;
  path?: string;
  /** Those that its records pass, if it is a client's list and has any. */
  filters: Filter[][];
}

/** What shows a field's record again once that is out of view: the list whose row the field is in. Others have but themselves. */
export default class FieldHome {
  readonly owner: ManagedObject;
  /** The aggregation of the row. */
  private readonly rows?: string;
  /** Where the rows came from when the field was there. */
  private readonly source: Source;

  constructor(field: ManagedObject) {
    this.owner = field;
    for (let one = field; one.oParent; one = one.oParent) {
      const rows = one.sParentAggregationName ?? "";
      if (!one.oParent._mBindingInfos?.[rows]?.factory) continue;
      this.owner = one.oParent;
      this.rows = rows;
      break;
    }
    this.source = this.findSource();
  }

  /** Whether scrolling, or another search, would bring the record back into view. */
  lists(record: MaybeContext): boolean {
    const { owner, source } = this;
    const now = this.findSource();
    const isSame = source.path !== undefined && now.path === source.path && now.model === source.model;
    return isSame && !(record && this.leavesOut(record)) && (owner as Control)._isWithinReach();
  }

  /** Many apps delete a client's record by a mark and a filter. Nobody could put its entry right then, unlike behind a search. */
  private leavesOut(record: Context): boolean {
    const valueAt = (entry: Context, path: EntryKey) =>
      typeof path === "function" ? path(entry) : entry.getProperty(path);
    return !FilterProcessor.applyEach([record], this.source.filters, valueAt).length;
  }

  private findSource(): Source {
    const binding = this.rows ? this.owner.getBinding<Binding>(this.rows) : undefined;
    const filters = binding instanceof ClientListBinding ? [binding.aApplicationFilters, binding.aFilters] : [];
    return { model: binding?.getModel(), path: binding?._getResolvedPath(), filters };
  }
}
