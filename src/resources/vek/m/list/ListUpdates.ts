import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type { VekEvent } from "vek/ui/base/Event";
import hasReadFailed from "vek/ui/model/hasReadFailed";
import type ListBinding from "vek/ui/model/ListBinding";
import type { Contexts } from "vek/ui/model/ListBinding";
import type { Group } from "vek/ui/model/Sorter";
import Timers from "vek/ui/util/Timers";
import GroupHeaderListItem from "../GroupHeaderListItem";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";
import groupTitle from "./groupTitle";
import TypedRow from "./TypedRow";
import tellReadFailure from "./tellReadFailure";
import typeInRow from "./typeInRow";

/** Keeps a bound list's rows and group headers in step with its binding, and tells the app about it. */
export default class ListUpdates {
  /** Of the update that has begun and whose end has not been told yet. */
  private reason: string | undefined;
  private watched: ListBinding | undefined;
  private isAwaiting = false;
  private readFailed = false;
  private headers: ListItemBase[] = [];
  private readonly timers = new Timers();
  private madeBusy = false;
  private readonly typedRow: TypedRow;

  constructor(private readonly list: ListBase) {
    this.typedRow = new TypedRow(list, () => this.run());
  }

  /** Whether the binding is fetching entries. */
  get isWaiting(): boolean {
    return this.isAwaiting;
  }

  /** Whether the last read brought nothing but an error. */
  get hasFailed(): boolean {
    return this.readFailed;
  }

  count(): { actual: number; total: number } {
    const rows = this.list.getItems().filter((item) => !item.isGroupHeader()).length;
    const actual = this.typedRow.kept ? rows - 1 : rows;
    return { actual, total: this.list.getBinding<ListBinding>("items")?.getLength?.() ?? actual };
  }

  run(reason = "change"): void {
    const { list } = this;
    const info = list.getBindingInfo("items") as StoredBindingInfo | undefined;
    const binding = list.getBinding<ListBinding>("items");
    if (!info || !binding) return;
    if (binding !== this.watched) binding.attachEvent("dataReceived", this.onDataReceived, this);
    this.watched = binding;
    this.begin(reason);
    if (list.bIsDestroyed) return;
    // A row must outlive the edits of its entry, or it would go while the user works in it.
    binding.bDetectUpdates = false;
    const whole = list.isTreeBinding("items") ? Number.MAX_SAFE_INTEGER : info.length;
    const length = list._oGrowingDelegate?.lengthFor(reason) ?? whole;
    const contexts: Contexts = binding.getContexts?.(info.startIndex ?? 0, length) ?? [];
    if (contexts.dataRequested) {
      this.wait();
      return;
    }
    const shown = this.typedRow.addTo(contexts, reason);
    list._oSelection.keepAcross(() => this.show(info, shown), Boolean(contexts.entryKeys));
    this.finish();
  }

  reset(): void {
    this.timers.cancel("finish");
    this.stopWaiting();
    this.watched?.detachEvent("dataReceived", this.onDataReceived, this);
    this.watched = this.reason = undefined;
    this.readFailed = false;
    this.typedRow.forget();
  }

  private begin(reason: string): void {
    this.timers.cancel("finish");
    if (this.isWaiting) return;
    this.reason = reason[0].toUpperCase() + reason.slice(1);
    if (this.list.hasListeners("updateStarted")) this.list.fireUpdateStarted({ reason: this.reason, ...this.count() });
  }

  private show(info: StoredBindingInfo, contexts: Contexts): void {
    const { list } = this;
    for (const header of this.headers.splice(0)) header.destroy();
    list._oKeyboard.keepFocusThrough(() => list._showEntries(info, contexts));
    if (!info.binding.isGrouped?.()) return;

    const type = typeInRow(list.getItems()[0], info.binding);
    let last: Group | undefined;
    contexts.forEach((context, index) => {
      if (context === this.typedRow.kept) return;
      const group: Group = info.binding.getGroup(context);
      if (last && groupTitle.isSame(last.key, group.key)) return;
      last = group;
      const factory = info.groupHeaderFactory as ((group: Group) => ListItemBase) | undefined;
      const header: ListItemBase = factory?.(group) ?? new GroupHeaderListItem().setTitle(groupTitle.of(group, type));
      header._bGroupHeader = true;
      list.insertAggregation("items", header, index + this.headers.length);
      this.headers.push(header);
    });
  }

  private wait(): void {
    const { list } = this;
    this.timers.cancel("answer");
    if (this.isWaiting) return;
    this.isAwaiting = true;
    // A further page shows its own sign of waiting, and leaves the rows usable.
    this.madeBusy = list.getEnableBusyIndicator() && this.reason !== "Growing" && !list.getBusy();
    if (this.madeBusy) list.setBusy(true);
    this.showState();
  }

  /** A request that failed brings no change; it must not leave the list waiting, nor the user in the belief that all is well. */
  private onDataReceived(event: VekEvent): void {
    this.readFailed = hasReadFailed(event);
    if (this.readFailed) {
      this.list._oGrowingDelegate?.fitPages();
      if (this.count().actual > 0) tellReadFailure(this.list);
      else this.showState();
    }
    if (this.isWaiting) this.timers.start("answer", 0, () => this.finish());
  }

  private stopWaiting(): void {
    this.timers.cancel("answer");
    this.isAwaiting = false;
    if (this.madeBusy) this.list.setBusy(false);
    this.madeBusy = false;
  }

  private finish(): void {
    this.stopWaiting();
    this.showState();
    // Listeners find the rows drawn.
    this.timers.start("finish", 0, () => this.list.fireUpdateFinished({ reason: this.reason, ...this.count() }));
  }

  private showState(): void {
    const noData = this.list.getDomRef("nodata-text");
    if (noData) noData.textContent = this.list.getNoDataText(true);
    this.list._oGrowingDelegate?.updateTrigger();
  }
}
