import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type FacetFilter from "../FacetFilter";

const PAGE_SIZE = 5;

const isIn = (node: Element, className: string) => node.parentElement?.className === className;

/** The keyboard of a facet filter: its buttons are one tab stop, and the reset button is another. */
export default class FacetNavigation {
  readonly arrows = new ItemNavigation().setCycling(false).setPageSize(PAGE_SIZE);
  /** The button that the user has left by Tab. */
  private left?: Element;
  private isLeftForGood = false;

  constructor(private readonly filter: FacetFilter) {
    filter.addDelegate(this.arrows).addDelegate(this);
  }

  onAfterRendering(): void {
    const root = this.filter.getDomRef();
    const buttons = root?.querySelector(".vekMFFHead")?.querySelectorAll(":scope > button");
    this.arrows.setRootDomRef(root).setItemDomRefs(buttons ?? []);
  }

  /** When the user next leaves the buttons by Tab, the way back leads to the first. */
  forgetOnLeaving(): void {
    this.isLeftForGood = true;
  }

  onvekdelete(event: ControlEvent): void {
    const list = this.filter.getShowPersonalization() ? this.filter._getListOf(event.srcControl) : undefined;
    if (!list?.getShowRemoveFacetIcon()) return;
    event.setMarked();
    // The button is about to go; the one that adds facets always follows.
    this.arrows.focusItem(this.arrows.getItemDomRefs().indexOf(event.target) + 1);
    this.filter._removeFacet(list);
    list._fireListCloseEvent();
    this.filter._fireConfirmEvent();
  }

  onvektabnext(event: ControlEvent): void {
    if (!isIn(event.target, "vekMFFHead")) return;
    this.left = event.target;
    const reset = dom.tabbables(this.filter.getDomRef()).find((node) => isIn(node, "vekMFFResetDiv"));
    if (reset) {
      moveFocus(event, reset);
      return;
    }
    if (this.isLeftForGood) this.arrows.setFocusedIndex(-1);
    this.isLeftForGood = false;
  }

  onvektabprevious(event: ControlEvent): void {
    if (isIn(event.target, "vekMFFHead")) this.left = event.target;
    if (!isIn(event.target, "vekMFFResetDiv")) return;
    const previous = dom.domById(this.left?.id) ?? this.filter.getFocusDomRef();
    if (previous && previous !== event.target) moveFocus(event, previous);
  }

  destroy(): void {
    this.arrows.destroy();
  }
}

function moveFocus(event: ControlEvent, node: HTMLElement): void {
  node.focus();
  event.preventDefault();
  event.setMarked();
}
