import bindingFaults from "vek/ui/base/bindingFaults";
import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type { VekEvent } from "vek/ui/base/Event";
import shownRecords, { type ShownRecord } from "vek/ui/base/shownRecords";
import tellOfNoRows from "vek/ui/core/util/tellOfNoRows";
import type Context from "vek/ui/model/Context";
import hasReadFailed from "vek/ui/model/hasReadFailed";
import type ListBinding from "vek/ui/model/ListBinding";
import type { Contexts } from "vek/ui/model/ListBinding";
import type ODataListBinding from "vek/ui/model/odata/v2/ODataListBinding";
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

const NO_RECORD: ShownRecord = { key: undefined, context: undefined };

/** Keeps a bound list's rows and group headers in step with its binding, and tells the app about it. */
export default class ListUpdates {
  /** Of the update that has begun and whose end has not been told yet. */
  private reason: string | undefined;
  /** Since the rows were last shown, other entries have been asked for, or another order. */
  private isOfOthers = false;
  private watched: ListBinding | undefined;
  private isAwaiting = false;
  /** Whether it is the service's description that is on its way. */
  private awaitsService = false;
  private readFailed = false;
  private openReads = 0;
  /** All rows are to be read anew, and not just a further page, or a branch. */
  private awaitsAll = false;
  private headers: ListItemBase[] = [];
  /** That of which the rows are parts, where the list's path starts at a record. */
  private owner: ShownRecord = NO_RECORD;
  private readonly timers = new Timers();
  private madeBusy = false;
  private readonly typedRow: TypedRow;
  private isPaused = false;
  /** Of an update that has come while they were paused. */
  private missed: string | undefined;

  constructor(private readonly list: ListBase) {
    this.typedRow = new TypedRow(list, () => this.run());
  }

  /** Whether the binding is fetching entries. */
  get isWaiting(): boolean {
    return this.isAwaiting;
  }

  /** Whether the rows have a sign that others are on their way. A further page has its own. */
  get showsWait(): boolean {
    return this.isAwaiting && this.reason !== "Growing" && this.list.getEnableBusyIndicator() && !this.madeBusy;
  }

  /** Whether the last read brought nothing but an error. */
  get hasFailed(): boolean {
    return this.readFailed;
  }

  /** Whether the rows are still those from before a sort, a filter or the step to another record. */
  get isOutdated(): boolean {
    return this.isAwaiting && this.isOfOthers;
  }

  /** Whether there are entries behind the last row, or may be. An app that shows so many on purpose has no others. */
  get hasMore(): boolean {
    const { list } = this;
    const binding = list.getBinding<ListBinding>("items");
    const { startIndex = 0, length } = list.getBindingInfo("items") ?? {};
    if (!binding || list.isTreeBinding("items") || (length !== undefined && !list.getGrowing())) return false;
    const { actual, total } = this.count();
    return actual > 0 && (binding.isLengthFinal?.() === false || actual + startIndex < total);
  }

  count(): { actual: number; total: number } {
    const rows = this.list.getItems().filter((item) => !item.isGroupHeader()).length;
    const actual = this.typedRow.kept ? rows - 1 : rows;
    return { actual, total: this.list.getBinding<ListBinding>("items")?.getLength?.() ?? actual };
  }

  /** Before a drawing: version 2 can ask for entries only once it knows the service, and says nothing until then. */
  awaitService(): void {
    const binding = this.list.getBinding<ListBinding>("items");
    const { oMetadata: metadata } = (binding?.getModel() ?? {}) as Partial<ODataModel>;
    if (!binding || !metadata || this.watched || this.isWaiting || metadata.isLoaded()) return;
    if (!binding.isResolved() || binding.isSuspended()) return;
    if (metadata.isFailed()) {
      this.readFailed = true;
      return;
    }
    this.awaitsService = true;
    this.wait();
    metadata.attachEventOnce("failed", () => {
      if (!this.awaitsService) return;
      this.readFailed = true;
      this.stopWaiting();
      this.showState();
    });
  }

  /** The rows stay as they are. */
  pause(): void {
    this.isPaused = true;
  }

  resume(): void {
    const { missed } = this;
    this.isPaused = false;
    this.missed = undefined;
    if (missed !== undefined) this.run(missed);
    if (this.awaitsAll) this.confirm();
  }

