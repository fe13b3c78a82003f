/*
 * Handles focus and keys for the whole layout through listeners on its root. The card that last
 * held the focus, itself or through its content, keeps tabIndex 0 and all others get -1, so Tab
 * comes back to it. A key first settles whether a running move ends, then goes to the handler for
 * Tab, F6 or F7, or to a step that looks up a target among the cards. With Ctrl or Meta an arrow
 * exchanges the card with that target instead of focusing it, until the modifier is released.
 */
import fastNavigation from "vek/ui/core/input/fastNavigation";
import Lifetime from "vek/ui/util/Lifetime";
import dom from "vek.util.dom";
import type EasyScanLayout from "../EasyScanLayout";
import cardGestures from "../gestures/cardGestures";

type Swap = (card: HTMLElement, target: HTMLElement) => void;

/** The focused card among the others. */
interface Place {
  card: HTMLElement;
  all: HTMLElement[];
  row: HTMLElement[];
  column: HTMLElement[];
  root: HTMLElement;
}

/**
 * Undefined beyond either end, as index -1 and the length hold nothing, so steps do not wrap
 * around.
 */
const beside = (cards: HTMLElement[], card: HTMLElement, step: number) => cards[cards.indexOf(card) + step];

/** Where each key leads. The arrows are named for a left-to-right page. */
const TARGETS: Record<string, (place: Place) => HTMLElement | undefined> = {
  ArrowUp: ({ column, card }) => beside(column, card, -1),
  ArrowDown: ({ column, card }) => beside(column, card, 1),
  ArrowLeft: ({ all, card }) => beside(all, card, -1),
  // Runs through all cards: with three columns, index 2 leads to index 3, the first of the next
  // row.
  ArrowRight: ({ all, card }) => beside(all, card, 1),
  // A second press, when the row's first card already has the focus, goes on to the layout's
  // first.
  Home: ({ row, all, card }) => (row[0] === card ? all : row)[0],
  End: ({ row, all, card }) => (row.at(-1) === card ? all : row).at(-1),
  "Ctrl+Home": ({ column, all, card }) => (column[0] === card ? all : column)[0],
  "Ctrl+End": ({ column, all, card }) => (column.at(-1) === card ? all : column).at(-1),
  // The nearest card above that lies wholly beyond the root's upper edge, or else the column's
  // first.
  PageUp: ({ column, card, root }) =>
    column
      .slice(0, column.indexOf(card))
      .findLast((other) => other.getBoundingClientRect().bottom <= root.getBoundingClientRect().top) ?? column[0],
  PageDown: ({ column, card }) =>
    column.slice(column.indexOf(card) + 1).find((other) => other.getBoundingClientRect().top > innerHeight) ??
    column.at(-1),
  "Alt+PageUp": ({ row }) => row[0],
  "Alt+PageDown": ({ row }) => row.at(-1),
};

const MIRRORED: Record<string, string> = { ArrowLeft: "ArrowRight", ArrowRight: "ArrowLeft" };

/** Makes the easy-scan layout one tab stop: arrows lead from card to card, and with Ctrl take the card along. */
export default class EasyScanKeyboard {
  /** The card that is being moved. */
  swapSourceElement: HTMLElement | undefined;
  private readonly easyScanLayout: EasyScanLayout;
  private readonly swapItemsFunction: Swap | undefined;
  private readonly root: HTMLElement;
  /** The two tab stops around the cards, which hand the focus on. */
  private readonly inner: HTMLElement;
  private readonly after: HTMLElement;
  private readonly lifetime = new Lifetime();
  /**
   * Set only while `leaveBy` focuses an edge; `focusin` fires within that call.
   */
  private _ignoreSelfFocus = false;
  private lastFocusedInCard: HTMLElement | undefined;

  constructor(layout: EasyScanLayout, swap?: Swap) {
    this.easyScanLayout = layout;
    this.swapItemsFunction = swap;
    this.root = layout.getDomRef() as HTMLElement;
    // Relies on the root's first two child elements being the cards' container and the closing tab
    // stop, in this order.
    [this.inner, this.after] = this.root.children as unknown as HTMLElement[];
    this.lifetime.listen(this.root, "keydown", (event) => this.keydownHandler(event));
    this.lifetime.listen(this.root, "focusin", (event) => this.focusHandler(event.target as HTMLElement));
    // A press between the cards must not scroll to the one that had the focus last.
    this.lifetime.listen(this.inner, "mousedown", ({ target }) => {
      if ((target as Element).closest(cardGestures.CARD)) return;
      this.leaveBy(this.inner);
    });
  }

  destroy(): void {
    this.lifetime.end();
  }

  private focusHandler(target: HTMLElement): void {
    const cards = this.easyScanLayout._getWrappers();
    if (target === this.inner || target === this.after) {
      // Tab from outside lands on an edge and is passed to the current card. Without the flag,
      // leaving would bounce straight back.
      if (!this._ignoreSelfFocus) cards.find((card) => card.tabIndex === 0)?.focus();
      return;
    }
    // `contains` is also true for the card itself, so focus on its content makes it the tab stop
    // too.
    const focused = cards.find((card) => card.contains(target));
    if (!focused) return;
    for (const card of cards) card.tabIndex = card === focused ? 0 : -1;
    if (target === focused) cardGestures.label(focused);
    else this.lastFocusedInCard = target;
  }

