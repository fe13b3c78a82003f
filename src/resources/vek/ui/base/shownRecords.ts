import type Binding from "vek/ui/model/Binding";
import type { MaybeContext } from "vek/ui/model/types";
import type { StoredBindingInfo } from "./bindingInfo";
import type { Choosing } from "./choices";
import type ManagedObject from "./ManagedObject";
import propagation from "./managed/propagation";

export interface BoundText {
  binding: Binding;
  model?: string;
}

/** A record as it is shown: by its key, and by the context that leads to it. */
export interface ShownRecord {
  key: unknown;
  context: MaybeContext;
}

/** Stands for the key of a record while its model has yet to learn what records there are. */
const AWAITED = Symbol("awaited");

/** Which records an object stands for: one for each binding of its text and of what the user's entries become. */
const shownRecords = {
  AWAITED,

  at(binding: Binding): ShownRecord {
    return { key: binding._getRecordKey(), context: binding.isRelative() ? binding.getContext() : undefined };
  },

  /** That of which a list shows the parts. */
  ownerOf(list: Binding): ShownRecord {
    const context = list.isRelative() ? list.getContext() : undefined;
    return { key: shownRecords.behind(context), context };
  },

  /**
   * For lists of parts, as an order's items.
   * @returns To be asked after each change of the list: whether it shows another record's by now.
   */
  followOwner(list?: Binding): (list?: Binding) => boolean {
    let owner = list && shownRecords.ownerOf(list);
    return (present) => {
      const former = owner;
      owner = present && shownRecords.ownerOf(present);
      return !!former?.key && !!owner && !shownRecords.isStill(former, owner);
    };
  },

  /**
   * Whether a record that was remembered is the one that is shown now. Before its first read, a context may have no
   * address (OData V4), and is its own key. Once it has been read it has another key, and is still the same record. What was
   * there when nobody could know of any is the first one's.
   */
  isStill(before: ShownRecord, now: ShownRecord): boolean {
    if (before.key === now.key || before.key === AWAITED) return true;
    if (!before.context || before.key !== before.context) return false;
    return before.context === now.context || shownRecords.behind(before.context) === now.key;
  },

  /** For what answers later. @returns Tells whether the object still stands for its present records. */
  remember(one: Choosing): () => boolean {
    const recordsNow = () => shownRecords.textsOf(one).map(({ binding }) => shownRecords.at(binding));
    const before = recordsNow();
    return () => {
      const now = recordsNow();
      return now.length === before.length && now.every((record, index) => shownRecords.isStill(before[index], record));
    };
  },

  /**
   * For a press on the object.
   * @returns Tells whether it still stands for the records whose contexts it has now, or another one does in its place.
   */
  rememberContexts(object: ManagedObject | undefined): (present?: ManagedObject | null) => boolean {
    const at = (context: MaybeContext) => ({ key: shownRecords.behind(context), context });
    const before = Object.entries(contextsOf(object)).map(([name, context]) => ({ name, record: at(context) }));
    return (present = object) => {
      const now = contextsOf(present);
      return before.every(({ name, record }) => !record.key || shownRecords.isStill(record, at(now[name])));
    };
  },

  /** Has an object stand for the records of another one, also when that shows others. */
  hold(object: ManagedObject, of: ManagedObject): void {
    for (const [name, context] of Object.entries(of._getPropertiesToPropagate().oBindingContexts)) {
      if (context) object.setBindingContext(context, propagation.toName(name));
    }
  },

  behind(context: MaybeContext): unknown {
    return context ? context.getModel().keyOf(context) : undefined;
  },

  textsOf(one: Choosing): BoundText[] {
    return [...one.aTextSettings, ...(one.aEntrySettings ?? [])].flatMap((name) => {
      const info = one.getBindingInfo(name) as StoredBindingInfo | undefined;
      if (!info?.binding) return [];
      const parts: Binding[] | undefined = info.binding.getBindings?.();
      return (info.parts ?? [info]).map(({ model }, index) => ({ binding: parts?.[index] ?? info.binding, model }));
    });
  },

  /** What the user enters in a part, such as a phone's dialog, is the whole's. */
  wholeOf<Part extends Choosing>(part: Part): Part {
    const { oParent: parent, sParentAggregationName: name } = part;
    return parent && "_isTyping" in parent && name?.startsWith("_") ? shownRecords.wholeOf(parent as Part) : part;
  },
};

/** A part without an aggregation, such as a row's box, keeps the contexts that it began with. The whole has the present ones. */
function contextsOf(object?: ManagedObject | null): Record<string, MaybeContext> {
  if (!object) return {};
  const contexts = object._getPropertiesToPropagate().oBindingContexts;
  const { oParent: whole, sParentAggregationName: name, oBindingContexts: own } = object;
  return whole && !name ? { ...contexts, ...contextsOf(whole), ...own } : contexts;
}

export default shownRecords;
