import type Context from "vek/ui/model/Context";
import type ListBinding from "vek/ui/model/ListBinding";
import type { Contexts } from "vek/ui/model/ListBinding";
import type { StoredBindingInfo } from "../bindingInfo";
import commonStart from "../commonStart";
import type ManagedObject from "../ManagedObject";
import matchLists from "../matchLists";
import type { AggregationInfo } from "../settingInfo";
import userWork from "../userWork";
import buildRow from "./buildRow";
import family from "./family";

/** The children of a bound aggregation as they were made or kept last, and what each stands for. */
interface ShownRows {
  rows: readonly ManagedObject[];
  keys: readonly unknown[];
  /** The entries' contents, for rows that were built from them. */
  contents?: readonly unknown[];
}

const shownRows = new WeakMap<StoredBindingInfo, ShownRows>();

/** How many rows each object has made: their ids never repeat, whichever of them are still alive. */
const rowCounts = new WeakMap<ManagedObject, number>();

/**
 * Gives a bound aggregation one child, a row, for each entry, through the class's own accessors. A row stays with its
 * entry, and so does what the user has ticked and opened in it. A factory's rows are made anew, unless the binding
 * tells what has changed. An entry for which it fails has no row until the next update.
 * @param given The entries, where the owner has read them itself.
 */
export default function updateRows(
  owner: ManagedObject,
  aggregation: AggregationInfo,
  info: StoredBindingInfo,
  given?: Contexts,
): void {
  const { binding } = info;
  if (!binding.getContexts) {
    family.call(owner, aggregation._sDestructor);
    addNodes(owner, aggregation, info, binding.getRootContexts(info.startIndex, info.length));
    return;
  }
  const contexts: Contexts = given ?? binding.getContexts(info.startIndex, info.length) ?? [];
  const rows: ManagedObject[] = [].concat(family.call(owner, aggregation._sGetter) ?? []);
  const keys = findKeys(owner, contexts, info);
  const contents = info.template || contexts.entryKeys ? undefined : binding.aLastContextData;
  const former = findFormerKeys(rows, shownRows.get(info), { keys, contents });
  const { from, moved, gone } = matchLists(preferWorkedIn(rows, former, keys), keys);

  const unused = gone.map((position) => rows[position]);
  if (unused.length > 0 && unused.length === rows.length) family.call(owner, aggregation._sDestructor);
  else for (const row of unused) destroyRow(owner, aggregation, row);
  let count = rows.length - unused.length;
  let missing = 0;
  for (let index = moved.indexOf(true); index >= 0; index = moved.indexOf(true, index + 1)) {
    family.call(owner, aggregation._sRemoveMutator, rows[from[index]]);
    count--;
  }
  const next = contexts.map((context, index) => {
    const kept = from[index] < 0 ? undefined : rows[from[index]];
    const row = kept ?? createRow(owner, aggregation, info, context);
    if (!row) {
      missing++;
      return undefined;
    }
    if (!kept || moved[index]) {
      const position = index - missing < count++ ? index - missing : undefined;
      // The first values of a new row need no drawing of their own: its parent hears once that the row has come.
      family.change(row, !kept, () => place(owner, aggregation, row, position));
      if (!kept && row.oParent) family.invalidate(row.oParent, row.sParentAggregationName ?? "", row);
    }
    // A row that is known by its context has that already.
    if (kept && keys[index] !== context) kept.setBindingContext(context, info.model);
    return row;
  });
  const hasRow = (_: unknown, index: number) => next[index] !== undefined;
  shownRows.set(
    info,
    missing > 0
      ? { rows: next.filter((row) => row !== undefined), keys: keys.filter(hasRow), contents: contents?.filter(hasRow) }
      : { rows: next as ManagedObject[], keys, contents },
  );
}

function findKeys(
  owner: ManagedObject,
  contexts: Contexts,
  { binding, template }: StoredBindingInfo,
): readonly unknown[] {
  const { entryKeys } = contexts;
  if (entryKeys && !(template && binding.bDetectUpdates)) return entryKeys;
  const isTracked = template || (owner.bUseExtendedChangeDetection && binding.aLastContextData);
  if (!isTracked) return contexts.map(() => Symbol());
  return (binding as ListBinding)._keysOf(contexts);
}

/** What the present children stand for; a child that was not made for an entry stands for itself. */
function findFormerKeys(
  present: readonly ManagedObject[],
  shown: ShownRows | undefined,
  next: Omit<ShownRows, "rows">,
): readonly unknown[] {
  if (!shown) return present;
  const keys = next.contents ? forgetChanged(shown, next) : shown.keys;
  if (present.length === keys.length && commonStart(present, shown.rows) === keys.length) return keys;
  const keyOf = new Map(shown.rows.map((row, index) => [row, keys[index]]));
  return present.map((row) => (keyOf.has(row) ? keyOf.get(row) : row));
}

/** What a factory has built depends on the entry's content. */
function forgetChanged({ keys, contents }: ShownRows, next: Omit<ShownRows, "rows">): unknown[] {
  const present = new Map(next.keys.map((key, index) => [key, next.contents?.[index]]));
  return keys.map((key, index) => (present.get(key) === contents?.[index] ? key : undefined));
}

/** Pages that are read while others insert records can bring a record twice. Of its rows, the user's stays. */
function preferWorkedIn(
  rows: readonly ManagedObject[],
  former: readonly unknown[],
  next: readonly unknown[],
): readonly unknown[] {
  const [work] = userWork.in(rows);
  const workedIn = work ? rows.indexOf(work.holder) : -1;
  const key = former[workedIn];
  if (workedIn < 0 || next.indexOf(key) !== next.lastIndexOf(key)) return former;
  return former.map((other, index) => (other === key && index !== workedIn ? undefined : other));
}

function place(owner: ManagedObject, aggregation: AggregationInfo, row: ManagedObject, index?: number): void {
  if (index === undefined) family.call(owner, aggregation._sMutator, row);
  else family.call(owner, aggregation._sInsertMutator, row, index);
}

function destroyRow(owner: ManagedObject, aggregation: AggregationInfo, row: ManagedObject): void {
  // A row leaves its parent when it is destroyed, but the owner may keep its rows in an inner object.
  if (row.getParent() !== owner) family.call(owner, aggregation._sRemoveMutator, row);
  row.destroy();
}

function createRow(
  owner: ManagedObject,
  { name }: AggregationInfo,
  info: StoredBindingInfo,
  context: Context,
): ManagedObject | undefined {
  const count = rowCounts.get(owner) ?? 0;
  rowCounts.set(owner, count + 1);
  return buildRow(owner, name, info, context, `${owner.getId()}-${count}`);
}

/** A tree's nodes hold their children in an aggregation of the same name. */
function addNodes(
  parent: ManagedObject,
  { name }: AggregationInfo,
  info: StoredBindingInfo,
  contexts: Context[],
): void {
  const aggregation = parent.getMetadata().getAggregation(name);
  if (!aggregation) return;
  for (const context of contexts) {
    const node = createRow(parent, aggregation, info, context);
    if (!node) continue;
    family.call(parent, aggregation._sMutator, node);
    addNodes(node, aggregation, info, info.binding.getNodeContexts(context));
  }
}