  private keydownHandler(event: KeyboardEvent): void {
    const isMove = (event.ctrlKey || event.metaKey) && event.key.startsWith("Arrow");
    // Comes before the checks below, so a key that is handled elsewhere still ends a move. Control
    // alone does not, since it is held between arrows.
    if (!isMove && event.key !== "Control") this.endSwap();
    const target = event.target as HTMLElement;
    const card = target.closest<HTMLElement>(cardGestures.CARD);
    if (!card || event.defaultPrevented) return;
    if (event.key === "Tab") this.tabHandler(event, card);
    else if (event.key === "F6") this.f6Handler(event);
    else if (event.key === "F7") this.f7Handler(event, card);
    else if (target === card && !event.shiftKey) this.step(event, card, isMove);
  }

  /** The browser's own Tab goes on from the layout's edge, instead of entering another card. */
  private tabHandler(event: KeyboardEvent, card: HTMLElement): void {
    const last = dom.tabbables(card).findLast(({ id }) => !id.endsWith("after"));
    // Backwards only the card itself is an edge, forwards its last tabbable element, or the card
    // if it has none. Other Tabs stay with the browser.
    if (event.target !== (event.shiftKey ? card : (last ?? card))) return;
    event.stopPropagation();
    this.leaveBy(event.shiftKey ? this.inner : this.after);
  }

  /** The lists in the cards are groups too, and are passed over. */
  private f6Handler(event: KeyboardEvent): void {
    const edge = event.shiftKey ? this.inner : this.after;
    event.stopPropagation();
    // The focus must be on the edge before the group navigation starts from there.
    this.leaveBy(edge);
    fastNavigation.handleF6GroupNavigation(event as never, { target: edge });
  }

  /** Between the card as a whole and what is in it. */
  private f7Handler(event: KeyboardEvent, card: HTMLElement): void {
    event.preventDefault();
    // An element remembered from another card is ignored in favour of this card's first tabbable
    // one.
    const remembered = dom.containsOrEquals(card, this.lastFocusedInCard) ? this.lastFocusedInCard : undefined;
    dom.focus(event.target === card ? (remembered ?? dom.tabbables(card)[0]) : card);
  }

  private step(event: KeyboardEvent, card: HTMLElement, isMove: boolean): void {
    const key = (getComputedStyle(card).direction === "rtl" && MIRRORED[event.key]) || event.key;
    // Ctrl is left out of the name for a move, so Ctrl+ArrowUp finds the same target as ArrowUp.
    const find = TARGETS[`${event.ctrlKey && !isMove ? "Ctrl+" : ""}${event.altKey ? "Alt+" : ""}${key}`];
    if (!find) return;
    event.preventDefault();
    const all = this.easyScanLayout._getWrappers();
    const count = this.easyScanLayout.getColumnCount();
    // Index 7 in three columns gives 7 - 1 = 6, so the row is 6 to 8, or shorter at the end.
    const rowStart = all.indexOf(card) - (all.indexOf(card) % count);
    const column = [...(card.parentElement as Element).children] as HTMLElement[];
    const target = find({ card, all, row: all.slice(rowStart, rowStart + count), column, root: this.root });
    // Before the check for a target, so a card at the edge is marked as being moved even though it
    // cannot go further.
    if (isMove && this.swapItemsFunction) this.startSwap(card);
    if (!target) return;
    if (this.swapSourceElement) {
      this.swapItemsFunction?.(card, target);
      card.scrollIntoView({ block: "nearest" });
    } else target.focus();
  }

  private startSwap(card: HTMLElement): void {
    if (this.swapSourceElement === card) return;
    // Must precede the assignment below: renewing ends the former move, whose cleanup clears the
    // field.
    const swap = this.lifetime.renew("swap");
    this.swapSourceElement = card;
    this.root.classList.add("dragAndDropMode");
    card.classList.add("dragHovered");
    // Letting go of the arrow keeps the move while Ctrl or Meta is still down; letting go of the
    // modifier ends it.
    swap.listen(window, "keyup", (event) => event.ctrlKey || event.metaKey || this.endSwap(), { capture: true });
    // A modifier released in another window sends no keyup here.
    swap.listen(window, "blur", () => this.endSwap());
    swap.own(() => {
      this.swapSourceElement = undefined;
      this.root.classList.remove("dragAndDropMode");
      card.classList.remove("dragHovered");
    });
  }

  private endSwap(): void {
    if (this.swapSourceElement) this.lifetime.renew("swap");
  }

  private leaveBy(edge: HTMLElement): void {
    this._ignoreSelfFocus = true;
    edge.focus({ preventScroll: true });
    this._ignoreSelfFocus = false;
  }
}
