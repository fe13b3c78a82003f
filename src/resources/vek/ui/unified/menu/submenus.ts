import dom from "vek.util.dom";
import Menu from "../Menu";
import type MenuItemBase from "../MenuItemBase";

/** The members of a menu that keep the chain of open menus. */
export default {
  _getParentMenu(this: Menu): Menu | null {
    const holder = this.getParent()?.getParent();
    return holder instanceof Menu ? holder : null;
  },

  isSubMenu(this: Menu): boolean {
    return this._getParentMenu() !== null;
  },

  getRootMenu(this: Menu): Menu {
    return this._getParentMenu()?.getRootMenu() ?? this;
  },

  getMenuLevel(this: Menu): number {
    return (this._getParentMenu()?.getMenuLevel() ?? 0) + 1;
  },

  _hasEnabledSubmenu(this: Menu, item?: MenuItemBase | null): boolean {
    return Boolean(item?.getSubmenu()) && this.checkEnabled(item);
  },

  openSubmenu(this: Menu, item: MenuItemBase, withKeyboard?: boolean, byHover?: boolean): void {
    const submenu = item.getSubmenu();
    if (!submenu) return;
    this._discardOpenSubMenuDelayed();
    if (this.oOpenedSubMenu !== submenu || withKeyboard) this.closeSubmenu();
    this._setOpenedSubMenu(submenu);
    // The offset puts the first item level with this one.
    submenu.open(withKeyboard, this, "begin top", "end top", item, "0 -7");
    if (submenu.bOpen) submenu._bFixed = !byHover;
    else this._setOpenedSubMenu(null);
  },

  closeSubmenu(this: Menu): void {
    const submenu = this.oOpenedSubMenu;
    if (!submenu) return;
    submenu.bIgnoreOpenerDOMRef = !this.bOpen || dom.containsOrEquals(this.getDomRef(), document.activeElement);
    submenu.close();
    this._setOpenedSubMenu(null);
  },

  _setOpenedSubMenu(this: Menu, submenu: Menu | null): void {
    this.oOpenedSubMenu = submenu;
    for (const item of this.getItems()) {
      if (item.getSubmenu()) item.getDomRef()?.setAttribute("aria-expanded", String(item.getSubmenu() === submenu));
    }
  },

  _openSubMenuDelayed(this: Menu, item: MenuItemBase): void {
    const opens = this._hasEnabledSubmenu(item);
    const delay = opens ? Menu._DELAY_SUBMENU_TIMER : Menu._DELAY_SUBMENU_TIMER_EXT;
    this.lifetime.start("submenu", delay, () => {
      if (item.getSubmenu()?._bFixed) return;
      this.closeSubmenu();
      if (!opens) return;
      this.setHoveredItem(item);
      this.openSubmenu(item, false, true);
    });
  },

  _discardOpenSubMenuDelayed(this: Menu): void {
    this.lifetime.cancel("submenu");
  },
};
