import bindingFaults from "vek/ui/base/bindingFaults";
import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type { VekEvent } from "vek/ui/base/Event";
import shownRecords from "vek/ui/base/shownRecords";
import tellOfNoRows from "vek/ui/core/util/tellOfNoRows";
import arrangement from "vek/ui/model/arrangement";
import type Context from "vek/ui/model/Context";
import type ListBinding from "vek/ui/model/ListBinding";
import type { Contexts } from "vek/ui/model/ListBinding";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Group } from "vek/ui/model/Sorter";
import Timers from "vek/ui/util/Timers";
import GroupHeaderListItem from "../GroupHeaderListItem";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";
import groupTitle from "./groupTitle";
import TypedRow from "./TypedRow";
import tellCount from "./tellCount";
import tellReadFailure from "./tellReadFailure";
import typeInRow from "./typeInRow";

/** Keeps a bound list's rows and group headers in step with its binding, and tells the app about it. */
export default class ListUpdates {
  /** Of the update that has begun and whose end has not been told yet. */
  private reason: string | undefined;
  private watched: ListBinding | undefined;
  private isAwaiting = false;
  private headers: ListItemBase[] = [];
  private isOfOther = shownRecords.followOwner();
  private isRearranged = arrangement.follow();
  private readonly timers = new Timers();
  private madeBusy = false;
  private readonly typedRow: TypedRow;
  /** While the rows stay as they are: the reason of an update that has come. */
  private paused: { missed?: string } | undefined;

  constructor(private readonly list: ListBase) {
    this.typedRow = new TypedRow(list, () => this.run());
  }

  /** Whether the binding is fetching entries. */
  get isWaiting(): boolean {
    return this.isAwaiting;
  }

  /** Whether the rows have a sign that others are on their way. A further page has its own. */
  get showsWait(): boolean {
    const { next } = this.watched?._getRows() ?? {};
    return this.isAwaiting && !!next && this.list.getEnableBusyIndicator() && !this.madeBusy;
  }

  /** Whether the last read brought nothing but an error. */
  get hasFailed(): boolean {
    return !!this.list.getBinding<ListBinding>("items")?._oArrival?.failure;
  }

  /** Whether the rows are still those from before a sort or a filter. */
  get isOutdated(): boolean {
    return arrangement.isOutdated(this.watched?._getRows() ?? {});
  }

  /** Whether there are entries behind the last row, or may be. An app that shows so many on purpose has no others. */
  get hasMore(): boolean {
    const { list } = this;
    const binding = list.getBinding<ListBinding>("items");
    const { startIndex = 0, length } = list.getBindingInfo("items") ?? {};
    if (!binding || list.isTreeBinding("items") || (length !== undefined && !list.getGrowing())) return false;
    const { actual, total } = this.count();
    return actual > 0 && (!binding._isShownCounted() || actual + startIndex < total);
  }

  count(): { actual: number; total: number } {
    const rows = this.list.getItems().filter((item) => !item.isGroupHeader()).length;
    const actual = this.typedRow.kept ? rows - 1 : rows;
    return { actual, total: this.list.getBinding<ListBinding>("items")?._countShown?.() ?? actual };
  }

  /** Before a drawing: version 2 can ask for entries only once it knows the service, and says nothing until then. */
  awaitService(): void {
    const binding = this.list.getBinding<ListBinding>("items");
    const { oMetadata: metadata } = (binding?.getModel() ?? {}) as Partial<ODataModel>;
    const isDue = metadata && !this.watched && !this.isWaiting && !metadata.isLoaded() && !metadata.isFailed();
    if (isDue && binding?.isResolved() && !binding.isSuspended()) this.wait();
  }

  /** The rows stay as they are. */
  pause(): void {
    this.paused = {};
  }

  resume(): void {
    const { missed } = this.paused ?? {};
    this.paused = undefined;
    if (missed !== undefined) this.run(missed);
  }

  run(reason = "change"): void {
    const { list } = this;
    if (this.paused) {
      this.paused.missed = reason;
      return;
    }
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
    const isOfOther = this.isOfOther(binding);
    // Whoever deletes what is selected doesn't mean what he has left behind.
    if (isOfOther) list._forgetSelection();
    if (contexts.dataRequested) {
      // The next record must neither seem to have the former one's rows, nor get what is typed there.
      if (isOfOther && list.getItems().length) this.show(info, [], true);
      this.wait();
      return;
    }
    const shown = isOfOther ? contexts : this.typedRow.addTo(contexts, reason);
    const isOfOthers = this.isRearranged(binding._getRows().shown);
    list._oSelection.keepAcross(() => this.show(info, shown, isOfOthers), Boolean(contexts.entryKeys), isOfOthers);
    this.finish();
  }

