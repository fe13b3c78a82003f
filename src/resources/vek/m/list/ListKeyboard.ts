import userWork from "vek/ui/base/userWork";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";
import keyName from "./keyName";
import passOverPress from "./passOverPress";
import StrayTyping from "./StrayTyping";

const PAGE_SIZE = 20;
const ROWS = ":scope > .vekMLIB, :scope > * > .vekMListTblRow, :scope > tbody > .vekMLIB";
const NAVIGATION_HANDLERS = [
  ...["onfocusin", "onfocusout", "onmousedown", "onveknext", "onvekprevious"],
  ...["onvekhome", "onvekend", "onvekpageup", "onvekpagedown"],
] as "onfocusin"[];

/** Moves the focus into a list, among its rows and out of it. */
export default class ListKeyboard {
  /** The list's delegate. */
  readonly handlers: Record<string, (event: ControlEvent) => void> = {
    onkeydown: (event) => this.selectAllByKey(event),
    onvekshow: (event) => this.moveToSection(event, 1),
    onvekhide: (event) => this.moveToSection(event, -1),
    onvektabnext: (event) => this.leaveNoData(event, true),
    onvektabprevious: (event) => this.leaveNoData(event, false),
    onAfterRendering: () => this.afterRendering(),
  };
  readonly sections = new Set<string>();
  private navigation: ItemNavigation | undefined;
  private isLeaving = false;
  /** The rows when the one that had the focus went. */
  private vacated?: { rows: HTMLElement[]; place: number; wasInField: boolean; isOfOthers?: boolean };

  constructor(private readonly list: ListBase) {
    for (const name of NAVIGATION_HANDLERS) this.handlers[name] = (event) => this.navigate(name, event);
  }

  /** Rows are drawn anew one by one, so their nodes are looked up whenever they are needed. */
  getNavigation(): ItemNavigation {
    this.navigation ??= new ItemNavigation().setCycling(false).setTableMode(true, true).setPageSize(PAGE_SIZE);
    const rows = this.rows();
    const known = this.navigation.getItemDomRefs();
    this.navigation.setRootDomRef(this.list.getDomRef("listUl"));
    if (rows.length !== known.length || rows.some((row, index) => row !== known[index])) {
      const place = this.navigation.getFocusedIndex();
      if (place >= 0 && known.length) this.navigation.iFocusedIndex = successorOf(known, place, rows);
      this.navigation.setItemDomRefs(rows);
    }
    return this.navigation;
  }

  updateTabStops(): void {
    const { list } = this;
    const tabsThrough = list._tabsThroughRows();
    const stop = this.navigation?.getFocusedDomRef();
    if (stop && tabsThrough) stop.tabIndex = -1;
    for (const part of [list.getDomRef("listUl"), list.getDomRef("after")]) {
      if (part?.hasAttribute("tabindex")) part.tabIndex = tabsThrough ? -1 : 0;
    }
    list.getDomRef("nodata")?.setAttribute("tabindex", tabsThrough ? "0" : "-1");
  }

  leave(forwards: boolean): void {
    this.isLeaving = true;
    this.list.getDomRef(forwards ? "after" : "before")?.focus({ preventScroll: true });
    this.isLeaving = false;
  }

  /** The line that tells of no rows is left by Tab as a row is; rows do it themselves. */
  private leaveNoData(event: ControlEvent, forwards: boolean): void {
    const { list } = this;
    if (event.target === list.getDomRef("nodata") && !list._tabsThroughRows()) this.leave(forwards);
  }

  /** To the control in the same place of the row above or below. */
  moveToNeighbourField(item: ListItemBase, event: ControlEvent): void {
    if (event.target.matches("textarea, select, [contenteditable=true]")) return;
    const items = this.list.getVisibleItems();
    if (event.keyCode === KeyCodes.ARROW_UP) items.reverse();
    const fields = items
      .slice(items.indexOf(item) + 1)
      .find((next) => next.getTabbables().length > 0)
      ?.getTabbables();
    if (!fields) return;
    dom.enterField(fields[item.getTabbables().index(event.target)] ?? fields[fields.length - 1]);
    event.preventDefault();
    event.setMarked();
  }

  keepFocusNear(item: ListItemBase): void {
    const row = item.getDomRef();
    const rows = this.rows();
    if (row?.contains(document.activeElement)) {
      this.vacated = { rows, place: rows.indexOf(row), wasInField: false };
    }
  }

