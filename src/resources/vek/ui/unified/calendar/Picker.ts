/*
 * Handles focus, choosing and paging for a page of cells, while the subclass supplies the cells
 * through _getCells, stores a choice in _choose and moves the page in _turnPage. After a rendering
 * the drawn nodes are handed to the item navigation, whose index is from then on the shared
 * position between cells and nodes. Keys that run over the edge turn the page, and the nodes are
 * then rewritten in place instead of drawn anew. A mouse press chooses at once, but select is
 * fired on release; the select key does both together.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import type ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import type { ControlEvent } from "vek.util.events";
import cellNavigation from "./cellNavigation";

export interface PickerCell {
  idSuffix: string;
  text: string;
  selected: boolean;
  disabled: boolean;
  /**
   * Set on the existing node when a page is rewritten. Names missing from the new cell are not
   * removed, so all pages should supply the same ones.
   */
  attributes: Record<string, string>;
}

interface Picker extends Declared<typeof Picker> {
  _oItemNavigation: ItemNavigation;
  /** From the press that has chosen a cell until its release. */
  _bMousedownChange?: boolean;
  getColumns(): number;
  /** The cells of the present page. */
  _getCells(): PickerCell[];
  /**
   * Reached through _selectCell, which has already ruled out disabled and missing cells.
   */
  _choose(index: number): void;
  /** @returns Whether there was another page. */
  _turnPage(direction: number, focusIndex: number): boolean;
}

/** Base of the month and the year picker: one page of cells, of which the user chooses one. */
const Picker = defineClass("vek.ui.unified.calendar.Picker").extends(
  Control,
  {
    abstract: true,
    library: "vek.ui.unified",
    properties: { primaryCalendarType: { type: "vek.ui.core.CalendarType", group: "Appearance" } },
    events: { select: {}, /** The user has turned the page with a key. */ pageChange: {} },
  },
  {
    // Sets the property directly, because a subclass setter may need state that does not exist
    // yet: YearPicker's converts limits that its own init creates after this call.
    init() {
      this._oItemNavigation = cellNavigation.create(this);
      this.setProperty("primaryCalendarType", Configuration.current.getCalendarType(), true);
    },

    onAfterRendering() {
      const selected = this._getCells().findIndex((cell) => cell.selected);
      // findIndex gives -1 when the selected cell is on another page; the first cell then takes
      // the focus position.
      cellNavigation.connect(this, this._oItemNavigation, this.getColumns(), Math.max(selected, 0));
    },

    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef() && this._oItemNavigation.getFocusedDomRef();
    },

    // Keeps the focus at the same place on the new page. Unlike paging by key, a call from code
    // fires no pageChange.
    nextPage<This>(this: This): This {
      (this as Picker)._turnPage(1, (this as Picker)._oItemNavigation.getFocusedIndex());
      return this;
    },

    previousPage<This>(this: This): This {
      (this as Picker)._turnPage(-1, (this as Picker)._oItemNavigation.getFocusedIndex());
      return this;
    },

    /** Rewrites the drawn cells in place. */
    _refreshPage(focusIndex?: number): void {
      if (!this.getDomRef()) return;
      const cells = this._getCells();
      // Nodes can be reused just when their number fits. After a rerender the loop asks the
      // navigation again, since onAfterRendering has given it the new nodes.
      if (cells.length !== this._oItemNavigation.getItemDomRefs().length) this.rerender();
      for (const [index, node] of this._oItemNavigation.getItemDomRefs().entries()) {
        const { idSuffix, text, selected, disabled, attributes } = cells[index];
        node.id = `${this.getId()}-${idSuffix}`;
        // A touch is lost if the text under the finger is replaced.
        if (node.textContent !== text) node.textContent = text;
        for (const [name, value] of Object.entries(attributes)) node.setAttribute(name, value);
        node.classList.toggle("vekUiCalItemSel", selected);
        node.classList.toggle("vekUiCalItemDsbl", disabled);
        node.ariaSelected = String(selected);
        node.ariaDisabled = disabled ? "true" : null;
      }
      // Without an index the focus stays where it is. An index past either end goes to the nearest
      // cell.
      if (focusIndex !== undefined)
        this._oItemNavigation.focusItem(Math.max(0, Math.min(focusIndex, cells.length - 1)));
    },

    _handleBorderReached(border: VekEvent): void {
      const event: ControlEvent = border.getParameter("event");
      const direction = cellNavigation.directionOf(event);
      const count = this._getCells().length;
      const columns = this.getColumns() || count;
      const index = this._oItemNavigation.getFocusedIndex();
      const isVertical = columns < count && cellNavigation.isVertical(event);
      const firstReached = direction > 0 ? 0 : count - 1;
      // Chooses the cell to focus on the next page. With 20 cells in 4 columns, arrow down from
      // index 17 gives 17 - 16 = 1, the same column in the top row; arrow up from 1 gives 17.
      // Sideways the focus enters at the first or last cell, and page keys keep the index.
      const target = cellNavigation.isPageKey(event)
        ? index
        : isVertical
          ? index - direction * (count - columns)
          : firstReached;
      if (direction && this._turnPage(direction, target)) this.firePageChange();
    },

    _handleCellFocus(index: number, event?: ControlEvent): void {
      // Focus that comes by key or from code must not choose anything; this takes just a press of
      // the main button.
      if (event?.type !== "mousedown" || event.button) return;
      this._bMousedownChange = this._selectCell(index);
      event.preventDefault();
      event.setMarked("cancelAutoClose");
    },

    onmouseup(): void {
      // A release without a choice before it, such as after pressing a disabled cell, fires
      // nothing.
      if (!this._bMousedownChange) return;
      this._bMousedownChange = false;
      this.fireSelect();
    },

    onvekselect(event: ControlEvent): void {
      event.preventDefault();
      event.setMarked();
      if (this._selectCell(this._oItemNavigation.getFocusedIndex())) this.fireSelect();
    },

    onvekspace(event: ControlEvent): void {
      event.preventDefault();
    },

    _selectCell(index: number): boolean {
      // Comparing with false also refuses an index without a cell, where the optional chain gives
      // undefined.
      if (this._getCells()[index]?.disabled !== false) return false;
      this._choose(index);
      for (const [position, node] of this._oItemNavigation.getItemDomRefs().entries()) {
        node.classList.toggle("vekUiCalItemSel", position === index);
        node.ariaSelected = String(position === index);
      }
      return true;
    },

    exit() {
      this._oItemNavigation.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.Picker": Picker;
  }
}

export default Picker;