  run(reason = "change"): void {
    const { list } = this;
    if (this.isPaused) {
      this.missed = reason;
      return;
    }
    const info = list.getBindingInfo("items") as StoredBindingInfo | undefined;
    const binding = list.getBinding<ListBinding>("items");
    if (!info || !binding) return;
    if (binding !== this.watched) {
      binding.attachEvent("dataRequested", this.onDataRequested, this);
      binding.attachEvent("dataReceived", this.onDataReceived, this);
    }
    this.watched = binding;
    if (this.awaitsService) this.stopWaiting();
    this.begin(reason);
    if (list.bIsDestroyed) return;
    // A row must outlive the edits of its entry, or it would go while the user works in it.
    binding.bDetectUpdates = false;
    const whole = list.isTreeBinding("items") ? Number.MAX_SAFE_INTEGER : info.length;
    const length = list._oGrowingDelegate?.lengthFor(reason) ?? whole;
    const contexts: Contexts = binding.getContexts?.(info.startIndex ?? 0, length) ?? [];
    const former = this.owner;
    this.owner = shownRecords.ownerOf(binding);
    const isOfSame = shownRecords.isStill(former, this.owner);
    // Whoever deletes what is selected doesn't mean what he has left behind.
    if (!isOfSame && former.key) list._forgetSelection();
    if (contexts.dataRequested) {
      // The next record must neither seem to have the former one's rows, nor get what is typed there.
      if (!isOfSame && list.getItems().length) this.show(info, []);
      this.wait();
      return;
    }
    const shown = isOfSame ? this.typedRow.addTo(contexts, reason) : contexts;
    const isOutdated = Boolean(binding._isOutdated?.());
    const isOfOthers = this.isOfOthers && !isOutdated;
    list._oSelection.keepAcross(() => this.show(info, shown), Boolean(contexts.entryKeys), isOfOthers);
    this.isOfOthers &&= isOutdated;
    this.finish();
  }

  reset(): void {
    this.timers.cancel("finish");
    this.timers.cancel("confirm");
    this.stopWaiting();
    this.watched?.detachEvent("dataRequested", this.onDataRequested, this);
    this.watched?.detachEvent("dataReceived", this.onDataReceived, this);
    this.openReads = 0;
    this.watched = this.reason = undefined;
    this.readFailed = this.isOfOthers = this.awaitsAll = false;
    this.typedRow.forget();
    this.owner = NO_RECORD;
  }

  private begin(reason: string): void {
    this.timers.cancel("finish");
    this.isOfOthers ||= /^(sort|filter|context)$/i.test(reason);
    this.awaitsAll ||= this.isOfOthers || /^refresh$/i.test(reason);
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
    this.timers.cancel("answer");
    if (this.isWaiting) return;
    this.isAwaiting = true;
    // Rows stay usable, since each goes with its record. So does the header, where the user may be typing what to search.
    this.madeBusy = list.getEnableBusyIndicator() && !list.getItems().length && !list.getBusy();
    this.showState();
    if (this.madeBusy) list.setBusy(true, list.getShowNoData() ? "nodata-text" : "listUl");
  }

  private onDataRequested(): void {
    this.openReads++;
  }

  /** A request that failed brings no change; it must not leave the list waiting, nor the user in the belief that all is well. */
  private onDataReceived(event: VekEvent): void {
    // An app that hears of it first may have bound the list to others.
    if (event.getSource() !== this.watched) return;
    const hadFailed = this.readFailed;
    this.readFailed = hasReadFailed(event);
    if (hadFailed && !this.readFailed) this.showState();
    this.openReads = Math.max(this.openReads - 1, 0);
    if (this.awaitsAll) this.timers.start("confirm", 0, () => this.confirm());
    if (this.readFailed) {
      this.list._oGrowingDelegate?.fitPages();
      if (this.count().actual > 0) tellReadFailure(this.list);
      else this.showState();
    }
    // In version 2, the end of a read that was given up may be told after the next one has begun.
    const isNextUnderWay = (this.watched as Partial<ODataListBinding>)._oReads?.isPending;
    if (this.isWaiting && !isNextUnderWay) this.timers.start("answer", 0, () => this.finish());
  }

  private confirm(): void {
    // A read that has been given up ends just before the next one begins. While paused, the rows are the former ones.
    if (this.openReads || this.readFailed || this.isPaused) return;
    this.awaitsAll = false;
    this.list._oSelection.confirm();
  }

  private stopWaiting(): void {
    this.timers.cancel("answer");
    this.isAwaiting = this.awaitsService = false;
    if (this.madeBusy) this.list.setBusy(false);
    this.madeBusy = false;
  }

  private finish(): void {
    this.stopWaiting();
    this.showState();
    // Listeners find the rows drawn.
    this.timers.start("finish", 0, () => {
      if (this.reason === "Filter") tellCount(this.list, this.count().total);
      this.list.fireUpdateFinished({ reason: this.reason, ...this.count() });
    });
  }

  /** Also after each drawing, which only writes the text. */
  showState(): void {
    const noData = this.list.getDomRef("nodata-text");
    const failed = this.readFailed && !this.isWaiting ? this.list.getBinding("items") : undefined;
    if (noData) tellOfNoRows(noData, this.list.getNoDataText(true), failed);
    const rows = this.list.getDomRef("listUl");
    if (rows) rows.ariaBusy = this.showsWait ? "true" : null;
    this.list._oGrowingDelegate?.updateTrigger();
  }
}