  /**
   * If the change takes the focused row away, the focus goes to the one that takes its place.
   * @param isOfOthers The rows are others, or in another order.
   */
  keepFocusThrough(change: () => void, isOfOthers: boolean): void {
    const row = userWork.in(this.list.getItems())[0]?.holder.getDomRef();
    const rows = this.rows();
    const place = row ? rows.indexOf(row) : -1;
    const { activeElement } = document;
    const wasInField = !!row?.contains(activeElement) && !!activeElement?.matches(":read-write");
    if (wasInField) this.list._noticeField();
    change();
    if (place >= 0 && !row?.isConnected) this.vacated = { rows, place, wasInField, isOfOthers };
  }

  /** The user may type on for the field that went with its row, and mean nothing of what the node does with the keys. */
  passOverTyping(node: HTMLElement): void {
    const typing = new StrayTyping(true);
    const rest = this.list.lifetime.renew("strayTyping");
    const hear = (event: KeyboardEvent) => {
      const isOnNode = (event.target as HTMLElement).id === node.id;
      if (isOnNode && typing.take(event, keyName(event))) {
        event.preventDefault();
        event.stopImmediatePropagation();
      } else if (!isOnNode || typing.isOver) rest.end();
    };
    rest.listen(window, "keydown", hear, { capture: true });
    rest.listen(window, "pointerdown", () => rest.end(), { capture: true });
  }

  destroy(): void {
    this.navigation?.destroy();
  }

  private rows(): HTMLElement[] {
    return [...(this.list.getDomRef("listUl")?.querySelectorAll<HTMLElement>(ROWS) ?? [])];
  }

  private navigate(name: "onfocusin", event: ControlEvent): void {
    const { list } = this;
    if (this.isLeaving || list._tabsThroughRows()) return;
    const node = list.getDomRef("listUl");
    if (event.type === "focusin" && event.target === list.getDomRef("after")) node?.focus({ preventScroll: true });
    else if (dom.containsOrEquals(node, event.target)) this.getNavigation()[name](event);
  }

  private afterRendering(): void {
    const { vacated } = this;
    this.vacated = undefined;
    if (!vacated || document.activeElement !== document.body) return;
    const rows = this.rows();
    const neighbour = rows[successorOf(vacated.rows, vacated.place, rows)] ?? this.list.getFocusDomRef();
    neighbour?.focus();
    if (!neighbour) return;
    this.list._onRowLost(neighbour, vacated.wasInField);
    if (vacated.isOfOthers && !vacated.wasInField) passOverPress(neighbour, this.list.lifetime);
  }

  private selectAllByKey(event: ControlEvent): void {
    const isKey = event.keyCode === KeyCodes.A && (event.ctrlKey || event.metaKey) && !event.isMarked();
    if (!isKey || this.list.getMode() !== "MultiSelect" || !this.rows().includes(event.target)) return;
    this.list._oSelection.toggleAll();
    event.preventDefault();
    event.setMarked();
  }

  private moveToSection(event: ControlEvent, step: 1 | -1): void {
    if (event.isMarked() || !event.altKey || !event.target.matches(".vekMLIBFocusable")) return;
    const sections = [...this.sections].flatMap((id) => dom.domById(id) ?? []);
    sections.sort((a, b) => (a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -step : step));
    const later = sections.slice(sections.findIndex((section) => section.contains(event.target)) + 1);
    const next = later.flatMap((section) => [section, ...section.children] as HTMLElement[]).find(dom.isFocusable);
    if (!next) return;
    next.focus();
    event.preventDefault();
    event.setMarked();
  }
}

/**
 * Where a row is now, or the next one that is left. Others may have gone with it, as after an approval of many, and none
 * may be passed over.
 */
function successorOf(former: readonly HTMLElement[], place: number, rows: readonly HTMLElement[]): number {
  const places = new Map(rows.map(({ id }, index) => [id, index]));
  const placeOf = ({ id }: HTMLElement) => places.get(id) ?? -1;
  const next = former.slice(place).find((row) => placeOf(row) >= 0);
  if (next) return placeOf(next);
  const last = former.slice(0, place).findLast((row) => placeOf(row) >= 0);
  return Math.min(last ? placeOf(last) + 1 : 0, rows.length - 1);
}