  reset(): void {
    this.timers.cancel("finish");
    this.stopWaiting();
    this.watched?.detachEvent("dataReceived", this.onDataReceived, this);
    this.watched = this.reason = undefined;
    this.typedRow.forget();
    this.isOfOther = shownRecords.followOwner();
    this.isRearranged = arrangement.follow();
  }

  private begin(reason: string): void {
    this.timers.cancel("finish");
    const isUnderWay = this.isWaiting && !!this.reason;
    // Who searches while a further page is on its way waits for what he searches.
    const isOfPage = this.reason === "Growing" && !!this.watched?._getRows().next;
    if (!isUnderWay || isOfPage) this.reason = reason[0].toUpperCase() + reason.slice(1);
    if (isUnderWay) return;
    if (this.list.hasListeners("updateStarted")) this.list.fireUpdateStarted({ reason: this.reason, ...this.count() });
  }

  private show(info: StoredBindingInfo, contexts: Contexts, isOfOthers: boolean): void {
    const { list } = this;
    for (const header of this.headers.splice(0)) header.destroy();
    list._oKeyboard.keepFocusThrough(() => list._showEntries(info, contexts), isOfOthers);
    if (!info.binding.isGrouped?.()) return;

    const type = typeInRow(list.getItems()[0], info.binding);
    const attempt = <Result>(work: () => Result) => bindingFaults.attempt(list, "items", work);
    let last: Group | undefined;
    // An entry whose row can't be built has none.
    list.getItems().forEach((row, index) => {
      const context = row.getBindingContext(info.model) as Context;
      if (context === this.typedRow.kept) return;
      const group: Group = attempt(() => info.binding.getGroup(context)) ?? { key: "", text: "" };
      if (last && groupTitle.isSame(last.key, group.key)) return;
      last = group;
      const factory = info.groupHeaderFactory as ((group: Group) => ListItemBase) | undefined;
      const header: ListItemBase =
        attempt(() => factory?.(group)) ??
        new GroupHeaderListItem().setTitle(attempt(() => groupTitle.of(group, type)) ?? "");
      header._bGroupHeader = true;
      list.insertAggregation("items", header, index + this.headers.length);
      this.headers.push(header);
    });
  }

  private wait(): void {
    const { list } = this;
    if (this.isWaiting) {
      // For others than before, perhaps.
      this.showState();
      return;
    }
    this.isAwaiting = true;
    // Rows stay usable, since each goes with its record. So does the header, where the user may be typing what to search.
    this.madeBusy = list.getEnableBusyIndicator() && !list.getItems().length && !list.getBusy();
    this.showState();
    if (this.madeBusy) list.setBusy(true, list.getShowNoData() ? "nodata-text" : "listUl");
  }

  /** A request that failed brings no change; it must not leave the list waiting, nor the user in the belief that all is well. */
  private async onDataReceived(event: VekEvent): Promise<void> {
    const { list, watched } = this;
    // An app that hears of it first may have bound the list to others.
    if (!watched || event.getSource() !== watched) return;
    if (this.hasFailed) list._oGrowingDelegate?.fitPages();
    if (this.hasFailed && this.count().actual > 0) tellReadFailure(list);
    else this.showState();
    await watched._whenCome();
    if (this.isWaiting && watched === this.watched) this.finish();
  }

  private stopWaiting(): void {
    this.isAwaiting = false;
    if (this.madeBusy) this.list.setBusy(false);
    this.madeBusy = false;
  }

  private finish(): void {
    this.stopWaiting();
    this.showState();
    // Who has scrolled to the end meanwhile wants the next page. One that has brought nothing isn't asked for without end.
    if (this.reason !== "Growing" && !this.hasFailed) this.list._oGrowingDelegate?.watchTrigger();
    // Listeners find the rows drawn.
    this.timers.start("finish", 0, () => {
      if (this.reason === "Filter") tellCount(this.list, this.count().total);
      this.list.fireUpdateFinished({ reason: this.reason, ...this.count() });
    });
  }

  /** Also after each drawing, which only writes the text. */
  showState(): void {
    const noData = this.list.getDomRef("nodata-text");
    const failed = this.hasFailed && !this.isWaiting ? this.list.getBinding("items") : undefined;
    if (noData) tellOfNoRows(noData, this.list.getNoDataText(true), failed);
    const rows = this.list.getDomRef("listUl");
    if (rows) rows.ariaBusy = this.showsWait ? "true" : null;
    this.list._oGrowingDelegate?.updateTrigger();
  }
}
