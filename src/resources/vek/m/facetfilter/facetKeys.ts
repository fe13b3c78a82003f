/*
 * Handles the arrow keys, Tab and Delete for a facet filter. After rendering,
 * `_startItemNavigation` collects the buttons in the head and hands them to an item navigation,
 * which moves the focus among them. The Tab handlers jump between these buttons and the reset
 * button, and share `_previousTarget` to find the way back. Delete moves the focus on before it
 * removes a facet.
 */
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type FacetFilter from "../FacetFilter";

const isIn = (node: Element, className: string) => node.parentElement?.className === className;

/** The facet filter's keyboard handling: its buttons are one tab stop, and the reset button is another. */
const facetKeys = {
  _startItemNavigation(this: FacetFilter): void {
    const root = this.getDomRef();
    this._aRows = [...(root?.querySelectorAll(".vekMFFHead") ?? [])];
    this._aDomRefs = [...(this._aRows[0]?.querySelectorAll<HTMLElement>(":scope > button") ?? [])];
    // The focused index is read before the old navigation is destroyed, so that its replacement
    // goes on at the same button; -1 means none.
    const index = this.oItemNavigation?.getFocusedIndex() ?? -1;
    if (!this.oItemNavigation || this._addDelegateFlag) {
      this.removeDelegate(this.oItemNavigation).oItemNavigation?.destroy();
      this.oItemNavigation = new ItemNavigation().setCycling(false).setPageSize(this._pageSize).setFocusedIndex(index);
      this.addDelegate(this.oItemNavigation);
      this._addDelegateFlag = false;
    }
    this.oItemNavigation.setRootDomRef(root).setItemDomRefs(this._aDomRefs);
  },

  getFocusDomRef(this: FacetFilter): HTMLElement | null {
    return dom.tabbables(this.getDomRef())[0] ?? this.getDomRef();
  },

  onvekdelete(this: FacetFilter, event: ControlEvent): void {
    const list = this.getShowPersonalization() ? this._getListOf(event.srcControl) : undefined;
    if (!list?.getShowRemoveFacetIcon()) return;
    event.setMarked();
    // The button is about to go; the one that adds facets always follows.
    this.oItemNavigation?.focusItem((this._aDomRefs?.indexOf(event.target) ?? -1) + 1);
    this._removeFacet(list);
    list._fireListCloseEvent();
    this._fireConfirmEvent();
  },

  onvektabnext(this: FacetFilter, event: ControlEvent): void {
    if (!isIn(event.target, "vekMFFHead")) return;
    this._previousTarget = event.target;
    // Tab passes over the remaining facet buttons and goes straight to the reset button, if there
    // is one that can take the focus.
    const reset = dom.tabbables(this.getDomRef()).find((node) => isIn(node, "vekMFFResetDiv"));
    if (reset) {
      moveFocus(event, reset);
      return;
    }
    // Here the focus leaves the filter by the browser's own doing. After an invalidation or a
    // closed popover the remembered button is forgotten.
    if (this._invalidateFlag || this._closePopoverFlag) this.oItemNavigation?.setFocusedIndex(-1);
    this._invalidateFlag = this._closePopoverFlag = false;
  },

  onvektabprevious(this: FacetFilter, event: ControlEvent): void {
    if (isIn(event.target, "vekMFFHead")) this._previousTarget = event.target;
    if (!isIn(event.target, "vekMFFResetDiv")) return;
    // The button is looked up by its id, since a rendering in between may have replaced the node.
    // If it is gone, the first element that Tab can reach takes its place.
    const previous = dom.domById(this._previousTarget?.id) ?? this.getFocusDomRef();
    // If that element is the reset button itself, the browser moves the focus as usual.
    if (previous && previous !== event.target) moveFocus(event, previous);
  },
};

function moveFocus(event: ControlEvent, node: HTMLElement): void {
  node.focus();
  // Without this the browser would move the focus one step further.
  event.preventDefault();
  event.setMarked();
}

export default facetKeys;
