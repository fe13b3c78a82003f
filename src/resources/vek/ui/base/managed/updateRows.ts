import type Context from "vek/ui/model/Context";
import type { Contexts } from "vek/ui/model/ListBinding";
import type { Factory, StoredBindingInfo } from "../bindingInfo";
import type ManagedObject from "../ManagedObject";
import matchLists from "../matchLists";
import type { AggregationInfo } from "../settingInfo";
import family from "./family";

/** What a child of a bound aggregation was made for. */
export interface RowOrigin {
  info: StoredBindingInfo;
  key: unknown;
  /** The entry's content, for a row that was built from it. */
  content: unknown;
}

/** How many rows each object has made: their ids never repeat, whichever of them are still alive. */
const rowCounts = new WeakMap<ManagedObject, number>();

/**
 * Gives a bound aggregation one child, a row, for each entry, through the class's own accessors. Where the binding
 * tells the entries' keys, a row stays with its entry. Otherwise a template's rows stay at their index and get another
 * context, and a factory's are made anew.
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
  const keys = findKeys(owner, rows, contexts, info);
  const oldKeys = rows.map((row) => (row._oRowOrigin?.info === info ? row._oRowOrigin.key : row));
  const { from, moved, gone } = matchLists(oldKeys, keys);

  const unused = gone.map((position) => rows[position]);
  if (unused.length > 0 && unused.length === rows.length) family.call(owner, aggregation._sDestructor);
  else for (const row of unused) destroyRow(owner, aggregation, row);
  let count = rows.length - unused.length;
  for (let index = moved.indexOf(true); index >= 0; index = moved.indexOf(true, index + 1)) {
    family.call(owner, aggregation._sRemoveMutator, rows[from[index]]);
    count--;
  }
  contexts.forEach((context, index) => {
    const kept = from[index] < 0 ? undefined : rows[from[index]];
    const row = kept ?? createRow(owner, info, context);
    if (!kept)
      row._oRowOrigin = { info, key: keys[index], content: info.template ? undefined : contentAt(info, index) };
    if (!kept || moved[index]) {
      if (index < count++) family.call(owner, aggregation._sInsertMutator, row, index);
      else family.call(owner, aggregation._sMutator, row);
    }
    kept?.setBindingContext(context, info.model);
  });
}

function findKeys(owner: ManagedObject, rows: ManagedObject[], contexts: Contexts, info: StoredBindingInfo): unknown[] {
  const { entryKeys } = contexts;
  const { binding, template } = info;
  if (entryKeys && !(template && binding.bDetectUpdates)) return entryKeys;
  const isTracked = owner.bUseExtendedChangeDetection && !entryKeys && (template || binding.aLastContextData);
  if (!isTracked) return contexts.map((_, index) => (template ? index : Symbol()));
  const keys = contexts.map((context) => context.getModel().keyOf(context));
  if (template) return keys;
  // What a factory has built depends on the entry's content.
  const contents = new Map(keys.map((key, index) => [key, contentAt(info, index)]));
  for (const { _oRowOrigin: origin } of rows) {
    if (origin?.info === info && contents.get(origin.key) !== origin.content) origin.key = undefined;
  }
  return keys;
}

const contentAt = ({ binding }: StoredBindingInfo, index: number): unknown => binding.aLastContextData?.[index];

function destroyRow(owner: ManagedObject, aggregation: AggregationInfo, row: ManagedObject): void {
  // A row leaves its parent when it is destroyed, but the owner may keep its rows in an inner object.
  if (row.getParent() !== owner) family.call(owner, aggregation._sRemoveMutator, row);
  row.destroy();
}

function createRow(owner: ManagedObject, info: StoredBindingInfo, context: Context): ManagedObject {
  const count = rowCounts.get(owner) ?? 0;
  rowCounts.set(owner, count + 1);
  const row = (info.factory as Factory)(`${owner.getId()}-${count}`, context);
  row.setBindingContext(context, info.model);
  return row;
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
    const node = createRow(parent, info, context);
    family.call(parent, aggregation._sMutator, node);
    addNodes(node, aggregation, info, info.binding.getNodeContexts(context));
  }
}
