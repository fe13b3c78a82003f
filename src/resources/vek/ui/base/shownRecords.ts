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

/** Which records an object stands for: one for each binding of its text and of what the user's entries become. */
const shownRecords = {
  of(one: Choosing): unknown[] {
    return shownRecords.textsOf(one).map(({ binding }) => binding._getRecord());
  },

  /**
   * Before its first read, a form's context may have no address (OData V4). It stands for the record itself then, which
   * is still the same one once it has been read.
   */
  areStill(one: Choosing, before: unknown[]): boolean {
    const contexts = shownRecords.textsOf(one).map(({ binding }) => binding.isRelative() && binding.getContext());
    const now = shownRecords.of(one);
    const isKept = (record: unknown, index: number) => record === before[index] || contexts[index] === before[index];
    return now.length === before.length && now.every(isKept);
  },

  /** For what answers later. @returns Tells whether the object still stands for its present records. */
  remember(one: Choosing): () => boolean {
    const before = shownRecords.of(one);
    return () => shownRecords.areStill(one, before);
  },

  /** For a press on the object. @returns Tells whether it still stands for the records whose contexts it has now. */
  rememberContexts(object: ManagedObject | undefined): () => boolean {
    const contextsNow = () => object?._getPropertiesToPropagate().oBindingContexts ?? {};
    const before = Object.entries(contextsNow()).map(([name, context]) => {
      return { name, context, record: shownRecords.behind(context) };
    });
    return () => {
      const now = contextsNow();
      return before.every(({ name, context, record }) => {
        if (!record) return true;
        // See `areStill`. The former context may have its address by now.
        const meant = record === context ? shownRecords.behind(context) : record;
        return [now[name], shownRecords.behind(now[name])].includes(meant);
      });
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

export default shownRecords;
