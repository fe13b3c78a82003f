/*
 * Lets the pointer reorder cards by taking them out of the page's flow for the length of a drag.
 * At the start the container and first card are measured once, and every later placement is
 * computed from that frame and the cards' current heights. Each pointer move is matched against
 * the computed boxes and may produce a new order, which is drawn at once. The end restores the
 * page first and only then hands the order to the callback. What a drag sets up belongs to its
 * lifetime, so ending that undoes it.
 */
import Lifetime from "vek/ui/util/Lifetime";
import type EasyScanLayout from "../EasyScanLayout";
import cardGestures from "../gestures/cardGestures";
import UIActions, { type GestureSettings, type MoveRecord } from "../UIActions";
import columns, { type Box, type Frame } from "./columns";

export interface DragSettings extends GestureSettings {
  layout: EasyScanLayout;
  /** Gets the wrappers of the visible cards in their new order. */
  afterReplaceElements?: (wrappers: HTMLElement[]) => void;
}

/** Reorders the easy-scan layout's cards under the pointer. During a drag they stand at computed places. */
export default class EasyScanDragAndDrop {
  readonly layout: EasyScanLayout;
  readonly uiActions: UIActions;
  /** Empty between drags. */
  aCardsOrder: HTMLElement[] = [];
  private readonly afterReplaceElements: (wrappers: HTMLElement[]) => void;
  /**
   * In the container's coordinates, as the frame is, so the pointer must be converted before it is
   * compared.
   */
  private readonly boxes = new Map<HTMLElement, Box>();
  private frame!: Frame;
  /**
   * May be the dragged card itself. It survives a pass through a gap, so coming back to the same
   * card is no new encounter.
   */
  private lastCollidedEl: HTMLElement | undefined;
  private lastCollisionTop = false;
  /**
   * Exists before the first drag so that it can be ended at any time.
   */
  private drag = new Lifetime();

  constructor({ layout, afterReplaceElements = () => {}, ...settings }: DragSettings) {
    this.layout = layout;
    this.afterReplaceElements = afterReplaceElements;
    // Only the drag's end reports an order; `endCallback` just restores the page.
    this.uiActions = new UIActions({
      ...settings,
      dragStartCallback: () => this._dragStartHandler(),
      dragMoveCallback: (move) => this._dragMoveHandler(move),
      dragEndCallback: () => this._dragEndHandler(),
      endCallback: () => this.drag.end(),
    }).enable();
  }

  /** For moves by keyboard: the two cards exchange their places. */
  getSwapItemsFunction(): (card: HTMLElement, target: HTMLElement) => void {
    // Both indexes come from the untouched order: A and C in A, B, C give first C, B, C and then
    // C, B, A.
    return (card, target) => {
      const order = this.layout._getWrappers();
      this.afterReplaceElements(order.with(order.indexOf(card), target).with(order.indexOf(target), card));
    };
  }

  destroy(): void {
    this.uiActions.disable();
    this.drag.end();
  }

  private _dragStartHandler(): void {
    this.drag = new Lifetime();
    this.drag.own(cardGestures.enterDragMode(this.layout.getDomRef()));
    getSelection()?.removeAllRanges();
    this.initCardsSettingsForDragAndDrop();
  }

