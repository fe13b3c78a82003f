import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";

type Item = HTMLElement | null | undefined;
type Direction = 1 | -1;
type Modifier = "shift" | "alt" | "ctrl" | "meta";

interface ItemNavigation extends Declared<typeof navigationClass> {
  oDomRef: HTMLElement | null;
  /** Gaps are allowed, and passed over like hidden and disabled items. */
  aItemDomRefs: Item[];
  iFocusedIndex: number;
  iSelectedIndex: number;
  bCycling: boolean;
  iPageSize: number;
  iColumns: number;
  bNoColumnChange: boolean;
  bTableMode: boolean;
  bTableList: boolean;
  _bStayInRow: boolean;
  _bCtrlEnabled: boolean;
  oDisabledModifiers: Record<string, readonly string[]>;
  _oTabStop: Item;
  _bFocusing: boolean;
}

/** Where the arrow keys belong to the field. */
const FIELDS = "input:not([type=checkbox], [type=radio], [type=button]), textarea, select, [contenteditable=true]";
const PRESSABLE = "a[href], button, input, select, textarea, [tabindex], [contenteditable=true]";
/** Known without a layout, which a list of many rows could not afford at each drawing. */
const UNREACHABLE = ":disabled, [hidden], .vekUiHidden, .vekUiHiddenPlaceholder";

