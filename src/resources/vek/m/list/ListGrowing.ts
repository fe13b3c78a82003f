import type RenderManager from "vek/ui/core/RenderManager";
import type ListBinding from "vek/ui/model/ListBinding";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import getText from "../helpers/getText";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";

const topOf = (row: ListItemBase) => row.getDomRef()?.getBoundingClientRect().top;

/** After these, the list shows other entries and starts with one page again. */
const NEW_START = ["filter", "sort", "context"];

/** Shows a bound list page by page, with a trigger for the next page. */
export default class ListGrowing {
  private pages = 1;
  private readonly observer = new IntersectionObserver((entries) => {
    if (entries.at(-1)?.isIntersecting) this.requestNewPage();
  });
  /** Where the page that the user has asked for by key begins. */
  private rowToFocus: number | undefined;
  /** How far a list that grows upwards is scrolled from its end, which is where it starts. */
  private distanceToEnd = 0;
  /** The row that was the first of a list that grows upwards, and where it was. */
  private formerFirst?: { row: ListItemBase; top: number };

  constructor(private readonly list: ListBase) {
    list.addDelegate(this);
  }

  /** The entries to show in an update for that reason. */
  lengthFor(reason: string): number {
    if (NEW_START.includes(reason)) this.reset();
    return this.pages * this.pageSize();
  }

  reset(): void {
    this.pages = 1;
    this.rowToFocus = undefined;
  }

  /** To the rows that are there: pages that failed to come aren't asked for until the user wants them again. */
  fitPages(): void {
    this.rowToFocus = undefined;
    this.pages = Math.max(Math.ceil(this.list._oUpdates.count().actual / this.pageSize()), 1);
    this.updateTrigger();
  }

  requestNewPage(): void {
    const { list } = this;
    if (list._oUpdates.isWaiting || !list._oUpdates.hasMore) return;
    this.pages = Math.floor(list._oUpdates.count().actual / this.pageSize()) + 1;
    list.updateItems("growing");
  }

  render(output: RenderManager): void {
    const { list } = this;
    output.open("div", { id: list.addNavSection(list.getId("triggerList")), class: "vekMGrowingList", hidden: true });
    output.open("div", {
      id: list.getId("trigger"),
      class: ["vekMGrowingListTrigger", "vekMLIBFocusable"],
      role: "button",
      tabindex: 0,
    });
    output.element(
      "span",
      { id: list.getId("triggerText") },
      list.getGrowingTriggerText() || getText("LOAD_MORE_DATA"),
    );
    output.element("span", { id: list.getId("triggerInfo"), class: "vekMGrowingListInfo" });
    output.close("div").close("div");
  }

  updateTrigger(): void {
    const { list } = this;
    const area = list.getDomRef("triggerList");
    if (!area) return;
    const { actual, total } = list._oUpdates.count();
    const isTotalKnown = list.getBinding<ListBinding>("items")?._isShownCounted?.();
    const info = isTotalKnown ? getText("LIST_GROWING_COUNT", [actual, total]) : "";
    dom.setText(list.getDomRef("triggerInfo") as HTMLElement, info);
    area.hidden = !list._oUpdates.hasMore;
    area.ariaBusy = list._oUpdates.isWaiting ? "true" : null;
    // Tab would bring it into sight, where it reads on and is pushed away with the focus.
    const isReachedByScrolling = list.getGrowingScrollToLoad() && !list._oUpdates.hasFailed;
    (list.getDomRef("trigger") as HTMLElement).tabIndex = isReachedByScrolling ? -1 : 0;
  }

  onBeforeRendering(): void {
    const { list } = this;
    const scroller = this.scrollerGrowingUpwards();
    if (scroller) this.distanceToEnd = scroller.scrollHeight - scroller.scrollTop;
    const first = scroller && list.getItems().find((item) => item.getDomRef());
    this.formerFirst = first ? { row: first, top: topOf(first) ?? 0 } : undefined;
  }

  onAfterRendering(): void {
    const { list } = this;
    this.updateTrigger();
    const scroller = this.scrollerGrowingUpwards();
    if (scroller && list.getGrowingScrollToLoad()) scroller.scrollTop = scroller.scrollHeight - this.distanceToEnd;
    else if (scroller && this.formerFirst) this.keepInPlace(scroller, this.formerFirst);

    const rows = this.rowToFocus === undefined ? [] : list.getItems().filter((item) => !item.isGroupHeader());
    const firstNew = rows[this.rowToFocus ?? 0];
    if (firstNew) {
      this.rowToFocus = undefined;
      // The drawing first gives the focus back to where it was. The user may have gone on elsewhere meanwhile.
      queueMicrotask(() => {
        const { activeElement } = document;
        if (activeElement === document.body || activeElement === list.getDomRef("trigger")) firstNew.focus();
      });
    }
    this.watchTrigger();
  }

  /** Anew, which reports a trigger that is still in sight. */
  watchTrigger(): void {
    this.observer.disconnect();
    const trigger = this.list.getDomRef("trigger");
    if (trigger && this.list.getGrowingScrollToLoad()) this.observer.observe(trigger);
  }

  ontap(event: ControlEvent): void {
    if (this.isOnTrigger(event)) this.requestNewPage();
  }

  onvekselect(event: ControlEvent): void {
    if (!this.isOnTrigger(event)) return;
    event.preventDefault();
    event.setMarked();
    this.rowToFocus = this.list._oUpdates.count().actual;
    this.requestNewPage();
  }

  destroy(): void {
    this.observer.disconnect();
    this.list.removeDelegate(this);
  }

  /** Who has asked for earlier entries reads on where he was. */
  private keepInPlace(scroller: HTMLElement, { row, top }: { row: ListItemBase; top: number }): void {
    scroller.scrollTop += (topOf(row) ?? top) - top;
  }

  private pageSize(): number {
    return Math.max(this.list.getGrowingThreshold(), 1);
  }

  private isOnTrigger({ target }: ControlEvent): boolean {
    return dom.containsOrEquals(this.list.getDomRef("trigger"), target);
  }

  private scrollerGrowingUpwards(): HTMLElement | null {
    const { list } = this;
    let node = list.getGrowingDirection() === "Upwards" ? list.getDomRef() : null;
    while (node && !/auto|scroll/.test(getComputedStyle(node).overflowY)) node = node.parentElement;
    return node;
  }
}