  private initCardsSettingsForDragAndDrop(): void {
    const { container: inner, wrapper: scroller } = this.uiActions;
    const cards = this.layout._getWrappers();
    const { scrollTop } = scroller;
    const outer = inner.getBoundingClientRect();
    const { top, left, width } = cards[0].getBoundingClientRect();
    const { columnGap, direction } = getComputedStyle(inner);
    // Taken before any card leaves the flow. With cards 300 wide and a gap of 16 the step is 316,
    // or -316 from right to left.
    this.frame = {
      top: top - outer.top,
      left: left - outer.left,
      width,
      columnStep: (width + (Number.parseFloat(columnGap) || 0)) * (direction === "rtl" ? -1 : 1),
      rowGap: Number.parseFloat(getComputedStyle(cards[0].parentElement as Element).rowGap) || 0,
      columnCount: this.layout.getColumnCount(),
    };
    // Cards at computed places give it no height.
    inner.style.height = `${outer.height}px`;
    for (const card of cards) Object.assign(card.style, { position: "absolute", width: `${width}px` });
    this.drawLayout(cards);
    scroller.scrollTop = scrollTop;
    // Cards may get their data, and with them another height, at any time.
    const sizes = new ResizeObserver(() => this.drawLayout(this.aCardsOrder));
    for (const card of cards) sizes.observe(card);
    this.drag.own(() => {
      sizes.disconnect();
      // Removes the whole attribute, so inline styles from elsewhere on these elements do not
      // outlive a drag.
      for (const node of [inner, ...cards]) node.removeAttribute("style");
      this.aCardsOrder = [];
      this.lastCollidedEl = undefined;
    });
  }

  private _dragMoveHandler({ element: dragged, moveX, moveY }: MoveRecord): void {
    // Read anew on each move, because scrolling shifts the container under a resting pointer.
    const { left, top } = this.uiActions.container.getBoundingClientRect();
    const point = [moveX - scrollX - left, moveY - scrollY - top] as const;
    const found = this.cardAt(...point);
    if (!found) return;
    const last = this.lastCollidedEl;
    // Over its own place nothing changes, but the next card met counts as new and yields in either
    // half.
    if (found.card === dragged) {
      this.lastCollidedEl = dragged;
      return;
    }
    if (found.card === last) {
      // A tall card that has made way may still lie under the pointer: it yields again only to a move back across it.
      if (found.isInTopPart === this.lastCollisionTop) return;
      this.lastCollisionTop = found.isInTopPart;
      // Negative when the dragged card stands higher. From top 0 over a card at 216 this is -216:
      // the upper half changes nothing, the lower half lets the dragged card pass.
      const below = this.boxOf(dragged).top - this.boxOf(last).top;
      if (found.isInTopPart ? below < 0 : below > 0) return;
    }
    const isInColumn = (card: HTMLElement) => this.boxOf(card).left === this.boxOf(dragged).left;
    const target = last && last !== dragged && isInColumn(last) && isInColumn(found.card) ? last : found.card;
    this.drawLayout(columns.reorder(this.aCardsOrder, dragged, target));
    // The redraw may have put another card under the resting pointer. Remembering that one keeps
    // the next small move from counting as a new encounter and swapping back.
    const now = this.cardAt(...point);
    this.lastCollidedEl = now?.card;
    if (now) this.lastCollisionTop = now.isInTopPart;
  }

  private _dragEndHandler(): void {
    // Kept before the teardown, which replaces the field with an empty array.
    const order = this.aCardsOrder;
    this.drag.end();
    if (order.length) this.afterReplaceElements(order);
  }

  private drawLayout(cards: HTMLElement[]): void {
    this.aCardsOrder = cards;
    // All heights are read before any style is written, which spares a layout pass per card.
    const heights = cards.map((card) => card.offsetHeight);
    for (const [index, box] of columns.boxesOf(heights, this.frame).entries()) {
      this.boxes.set(cards[index], box);
      Object.assign(cards[index].style, { top: `${box.top}px`, left: `${box.left}px` });
    }
  }

  private boxOf(card: HTMLElement): Box {
    return this.boxes.get(card) as Box;
  }

  private cardAt(x: number, y: number): { card: HTMLElement; isInTopPart: boolean } | undefined {
    for (const card of this.aCardsOrder) {
      const { top, left, bottom, right } = this.boxOf(card);
      // Edges count as inside. In a card from 100 to 300, 199 is in the top part and 200 is not.
      if (x >= left && x <= right && y >= top && y <= bottom) return { card, isInTopPart: y < (top + bottom) / 2 };
    }
    return undefined;
  }
}