const navigationClass = defineClass("vek.ui.core.delegate.ItemNavigation").extends(
  EventProvider,
  {},
  {
    constructor: function (this: ItemNavigation, root?: HTMLElement | null, items?: ArrayLike<Element | Item>) {
      EventProvider.call(this);
      this.iFocusedIndex = this.iSelectedIndex = this.iPageSize = -1;
      this.bCycling = true;
      this._bFocusing = false;
      this.setColumns(0).setTableMode(false).setHomeEndColumnMode(false, false);
      // These are the browser's keys for back and forward.
      this.setDisabledModifiers({ veknext: ["alt", "meta"], vekprevious: ["alt", "meta"] });
      this.setRootDomRef(root).setItemDomRefs(items ?? []);
    },

    setRootDomRef(root?: Element | null): ItemNavigation {
      this.oDomRef = (root as HTMLElement | undefined) ?? null;
      return this;
    },

    getRootDomRef(): HTMLElement | null {
      return this.oDomRef;
    },

    /** To be called after each drawing. Of the items, the tab key then reaches exactly one. */
    setItemDomRefs(items: ArrayLike<Element | Item>): ItemNavigation {
      this.aItemDomRefs = Array.from(items as ArrayLike<Item>);
      for (const item of this.aItemDomRefs) if (item && item.getAttribute("tabindex") !== "-1") item.tabIndex = -1;
      const focused = this._indexOf(document.activeElement);
      return this.setFocusedIndex(focused >= 0 ? focused : Math.min(this.iFocusedIndex, items.length - 1));
    },

    getItemDomRefs(): HTMLElement[] {
      return this.aItemDomRefs as HTMLElement[];
    },

    /** Whether the first item follows the last. */
    setCycling(cycling: boolean): ItemNavigation {
      this.bCycling = cycling;
      return this;
    },

    /** The items that Page Up and Page Down move by. */
    setPageSize(size: number): ItemNavigation {
      this.iPageSize = size;
      return this;
    },

    /** Makes the items a grid, row by row. Down from the last row leads into the next column, unless that is ruled out. */
    setColumns(columns: number, noColumnChange = false): ItemNavigation {
      this.iColumns = columns;
      this.bNoColumnChange = noColumnChange;
      return this;
    },

    /** In a table no key leads round an edge. In a list of its rows, Left and Right do nothing. */
    setTableMode(isTable: boolean, isList = false): ItemNavigation {
      this.bTableMode = isTable;
      this.bTableList = isTable && isList;
      return this;
    },

    /** Whether Home and End stay in a grid's row, and whether they lead to its very ends with Ctrl. */
    setHomeEndColumnMode(stayInRow: boolean, ctrlEnabled: boolean): ItemNavigation {
      this._bStayInRow = stayInRow;
      this._bCtrlEnabled = ctrlEnabled;
      return this;
    },

    /** By pseudo event, such as `{ veknext: ["alt"] }`: the keys that make it somebody else's. */
    setDisabledModifiers(modifiers: Record<string, readonly string[]>): ItemNavigation {
      this.oDisabledModifiers = modifiers;
      return this;
    },

    /** The item at which the tab key enters; with -1 it is the one focused last. */
    setSelectedIndex(index: number): ItemNavigation {
      this.iSelectedIndex = index;
      this._updateTabStop();
      return this;
    },

    /** Notes the index without moving the focus; -1 is none. */
    setFocusedIndex(index: number): ItemNavigation {
      this.iFocusedIndex = index;
      this._updateTabStop();
      return this;
    },

    getFocusedIndex(): number {
      return this.iFocusedIndex;
    },

    getFocusedDomRef(): HTMLElement | null {
      return this.aItemDomRefs[this.iFocusedIndex] ?? null;
    },

    /** @param event What has caused it, for the listeners. */
    focusItem(index: number, event?: ControlEvent): void {
      const item = this.aItemDomRefs[index];
      if (!item) return;
      if (index === this.iFocusedIndex && item === document.activeElement) {
        this.fireEvent("FocusAgain", { index, event });
        return;
      }
      this.fireEvent("BeforeFocus", { index, event });
      this._bFocusing = true;
      try {
        this.iFocusedIndex = index;
        item.focus();
      } finally {
        this._bFocusing = false;
      }
      this._updateTabStop();
      this.fireEvent("AfterFocus", { index, event });
    },

    onfocusin(event: ControlEvent): void {
      if (this._bFocusing) return;
      if (event.target === this.oDomRef) {
        // Shift+Tab from an item passes the root on its way out.
        const isLeaving = dom.containsOrEquals(this.oDomRef, event.relatedTarget);
        if (!isLeaving) this.focusItem(this.aItemDomRefs.indexOf(this._oTabStop), event);
        return;
      }
      const index = this._indexOf(event.target);
      if (index < 0) return;
      this.setFocusedIndex(index);
      if (event.target === this.aItemDomRefs[index]) this.fireEvent("AfterFocus", { index, event });
    },

    onfocusout(event: ControlEvent): void {
      if (this._indexOf(event.target) < 0 || this._indexOf(event.relatedTarget) >= 0) return;
      this._updateTabStop();
      this.fireEvent("FocusLeave", { index: this.iFocusedIndex, event });
    },

    onmousedown(event: ControlEvent): void {
      const index = this._indexOf(event.target);
      // A field or button inside an item takes the focus itself.
      if (index >= 0 && event.target.closest(PRESSABLE) === this.aItemDomRefs[index]) this.focusItem(index, event);
    },

    onveknext(event: ControlEvent): void {
      this._step(event, "veknext", 1);
    },

    onveknextmodifiers(event: ControlEvent): void {
      this._step(event, "veknext", 1);
    },

    onvekprevious(event: ControlEvent): void {
      this._step(event, "vekprevious", -1);
    },

    onvekpreviousmodifiers(event: ControlEvent): void {
      this._step(event, "vekprevious", -1);
    },

    onvekhome(event: ControlEvent): void {
      this._jump(event, "vekhome", -1);
    },

    onvekhomemodifiers(event: ControlEvent): void {
      this._jump(event, "vekhome", -1);
    },

    onvekend(event: ControlEvent): void {
      this._jump(event, "vekend", 1);
    },

    onvekendmodifiers(event: ControlEvent): void {
      this._jump(event, "vekend", 1);
    },

    onvekpagedown(event: ControlEvent): void {
      this._page(event, "vekpagedown", 1);
    },

    onvekpageup(event: ControlEvent): void {
      this._page(event, "vekpageup", -1);
    },

    _step(event: ControlEvent, name: string, direction: Direction): void {
      const isVertical = event.keyCode === KeyCodes.ARROW_DOWN || event.keyCode === KeyCodes.ARROW_UP;
      const from = this.bTableList && !isVertical ? -1 : this._take(event, name);
      if (from < 0) return;
      const path = this._pathThrough(from, isVertical);
      if (direction < 0) path.reverse();
      const position = path.indexOf(from);
      const goesRound = this.bCycling && !this.bTableMode;
      this._moveTo([...path.slice(position + 1), ...(goesRound ? path.slice(0, position) : [])], from, event);
    },

    /** The indexes in the order in which the arrow keys of one axis pass them. */
    _pathThrough(index: number, isVertical: boolean): number[] {
      const { iColumns: columns } = this;
      const all = [...this.aItemDomRefs.keys()];
      if (columns <= 1) return all;
      if (!isVertical) return this.bTableMode ? this._rowOf(index) : all;
      if (this.bNoColumnChange || this.bTableMode) return all.filter((other) => other % columns === index % columns);
      return all.sort((first, second) => (first % columns) - (second % columns));
    },

    _rowOf(index: number): number[] {
      const start = index - (index % this.iColumns);
      return [...this.aItemDomRefs.keys()].slice(start, start + this.iColumns);
    },

    _jump(event: ControlEvent, name: string, direction: Direction): void {
      const from = this._take(event, name);
      if (from < 0) return;
      const leavesRow = this._bCtrlEnabled && (event.ctrlKey || event.metaKey);
      const staysInRow = this.iColumns > 1 && (this._bStayInRow || this.bTableMode) && !leavesRow;
      const path = staysInRow ? this._rowOf(from) : [...this.aItemDomRefs.keys()];
      this._moveTo(direction > 0 ? path.reverse() : path, from, event);
    },

    _page(event: ControlEvent, name: string, direction: Direction): void {
      const from = this.iPageSize > 0 ? this._take(event, name) : -1;
      if (from < 0) return;
      // Where all items are one page, as in a calendar, the owner turns it.
      const turnsPage = this.iPageSize >= this.aItemDomRefs.length && this.hasListeners("BorderReached");
      const length = turnsPage ? 0 : this.iPageSize;
      const farthestFirst = Array.from({ length }, (_, back) => from + direction * (length - back));
      this._moveTo(farthestFirst, from, event);
    },

    /** Claims a key press. @returns The index of the item that it happened in; -1 if it is somebody else's. */
    _take(event: ControlEvent, name: string): number {
      const isDisabled = this.oDisabledModifiers[name]?.some((modifier) => event[`${modifier as Modifier}Key`]);
      const index = isDisabled || event.isMarked() ? -1 : this._indexOf(event.target);
      if (index < 0 || (event.target !== this.aItemDomRefs[index] && event.target.matches(FIELDS))) return -1;
      this.iFocusedIndex = index;
      event.preventDefault();
      event.setMarked();
      return index;
    },

    _moveTo(candidates: number[], from: number, event: ControlEvent): void {
      const index = candidates.find((candidate) => {
        const item = this.aItemDomRefs[candidate];
        return item && dom.isFocusable(item);
      });
      if (index === undefined) this.fireEvent("BorderReached", { index: from, event });
      else this.focusItem(index, event);
    },

    /** The innermost item around the node. */
    _indexOf(target?: EventTarget | null): number {
      if (this.oDomRef && !dom.containsOrEquals(this.oDomRef, target)) return -1;
      for (let node = target as Item; node && node !== this.oDomRef; node = node.parentElement) {
        const index = this.aItemDomRefs.indexOf(node);
        if (index >= 0) return index;
      }
      return -1;
    },

    _updateTabStop(): void {
      const items = this.aItemDomRefs;
      const isReachable = (item: Item) => item && !item.matches(UNREACHABLE);
      const preferred = [this._indexOf(document.activeElement), this.iSelectedIndex, this.iFocusedIndex];
      const stop = preferred.map((index) => items[index]).find(isReachable) ?? items.find(isReachable);
      if (this._oTabStop && this._oTabStop !== stop) this._oTabStop.tabIndex = -1;
      if (stop) stop.tabIndex = 0;
      this._oTabStop = stop;
    },

    destroy(): void {
      this.oDomRef = this._oTabStop = null;
      this.aItemDomRefs = [];
      EventProvider.prototype.destroy.call(this);
    },
  },
);

/**
 * A delegate that makes many items one tab stop, and moves the focus among them with the arrow keys, Home, End and the
 * page keys. Its events carry `index` and the causing `event`.
 */
const ItemNavigation = Object.assign(navigationClass, {
  Events: {
    BeforeFocus: "BeforeFocus",
    AfterFocus: "AfterFocus",
    FocusAgain: "FocusAgain",
    BorderReached: "BorderReached",
    FocusLeave: "FocusLeave",
  } as const,
});

declare global {
  interface VekTypes {
    "vek.ui.core.delegate.ItemNavigation": ItemNavigation;
  }
}

export default ItemNavigation;
