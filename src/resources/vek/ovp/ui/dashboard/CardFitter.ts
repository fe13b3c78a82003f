import type ListBase from "vek/m/ListBase";
import type Table from "vek/m/Table";
import type ComponentContainer from "vek/ui/core/ComponentContainer";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type View from "vek/ui/core/mvc/View";
import log from "vek.util.log";
import cardKinds from "../../cards/cardKinds";
import type { CardLayout } from "./grid";

/** Between a card's height and that of its header, content and footer together. */
const CONTENT_ALLOWANCE_PX = 16;
/** Columns of a table beyond these are left alone. */
const FOLLOWING_COLUMNS = 6;

const FILLED = "vekOvpCardFilled";

interface CardController {
  resizeCard(layout: CardLayout): void;
  getCardItemsBinding?(): { bPendingRequest?: boolean } | undefined;
}

/** What a card leaves for its content. */
interface Room {
  height: number;
  /** How many items begin in it. */
  length?: number;
}

const watchedLists = new WeakSet<ListBase>();

/** Fits what a card shows to the size of its wrapper. */
export default class CardFitter {
  private readonly wrapper: HTMLElement;

  constructor(wrapper: HTMLElement) {
    this.wrapper = wrapper;
  }

  /** Whether the card has been given its wrapper's height, and so tells nothing of its content's. */
  get isFilled(): boolean {
    return !!this.getView()?.hasStyleClass(FILLED);
  }

  get hasRealCard(): boolean {
    return this.getView()?.hasStyleClass("vekOvpLoadingCard") === false;
  }

  /** Whether the content is as high without its data. */
  get hasSteadyContent(): boolean {
    return !!this.wrapper.querySelector(".vekOvpChart");
  }

  get isReading(): boolean {
    return !!this.getView()?.getController?.<CardController>()?.getCardItemsBinding?.()?.bPendingRequest;
  }

  /** @returns Whether the card's controller has heard. */
  tell(layout: CardLayout): boolean {
    const containerId = this.wrapper.firstElementChild?.id;
    const view = this.getView();
    if (!view) return false;
    try {
      const controller = view.getController?.<CardController>();
      if (controller) controller.resizeCard(layout);
      else log.warning(`OVP resize: no controller found for ${containerId}`);
      return !!controller;
    } catch (error) {
      log.warning(`OVP resize: ${containerId} catch ${error}`);
      return false;
    }
  }

  /** Lets the card have its wrapper's height. Its content follows with `fill`. */
  claim(): void {
    this.getView()?.addStyleClass(FILLED);
  }

  /** What the other parts of a claimed card leave for its content. */
  measure(template: string | undefined): Room {
    const footer = this.wrapper.querySelector(".vekOvpCardFooter")?.parentElement?.offsetHeight ?? 0;
    const others = this.heightOf(".vekOvpCardHeader") + this.heightOf(".vekOvpDropDown") + footer;
    // The wrapper may still be gliding to its height.
    const height = Number.parseFloat(this.wrapper.style.height) - others - CONTENT_ALLOWANCE_PX;
    const { item, head } = cardKinds.of(template).items ?? {};
    const length = Math.max(Math.trunc((height - this.heightOf(head)) / this.heightOf(item)), 0) + 1;
    return { height, length: item && Number.isFinite(length) ? length : undefined };
  }

  fill({ height, length }: Room): void {
    const content = this.wrapper.querySelector<HTMLElement>(".vekOvpWrapper");
    if (content) content.style.height = `${height}px`;
    const list = this.getList();
    const info = list?.getBindingInfo("items");
    if (!list || !info || !length || length === info.length) return;
    info.length = length;
    list.getBinding("items")?.refresh(true);
  }

  /** Its first items come long after their card. */
  watchItems(template: string | undefined, follow: () => void): void {
    const list = cardKinds.of(template).items ? this.getList() : undefined;
    if (!list || watchedLists.has(list)) return;
    watchedLists.add(list);
    list.addEventDelegate({ onAfterRendering: follow });
  }

  /** Leaves the card to itself, so that its height is that of its content. */
  release(): void {
    this.getView()?.removeStyleClass(FILLED);
    this.wrapper.querySelector<HTMLElement>(".vekOvpWrapper")?.style.removeProperty("height");
  }

  get height(): number {
    return this.getView()?.getDomRef()?.offsetHeight ?? 0;
  }

  /** A table shows two columns more than its card is wide. */
  showColumns(colSpan: number): void {
    if (colSpan < 1 || !this.wrapper.querySelector("tr")) return;
    const columns = (this.getList() as Partial<Table> | undefined)?.getColumns?.() ?? [];
    for (const [index, column] of columns.slice(0, FOLLOWING_COLUMNS).entries()) {
      column.setStyleClass(index <= colSpan + 1 ? "vekTableColumnShow" : "vekTableColumnHide");
    }
  }

  private getView(): View | null | undefined {
    const container = ElementRegistry.byId(this.wrapper.firstElementChild?.id) as ComponentContainer | undefined;
    return container?.getComponentInstance?.()?.getRootControl<View>();
  }

  private getList(): ListBase | undefined {
    return ElementRegistry.byId(this.wrapper.querySelector(".vekMList")?.id) as ListBase | undefined;
  }

  private heightOf(selector?: string): number {
    return (selector && this.wrapper.querySelector<HTMLElement>(selector)?.offsetHeight) || 0;
  }
}
