import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import PseudoEvents from "vek.util.pseudoevents";
import type Menu from "../Menu";
import type MenuItemBase from "../MenuItemBase";

/** The members of a menu that take keys. Those that edit a text are left to an item's field. */
export default {
  onveknext(this: Menu, event: ControlEvent): void {
    const item = this.oHoveredItem;
    if (event.keyCode === KeyCodes.ARROW_DOWN) moveTo(this, this.getNextSelectableItem(hoveredIndex(this)), event);
    else if (item && !isInField(event) && this._hasEnabledSubmenu(item)) this.openSubmenu(item, true);
  },

  onvekprevious(this: Menu, event: ControlEvent): void {
    if (event.keyCode === KeyCodes.ARROW_UP) moveTo(this, this.getPreviousSelectableItem(hoveredIndex(this)), event);
    else if (!isInField(event)) {
      take(event);
      if (this.isSubMenu()) this.close();
    }
  },

  onvekhome(this: Menu, event: ControlEvent): void {
    if (!isInField(event)) moveTo(this, first(this), event);
  },

  onvekend(this: Menu, event: ControlEvent): void {
    if (!isInField(event)) moveTo(this, last(this), event);
  },

  onvekpagedown(this: Menu, event: ControlEvent): void {
    const index = hoveredIndex(this) + this.getPageSize();
    const isAtEnd = this.getPageSize() < 1 || index >= indexOf(this, last(this));
    moveTo(this, isAtEnd ? last(this) : this.getNextSelectableItem(index - 1), event);
  },

  onvekpageup(this: Menu, event: ControlEvent): void {
    const index = hoveredIndex(this) - this.getPageSize();
    const isAtStart = this.getPageSize() < 1 || index <= indexOf(this, first(this));
    moveTo(this, isAtStart ? first(this) : this.getPreviousSelectableItem(index + 1), event);
  },

  /** The choice waits for the key to come up, which would otherwise reach the opener. */
  onvekselect(this: Menu, event: ControlEvent): void {
    if (isInField(event) && event.keyCode === KeyCodes.SPACE) return;
    this._vekSelectOnKeyDown = true;
    take(event);
  },

  onkeyup(this: Menu, event: ControlEvent): void {
    // The key before it may come up in between.
    if (!this._vekSelectOnKeyDown || !PseudoEvents.vekselect.fnCheck(event)) return;
    this._vekSelectOnKeyDown = false;
    take(event);
    this.selectItem(isInField(event) ? this.getItemByDomRef(event.target) : this.oHoveredItem, true, false);
  },

  onvekbackspace: keepPage,
  onvekbackspacemodifiers: keepPage,

  onvekescape: dismiss,
  onvektabnext: dismiss,
  onvektabprevious: dismiss,
};

const isInField = (event: ControlEvent) => event.target instanceof HTMLInputElement;
const indexOf = (menu: Menu, item?: MenuItemBase | null): number => (item ? menu.getItems().indexOf(item) : -1);
const hoveredIndex = (menu: Menu): number => indexOf(menu, menu.oHoveredItem);
const first = (menu: Menu): MenuItemBase | undefined => menu.getNextSelectableItem(-1);
const last = (menu: Menu): MenuItemBase | undefined => menu.getPreviousSelectableItem(menu.getItems().length);

function take(event: ControlEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

function moveTo(menu: Menu, item: MenuItemBase | undefined, event: ControlEvent): void {
  take(event);
  menu._discardOpenSubMenuDelayed();
  menu.closeSubmenu();
  menu.setHoveredItem(item);
}

/** Some browsers go back on Backspace. */
function keepPage(event: ControlEvent): void {
  if (!isInField(event)) event.preventDefault();
}

function dismiss(this: Menu, event: ControlEvent): void {
  take(event);
  this.close();
}
