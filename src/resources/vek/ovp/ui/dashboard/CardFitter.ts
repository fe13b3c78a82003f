import type ListBase from "vek/m/ListBase";
import type Table from "vek/m/Table";
import type ComponentContainer from "vek/ui/core/ComponentContainer";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type View from "vek/ui/core/mvc/View";
import log from "vek.util.log";
import type { CardLayout, GridCard } from "./grid";

/** Between a card's height and that of its header, content and footer together. */
const CONTENT_ALLOWANCE_PX = 16;
/** Columns of a table beyond these are left alone. */
const FOLLOWING_COLUMNS = 6;

/** The first item, and what stands above the items. */
const ITEMS: Record<string, { item: string; head?: string }> = {
  "vek.ovp.cards.list": { item: "li.vekMLIB" },
  "vek.ovp.cards.table": { item: "tr.vekMLIB", head: "tr" },
};

/** Fits what a card shows to the size of its wrapper. */
export default class CardFitter {
  private readonly wrapper: HTMLElement;

  constructor(wrapper: HTMLElement) {
    this.wrapper = wrapper;
  }

  /** @returns Whether the card's controller has heard. */
  tell(layout: CardLayout): boolean {
    const container = ElementRegistry.byId(this.wrapper.firstElementChild?.id) as ComponentContainer | undefined;
    try {
      const component = container?.getComponentInstance();
      if (!component) return false;
      const controller = component.getRootControl<Partial<View>>()?.getController?.();
      if (controller) (controller as unknown as { resizeCard(layout: CardLayout): void }).resizeCard(layout);
      else log.warning(`OVP resize: no controller found for ${container?.getId()}`);
      return !!controller;
    } catch (error) {
      log.warning(`OVP resize: ${container?.getId()} catch ${error}`);
      return false;
    }
  }

  /** Gives the content what header and footer leave, and a list as many items as begin in it. */
  fill(card: GridCard, height: number): void {
    const footer = this.wrapper.querySelector(".vekOvpCardFooter")?.parentElement;
    const content = this.wrapper.querySelector<HTMLElement>(".vekOvpWrapper");
    if (!content) return;
    const footerHeight = footer && !footer.contains(content) ? footer.offsetHeight : this.heightOf(".vekOvpCardFooter");
    content.style.height = `${height - this.heightOf(".vekOvpCardHeader") - footerHeight - CONTENT_ALLOWANCE_PX}px`;

    const { item, head } = ITEMS[card.template ?? ""] ?? {};
    const list = this.getList();
    const itemHeight = this.heightOf(item);
    const info = list?.getBindingInfo("items");
    if (!list || !info || !itemHeight) return;
    const dropDown = content.querySelector<HTMLElement>(".vekOvpDropDown")?.offsetHeight ?? 0;
    const length = Math.max(Math.trunc((content.offsetHeight - dropDown - this.heightOf(head)) / itemHeight), 0) + 1;
    if (info.length === length) return;
    info.length = length;
    list.getBinding("items")?.refresh(true);
  }

  /** A table shows two columns more than its card is wide. */
  showColumns(colSpan: number): void {
    if (colSpan < 1 || !this.wrapper.querySelector("tr")) return;
    const columns = (this.getList() as Partial<Table> | undefined)?.getColumns?.() ?? [];
    for (const [index, column] of columns.slice(0, FOLLOWING_COLUMNS).entries()) {
      column.setStyleClass(index <= colSpan + 1 ? "vekTableColumnShow" : "vekTableColumnHide");
    }
  }

  getList(): ListBase | undefined {
    return ElementRegistry.byId(this.wrapper.querySelector(".vekMList")?.id) as ListBase | undefined;
  }

  private heightOf(selector?: string): number {
    return (selector && this.wrapper.querySelector<HTMLElement>(selector)?.offsetHeight) || 0;
  }
}
