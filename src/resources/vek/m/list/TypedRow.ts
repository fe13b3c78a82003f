import userWork from "vek/ui/base/userWork";
import ChangeReason from "vek/ui/model/ChangeReason";
import type Context from "vek/ui/model/Context";
import type { Contexts } from "vek/ui/model/ListBinding";
import type ListBase from "../ListBase";

/** After a deletion or a filter, the app means other rows. A sort puts the same ones elsewhere, perhaps behind those on show. */
const OF_SAME: string[] = [ChangeReason.Change, ChangeReason.Refresh, ChangeReason.Sort, "growing"];

/**
 * The row that the user types in, or that has asked him something. What he enters in one of its fields may have the list
 * sort or filter the row away, just when he types on in the next one. So it stays until he leaves it.
 */
export default class TypedRow {
  /** Of the row that is there only for that. */
  kept?: Context;

  /** @param onLeft The row can go. */
  constructor(
    private readonly list: ListBase,
    private readonly onLeft: () => void,
  ) {}

  /** Adds the row's entry to those that the list is about to show, unless it is among them, or gone for good. */
  addTo(contexts: Contexts, reason: string): Contexts {
    this.forget();
    const typed = OF_SAME.includes(reason) ? this.find() : undefined;
    if (!typed || isAmong(typed.context, contexts) || typed.context.getObject() === undefined) return contexts;
    this.kept = typed.context;
    userWork.whenMoved(this.hasLeft);
    return contexts.toSpliced(typed.index, 0, typed.context);
  }

  forget(): void {
    this.kept = undefined;
  }

  private readonly hasLeft = (): boolean => {
    const isThere = this.kept !== undefined && this.find()?.context === this.kept;
    if (this.kept && !isThere) this.onLeft();
    return !isThere;
  };

  private find(): { context: Context; index: number } | undefined {
    const info = this.list.getBindingInfo("items");
    // The rows of a factory are made from their entries' contents.
    if (!info?.template || this.list.isTreeBinding("items")) return undefined;
    const items = this.list.getItems();
    const work = userWork.in(items).find(({ kind }) => kind !== "focus");
    const context = work?.holder.getBindingContext(info.model);
    if (!work || !context) return undefined;
    return { context, index: items.filter((item) => !item.isGroupHeader()).indexOf(work.holder) };
  }
}

/** A record that came twice may have lost just the entry that was typed in. */
function isAmong(context: Context, contexts: Contexts): boolean {
  if (contexts.includes(context)) return true;
  const model = context.getModel();
  const record = model.keyOf(context);
  return contexts.some((other) => model.keyOf(other) === record);
}
